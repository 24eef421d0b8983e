#pragma once

#include "engine/physics2d/Body2D.h"

namespace merivo::portrait {

/// Keeps its body drifting: neither too slow nor too fast.
class RandomForceApplier final : public Component {
    TYPE(RandomForceApplier, Component)
    static void Describe(TypeBuilder<RandomForceApplier>& type);

public:
    /// The way it goes, or one by chance when it rests.
    Vector2 GetDirection() const;

protected:
    void Started() override { Push(); }
    void FixedUpdate() override;

private:
    /// Gives it a new speed.
    void Push();

    float tickInterval = 0.5f; ///< between two looks at its speed
    float minForce = 60, maxForce = 120, minMagnitude = 40, maxMagnitude = 160;
    float lastTick = 0;
};

}
