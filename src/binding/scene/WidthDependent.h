#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Shows some objects where there is much room from left to right, as on tablets, and others where there isn't.
class WidthDependent final : public Component {
    TYPE(WidthDependent, Component)
    static void Describe(TypeBuilder<WidthDependent>& type);

protected:
    void Created() override { Choose(); }
    void Update() override { Choose(); }

private:
    void Choose();

    float least = 600; ///< from here on it is wide
    std::vector<Ref<SceneObject>> wide, narrow;
};

}
