#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Lets the object, with the colliders at and below it, move: by physics, or when it is kinematic by code alone.
class RigidBody final : public Component {
    TYPE(RigidBody, Component)
    static void Describe(TypeBuilder<RigidBody>& type);

public:
    bool IsKinematic() const { return isKinematic; }
    void SetKinematic(bool value) { isKinematic = value; }
    /// Whether it falls.
    bool HasGravity() const { return hasGravity; }
    float Mass() const { return mass; }
    /// In units a second. A kinematic one has none.
    Vector3 Velocity() const { return velocity; }
    void SetVelocity(Vector3 value) { velocity = value; }

private:
    friend class PhysicsWorld;
    bool isKinematic = false, hasGravity = true;
    float mass = 1;
    Vector3 velocity;
};

}
