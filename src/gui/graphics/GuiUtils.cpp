/*
 * Turns points, angles and rectangles into positions, texture coordinates and quads for the drawn
 * shapes, with no state between calls. AddQuad hands the corners of two rectangles to
 * CreateUIVertexQuad and the result to the mesh. The rounding helpers change a width only when
 * there is a canvas and it is pixel perfect.
 */
#include "gui/graphics/GuiUtils.h"

#include "engine/core/Exceptions.h"
#include "engine/math/Quaternion.h"
#include "engine/ui/Canvas.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

static bool WantsWholePixels(const Ref<Canvas>& canvas) { return canvas && canvas->IsPixelPerfect(); }

float GuiUtils::GetPixelAdjustedFloat(const Ref<Canvas>& canvas, float value) {
    return WantsWholePixels(canvas) ? std::trunc(value) : value;
}

float GuiUtils::GetPixelAdjustedHalfFloat(const Ref<Canvas>& canvas, float value) {
    if (!WantsWholePixels(canvas)) return value / 2;
    // Authored frames rely on these very widths.
    const int whole = static_cast<int>(value);
    // Whole 9 is a square and gives 4.5, so 5; 7 is not, becomes 6 and gives 3.
    return std::ceil(static_cast<float>(IsPowerOfTwo(whole) ? whole : whole - 1) / 2);
}

bool GuiUtils::IsPowerOfTwo(int number) {
    if (number < 0) return false;
    const int root = static_cast<int>(std::sqrt(number));
    return root * root == number;
}

Vector2 GuiUtils::OnCircle(Vector2 center, float radius, float angle) {
    return center + Vector2{std::cos(angle), std::sin(angle)} * radius;
}

Vector3 GuiUtils::RotatePointAroundPivot(Vector3 point, Vector3 pivot, Vector3 angles) {
    return Quaternion::Euler(angles) * (point - pivot) + pivot;
}

Vector2 GuiUtils::UvAt(Vector2 point, const Rect& area, const Rect& uv) {
    const Vector2 share = PositionToNormalizedUnclamped(area, point);
    // A point outside the area takes the texture at the nearest edge: in a width of 10 from 0, x =
    // 15 has the share 1.5, held to 1.
    return uv.Min() + Vector2{Clamp01(share.x), Clamp01(share.y)} * uv.Size();
}

std::array<UiVertex, 4> GuiUtils::CreateUIVertexQuad(std::span<const Vector2> vertices, Color32 color,
                                                     std::span<const Vector2> uvs) {
    UiVertex none({}, Color32());
    none.normal = {};
    none.tangent = {};
    std::array<UiVertex, 4> quad{none, none, none, none};
    // Checked before the loop, as each vertex needs a place in the quad and a uv of its own.
    if (vertices.size() > std::min(quad.size(), uvs.size())) throw IndexOutOfRangeException();
    for (size_t i = 0; i < vertices.size(); i++) quad[i] = UiVertex(vertices[i], color, uvs[i]);
    return quad;
}

void GuiUtils::AddQuad(MeshBuilder& mesh, const Rect& place, Color32 color, const Rect& uv) {
    mesh.AddQuad(CreateUIVertexQuad(place.Corners(), color, uv.Corners()));
}

}
