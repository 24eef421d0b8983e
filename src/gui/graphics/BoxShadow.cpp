#include "gui/graphics/BoxShadow.h"

#include "gui/graphics/GuiUtils.h"

namespace merivo {

void SoftShadow::Describe(TypeBuilder<SoftShadow>& type) {
    type.Field("offset", &SoftShadow::offset)
        .Field("blur", &SoftShadow::blur)
        .Field("spread", &SoftShadow::spread)
        .Field("fillCenter", &SoftShadow::fillCenter);
}

SoftShadow::Places SoftShadow::FindPlaces() {
    const merivo::Rect place = PixelRect();
    auto grown = [](const merivo::Rect& rect, float by) {
        return merivo::Rect{rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by};
    };
    room = std::max(0.0f, std::min(place.width, place.height) / 2 + spread);
    const merivo::Rect shadow = grown({place.x + offset.x, place.y - offset.y, place.width, place.height}, spread);
    return {shadow, grown(shadow, -Blur()), grown(shadow, Blur())};
}

void BoxShadow::Describe(TypeBuilder<BoxShadow>& type) {
    type.Field("cornerRounding", &BoxShadow::cornerRounding).Field("cornerRadius", &BoxShadow::cornerRadius);
}

void BoxShadow::BuildMesh(MeshBuilder& mesh) {
    const auto [shadow, inner, outer] = FindPlaces();
    const Color color = GetColor();
    if (IsSharp() && cornerRadius <= 0) return GuiUtils::AddQuad(mesh, shadow, color);

    const float radius =
        std::min(cornerRadius > 0 ? cornerRadius + Spread() : 0, std::min(shadow.width, shadow.height) / 2);
    const float innerRadius = std::max(0.0f, radius - Blur());
    const float outerRadius = std::max(radius > 0 ? radius + Blur() : 0, 2 * Blur() * Clamp01(cornerRounding));
    const int steps = 5 + static_cast<int>(radius * PixelsPerUnit() * 0.1f), around = 4 * steps;
    auto addRing = [&](const merivo::Rect& place, float arc, Color shade) {
        const merivo::Rect centers{place.x + arc, place.y + arc, place.width - 2 * arc, place.height - 2 * arc};
        for (int corner = 0; corner < 4; corner++) // with the clock from the upper left
            for (int step = 0; step < steps; step++) {
                const float share = static_cast<float>(step) / static_cast<float>(steps - 1);
                const float angle = Pi - (share + static_cast<float>(corner)) * Pi / 2;
                const Vector2 point = GuiUtils::OnCircle(centers.Corners()[(corner + 1) % 4], arc, angle);
                mesh.AddVertex(point, shade, GuiUtils::UvAt(point, outer));
            }
    };
    addRing(inner, innerRadius, color);
    addRing(outer, outerRadius, color.WithAlpha(0));
    for (int i = 0; i < around; i++) {
        const int next = (i + 1) % around;
        mesh.AddTriangle(i, around + i, around + next);
        mesh.AddTriangle(i, around + next, next);
    }
    if (FillCenter())
        for (int i = 1; i + 1 < around; i++) mesh.AddTriangle(0, i, i + 1);
}

}
