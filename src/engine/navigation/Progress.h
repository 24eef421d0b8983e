#pragma once

#include <limits>

#include "engine/time/Clock.h"

namespace merivo {

/// For how long somebody who walks has come no nearer to their goal.
class Progress {
public:
    /// Who comes nearer by less than that gets nowhere.
    explicit Progress(float step) : step(step) {}

    /// Of a walk, or of what is left of it after a stop.
    void Begin() {
        nearest = std::numeric_limits<float>::infinity();
        ForgetTime();
    }
    /// In each frame of the walk: how far it still is.
    void Follow(float distance) {
        if (!(distance < nearest - step)) return;
        nearest = distance;
        ForgetTime();
    }
    /// No time has passed so far, and still only who comes nearer than ever gets anywhere.
    void ForgetTime() { since = Clock::Time(); }
    double Seconds() const { return Clock::Time() - since; }

private:
    float step, nearest = std::numeric_limits<float>::infinity();
    double since = 0;
};

}
