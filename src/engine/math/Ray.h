#pragma once

#include "engine/math/Vector.h"

namespace merivo {

struct Ray {
    Vector3 origin;
    Vector3 direction; ///< of length 1

    constexpr Vector3 At(float distance) const { return origin + direction * distance; }
};

/// Points on the side that the normal shows to have a positive distance.
struct Plane {
    Vector3 normal;
    float offset = 0;

    static constexpr Plane Through(Vector3 point, Vector3 normal) { return {normal, -Dot(normal, point)}; }

    constexpr float DistanceTo(Vector3 point) const { return Dot(normal, point) + offset; }
    constexpr Plane operator-() const { return {-normal, -offset}; }
};

}
