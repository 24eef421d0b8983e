/*
 * Moves its object one step per frame along its own turned x axis and reverses it once it is past
 * the boundary it heads for.
 */
#include "minigames/portrait/effects/DropSpawnerController.h"

#include "engine/time/Clock.h"

namespace merivo::portrait {

void DropSpawnerController::Describe(TypeBuilder<DropSpawnerController>& type) {
    type.Field("leftBoundry", &DropSpawnerController::leftBoundry)
        .Field("rightBoundry", &DropSpawnerController::rightBoundry)
        .Field("speed", &DropSpawnerController::speed);
}

void DropSpawnerController::HandleSpawnerMovement() {
    const float direction = isGoingRight ? 1.0f : -1.0f;
    const Vector3 step = Host().LocalRotation() * Vector3{direction * speed * Clock::DeltaTime(), 0, 0};
    Host().SetLocalPosition(Host().LocalPosition() + step);
    CheckBoundries();
}

void DropSpawnerController::CheckBoundries() {
    const float beyond = Host().LocalPosition().x - TargetBoundry()->LocalPosition().x;
    // At 103, with the right boundary at 100, it turns. From then on the left one counts, so the
    // overshoot doesn't turn it a second time.
    if (isGoingRight ? beyond > 0 : beyond < 0) ChangeDirection();
}

}
