/*
 * Turns its object towards random rotations, one after another, and at last to the default one.
 * Wobble sets the count and the first target; Update turns by one step a frame and picks the next
 * target on arrival. CenterTargetRotation ends the picking but not the turning, so the object
 * still travels back.
 */
#include "minigames/portrait/effects/UiWobble.h"

#include "engine/math/Random.h"
#include "engine/time/Clock.h"

namespace merivo::portrait {

void UiWobble::Describe(TypeBuilder<UiWobble>& type) {
    type.Field("baseMaxDeltaDegree", &UiWobble::baseMaxDeltaDegree)
        .Field("reverberations", &UiWobble::reverberations)
        .Field("OriginX", &UiWobble::originX)
        .Field("RangeX", &UiWobble::rangeX)
        .Field("OriginY", &UiWobble::originY)
        .Field("RangeY", &UiWobble::rangeY)
        .Field("OriginZ", &UiWobble::originZ)
        .Field("RangeZ", &UiWobble::rangeZ);
}

void UiWobble::Wobble(float impact) {
    remainingImpact = impact;
    remainingReverbs = reverberations;
    RandomizeTargetRotation();
    isWobbling = true;
}

void UiWobble::CenterTargetRotation() {
    isWobbling = false;
    targetRotation = {};
}

void UiWobble::RandomizeTargetRotation() {
    auto within = [](float middle, float reach) { return Random::Range(middle - reach, middle + reach); };
    targetRotation = Quaternion::Euler({within(originX, rangeX), within(originY, rangeY), within(originZ, rangeZ)});
}

void UiWobble::HandleReverb() {
    if (--remainingReverbs <= 0) CenterTargetRotation();
}

void UiWobble::Update() {
    constexpr float near = 0.01f;
    const float way = AngleBetween(Host().Rotation(), targetRotation);
    if (way >= near) {
        const bool isThere = way <= DampedDeltaDegree();
        // The last step lands exactly on the target. Before that, a step of 2 degrees with 8 to go
        // covers a quarter of the way.
        Host().SetRotation(isThere ? targetRotation
                                   : Slerp(Host().Rotation(), targetRotation, DampedDeltaDegree() / way));
        if (!isThere) return;
    }
    if (!isWobbling) return;
    RandomizeTargetRotation();
    // Has to follow the new target, which it replaces by the centre when the count is used up: 4
    // reverberations give four random targets, then rest.
    HandleReverb();
}

}
