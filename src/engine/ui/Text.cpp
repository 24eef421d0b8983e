/*
 * Translates the single font style and anchor of a label into the separate flags and alignments of
 * a layout.
 */
#include "engine/ui/Text.h"

namespace merivo {

void Text::Describe(TypeBuilder<Text>& type) { type.Field("style", &Text::style).Field("anchor", &Text::anchor); }

TextStyle Text::GetStyle() const {
    TextStyle all = TextGraphic::GetStyle();
    all.bold = style == FontStyle::Bold || style == FontStyle::BoldAndItalic;
    all.italic = style == FontStyle::Italic || style == FontStyle::BoldAndItalic;
    all.lineSpacing = all.bold ? 8 : 18; // fonts set lines tighter than one reads well on a screen
    // Anchors count in rows of three: MiddleRight is 5, so column 2 and row 1.
    all.horizontal = static_cast<HorizontalAlignment>(static_cast<int>(anchor) % 3);
    all.vertical = static_cast<VerticalAlignment>(static_cast<int>(anchor) / 3);
    return all;
}

}
