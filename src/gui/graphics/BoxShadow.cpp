/*
 * Places a soft shadow relative to its rectangle and builds the mesh for the rectangular kind.
 * FindPlace must run before anything that asks for the blur, because it measures the room that
 * limits it. BuildMesh then draws one quad if the blur is practically zero, or else a border that
 * fades from full colour to transparent, with the middle filled on request.
 */
#include "gui/graphics/BoxShadow.h"

#include "gui/graphics/GuiUtils.h"

namespace merivo {

void SoftShadow::Describe(TypeBuilder<SoftShadow>& type) {
    type.Field("offset", &SoftShadow::offset)
        .Field("blur", &SoftShadow::blur)
        .Field("spread", &SoftShadow::spread)
        .Field("fillCenter", &SoftShadow::fillCenter)
        .Property("offset", &SoftShadow::Offset, &SoftShadow::SetOffset)
        .Property("blur", &SoftShadow::Blur, &SoftShadow::SetBlur)
        .Property("spread", &SoftShadow::Spread, &SoftShadow::SetSpread)
        .Property("fillCenter", &SoftShadow::FillCenter, &SoftShadow::SetFillCenter);
}

Rect SoftShadow::FindPlace() {
    const merivo::Rect place = PixelRect();
    // The blur may take at most half of the shorter side plus the spread, so that the inner part
    // doesn't turn inside out. A 100 by 20 rectangle without spread has room for 10, and a blur of
    // 30 is drawn as 10.
    room = std::max(0.0f, std::min(place.width, place.height) / 2 + spread);
    // A positive offset means down while y grows upwards, hence the minus.
    return Grown({place.x + offset.x, place.y - offset.y, place.width, place.height}, spread);
}

void BoxShadow::Describe(TypeBuilder<BoxShadow>& type) {
    type.Field("cornerRounding", &BoxShadow::cornerRounding)
        .Property("cornerRounding", &BoxShadow::CornerRounding, &BoxShadow::SetCornerRounding);
}

void BoxShadow::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = FindPlace(), inner = InnerPart(place), outer = OuterPart(place);
    const Color color = GetColor();
    if (IsSharp()) {
        const auto [lowerLeft, upperLeft, upperRight, lowerRight] = inner.Corners();
        return mesh.AddQuad(GuiUtils::CreateUIVertexQuad(std::array{upperRight, lowerRight, lowerLeft, upperLeft},
                                                         color,
                                                         std::array<Vector2, 4>{{{1, 1}, {1, 0}, {0, 0}, {0, 1}}}));
    }

    // With the clock from the upper left, each corner has a vertex inside and then those of its arc.
    constexpr int steps = 5, count = 1 + steps;
    // Twice the blur is the whole way from the outer to the inner rectangle. At a rounding of 1
    // the arc centres therefore fall on the inner corners, and at 0 all five arc vertices meet in
    // the outer corner.
    const float radius = 2 * Blur() * Clamp01(cornerRounding);
    const merivo::Rect centers{outer.x + radius, outer.y + radius, outer.width - 2 * radius, outer.height - 2 * radius};
    for (int corner = 0; corner < 4; corner++) {
        const int from = (corner + 1) % 4; // rectangles begin at the lower left
        const Vector2 point = inner.Corners()[from];
        mesh.AddVertex(point, color, GuiUtils::UvAt(point, outer));
        for (int step = 0; step < steps; step++) {
            // Five steps of 22.5 degrees make a quarter turn: the upper left arc goes from 180 to
            // 90 degrees, the next from 90 to 0.
            const float angle = Pi - static_cast<float>(step) * Pi / 8 - static_cast<float>(corner) * Pi / 2;
            mesh.AddVertex(GuiUtils::OnCircle(centers.Corners()[from], radius, angle), color.WithAlpha(0));
        }
    }
    for (int corner = 0; corner < 4; corner++) {
        // Each corner owns six vertices, the inner one first. Four triangles fan out over its arc,
        // then two fill the side up to the next corner; after the last corner, next wraps to 0.
        const int own = corner * count, next = (corner + 1) % 4 * count;
        for (int step = 1; step < steps; step++) mesh.AddTriangle(own, own + step, own + step + 1);
        mesh.AddTriangle(own, own + steps, next + 1);
        mesh.AddTriangle(own, next + 1, next);
    }
    if (!FillCenter()) return;
    // The inner corners are vertices 0, 6, 12 and 18.
    mesh.AddTriangle(0, count, 3 * count);
    mesh.AddTriangle(3 * count, count, 2 * count);
}

}
