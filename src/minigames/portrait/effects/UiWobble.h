#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace merivo::portrait {

/// Lets its object turn this way and that for a while after a blow.
class UiWobble final : public Component {
    TYPE(UiWobble, Component)
    static void Describe(TypeBuilder<UiWobble>& type);

public:
    /// In degrees, by which it turns faster this time.
    void Wobble(float impact);
    /// Lets it come to rest.
    void CenterTargetRotation();
    void RandomizeTargetRotation();
    /// One turn less is left.
    void HandleReverb();
    Quaternion TargetRotation() const { return targetRotation; }
    /// The step of a frame.
    float DampedDeltaDegree() const { return baseMaxDeltaDegree + remainingImpact; }

protected:
    void Update() override;

private:
    float baseMaxDeltaDegree = 1; ///< in a frame
    int reverberations = 4;       ///< how often it turns back
    float originX = 0, originY = 0, originZ = 0, rangeX = 10, rangeY = 10, rangeZ = 5;
    float remainingImpact = 0;
    int remainingReverbs = 0;
    bool isWobbling = false;
    Quaternion targetRotation;
};

}
