#pragma once

#include "engine/math/Curve.h"

namespace merivo {

/// A stop of a gradient, for meshes: they need one colour for each place at which the colour or the alpha changes.
struct AlphaColor {
    Color color;
    std::optional<float> alpha;

    Color GetColor() const { return color.WithAlpha(alpha.value_or(1)); }
    std::string ToText() const { return merivo::ToText(GetColor()); }

    /// By hundredths of the way; 0 and 100 are always there. The outermost colours reach the ends with their alphas, so
    /// there one stop can stand at two places. An override takes the place of all colours, but not of their alphas.
    using Stops = std::map<int, std::shared_ptr<AlphaColor>>;
    static Stops CreateDictionaryFromGradient(const Gradient& gradient, std::optional<Color> overrideColor);
};

/// With the alphas of the two colours.
Gradient GradientBetween(Color start, Color end);

}
