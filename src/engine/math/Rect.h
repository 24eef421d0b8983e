/*
 * Describes upright rectangles and boxes and answers questions about their corners and what they
 * contain. Rect and IntRect keep a corner and a size, while Bounds keeps its center and half its
 * size. Between turns two opposite corners into either form, and Min and Max lead back to them.
 * Sizes are not checked, so the corners must come in order.
 */
#pragma once

#include <array>

#include "engine/math/Vector.h"

namespace merivo {

/// An upright rectangle; y grows upwards.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static constexpr Rect Between(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }

    constexpr bool operator==(const Rect&) const = default;

    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {x + width, y + height}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    /// Lower left, upper left, upper right, lower right.
    constexpr std::array<Vector2, 4> Corners() const { return {Min(), {x, y + height}, Max(), {x + width, y}}; }
    // The left and lower edges belong to it, the right and upper ones don't, so a point on the
    // border of two neighbours is in just one.
    constexpr bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    // Rectangles that merely share an edge don't overlap.
    constexpr bool Overlaps(const Rect& other) const {
        return other.x + other.width > x && other.x < x + width && other.y + other.height > y && other.y < y + height;
    }
};

/// Whole pixels of a picture, counted from its lower left corner.
struct IntRect {
    int x = 0, y = 0, width = 0, height = 0;
    constexpr bool operator==(const IntRect&) const = default;
};

/// An upright box in space.
struct Bounds {
    // `extents` reaches from the center to a side: corners at 2 and 6 give center 4 and extents 2.
    Vector3 center, extents;

    static constexpr Bounds Between(Vector3 min, Vector3 max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }

    constexpr bool operator==(const Bounds&) const = default;
    constexpr Vector3 Min() const { return center - extents; }
    constexpr Vector3 Max() const { return center + extents; }
    constexpr Vector3 Size() const { return extents * 2; }
    // Only grows. A default Bounds is the point zero, not nothing, so start from the first point,
    // or zero will be inside too.
    constexpr void Encapsulate(Vector3 point) {
        Vector3 min = Min(), max = Max();
        *this = Between({std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z)},
                        {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z)});
    }
};

}
