#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Out of sight while a quiz is played, through whose veil it would shine.
class HiddenByQuiz final : public Component {
    TYPE(HiddenByQuiz, Component)
    static void Describe(TypeBuilder<HiddenByQuiz>& type);

protected:
    void Update() override;

private:
    bool alsoByTalk = false; ///< also while that is held, to walk together
    bool isHidden = false;
};

}
