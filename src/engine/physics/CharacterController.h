#pragma once

#include "engine/physics/Collider.h"

namespace merivo {

/// A person that code moves, and that walls stop. It has no gravity of its own.
class CharacterController final : public Collider {
    TYPE(CharacterController, Collider)
    static void Describe(TypeBuilder<CharacterController>& type);

public:
    /// Stands on the place of its object.
    CharacterController() : Collider({0, 0.9f, 0}) {}

    /// As far as it gets: it slides along walls and up slopes and small steps. False when something was in the way.
    bool Move(Vector3 delta);
    /// Shorter moves aren't worth a call.
    float MinMoveDistance() const { return minMoveDistance; }

    float Radius() const { return radius; }
    float Height() const { return height; }
    ColliderForm Form() const override { return {ColliderForm::Capsule, {2 * radius, height, 2 * radius}, {}}; }

private:
    float radius = 0.3f, height = 1.8f, stepHeight = 0.3f, minMoveDistance = 0.001f;
};

}
