#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/math/Numbers.h"

namespace merivo {

/// Red, green, blue and alpha from 0 to 1, not multiplied by alpha.
struct Color {
    float r = 0, g = 0, b = 0, a = 0;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }
    static constexpr Color Red() { return {1, 0, 0, 1}; }
    static constexpr Color Green() { return {0, 1, 0, 1}; }
    static constexpr Color Blue() { return {0, 0, 1, 1}; }
    static constexpr Color Yellow() { return {1, 235 / 255.0f, 4 / 255.0f, 1}; }
    static constexpr Color Gray() { return {0.5f, 0.5f, 0.5f, 1}; }

    /// #RGB, #RGBA, #RRGGBB, #RRGGBBAA, or one of the names that texts use ("red", "darkblue" …).
    static std::optional<Color> Parse(std::string_view text);

    constexpr bool operator==(const Color&) const = default;
    constexpr Color operator*(Color other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    constexpr Color operator*(float factor) const { return {r * factor, g * factor, b * factor, a * factor}; }
    constexpr Color operator+(Color other) const { return {r + other.r, g + other.g, b + other.b, a + other.a}; }
    constexpr Color operator-(Color other) const { return {r - other.r, g - other.g, b - other.b, a - other.a}; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

/// The form of pictures and vertices, a byte for each part.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;

    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    constexpr Color32(Color color) : r(Byte(color.r)), g(Byte(color.g)), b(Byte(color.b)), a(Byte(color.a)) {}

    constexpr bool operator==(const Color32&) const = default;
    constexpr operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }

private:
    static constexpr uint8_t Byte(float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); }
};

constexpr Color Lerp(Color from, Color to, float share) { return from + (to - from) * Clamp01(share); }

/// "RGBA(1.000, 0.500, 0.000, 1.000)", the form in which log lines show it.
std::string ToText(Color color);

}
