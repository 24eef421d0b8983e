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
        nearest = std::numeric_limits<float>::infinity();
        since = Clock::Time();
    }
    /// To be asked in each frame of the walk.
    bool IsTooLong(const NavAgent& walker) {
        // Who finds somebody in their way steps to and fro before them, and gets nowhere.
        constexpr float Progress = 0.1f, Dance = 1;
        const float left = walker.RemainingDistance();
        if (left < nearest - Progress || Distance(place, walker.Host().Position()) > Dance) {
            Begin(walker.Host());
            nearest = left;
        }
        return Clock::Time() - since > (std::isfinite(left) ? 10 : 3);
    }

    /// Somebody else stands where they want to go, and they are as near as they get. Good after `IsTooLong`.
    bool IsBesideGoal(const NavAgent& walker) const {
        constexpr float Beside = 1.2f, Notice = 1;
        return walker.RemainingDistance() < walker.StoppingDistance() + Beside && Clock::Time() - since > Notice;
    }

private:
    Vector3 place;
    float nearest = 0; ///< that they have come to their goal since then
    double since = 0;
};

}
