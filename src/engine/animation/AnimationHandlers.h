#pragma once

#include "engine/types/TypeBuilder.h"

// What components beside an `Animator` implement to take part in each of its frames, after all updates.

namespace merivo {

class IRootMotion {
    INTERFACE(IRootMotion)
    /// In place of the animator, which doesn't move the object then: `DeltaPosition` and `DeltaRotation` tell how far
    /// the clips went.
    virtual void OnRootMotion() = 0;
};
class IInverseKinematics {
    INTERFACE(IInverseKinematics)
    /// The clips have posed the body. What is asked for here holds for this frame: `SetLookAt`, `SetHand`.
    virtual void OnInverseKinematics() = 0;
};

}
