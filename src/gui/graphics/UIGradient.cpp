/*
 * Tints a mesh by where its vertices lie: Modify turns the angle into a direction, bends that to
 * the proportions of the rectangle if asked, and builds one matrix whose y gives a vertex its
 * share of the way from color2 to color1.
 */
#include "gui/graphics/UIGradient.h"

namespace merivo {

/// Nothing for a side without a length: texts are seen beyond their place.
static float Divide(float part, float whole) { return whole == 0 ? 0 : part / whole; }

Vector2 UIGradientUtils::RotationDir(float angle) { return {std::cos(ToRadians(angle)), std::sin(ToRadians(angle))}; }

// At 45 degrees in 200 by 100, (0.71, 0.71) becomes (0.45, 0.89); divided by the sides in the
// matrix, both axes then weigh 0.0045 per unit, so the gradient is seen at 45 degrees.
Vector2 UIGradientUtils::CompensateAspectRatio(const Rect& rect, Vector2 direction) {
    return Vector2{direction.x * Divide(rect.height, rect.width), direction.y}.Normalized();
}

UIGradientUtils::Matrix2x3 UIGradientUtils::LocalPositionMatrix(const Rect& rect, Vector2 direction) {
    const auto [c, s] = direction;
    const float x = Divide(rect.x, rect.width) + 0.5f, y = Divide(rect.y, rect.height) + 0.5f;
    // The offsets put the centre of the rectangle at 0.5; at slanted angles its corners go beyond
    // 0 and 1.
    return {Divide(c, rect.width), Divide(s, rect.height), 0.5f - (x * c - y * s),
            Divide(s, rect.width), Divide(c, rect.height), 0.5f - (y * c + x * s)};
}

void UIGradient::Describe(TypeBuilder<UIGradient>& type) {
    type.Field("m_color1", &UIGradient::color1)
        .Field("m_color2", &UIGradient::color2)
        .Field("m_angle", &UIGradient::angle)
        .Field("m_ignoreRatio", &UIGradient::ignoreRatio);
}

void UIGradient::Modify(MeshBuilder& mesh) {
    const Rect place = Host().Rect()->Rect();
    Vector2 direction = UIGradientUtils::RotationDir(angle);
    if (!ignoreRatio) direction = UIGradientUtils::CompensateAspectRatio(place, direction);
    const auto toShares = UIGradientUtils::LocalPositionMatrix(place, direction);
    for (UiVertex& vertex : mesh.Vertices())
        vertex.color = Color(vertex.color) * Lerp(color2, color1, (toShares * vertex.position.Flat()).y);
}

}
