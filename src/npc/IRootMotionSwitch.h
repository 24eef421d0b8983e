#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Who decides whether the steps of an animation move the character.
class IRootMotionSwitch {
    INTERFACE(IRootMotionSwitch)
    virtual void SetApplyAnimationToRoot(bool value) = 0;
};

}
