#pragma once

#include "engine/scene/Component.h"
#include "services/config/Settings.h"

namespace merivo {

/// Whom one can sign in as at the demo server, which writes this record. No other installation has it.
class DemoLearners final : public SettingsAsset {
    TYPE(DemoLearners, SettingsAsset)
    static void Describe(TypeBuilder<DemoLearners>& type);

public:
    struct Learner {
        static void Describe(TypeBuilder<Learner>& type);
        std::string username, password;
    };
    std::vector<Learner> learners;
};

/// Offers them below the form for name and password: a tap fills it. Without the record it is gone.
class DemoLearnerRow final : public Component {
    TYPE(DemoLearnerRow, Component)
    static void Describe(TypeBuilder<DemoLearnerRow>& type);

protected:
    void Created() override;

private:
    Ref<SceneObject> item; ///< copied for each learner
};

}
