#pragma once

#include <functional>

namespace merivo {

/// The three eases of a curve. Several enumerations list the same ones, in orders that documents rely on.
#define EASES(Curve) In##Curve, Out##Curve, InOut##Curve

// clang-format off
/// How a tween speeds up and slows down. Stored presets hold the numbers.
enum class Ease {
    Unset, Linear, EASES(Sine), EASES(Quad), EASES(Cubic), EASES(Quart), EASES(Quint), EASES(Expo), EASES(Circ),
    EASES(Elastic), EASES(Back), EASES(Bounce), Flash, EASES(Flash)
};
// clang-format on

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
