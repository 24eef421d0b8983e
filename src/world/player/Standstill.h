#pragma once

#include "engine/navigation/NavAgent.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace merivo {

/// Tells when somebody who walks doesn't get any further: nothing leads there, or others don't step aside.
class Standstill {
public:
    void Begin(const SceneObject& walker) {
        place = walker.Position();
        since = Clock::Time();
    }
    /// To be asked in each frame of the walk.
    bool IsTooLong(const NavAgent& walker) {
        if (Distance(place, walker.Host().Position()) > 0.1f) Begin(walker.Host());
        const bool hasWay = std::isfinite(walker.RemainingDistance());
        return Clock::Time() - since > (hasWay ? 10 : 3);
    }

private:
    Vector3 place;
    double since = 0;
};

}
