#pragma once

#include "engine/math/Numbers.h"

namespace merivo {

/// The next step of a value that follows another one, as on a spring that never swings past it. The caller keeps the
/// speed between the calls. After `smoothTime` seconds the greater part of the way is done.
inline float SmoothDamp(float current, float target, float& speed, float smoothTime, float seconds) {
    if (seconds <= 0) return current;
    const float stiffness = 2 / std::max(0.0001f, smoothTime);
    const float decay = std::exp(-stiffness * seconds);
    const float distance = current - target;
    const float pull = (speed + stiffness * distance) * seconds;
    const float next = target + (distance + pull) * decay;
    speed = (speed - stiffness * pull) * decay;
    if ((target > current) != (next > target)) return next;
    speed = 0;
    return target;
}

}
