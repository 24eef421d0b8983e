#include "gui/graphics/UIGradient.h"

#include "foundation/extensions/Rects.h"

namespace merivo {

void UIGradient::Describe(TypeBuilder<UIGradient>& type) {
    type.Field("m_color1", &UIGradient::color1)
        .Field("m_color2", &UIGradient::color2)
        .Field("m_angle", &UIGradient::angle)
        .Field("m_ignoreRatio", &UIGradient::ignoreRatio);
}

void UIGradient::SetColors(Color end, Color start) {
    color1 = end;
    color2 = start;
    SetDirty();
}

void UIGradient::Modify(MeshBuilder& mesh) {
    const Rect place = Host().Rect()->Rect();
    Vector2 direction{std::cos(ToRadians(angle)), std::sin(ToRadians(angle))};
    if (!ignoreRatio && place.width > 0)
        direction = Vector2{direction.x * place.height / place.width, direction.y}.Normalized();
    for (UiVertex& vertex : mesh.Vertices()) {
        const Vector2 share = PositionToNormalizedUnclamped(place, vertex.position.Flat()) - Vector2{0.5f, 0.5f};
        const float way = 0.5f + share.x * direction.y + share.y * direction.x;
        vertex.color = Color(vertex.color) * Lerp(color2, color1, way);
    }
}

}
