#pragma once

#include "engine/physics2d/Body2D.h"

namespace merivo::portrait {

/// Keeps its body drifting: neither too slow nor too fast.
class RandomForceApplier final : public Component {
    TYPE(RandomForceApplier, Component)
    static void Describe(TypeBuilder<RandomForceApplier>& type);

protected:
    void Started() override { Push(); }
    void FixedUpdate() override;

private:
    /// Gives it a new speed on its way, or on a way of its own when it rests.
    void Push();
    Vector2 GetDirection() const;

    float tickInterval = 0.5f; ///< between two looks at its speed
    float minForce = 60, maxForce = 120, minMagnitude = 40, maxMagnitude = 160;
    float lastTick = 0;
};

}
