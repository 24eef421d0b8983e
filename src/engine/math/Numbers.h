#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace merivo {

constexpr float Pi = 3.14159265358979f;

constexpr float Clamp01(float value) { return value < 0 ? 0 : value > 1 ? 1 : value; }

/// Between `from` and `to`; a share outside 0 to 1 counts as the nearer end.
constexpr float Lerp(float from, float to, float share) { return from + (to - from) * Clamp01(share); }

inline bool Approximately(float a, float b) {
    return std::abs(b - a) <
           std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

/// Without its fraction. Authors write enormous numbers for "no limit": those become the largest whole one.
constexpr int Truncated(float value) {
    using Limits = std::numeric_limits<int>;
    constexpr auto end = -static_cast<float>(Limits::min());
    if (value <= -end) return Limits::min();
    return value < end ? static_cast<int>(value) : Limits::max();
}

constexpr float ToRadians(float degrees) { return degrees * (Pi / 180); }
constexpr float ToDegrees(float radians) { return radians * (180 / Pi); }

}
