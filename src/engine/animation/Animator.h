#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/scene/Component.h"

namespace merivo {

enum class Hand { Left, Right };

/// Plays the clips of its controller on the bones below its object, and blends from one to the next.
class Animator final : public Component {
    TYPE(Animator, Component)
    static void Describe(TypeBuilder<Animator>& type);

public:
    const Ref<AnimatorController>& Controller() const { return controller; }
    void SetController(const Ref<AnimatorController>& value);

    // Parameters. Those that no state names are left alone.
    bool HasParameter(std::string_view name) const;
    /// Stays set until a state takes it.
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    float Float(std::string_view name) const;
    void SetFloat(std::string_view name, float value);
    /// Goes there by and by: after `damping` seconds most of the way is done.
    void SetFloat(std::string_view name, float value, float damping, float deltaTime);

    /// At once, without a blend. `start` is a share of the state's length, from 0 to 1. The first layer that has the
    /// state plays it, or the one that is named. One that isn't there is logged.
    void Play(std::string_view state, int layer = AnyLayer, float start = 0);
    static constexpr int AnyLayer = -1;
    /// The one that is shown, or blended from.
    const AnimatorController::State* CurrentState(int layer = 0) const;
    /// The one that is blended to; none between blends. What it plays ends after `length / speed` seconds.
    const AnimatorController::State* NextState(int layer = 0) const;

    // How far the clips of this frame went, in the world; for `IRootMotion`.
    Vector3 DeltaPosition() const { return deltaPosition; }
    Quaternion DeltaRotation() const { return deltaRotation; }

    // For `IInverseKinematics`. What isn't asked for again fades away.
    /// Shares from 0 to 1; `clamp` 0 lets the head turn as far as it can, 1 not at all.
    void SetLookAt(float weight, float body = 0, float head = 1, float eyes = 0, float clamp = 0.5f);
    void SetLookAtPoint(Vector3 point);
    void SetHand(Hand hand, std::optional<Vector3> position, std::optional<Quaternion> rotation, float weight = 1);

    // The engine's calls, once a frame: clips carry the bodies along, and when all have their places, hands and feet
    // find theirs.
    static void PlayAll();
    static void ReachAll();

protected:
    void Enabled() override;
    void Disabled() override;
    void ChildrenChanged() override;
    void Free() override;

private:
    class Playback;
    Playback* Ready() const;

    Ref<AnimatorController> controller;
    std::map<std::string, float> parameters; ///< those it starts with; a trigger with 1 is set
    Vector3 deltaPosition;
    Quaternion deltaRotation;
    Ref<Playback> playback; ///< kept: it is part of this one, and made when it is first needed
};

}
