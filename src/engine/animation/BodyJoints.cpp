#include "engine/animation/BodyJoints.h"

namespace merivo {

Joint::Joint(const Ref<SceneObject>& object, const Quaternion& body) : object(object) {
    if (object) facing = object->Rotation().Inverse() * body;
}

void Joint::Begin() {
    if (object->LocalRotation() == left) object->SetLocalRotation(posed);
    else posed = object->LocalRotation();
}

void Joint::End() { left = object->LocalRotation(); }

Ref<SceneObject> FindJoint(const SceneObject& body, std::string_view name) {
    for (auto& child : body.Children()) {
        if (child->Name() == name) return child;
        if (auto found = FindJoint(*child, name)) return found;
    }
    return {};
}

BodyJoints::BodyJoints(const SceneObject& body) {
    Quaternion ahead = body.Rotation();
    auto find = [&](std::string_view name) { return Joint(FindJoint(body, name), ahead); };
    spine = find("Spine"), chest = find("Chest"), neck = find("Neck"), head = find("Head");
    eyes = {find("LeftEye"), find("RightEye")};
    arms = {Arm{find("LeftUpperArm"), find("LeftLowerArm"), find("LeftHand")},
            Arm{find("RightUpperArm"), find("RightLowerArm"), find("RightHand")}};
}

/// The shortest turn from one direction to another.
static Quaternion TurnBetween(Vector3 from, Vector3 to) {
    Vector3 axis = Cross(from.Normalized(), to.Normalized());
    return Quaternion::About(axis, ToDegrees(std::atan2(axis.Length(), Dot(from.Normalized(), to.Normalized()))));
}

void Reach(BodyJoints::Arm& arm, Vector3 place, float weight) {
    Vector3 shoulder = arm.upper.Position(), elbow = arm.lower.Position(), hand = arm.hand.Position();
    place = Lerp(hand, place, weight);
    float upper = Distance(shoulder, elbow), lower = Distance(elbow, hand);
    // A little before it is straight, else the elbow would snap.
    float reach = std::clamp(Distance(shoulder, place), std::abs(upper - lower) * 1.001f, (upper + lower) * 0.995f);
    if (upper < 1e-4f || lower < 1e-4f) return;

    float bend =
        std::acos(std::clamp((upper * upper + lower * lower - reach * reach) / (2 * upper * lower), -1.0f, 1.0f));
    Vector3 axis = Cross(shoulder - elbow, hand - elbow);
    float now = std::atan2(axis.Length(), Dot(shoulder - elbow, hand - elbow));
    if (axis.Length() < 1e-4f * upper * lower) axis = arm.upper.Facing() * Vector3{1, 0, 0};
    arm.lower.Turn(Quaternion::About(axis, ToDegrees(bend - now)));
    arm.upper.Turn(TurnBetween(arm.hand.Position() - shoulder, place - shoulder));
}

LookAngles LookAngles::Of(Vector3 direction) {
    direction = direction.Normalized();
    return {ToDegrees(std::atan2(direction.x, direction.z)),
            ToDegrees(std::asin(std::clamp(direction.y, -1.0f, 1.0f)))};
}

LookAngles LookAngles::Within(float mostRight, float mostUp, float mostDown) const {
    return {std::clamp(right, -mostRight, mostRight), std::clamp(up, -mostDown, mostUp)};
}

LookAngles ForEyes(LookAngles wanted) { return wanted.Within(22, 12, 14); }

}
