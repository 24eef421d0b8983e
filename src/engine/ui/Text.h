/*
 * Declares a label styled by one font style and one anchor, whose setters go through Set so that a
 * change redraws it and marks its layout.
 */
#pragma once

#include "engine/ui/TextAnchor.h"
#include "engine/ui/TextGraphic.h"

namespace merivo {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

/// A plain text, for labels.
class Text final : public TextGraphic {
    TYPE(Text, TextGraphic)
    static void Describe(TypeBuilder<Text>& type);

public:
    FontStyle Style() const { return style; }
    void SetStyle(FontStyle value) { Set(style, value); }
    TextAnchor Anchor() const { return anchor; }
    void SetAnchor(TextAnchor value) { Set(anchor, value); }

protected:
    // Adds to the base's style, and is asked at each GetLayout.
    TextStyle GetStyle() const override;

private:
    FontStyle style = FontStyle::Normal;
    TextAnchor anchor = TextAnchor::UpperLeft;
};

}
