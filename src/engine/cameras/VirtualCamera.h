#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// A view that the main camera can take. The enabled one with the highest priority is live, and among equals the one
/// that was enabled last.
class VirtualCamera final : public Component {
    TYPE(VirtualCamera, Component)
    static void Describe(TypeBuilder<VirtualCamera>& type);

public:
    int Priority() const { return priority; }
    void SetPriority(int value) { priority = value; }
    /// Vertical, in degrees.
    float FieldOfView() const { return fieldOfView; }
    void SetFieldOfView(float value) { fieldOfView = value; }

    /// None leaves the object where it is.
    const Ref<SceneObject>& Follow() const { return follow; }
    void SetFollow(const Ref<SceneObject>& value) { follow = value; }
    /// Where it stands as seen from there, in the world's directions.
    Vector3 FollowOffset() const { return followOffset; }
    void SetFollowOffset(Vector3 value) { followOffset = value; }
    /// Degrees by which the offset is turned about the one it follows.
    void SetHeadingBias(float value) { headingBias = value; }

    /// None leaves the object turned as it is.
    const Ref<SceneObject>& LookAt() const { return lookAt; }
    void SetLookAt(const Ref<SceneObject>& value) { lookAt = value; }
    /// What is kept in the middle, as seen from there by someone who faces the camera: z is towards it.
    Vector3 AimOffset() const { return aimOffset; }
    void SetAimOffset(Vector3 value) { aimOffset = value; }
    /// Degrees by which that may leave the middle until the camera turns after it.
    float Patience() const { return patience; }
    void SetPatience(float value) { patience = value; }
    /// How far to its right it looks past where it is turned, for each metre ahead.
    float Aside() const { return aside; }
    void SetAside(float value) { aside = value; }

    /// All there are, switched on or not, in the order in which they were created.
    static const std::vector<Ref<VirtualCamera>>& All();
    /// The one to show; none when all are switched off.
    static Ref<VirtualCamera> Highest();

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend class CameraBrain;
    /// Moves the object after what it follows and looks at.
    void Move(float deltaTime);

    int priority = 10;
    float fieldOfView = 60;
    Ref<SceneObject> follow, lookAt;
    Vector3 followOffset{0, 0, -1}, aimOffset;
    float headingBias = 0, patience = 0, aside = 0;
    float damping = 0.3f; ///< seconds in which it comes after its targets
    bool isFresh = true;  ///< it was off, or not shown: it starts at its place
};

}
