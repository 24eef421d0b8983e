/*
 * Writes vectors and colours as text, reads colours from text, and does the longer calculations
 * for rotations and matrices. Rotations are quaternions that the conversions here expect to have
 * length 1; Placing turns one into matrix columns, and points then go through Point, or through
 * Project for a perspective. Products of quaternions and of matrices both apply the right factor
 * first. Matrix elements are addressed as [column][row], so the initializers below list columns,
 * not rows.
 */
#include <charconv>
#include <cstdio>

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

namespace merivo {

std::string ToText(Vector2 vector) {
    // Enough for the largest floats: each takes up to 43 characters with sign, 39 digits, point
    // and two decimals, so two of them with the marks between need 90 and the closing zero.
    char text[96];
    std::snprintf(text, sizeof text, "(%.2f, %.2f)", vector.x, vector.y);
    return text;
}

std::string ToText(Vector3 vector) {
    char text[144];
    std::snprintf(text, sizeof text, "(%.2f, %.2f, %.2f)", vector.x, vector.y, vector.z);
    return text;
}

std::string ToText(Color color) {
    char text[200];
    std::snprintf(text, sizeof text, "RGBA(%.3f, %.3f, %.3f, %.3f)", color.r, color.g, color.b, color.a);
    return text;
}

static std::optional<Color> ParseDigits(std::string_view digits) {
    uint8_t parts[4] = {0, 0, 0, 255};
    // Up to four digits are read singly, more in pairs. The next line then lets through only
    // lengths 3, 4, 6 and 8; an empty text fails there too.
    const size_t width = digits.size() <= 4 ? 1 : 2;
    if (digits.size() != 3 * width && digits.size() != 4 * width) return {};
    for (size_t i = 0; i < digits.size() / width; i++) {
        const char *first = &digits[i * width], *end = first + width;
        // A character that is no hexadecimal digit stops the reading before `end`, even when the
        // digit before it was good.
        if (std::from_chars(first, end, parts[i], 16).ptr != end) return {};
        // 17 is 0x11, so "f80" becomes 255, 136, 0, the same as "ff8800".
        if (width == 1) parts[i] *= 17; // one digit stands for two of it
    }
    return Color32(parts[0], parts[1], parts[2], parts[3]);
}

std::optional<Color> Color::Parse(std::string_view text) {
    if (text.starts_with('#')) return ParseDigits(text.substr(1));

    static constexpr struct {
        std::string_view name;
        Color32 color;
    } names[] = {
        {"aqua", {0, 255, 255}},    {"black", {0, 0, 0}},           {"blue", {0, 0, 255}},
        {"brown", {165, 42, 42}},   {"cyan", {0, 255, 255}},        {"darkblue", {0, 0, 160}},
        {"fuchsia", {255, 0, 255}}, {"green", {0, 128, 0}},         {"grey", {128, 128, 128}},
        {"gray", {128, 128, 128}},  {"lightblue", {173, 216, 230}}, {"lime", {0, 255, 0}},
        {"magenta", {255, 0, 255}}, {"maroon", {128, 0, 0}},        {"navy", {0, 0, 128}},
        {"olive", {128, 128, 0}},   {"orange", {255, 165, 0}},      {"purple", {128, 0, 128}},
        {"red", {255, 0, 0}},       {"silver", {192, 192, 192}},    {"teal", {0, 128, 128}},
        {"white", {255, 255, 255}}, {"yellow", {255, 255, 0}},
    };
    // Only `text` is lowered, so the names in the table must be in small letters. The comparison
    // includes the length, and a mere beginning such as "dark" finds nothing.
    for (auto& [name, color] : names)
        if (std::equal(text.begin(), text.end(), name.begin(), name.end(),
                       [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a + 32 : a) == b; }))
            return color;
    return {};
}

Quaternion Quaternion::About(Vector3 axis, float degrees) {
    // A quaternion holds the sine and cosine of half the angle: 90 degrees about y give (0, 0.707,
    // 0, 0.707). An axis too short to normalize leaves x, y and z at 0, which turns nothing.
    float half = ToRadians(degrees) / 2;
    axis = axis.Normalized() * std::sin(half);
    return {axis.x, axis.y, axis.z, std::cos(half)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    // EulerAngles takes the angles apart on the assumption of this very order; change both
    // together.
    return About({0, 1, 0}, degrees.y) * About({1, 0, 0}, degrees.x) * About({0, 0, 1}, degrees.z);
}

Quaternion Quaternion::Looking(Vector3 forward, Vector3 up) {
    forward = forward.Normalized();
    if (forward == Vector3{}) return {};
    Vector3 right = Cross(up, forward).Normalized();
    // `up` is parallel to `forward` or zero, so any upright will do. The substitute axis is chosen
    // so that it can't be nearly parallel to `forward` as well.
    if (right == Vector3{})
        right = Cross(std::abs(forward.y) < 0.9f ? Vector3{0, 1, 0} : Vector3{0, 0, 1}, forward).Normalized();
    // The given `up` may lean towards `forward`; this one is at right angles to both others, as
    // the conversion below needs.
    up = Cross(forward, right);

    // The three axes form a rotation matrix, whose trace is 4w² - 1. Each branch divides by four
    // times a component that is large enough, since a division by one near zero would lose
    // precision. For forward (0, 0, -1) the trace is -1 and up.y is the largest, so s is 4 and the
    // result (0, 1, 0, 0), half a turn about y.
    float trace = right.x + up.y + forward.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4};
    }
    if (right.x > up.y && right.x > forward.z) {
        float s = std::sqrt(1 + right.x - up.y - forward.z) * 2;
        return {s / 4, (right.y + up.x) / s, (forward.x + right.z) / s, (up.z - forward.y) / s};
    }
    if (up.y > forward.z) {
        float s = std::sqrt(1 + up.y - right.x - forward.z) * 2;
        return {(right.y + up.x) / s, s / 4, (up.z + forward.y) / s, (forward.x - right.z) / s};
    }
    float s = std::sqrt(1 + forward.z - right.x - up.y) * 2;
    return {(forward.x + right.z) / s, (up.z + forward.y) / s, s / 4, (right.y - up.x) / s};
}

// Turns by `o` first and then by this one; swapping the factors generally gives another rotation.
Quaternion Quaternion::operator*(const Quaternion& o) const {
    return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y - x * o.z + y * o.w + z * o.x,
            w * o.z + x * o.y - y * o.x + z * o.w, w * o.w - x * o.x - y * o.y - z * o.z};
}

Vector3 Quaternion::operator*(Vector3 vector) const {
    Vector3 axis{x, y, z};
    // A shorter form of turning by the quaternion and its inverse, which holds only for length 1.
    Vector3 twice = Cross(axis, vector) * 2;
    return vector + twice * w + Cross(axis, twice);
}

Quaternion Quaternion::Normalized() const {
    float length = std::sqrt(x * x + y * y + z * z + w * w);
    // Zero becomes the rotation that turns nothing, whereas a zero vector stays zero.
    return length > 0 ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

Vector3 Quaternion::EulerAngles() const {
    // Brings negative angles into the range, such as -30 to 330.
    auto turn = [](float radians) {
        float degrees = ToDegrees(radians);
        return degrees < 0 ? degrees + 360 : degrees;
    };
    // The sine of the angle about x. Values near or, by rounding, beyond 1 leave in the next
    // branch, so that asin never gets them.
    float sine = 2 * (w * x - y * z);
    if (std::abs(sine) > 0.99999f) // looking straight up or down: yaw and roll turn about the same axis
        return {turn(std::copysign(Pi / 2, sine)), turn(2 * std::atan2(y, w)), 0};
    return {turn(std::asin(sine)), turn(std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))),
            turn(std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)))};
}

Quaternion Slerp(Quaternion from, Quaternion to, float share) {
    share = Clamp01(share);
    float cosine = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
    // A quaternion and its negative are the same rotation; a negative cosine means that the other
    // sign is nearer.
    if (cosine < 0) to = {-to.x, -to.y, -to.z, -to.w}, cosine = -cosine;
    float a = 1 - share, b = share;
    // For nearly equal rotations the sine approaches 0, so the plain shares stay as weights, and
    // normalizing repairs the length. Otherwise, a quarter of the way through a 90 degree turn
    // gives an angle of 45 degrees and weights of about 0.786 and 0.276, which make 22.5 degrees.
    if (cosine < 0.9995f) {
        float angle = std::acos(cosine), sine = std::sin(angle);
        a = std::sin(a * angle) / sine;
        b = std::sin(b * angle) / sine;
    }
    return Quaternion{a * from.x + b * to.x, a * from.y + b * to.y, a * from.z + b * to.z, a * from.w + b * to.w}
        .Normalized();
}

float AngleBetween(Quaternion a, Quaternion b) {
    // The sign is dropped because both signs mean the same rotation, and the limit keeps rounding
    // from pushing acos out of its range. The result lies between 0 and 180.
    float cosine = std::min(1.0f, std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w));
    return ToDegrees(2 * std::acos(cosine));
}

Matrix Matrix::Placing(Vector3 position, const Quaternion& rotation, Vector3 scale) {
    // Scales along the object's own axes before turning; the shift comes last and is affected by
    // neither.
    Vector3 right = rotation * Vector3{scale.x, 0, 0}, up = rotation * Vector3{0, scale.y, 0},
            forward = rotation * Vector3{0, 0, scale.z};
    return {{{right.x, right.y, right.z, 0},
             {up.x, up.y, up.z, 0},
             {forward.x, forward.y, forward.z, 0},
             {position.x, position.y, position.z, 1}}};
}

// Maps the box to -1 to 1 on each axis: with left 0 and right 200, x = 50 becomes 50 / 100 - 1 =
// -0.5. The two limits of an axis must differ.
Matrix Matrix::Orthographic(float left, float right, float bottom, float top, float near, float far) {
    return {{{2 / (right - left), 0, 0, 0},
             {0, 2 / (top - bottom), 0, 0},
             {0, 0, 2 / (far - near), 0},
             {(left + right) / (left - right), (bottom + top) / (bottom - top), (near + far) / (near - far), 1}}};
}

Matrix Matrix::Perspective(float fieldOfView, float aspect, float near, float far) {
    float scale = 1 / std::tan(ToRadians(fieldOfView) / 2);
    // The 1 in the third column copies z into the fourth coordinate, by which Project divides.
    // Depth then runs from -1 at `near` to 1 at `far`: with 1 and 3 it is (2z - 3) / z.
    return {{{scale / aspect, 0, 0, 0},
             {0, scale, 0, 0},
             {0, 0, (far + near) / (far - near), 1},
             {0, 0, -2 * far * near / (far - near), 0}}};
}

Matrix Matrix::operator*(const Matrix& other) const {
    Matrix result;
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 4; row++) {
            float sum = 0;
            // Each column of the result is that column of `other` sent through this matrix.
            for (int i = 0; i < 4; i++) sum += m[i][row] * other.m[column][i];
            result.m[column][row] = sum;
        }
    return result;
}

// Leaves out the shift but keeps the scale, so a direction of length 1 may come out with another
// length.
Vector3 Matrix::Direction(Vector3 d) const {
    return {m[0][0] * d.x + m[1][0] * d.y + m[2][0] * d.z, m[0][1] * d.x + m[1][1] * d.y + m[2][1] * d.z,
            m[0][2] * d.x + m[1][2] * d.y + m[2][2] * d.z};
}

// Ignores the fourth row, which is right for placements but not for a perspective.
Vector3 Matrix::Point(Vector3 point) const { return Direction(point) + Position(); }

Vector3 Matrix::Project(Vector3 point) const {
    float w = m[0][3] * point.x + m[1][3] * point.y + m[2][3] * point.z + m[3][3];
    // A point level with the eye of a perspective has no image and gives zero instead of
    // infinities.
    return w != 0 ? Point(point) / w : Vector3{};
}

std::optional<Matrix> Matrix::Inverse() const {
    // Gauss and Jordan with the largest pivot of each column, in double: UI scales differ by many powers of ten.
    double a[4][8];
    // Turns [column][row] into rows, with the identity to the right. The steps that make the left
    // half the identity make the right half the inverse.
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++) a[row][column] = m[column][row], a[row][column + 4] = row == column;
    for (int column = 0; column < 4; column++) {
        int pivot = column;
        for (int row = column + 1; row < 4; row++)
            if (std::abs(a[row][column]) > std::abs(a[pivot][column])) pivot = row;
        if (std::abs(a[pivot][column]) < 1e-12) return {};
        std::swap(a[pivot], a[column]);
        // Runs backwards so that the divisor, at i = column, changes last; the elimination below
        // does the same with its factor. Columns further left are already 0 in this row.
        for (int i = 7; i >= column; i--) a[column][i] /= a[column][column];
        for (int row = 0; row < 4; row++)
            if (row != column)
                for (int i = 7; i >= column; i--) a[row][i] -= a[row][column] * a[column][i];
    }
    Matrix inverse;
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++) inverse.m[column][row] = static_cast<float>(a[row][column + 4]);
    return inverse;
}

}
