#pragma once

#include "engine/physics/Collider.h"

// What components implement to hear who comes into a trigger and who leaves it. At least one of the two belongs to a
// `RigidBody` or a `CharacterController`. Both sides are told: the objects of the colliders, and those of their bodies.

namespace merivo {

class ITriggerEnter {
    INTERFACE(ITriggerEnter)
    virtual void OnTriggerEnter(const Ref<Collider>& other) = 0;
};
class ITriggerExit {
    INTERFACE(ITriggerExit)
    /// Also when the other one, or this one, was switched off or destroyed inside.
    virtual void OnTriggerExit(const Ref<Collider>& other) = 0;
};

}
