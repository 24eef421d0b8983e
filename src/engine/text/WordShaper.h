#pragma once

#include <span>

#include "engine/text/FontFace.h"
#include "engine/text/FontFamily.h"

namespace merivo {

/// A glyph of a word in reading order. Lengths are in font sizes.
struct ShapedGlyph {
    uint32_t glyph;
    uint16_t face;
    uint16_t character; ///< the first one in the word that it stands for
    float advance;
    float x, y; ///< where it is drawn, from the pen
};

struct WordStyle {
    const FontFamily* font;
    bool bold, italic, rightToLeft;
    HanForms han;
};

/// Turns words into glyphs and remembers them, at every size. The result holds until the next call.
std::span<const ShapedGlyph> ShapeWord(std::u32string_view word, const WordStyle& style);

}
