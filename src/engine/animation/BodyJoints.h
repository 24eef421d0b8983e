#pragma once

#include <array>

#include "engine/scene/SceneObject.h"

namespace merivo {

/// The first one of this name below the body.
Ref<SceneObject> FindJoint(const SceneObject& body, std::string_view name);

/// A joint that is turned on top of what clips do.
class Joint {
public:
    Joint() = default;
    /// As it is now it rests: ahead is where the body looks.
    Joint(const Ref<SceneObject>& object, const Quaternion& body);

    explicit operator bool() const { return static_cast<bool>(object); }
    const Ref<SceneObject>& Object() const { return object; }
    Vector3 Position() const { return object->Position(); }
    /// In the world; z is ahead.
    Quaternion Facing() const { return object->Rotation() * facing; }
    void SetFacing(const Quaternion& value) { object->SetRotation(value * facing.Inverse()); }
    /// About the axes of the world.
    void Turn(const Quaternion& by) { object->SetRotation(by * object->Rotation()); }

    /// Before the first turn of a frame: takes back what was done in the last one, unless a clip has posed it since.
    void Begin();
    /// After the last one.
    void End();

private:
    Ref<SceneObject> object;
    Quaternion facing;
    Quaternion posed, left; ///< by clips, and by the last frame's turns
};

/// The joints with which people look and reach, found by their names. Those that a body lacks are empty.
struct BodyJoints {
    BodyJoints() = default;
    explicit BodyJoints(const SceneObject& body);

    /// An arm or a leg.
    struct Limb {
        Joint upper, lower, end;
        float bend = 1; ///< to which side a straight one gives way
        bool IsComplete() const { return upper && lower && end; }
    };
    Joint spine, chest, neck, head;
    std::array<Joint, 2> eyes; ///< left, right
    std::array<Limb, 2> arms, legs;
};

/// Bends the limb until its end is at the place, or as near as it gets. `weight` is the share of the way there.
void Reach(BodyJoints::Limb& limb, Vector3 place, float weight);

/// How far somebody's look is turned to the right and up, in degrees.
struct LookAngles {
    float right = 0, up = 0;

    static LookAngles Of(Vector3 direction);
    Quaternion Rotation() const { return Quaternion::Euler({-up, right, 0}); }
    LookAngles Within(float mostRight, float mostUp, float mostDown) const;

    LookAngles operator*(float factor) const { return {right * factor, up * factor}; }
    LookAngles operator+(LookAngles other) const { return {right + other.right, up + other.up}; }
    LookAngles operator-(LookAngles other) const { return {right - other.right, up - other.up}; }
};

/// How far eyes turn in their sockets.
LookAngles ForEyes(LookAngles wanted);

}
