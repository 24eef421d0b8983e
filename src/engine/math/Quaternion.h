#pragma once

#include "engine/math/Vector.h"

namespace merivo {

/// A rotation in the left-handed world: x right, y up, z forward.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    /// Degrees about z, then x, then y.
    static Quaternion Euler(Vector3 degrees);
    static Quaternion About(Vector3 axis, float degrees);
    /// Turns forward (z) to `forward`, keeping `up` as upright as it can be.
    static Quaternion Looking(Vector3 forward, Vector3 up = {0, 1, 0});

    constexpr bool operator==(const Quaternion&) const = default;
    Quaternion operator*(const Quaternion& other) const;
    Vector3 operator*(Vector3 vector) const;

    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;
    /// Angles from 0 to 360.
    Vector3 EulerAngles() const;
};

/// The shorter way round, at constant speed.
Quaternion Slerp(Quaternion from, Quaternion to, float share);
float AngleBetween(Quaternion a, Quaternion b);

}
