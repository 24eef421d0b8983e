#pragma once

#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"

namespace merivo {

// The settings of plain texts in those of rich ones, and back.

FontStyles AsFontStyles(FontStyle style);
/// Bold and italic; plain texts know no more.
FontStyle AsFontStyle(FontStyles styles);

struct TextAlignment {
    HorizontalAlignment horizontal;
    VerticalAlignment vertical;
    bool operator==(const TextAlignment&) const = default;
};
TextAlignment AsTextAlignmentOptions(TextAnchor anchor);
/// Justified texts are centred. Throws for what plain texts have nothing like.
TextAnchor AsTextAnchor(TextAlignment alignment);

/// Plain settings know texts that show all and texts that are cut off. Throws for others.
TextOverflow AsTextOverflowModes(TextOverflow verticalWrapMode);
TextOverflow AsVerticalWrapMode(TextOverflow textOverflowModes);

}
