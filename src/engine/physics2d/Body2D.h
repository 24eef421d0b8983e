#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Lets an element of the interface drift, fall and bounce. Speeds are in units of its canvas a second, so they look
/// the same on every screen. Moved by others, such as a finger, it takes its body along.
class Body2D final : public Component {
    TYPE(Body2D, Component)
    static void Describe(TypeBuilder<Body2D>& type);

public:
    Vector2 Velocity() const { return velocity; }
    void SetVelocity(Vector2 value) { velocity = value; }
    /// Only its velocity and other code move it, whatever it meets.
    bool IsKinematic() const { return isKinematic; }
    void SetKinematic(bool value) { isKinematic = value; }
    /// Otherwise it stays where it is, and nothing meets it.
    void SetSimulated(bool value) { isSimulated = value; }

    float Mass() const { return mass; }
    /// Acts in the next step of physics; several add up.
    void AddForce(Vector2 value) { force += value; }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    friend class World2D;
    Vector2 velocity, force;
    bool isKinematic = false, isSimulated = true, turns = false;
    float mass = 1, gravity = 1, drag = 0;
};

}
