#pragma once

#include "engine/animation/AnimationHandlers.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace merivo {

class Animator;

/// Turns a head to a point that wanders a little, for those who have no eyes of their own to follow.
class HeadController final : public Component, public IInverseKinematics {
    TYPE(HeadController, Component)
    static void Describe(TypeBuilder<HeadController>& type);

public:
    void LookAround(bool enable);
    /// With `seedPosition` the point moves up or down by chance, at most once in a while.
    void LookAt(Vector3 position, bool seedPosition, float turnTime);
    void SetSeedSizes(Vector2 horizontalIdle, Vector2 verticalIdle, Vector2 lookAt);

    bool Sitting() const { return sitting; }
    void SetSitting(bool value) { sitting = value; }

    void OnInverseKinematics() override;

protected:
    void Started() override;

private:
    Ref<SceneObject> head;
    bool lookAroundFromStart = true, sitting = false;
    float turnTime = 1;
    Vector2 lookAtSeeds{-0.2f, 0.2f}, horizontalIdleSeeds{-5, 1}, verticalIdleSeeds{-2, 0.5f};

    Ref<Animator> animator;
    float animatedBlend = 1, blendTarget = 1, blendSpeed = 0;
    Vector3 lookPoint, randomLookTarget, headVelocity;
    bool isLookingAround = false;
    double nextSeedTime = 0;
};

}
