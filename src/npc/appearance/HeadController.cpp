/*
 * Turns a character's head smoothly towards a point through the Animator's look-at. LookAround and
 * LookAt only set targets: blendTarget for how strongly the look acts and randomLookTarget for
 * where it goes. OnInverseKinematics then moves animatedBlend and lookPoint towards them, frame by
 * frame, and passes both on.
 */
#include "npc/appearance/HeadController.h"

#include "engine/animation/Animator.h"
#include "engine/math/Random.h"
#include "engine/math/SmoothDamp.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace merivo {

void HeadController::Describe(TypeBuilder<HeadController>& type) {
    type.Implements<IInverseKinematics>()
        .Field("head", &HeadController::head)
        .Field("lookAroundFromStart", &HeadController::lookAroundFromStart)
        .Field("sitting", &HeadController::sitting)
        .Field("turnTime", &HeadController::turnTime)
        .Field("lookAtSeeds", &HeadController::lookAtSeeds)
        .Field("horizontalIdleSeeds", &HeadController::horizontalIdleSeeds)
        .Field("verticalIdleSeeds", &HeadController::verticalIdleSeeds)
        .Refers(&HeadController::animator)
        .Method("LookAround", &HeadController::LookAround, {"enable"})
        .Method("LookAt", &HeadController::LookAt, {"position", "seedPosition", "turnTime"})
        .Method("SetSeedSizes", &HeadController::SetSeedSizes, {"horizontalIdle", "verticalIdle", "lookAt"});
}

void HeadController::Started() {
    animator = GetComponent<Animator>();
    LookAround(lookAroundFromStart);
}

void HeadController::LookAround(bool enable) {
    // Both points are set to the same place 10 units ahead, so the look starts straight on.
    // Enabling it again while active doesn't pull the gaze back.
    if (enable && !isLookingAround)
        lookPoint = randomLookTarget = (head ? head->Position() : Host().Position()) + Host().Forward() * 10;
    blendTarget = enable ? 1.0f : 0.0f;
    isLookingAround = enable;
}

void HeadController::LookAt(Vector3 position, bool seedPosition, float seconds) {
    double now = Clock::TimeSinceSceneLoad();
    // Seeded calls are ignored until the pause is over, so the target doesn't jitter when this is
    // called often. If a call at second 10 draws a pause of 2, the next seeded one counts after
    // second 12. Unseeded calls always pass.
    if (seedPosition && now <= nextSeedTime) return;
    blendTarget = 1;
    turnTime = seconds;
    float offset = seedPosition ? Random::Range(lookAtSeeds.x, lookAtSeeds.y) : 0;
    randomLookTarget = position + Vector3{0, offset, 0};
    nextSeedTime = now + Random::Range(1.0f, 3.0f);
}

void HeadController::SetSeedSizes(Vector2 horizontalIdle, Vector2 verticalIdle, Vector2 lookAt) {
    horizontalIdleSeeds = horizontalIdle;
    verticalIdleSeeds = verticalIdle;
    lookAtSeeds = lookAt;
}

void HeadController::OnInverseKinematics() {
    float seconds = Clock::DeltaTime();
    animatedBlend = SmoothDamp(animatedBlend, blendTarget, blendSpeed, 0.5f, seconds);
    // While the blend is this weak, lookPoint stands still too and later resumes from there.
    if (animatedBlend <= 0.1f || !animator) return;
    if (sitting) animator->SetLookAt(animatedBlend, 0, 1, 1);
    else animator->SetLookAt(animatedBlend, 0, 0.5f, 1, 0.75f);
    // Each axis keeps its own velocity between frames, which the smoothing needs to continue its
    // motion.
    lookPoint = {SmoothDamp(lookPoint.x, randomLookTarget.x, headVelocity.x, turnTime, seconds),
                 SmoothDamp(lookPoint.y, randomLookTarget.y, headVelocity.y, turnTime, seconds),
                 SmoothDamp(lookPoint.z, randomLookTarget.z, headVelocity.z, turnTime, seconds)};
    animator->SetLookAtPoint(lookPoint);
}

}
