#include "gui/graphics/CircleShadow.h"

#include "gui/graphics/GuiUtils.h"

namespace merivo {

void CircleShadow::Describe(TypeBuilder<CircleShadow>& type) {
    type.Field("segments", &CircleShadow::segments)
        .Property("segments", &CircleShadow::Segments, &CircleShadow::SetSegments);
}

void CircleShadow::BuildMesh(MeshBuilder& mesh) {
    const auto [shadow, inner, outer] = FindPlaces();
    if (IsSharp() && !FillCenter()) return;
    const Color color = GetColor();
    const Vector2 middle = shadow.Center();
    const int count = std::max(3, segments);
    // From the top, with the clock.
    auto add = [&](const merivo::Rect& place, int segment, Color shade) {
        const float angle = Pi / 2 - 2 * Pi * static_cast<float>(segment) / static_cast<float>(count);
        const Vector2 point = GuiUtils::OnCircle(middle, std::min(place.width, place.height) / 2, angle);
        mesh.AddVertex(point, shade, GuiUtils::UvAt(point, outer));
    };

    const int first = FillCenter() ? 1 : 0, rings = IsSharp() ? 1 : 2;
    if (FillCenter()) mesh.AddVertex(middle, color);
    for (int i = 0; i < count; i++) {
        add(inner, i, color);
        if (!IsSharp()) add(outer, i, color.WithAlpha(0));
    }
    auto at = [&](int segment) { return first + segment % count * rings; };
    if (FillCenter())
        for (int i = 0; i < count; i++) mesh.AddTriangle(0, at(i), at(i + 1));
    if (IsSharp()) return;
    for (int i = 0; i < count; i++) {
        mesh.AddTriangle(at(i), at(i) + 1, at(i + 1) + 1);
        mesh.AddTriangle(at(i), at(i + 1) + 1, at(i + 1));
    }
}

}
