#pragma once

#include <optional>

#include "engine/math/Quaternion.h"

namespace merivo {

/// Places points: columns are the images of the axes, the last one is the shift.
struct Matrix {
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}; ///< [column][row]

    static Matrix Placing(Vector3 position, const Quaternion& rotation, Vector3 scale);
    static Matrix Orthographic(float left, float right, float bottom, float top, float near, float far);
    /// `fieldOfView` is vertical, in degrees.
    static Matrix Perspective(float fieldOfView, float aspect, float near, float far);

    Matrix operator*(const Matrix& other) const;
    bool operator==(const Matrix&) const = default;

    Vector3 Point(Vector3 point) const;
    Vector3 Direction(Vector3 direction) const;
    /// Divides by the fourth coordinate, as projections need it.
    Vector3 Project(Vector3 point) const;

    Vector3 Position() const { return {m[3][0], m[3][1], m[3][2]}; }
    /// None for a placement that flattens space, such as a scale with a zero.
    std::optional<Matrix> Inverse() const;
};

}
