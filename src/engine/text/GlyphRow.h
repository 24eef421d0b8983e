#pragma once

#include "engine/text/MarkedText.h"

namespace merivo {

/// A glyph of a text that isn't broken into lines yet. Lengths are in the text's units.
struct RowGlyph {
    enum Traits : uint8_t {
        Blank = 1,
        NewLine = 2,
        StartsCharacter = 4,
        StartsWord = 8,
        CanStartLine = 16,
        CanStretch = 32, ///< a justified line may leave room after it
    };

    uint32_t glyph = 0;
    uint16_t face = 0;
    uint8_t traits = 0;
    uint8_t level = 0; ///< odd where the text runs from right to left
    int character = 0; ///< the first one that it stands for
    int span = 0;
    float size = 0;
    float advance = 0;
    float x = 0, y = 0; ///< where it is drawn, from the pen
    float pen = 0;      ///< its place in the box
    float room = 0;     ///< left after it in a justified line

    bool Is(Traits trait) const { return traits & trait; }
};

/// All glyphs of a text, in reading order.
struct GlyphRow {
    std::vector<RowGlyph> glyphs;
    std::vector<uint8_t> paragraphLevels; ///< of each paragraph; empty when nothing runs from right to left

    void Shape(const MarkedText& text, const TextStyle& style);
    /// What is put behind a line that was cut: an ellipsis or a hyphen, in the look of the glyph before it.
    static RowGlyph Mark(char32_t mark, const RowGlyph& before, const MarkedText& text, const TextStyle& style);
};

}
