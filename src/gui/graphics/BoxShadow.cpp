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
    type.Field("cornerRounding", &BoxShadow::cornerRounding)
        .Field("cornerRadius", &BoxShadow::cornerRadius)
        .Property("cornerRounding", &BoxShadow::CornerRounding, &BoxShadow::SetCornerRounding);
}

void BoxShadow::BuildMesh(MeshBuilder& mesh) {
    const auto [shadow, inner, outer] = FindPlaces();
    const Color color = GetColor();
    if (IsSharp() && cornerRadius <= 0) return GuiUtils::AddQuad(mesh, shadow, color);

    const float radius =
        std::min(cornerRadius > 0 ? cornerRadius + Spread() : 0, std::min(shadow.width, shadow.height) / 2);
    const float innerRadius = std::max(0.0f, radius - Blur());
    const float outerRadius = std::max(radius > 0 ? radius + Blur() : 0, 2 * Blur() * Clamp01(cornerRounding));
    const int steps = 5 + static_cast<int>(radius * PixelsPerUnit() * 0.1f);
    std::vector<int> inside, outside; // with the clock from the upper left
    auto add = [&](const merivo::Rect& place, float arc, int corner, int step, Color shade) {
        const merivo::Rect centers{place.x + arc, place.y + arc, place.width - 2 * arc, place.height - 2 * arc};
        const float share = static_cast<float>(step) / static_cast<float>(steps - 1);
        const float angle = Pi - (share + static_cast<float>(corner)) * Pi / 2;
        const Vector2 point = GuiUtils::OnCircle(centers.Corners()[(corner + 1) % 4], arc, angle);
        mesh.AddVertex(point, shade, GuiUtils::UvAt(point, outer));
        return mesh.Count() - 1;
    };
    for (int corner = 0; corner < 4; corner++)
        for (int step = 0; step < steps; step++) {
            const bool isNew = step == 0 || innerRadius > 0; // else the corner is a single point
            inside.push_back(isNew ? add(inner, innerRadius, corner, step, color) : inside.back());
            outside.push_back(add(outer, outerRadius, corner, step, color.WithAlpha(0)));
        }
    auto addTriangle = [&](int a, int b, int c) {
        if (a != b && b != c && c != a) mesh.AddTriangle(a, b, c);
    };
    for (size_t i = 0; i < inside.size(); i++) {
        const size_t next = (i + 1) % inside.size();
        addTriangle(inside[i], outside[i], outside[next]);
        addTriangle(inside[i], outside[next], inside[next]);
    }
    if (FillCenter())
        for (size_t i = 1; i + 1 < inside.size(); i++) addTriangle(inside[0], inside[i], inside[i + 1]);
}

}
