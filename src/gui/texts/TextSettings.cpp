/*
 * Converts by casts and arithmetic where the enums of plain and rich texts line up, and by
 * switches where several rich settings fall together into one plain setting. Detail such as
 * Justified or Ellipsis is therefore lost on the way to plain texts. Values that have no
 * counterpart end in ThrowUnknown, except in AsFontStyle, which masks them away.
 */
#include "gui/texts/TextSettings.h"

#include "foundation/extensions/Enums.h"

namespace merivo {

static constexpr int columns = 3; // of anchors, by rows from the top

FontStyles AsFontStyles(FontStyle style) {
    // The cast keeps the number, so both enums must give these styles the same values.
    if (style < FontStyle::Normal || style > FontStyle::BoldAndItalic) ThrowUnknown("fontStyle", style);
    return static_cast<FontStyles>(style);
}

// The mask drops bits other than bold and italic, so a richer style is reduced instead of refused.
FontStyle AsFontStyle(FontStyles styles) { return static_cast<FontStyle>(styles & FontStyles::BoldAndItalic); }

TextAlignment AsTextAlignmentOptions(TextAnchor anchor) {
    if (anchor < TextAnchor::UpperLeft || anchor > TextAnchor::LowerRight) ThrowUnknown("textAnchor", anchor);
    const int place = static_cast<int>(anchor);
    // Place 5 gives column 5 % 3 = 2 and row 5 / 3 = 1. The casts need both alignment enums to
    // number their first three values in this order.
    return {static_cast<HorizontalAlignment>(place % columns), static_cast<VerticalAlignment>(place / columns)};
}

TextAnchor AsTextAnchor(TextAlignment alignment) {
    const int column = [&] {
        switch (alignment.horizontal) {
            case HorizontalAlignment::Left:
                return 0;
            case HorizontalAlignment::Center:
            case HorizontalAlignment::Justified:
                return 1;
            case HorizontalAlignment::Right:
                return 2;
            default:
                ThrowUnknown("textAlignment", alignment.horizontal);
        }
    }();
    const int row = [&] {
        switch (alignment.vertical) {
            case VerticalAlignment::Top:
                return 0;
            case VerticalAlignment::Middle:
            case VerticalAlignment::Midline:
                return 1;
            case VerticalAlignment::Bottom:
            case VerticalAlignment::Baseline:
                return 2;
            default:
                ThrowUnknown("textAlignment", alignment.vertical);
        }
    }();
    // The reverse of the split above: row 2 and column 1 give 2 * 3 + 1 = 7.
    return static_cast<TextAnchor>(row * columns + column);
}

TextOverflow AsTextOverflowModes(TextOverflow verticalWrapMode) {
    if (verticalWrapMode != TextOverflow::Show && verticalWrapMode != TextOverflow::Truncate)
        ThrowUnknown("verticalWrapMode", verticalWrapMode);
    return verticalWrapMode;
}

TextOverflow AsVerticalWrapMode(TextOverflow textOverflowModes) {
    switch (textOverflowModes) {
        case TextOverflow::Show:
            return TextOverflow::Show;
        case TextOverflow::Truncate:
        case TextOverflow::Ellipsis:
            return TextOverflow::Truncate;
    }
    ThrowUnknown("textOverflowModes", textOverflowModes);
}

}
