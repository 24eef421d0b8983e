#pragma once

#include <optional>
#include <string_view>

#include "engine/drawing/Sprite.h"

namespace merivo {

constexpr Color WithAlphaModifier(Color color, float modifier) { return color.WithAlpha(color.a * modifier); }

/// Content writes colours with their alpha first: "#80FF0000", "80FF0000" and "#8F00" are half transparent reds.
std::optional<Color> TryParseArgbHexString(std::string_view argb);

/// The whole texture around its middle, one unit for each pixel.
inline Ref<Sprite> ToSprite(const Ref<Texture>& texture) { return New<Sprite>(texture, Vector2{0.5f, 0.5f}, 1.0f); }

}
