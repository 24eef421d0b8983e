/*
 * Puts its object at a random offset from a stored place in each frame until the time has run out,
 * then moves it back and calls whoever asked.
 */
#include "minigames/portrait/effects/UiShake.h"

#include "engine/math/Random.h"
#include "engine/time/Clock.h"

namespace merivo::portrait {

void UiShake::Describe(TypeBuilder<UiShake>& type) {
    type.Field("duration", &UiShake::duration)
        .Field("amount", &UiShake::amount)
        .Field("damping", &UiShake::damping)
        .Refers(&UiShake::onComplete)
        .Method("DefaultShake", &UiShake::DefaultShake);
}

void UiShake::Shake(float seconds, float strength, float dampingFactor, Action<> whenOver) {
    originalPosition = Host().LocalPosition();
    remainingDuration = duration = seconds;
    remainingAmount = amount = strength;
    damping = dampingFactor;
    // Takes the place of the callback of a shake still under way, which is then not called.
    onComplete = std::move(whenOver);
    isShaking = true;
}

static Vector3 PointInUnitSphere() {
    Vector3 point;
    do point = {Random::Range(-1.0f, 1.0f), Random::Range(-1.0f, 1.0f), Random::Range(-1.0f, 1.0f)};
    while (point.SquaredLength() > 1);
    return point;
}

void UiShake::Update() {
    if (!isShaking) return;
    if (remainingDuration > 0) {
        Host().SetLocalPosition(originalPosition + PointInUnitSphere() * remainingAmount);
        // With a damping of 2, a shake of 1 s is over after 0.5 s. It has to be above 0, or the
        // time never runs out.
        remainingDuration -= Clock::DeltaTime() * damping;
        remainingAmount = std::max(0.0f, remainingAmount - Clock::DeltaTime() * damping);
        return;
    }
    isShaking = false;
    Host().SetLocalPosition(originalPosition);
    // Emptied before the call, so that a callback which starts another shake doesn't lose the one
    // it sets.
    std::exchange(onComplete, {})();
}

}
