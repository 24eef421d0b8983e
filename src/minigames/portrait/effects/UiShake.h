#pragma once

#include "engine/events/Action.h"
#include "engine/scene/SceneObject.h"

namespace merivo::portrait {

/// Shakes its object about its place for a while.
class UiShake final : public Component {
    TYPE(UiShake, Component)
    static void Describe(TypeBuilder<UiShake>& type);

public:
    /// `damping` tells how fast both time and strength go by. Once more starts it anew, from
    /// where it is just then.
    void Shake(float seconds, float strength, float dampingFactor, Action<> whenOver = {});
    /// As it is set, or as the last one was.
    void DefaultShake() { Shake(duration, amount, damping); }

protected:
    void Update() override;

private:
    float duration = 0, amount = 0.7f, damping = 1;
    Vector3 originalPosition;
    float remainingDuration = 0, remainingAmount = 0;
    bool isShaking = false;
    Action<> onComplete;
};

}
