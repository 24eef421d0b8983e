#pragma once

#include <optional>
#include <vector>

#include "engine/math/Rect.h"

namespace merivo {

/// From one point to another.
struct Line {
    Vector2 from, to;

    /// Where the two cross, with each coordinate half a unit further from zero; none when they are parallel.
    std::optional<Vector2> IntersectWith(const Line& other) const;
    /// Adds the point where a line meets the one from the first point to the second, if it does.
    static void AddIfIntersect(const Line& line, float x1, float y1, float x2, float y2,
                               std::vector<Vector2>& resultCollection);
    /// With the lower, right, upper and left edge, in this order. A corner can come twice.
    std::vector<Vector2> GetIntersections(const Rect& rect) const;
};

/// Strictly between the two, whichever is the larger.
constexpr bool IsBetween(float value, float a, float b) { return (a < value && value < b) || (b < value && value < a); }
/// -1 below the range, 0 inside, 1 above. Its bounds count as above; everything is below an empty range.
constexpr int IsBetweenCompare(float value, float a, float b) {
    return IsBetween(value, a, b) ? 0 : a == b || value < std::min(a, b) ? -1 : 1;
}

}
