#pragma once

#include "engine/math/Insets.h"
#include "engine/text/FontFamily.h"

namespace merivo {

enum class HorizontalAlignment {
    Left,
    Center,
    Right,
    Justified, ///< stretched to both sides, but for the last line of a paragraph
    Flush,     ///< the last line too
    Geometry,  ///< as `Center`
};

/// The last three are set like `Middle`.
enum class VerticalAlignment { Top, Middle, Bottom, Baseline, Midline, Capline };

/// What happens to text that is larger than its box.
enum class TextOverflow { Show, Truncate, Ellipsis };

enum class LetterCase { AsWritten, Upper, Lower };

/// How a text is set. Lengths are in the units of its box, spacings in hundredths of the font size.
struct TextStyle {
    const FontFamily* font = &FontFamily::Default();
    float size = 14;
    bool bold = false;
    bool italic = false;
    LetterCase letterCase = LetterCase::AsWritten;
    bool tags = true; ///< <b>, <i>, <u>, <color>, <size> and <link> are read, not shown
    bool wraps = true;

    HorizontalAlignment horizontal = HorizontalAlignment::Left;
    VerticalAlignment vertical = VerticalAlignment::Top;
    TextOverflow overflow = TextOverflow::Show;
    Insets margins;
    float characterSpacing = 0;
    float wordSpacing = 0;
    float lineSpacing = 0;

    bool operator==(const TextStyle&) const = default;
};

}
