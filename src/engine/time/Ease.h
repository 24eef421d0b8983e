#pragma once

#include <functional>

namespace merivo {

/// How a tween speeds up and slows down. Stored presets hold the numbers.
enum class Ease {
    Unset,
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Flash,
    InFlash,
    OutFlash,
    InOutFlash
};

struct EaseParameters {
    /// How far back and elastic eases overshoot; the number of flashes.
    float amplitude = 1.70158f;
    /// Of an elastic swing, as a share of the whole (0: its own default); from -1 to 1, where flashes get weaker.
    float period = 0;
};

/// The share of the way at a share of the time. Starts at 0 and ends at 1, but for an even number of flashes, which end
/// at 0.
float Evaluate(Ease ease, float time, EaseParameters parameters = {});

/// A curve of the app's own, in place of the named ones: the share of the way after so many seconds.
using EaseFunction = std::function<float(float time, float duration, float amplitude, float period)>;

}
