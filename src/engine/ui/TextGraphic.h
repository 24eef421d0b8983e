#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace merivo {

/// What both kinds of text have in common: they show words in their rectangle, and prefer to be as large as these are.
class TextGraphic : public Graphic, public ILayoutElement {
    TYPE(TextGraphic, Graphic)
    static void Describe(TypeBuilder<TextGraphic>& type);

public:
    /// UTF-8. Tags are read, not shown: <b>, <i>, <u>, <color>, <size> and <link>.
    const std::string& GetText() const { return text; }
    void SetText(std::string value) { Set(text, std::move(value)); }
    /// A text that a person types has none.
    void SetTags(bool value) { Set(hasTags, value); }

    /// The name of a packaged family; another name stands for the default one.
    void SetFont(std::string value) { Set(font, std::move(value)); }
    float FontSize() const { return fontSize; }
    void SetFontSize(float value) { Set(fontSize, value); }
    /// Whether lines end at the edge of the rectangle.
    void SetWraps(bool value) { Set(wraps, value); }
    TextOverflow Overflow() const { return overflow; }

    /// The size that holds the whole text: its width without line breaks, and its height at the present width.
    float PreferredSize(Axis axis) const override;
    float MinSize(Axis axis) const override;
    /// Where everything is, in the coordinates of the rectangle; right at any time.
    const TextLayout& GetLayout() const;

    void BuildMesh(MeshBuilder& mesh) override;

protected:
    virtual TextStyle GetStyle() const;
    virtual TextLimits VisiblePart() const { return {}; }

    template <class T>
    void Set(T& member, T value) {
        if (member == value) return;
        member = std::move(value);
        SetDirty(Dirty::Vertices);
        Layout::MarkForRebuild(Rect());
    }

private:
    std::string text, font;
    float fontSize = 14;
    bool hasTags = true, wraps = true;
    TextOverflow overflow = TextOverflow::Show;
    mutable TextLayout layout;
};

}
