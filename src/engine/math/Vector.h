/*
 * Provides the vectors on which rotations, matrices, rectangles and rays are built. Operators work
 * on each component and return new values; the compound ones are written in terms of them.
 * Lengths, distances and normalizing rest on SquaredLength. A Vector2 converts to a Vector3 by
 * itself, with z = 0, so mixed arguments choose the Vector3 functions.
 */
#pragma once

#include <cmath>
#include <string>

#include "engine/math/Numbers.h"

namespace merivo {

struct Vector2 {
    float x = 0, y = 0;

    // Compares exactly, without tolerance for rounding.
    constexpr bool operator==(const Vector2&) const = default;
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2 operator+(Vector2 other) const { return {x + other.x, y + other.y}; }
    constexpr Vector2 operator-(Vector2 other) const { return {x - other.x, y - other.y}; }
    // Scales each axis by its own factor; the scalar product is Dot.
    constexpr Vector2 operator*(Vector2 other) const { return {x * other.x, y * other.y}; }
    // Divides axis by axis, so neither component of `other` may be 0 if the result is to be
    // finite.
    constexpr Vector2 operator/(Vector2 other) const { return {x / other.x, y / other.y}; }
    constexpr Vector2 operator*(float factor) const { return {x * factor, y * factor}; }
    constexpr Vector2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    constexpr Vector2& operator+=(Vector2 other) { return *this = *this + other; }
    constexpr Vector2& operator-=(Vector2 other) { return *this = *this - other; }
    constexpr Vector2& operator*=(float factor) { return *this = *this * factor; }

    // Lets code handle both axes in one loop. Whatever isn't 0 means y; there is no range check.
    constexpr float operator[](int axis) const { return axis == 0 ? x : y; }
    constexpr float& operator[](int axis) { return axis == 0 ? x : y; }

    // Spares the root where lengths are only compared.
    constexpr float SquaredLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector2 Normalized() const {
        float length = Length();
        // Too short a vector has no dependable direction and becomes zero, which callers can test
        // for, instead of dividing by almost nothing.
        return length > 1e-5f ? *this / length : Vector2{};
    }
};

struct Vector3 {
    // Must stay adjacent and in this order: Crowd passes the address of x to Detour as an array of
    // three floats.
    float x = 0, y = 0, z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // Deliberately not explicit, so that flat points can be given where points in space are
    // expected.
    constexpr Vector3(Vector2 flat, float z = 0) : x(flat.x), y(flat.y), z(z) {}

    constexpr bool operator==(const Vector3&) const = default;
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3 operator+(Vector3 other) const { return {x + other.x, y + other.y, z + other.z}; }
    constexpr Vector3 operator-(Vector3 other) const { return {x - other.x, y - other.y, z - other.z}; }
    constexpr Vector3 operator*(Vector3 other) const { return {x * other.x, y * other.y, z * other.z}; }
    constexpr Vector3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    constexpr Vector3 operator/(float divisor) const { return {x / divisor, y / divisor, z / divisor}; }
    constexpr Vector3& operator+=(Vector3 other) { return *this = *this + other; }
    constexpr Vector3& operator-=(Vector3 other) { return *this = *this - other; }
    constexpr Vector3& operator*=(float factor) { return *this = *this * factor; }

    // Drops z without any projection.
    constexpr Vector2 Flat() const { return {x, y}; }
    constexpr float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector3 Normalized() const {
        float length = Length();
        // Quaternion::Looking relies on this exact zero to notice a missing direction or parallel
        // axes.
        return length > 1e-5f ? *this / length : Vector3{};
    }
};

/// Texture coordinates, tangents and the like.
struct Vector4 {
    // Unlike in a Quaternion, w starts at 0.
    float x = 0, y = 0, z = 0, w = 0;
    constexpr bool operator==(const Vector4&) const = default;
};

constexpr Vector2 operator*(float factor, Vector2 vector) { return vector * factor; }
constexpr Vector3 operator*(float factor, Vector3 vector) { return vector * factor; }

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
// For two vectors of length 1 this is the cosine of the angle between them: 1 in the same
// direction, 0 at right angles, -1 when opposite.
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// At right angles to both, and zero when they are parallel. The order decides the sign: y with z
// gives x, z with y gives -x.
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(Vector2 a, Vector2 b) { return (b - a).Length(); }
inline float Distance(Vector3 a, Vector3 b) { return (b - a).Length(); }

// The share is held between 0 and 1: from (0, 0) to (10, 20), 0.25 gives (2.5, 5) and 1.5 gives
// (10, 20).
constexpr Vector2 Lerp(Vector2 from, Vector2 to, float share) { return from + (to - from) * Clamp01(share); }
constexpr Vector3 Lerp(Vector3 from, Vector3 to, float share) { return from + (to - from) * Clamp01(share); }

/// "(1.00, 2.50)", the form in which log lines show them.
std::string ToText(Vector2 vector);
std::string ToText(Vector3 vector);

}
