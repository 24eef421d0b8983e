/*
 * Looks at its body's speed at intervals and, when that is outside a band, replaces the velocity
 * with one of random size in the same direction.
 */
#include "minigames/portrait/effects/RandomForceApplier.h"

#include "engine/math/Random.h"
#include "engine/time/Clock.h"

namespace merivo::portrait {

void RandomForceApplier::Describe(TypeBuilder<RandomForceApplier>& type) {
    type.Needs<Body2D>()
        .Field("tickInterval", &RandomForceApplier::tickInterval)
        .Field("minForce", &RandomForceApplier::minForce)
        .Field("maxForce", &RandomForceApplier::maxForce)
        .Field("minMagnitude", &RandomForceApplier::minMagnitude)
        .Field("maxMagnitude", &RandomForceApplier::maxMagnitude);
}

void RandomForceApplier::FixedUpdate() {
    const float now = static_cast<float>(Clock::Time());
    if (now <= lastTick + tickInterval) return;
    lastTick = now;
    const float speed = GetComponent<Body2D>()->Velocity().Length();
    // By default 40 to 160 is left alone and a push gives 60 to 120, so a pushed body starts
    // inside the band.
    if (speed < minMagnitude || speed > maxMagnitude) Push();
}

void RandomForceApplier::Push() {
    GetComponent<Body2D>()->SetVelocity(GetDirection().Normalized() * Random::Range(minForce, maxForce));
}

Vector2 RandomForceApplier::GetDirection() const {
    if (const Vector2 velocity = GetComponent<Body2D>()->Velocity(); velocity != Vector2()) return velocity;
    const Vector2 random{static_cast<float>(Random::Range(-10, 10)), static_cast<float>(Random::Range(-10, 10))};
    // A zero vector has no direction to normalize, so two zeros drawn by chance become a diagonal.
    return random == Vector2() ? Vector2{1, 1} : random;
}

}
