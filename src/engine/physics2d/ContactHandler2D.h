#pragma once

#include "engine/physics2d/Shape2D.h"

namespace merivo {

/// Two shapes that begin to touch, as one of them sees it.
struct Contact2D {
    Ref<Shape2D> other;
    Vector2 normal;           ///< from the other one to this one
    Vector2 relativeVelocity; ///< of this one, seen from the other, before they met
};

/// Components beside a shape or its body implement it. They hear of it after the step, when the bodies have their new
/// velocities.
class IContact2D {
    INTERFACE(IContact2D)
    virtual void OnContact(const Contact2D& contact) = 0;
};

}
