/*
 * Draws a frame as four quads in the graphic's colour, with an optional fill quad added before
 * them. BuildMesh turns thickness and position into one distance inward and one outward from the
 * edge, makes a rectangle from each and spans the sides between the two. The setters mark the
 * vertices dirty.
 */
#include "gui/graphics/Border.h"

#include "engine/ui/Canvas.h"
#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

void Border::Describe(TypeBuilder<Border>& type) {
    type.Field("frameThickness", &Border::frameThickness)
        .Field("framePosition", &Border::framePosition)
        .Field("useFill", &Border::useFill)
        .Field("fillColor", &Border::fillColor)
        .Property("frameThickness", &Border::FrameThickness, &Border::SetFrameThickness)
        .Property("framePosition", &Border::FramePosition, &Border::SetFramePosition)
        .Property("useFill", &Border::UseFill, &Border::SetUseFill)
        .Property("fillColor", &Border::FillColor, &Border::SetFillColor);
}

// A negative distance makes the rectangle larger, which is how the outer edge is found.
static Rect Shrunk(const Rect& place, float by) {
    return {place.x + by, place.y + by, place.width - 2 * by, place.height - 2 * by};
}

std::array<UiVertex, 4> Border::SetVbo(std::span<const Vector2> vertices) const {
    // The texture's u is 0 on the inner side and 1 on the outer one, so this depends on the vertex
    // order that BuildMesh passes.
    return GuiUtils::CreateUIVertexQuad(vertices, GetColor(), std::array<Vector2, 4>{{{0, 1}, {1, 1}, {1, 0}, {0, 0}}});
}

void Border::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = PixelRect();
    const auto canvas = GetCanvas();
    const float thickness = GuiUtils::GetPixelAdjustedFloat(canvas, frameThickness);
    const float half = GuiUtils::GetPixelAdjustedHalfFloat(canvas, frameThickness);
    // With an adjusted thickness of 4, a 100 by 50 rectangle gets an inner edge of 92 by 42 for
    // Inside, and an outer edge of 108 by 58 for Outside.
    const auto [inner, outer] = [&]() -> std::pair<float, float> {
        switch (framePosition) {
            case LinePosition::Inside:
                return {thickness, 0};
            case LinePosition::Center:
                return {half, half};
            case LinePosition::Outside:
                return {0, thickness};
        }
        ThrowUnknown("framePosition", framePosition);
    }();

    if (useFill) GuiUtils::AddQuad(mesh, Shrunk(place, inner), fillColor);
    // The sides meet along the diagonals: top, right, bottom, left.
    const auto inside = Shrunk(place, inner).Corners(), outside = Shrunk(place, -outer).Corners();
    for (int side = 0; side < 4; side++) {
        // Corners count from the lower left, so side 0 runs from corner 1 to corner 2.
        const int from = (side + 1) % 4, to = (side + 2) % 4;
        mesh.AddQuad(SetVbo(std::array{inside[from], outside[from], outside[to], inside[to]}));
    }
}

}
