#pragma once

#include "engine/math/Color.h"

namespace merivo {

/// The colours that documents call by name: "ink".
class Palette {
public:
    /// Whatever is painted with it follows in the next frame.
    static void SetColor(std::string_view name, Color color);
    static std::optional<Color> Find(std::string_view name);
    /// Counts the changes.
    static unsigned Version();
};

/// A colour as documents write it: "#1D2B3E", or one of the palette. "ink 50%" lets through half of what is behind.
class Paint {
public:
    constexpr Paint(Color color = Color::White()) : color(color) {}
    static std::optional<Paint> Parse(std::string_view text);

    operator Color() const { return name ? Named() : color; }

private:
    Color Named() const;

    Color color;       ///< what that of the palette is multiplied with, if it is one
    uint16_t name = 0; ///< its number there, from 1 on
};

}
