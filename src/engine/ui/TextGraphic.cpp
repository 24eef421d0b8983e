/*
 * Feeds the fields of a text to its layout whenever somebody asks. Measuring and drawing both go
 * through GetLayout, which hands over text, style and box each time, so setters needn't touch the
 * layout.
 */
#include "engine/ui/TextGraphic.h"

namespace merivo {

void TextGraphic::Describe(TypeBuilder<TextGraphic>& type) {
    type.Implements<ILayoutElement>()
        .Field("text", &TextGraphic::text)
        .Field("tags", &TextGraphic::hasTags)
        .Field("font", &TextGraphic::font)
        .Field("fontSize", &TextGraphic::fontSize)
        .Field("wraps", &TextGraphic::wraps)
        .Field("overflow", &TextGraphic::overflow)
        .Property("text", &TextGraphic::GetText, &TextGraphic::SetText)
        .Property("fontSize", &TextGraphic::FontSize, &TextGraphic::SetFontSize);
}

TextStyle TextGraphic::GetStyle() const {
    TextStyle style;
    if (!font.empty()) style.font = &FontFamily::Named(font);
    style.size = fontSize;
    style.tags = hasTags;
    style.wraps = wraps;
    style.overflow = overflow;
    return style;
}

const TextLayout& TextGraphic::GetLayout() const {
    layout.SetText(text);
    TextStyle style = GetStyle();
    // Swapped after the virtual GetStyle, so that the alignment a derived class has chosen is
    // turned too.
    if (Rect().IsMirrored()) {
        using enum HorizontalAlignment;
        if (style.horizontal == Left) style.horizontal = Right;
        else if (style.horizontal == Right) style.horizontal = Left;
        std::swap(style.margins.left, style.margins.right);
    }
    layout.SetStyle(style);
    layout.SetBox(Rect().Rect());
    return layout;
}

float TextGraphic::PreferredSize(Axis axis) const {
    auto& layout = GetLayout();
    // The height depends on the present width, so the width has to be settled first.
    return axis == Axis::Horizontal ? layout.PreferredWidth() : layout.PreferredHeight(Rect().Size().x);
}

float TextGraphic::MinSize(Axis axis) const {
    // Overflow that is shown gives -1 for the height, and for the width too unless lines wrap.
    bool canGiveWay = overflow != TextOverflow::Show || (axis == Axis::Horizontal && wraps);
    return canGiveWay ? 0 : -1;
}

void TextGraphic::BuildMesh(MeshBuilder& mesh) {
    // All texts share it, so two meshes can't be built at once.
    static TextMesh built; // kept for its memory
    GetLayout().BuildMesh(built, GetColor(), PixelsPerUnit(), VisiblePart());
    for (auto& quad : built.quads) mesh.AddQuad(quad.place, quad.color, quad.texture);
    mesh.SetGlyphs(std::move(built.page));
}

}
