/*
 * Finds the joints of a body by name and turns them on top of the pose that clips give. Joints
 * have to be made while the body rests, since they take their idea of ahead from that moment. In
 * each frame Begin comes before the turns and End after them. Reach uses such turns to bring the
 * end of an arm or leg to a place.
 */
#include "engine/animation/BodyJoints.h"

namespace merivo {

Joint::Joint(const Ref<SceneObject>& object, const Quaternion& body) : object(object) {
    // The turn from the joint's own axes to those of the body, so that Facing is the body's
    // rotation at rest however the bone itself is laid.
    if (object) facing = object->Rotation().Inverse() * body;
}

void Joint::Begin() {
    // If the rotation is still the one End saw, no clip has written since, and the pose from
    // before the turns comes back. Without this they would add up from frame to frame.
    if (object->LocalRotation() == left) object->SetLocalRotation(posed);
    else posed = object->LocalRotation();
}

void Joint::End() { left = object->LocalRotation(); }

Ref<SceneObject> FindJoint(const SceneObject& body, std::string_view name) {
    for (auto& child : body.Children()) {
        if (child->Name() == name) return child;
        // Goes down a whole branch before the next sibling, so the first match is the first in
        // depth. The body itself isn't tested.
        if (auto found = FindJoint(*child, name)) return found;
    }
    return {};
}

BodyJoints::BodyJoints(const SceneObject& body) {
    Quaternion ahead = body.Rotation();
    auto find = [&](std::string_view name) { return Joint(FindJoint(body, name), ahead); };
    spine = find("Spine"), chest = find("Chest"), neck = find("Neck"), head = find("Head");
    eyes = {find("LeftEye"), find("RightEye")};
    arms = {Limb{find("LeftUpperArm"), find("LeftLowerArm"), find("LeftHand"), 1},
            Limb{find("RightUpperArm"), find("RightLowerArm"), find("RightHand"), 1}};
    legs = {Limb{find("LeftUpperLeg"), find("LeftLowerLeg"), find("LeftFoot"), -1},
            Limb{find("RightUpperLeg"), find("RightLowerLeg"), find("RightFoot"), -1}};
}

/// The shortest turn from one direction to another.
static Quaternion TurnBetween(Vector3 from, Vector3 to) {
    Vector3 axis = Cross(from.Normalized(), to.Normalized());
    return Quaternion::About(axis, ToDegrees(std::atan2(axis.Length(), Dot(from.Normalized(), to.Normalized()))));
}

void Reach(BodyJoints::Limb& limb, Vector3 place, float weight) {
    Vector3 start = limb.upper.Position(), middle = limb.lower.Position(), end = limb.end.Position();
    place = Lerp(end, place, weight);
    float upper = Distance(start, middle), lower = Distance(middle, end);
    if (upper < 1e-4f || lower < 1e-4f) return;
    // A little before it is straight, else it would snap.
    float reach = std::clamp(Distance(start, place), std::abs(upper - lower) * 1.001f, (upper + lower) * 0.999f);

    // The law of cosines gives the angle at the middle joint: lengths 3 and 4 with a reach of 5
    // make a cosine of 0, which is 90 degrees.
    float cosine = (upper * upper + lower * lower - reach * reach) / (2 * upper * lower);
    float bend = std::acos(std::clamp(cosine, -1.0f, 1.0f));
    Vector3 axis = Cross(start - middle, end - middle);
    float now = std::atan2(axis.Length(), Dot(start - middle, end - middle));
    axis = axis / (upper * lower) + limb.upper.Facing() * Vector3{limb.bend * 0.02f, 0, 0}; // for one that is straight
    limb.lower.Turn(Quaternion::About(axis, ToDegrees(bend - now)));
    // Has to come after the bend, because it reads where the end is now and swings the whole limb
    // from there towards the place.
    limb.upper.Turn(TurnBetween(limb.end.Position() - start, place - start));
}

LookAngles LookAngles::Of(Vector3 direction) {
    // Right is measured from z towards x: (1, 0, 1) gives 45 right and 0 up.
    direction = direction.Normalized();
    return {ToDegrees(std::atan2(direction.x, direction.z)),
            ToDegrees(std::asin(std::clamp(direction.y, -1.0f, 1.0f)))};
}

LookAngles LookAngles::Within(float mostRight, float mostUp, float mostDown) const {
    // The limit downwards is given as a positive number: with 14, an `up` of -20 becomes -14.
    return {std::clamp(right, -mostRight, mostRight), std::clamp(up, -mostDown, mostUp)};
}

LookAngles ForEyes(LookAngles wanted) { return wanted.Within(22, 12, 14); }

}
