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
    return uv.Min() + Vector2{Clamp01(share.x), Clamp01(share.y)} * uv.Size();
}

std::array<UiVertex, 4> GuiUtils::CreateUIVertexQuad(std::span<const Vector2> vertices, Color32 color,
                                                     std::span<const Vector2> uvs) {
    UiVertex none({}, Color32());
    none.normal = {};
    none.tangent = {};
    std::array<UiVertex, 4> quad{none, none, none, none};
    if (vertices.size() > std::min(quad.size(), uvs.size())) throw IndexOutOfRangeException();
    for (size_t i = 0; i < vertices.size(); i++) quad[i] = UiVertex(vertices[i], color, uvs[i]);
    return quad;
}

void GuiUtils::AddQuad(MeshBuilder& mesh, const Rect& place, Color32 color, const Rect& uv) {
    mesh.AddQuad(CreateUIVertexQuad(place.Corners(), color, uv.Corners()));
}

void GuiUtils::SoftenEdge(MeshBuilder& mesh, std::span<const int> outline, float width) {
    SoftenEdge(mesh, outline, std::vector(outline.size(), width));
}

void GuiUtils::SoftenEdge(MeshBuilder& mesh, std::span<const int> outline, std::span<const float> widths) {
    const int count = static_cast<int>(outline.size()), first = mesh.Count();
    auto place = [&](int index) { return mesh.Get(outline[(index + count) % count]).position.Flat(); };
    // Corners without a radius have several vertices in one place.
    auto direction = [&](int index, int step) {
        Vector2 way;
        for (int i = 1; i < count && way.SquaredLength() < 1e-6f; i++)
            way = (place(index + step * i) - place(index)) * static_cast<float>(step);
        return way.Normalized();
    };
    for (int i = 0; i < count; i++) {
        const Vector2 in = direction(i, -1), out = direction(i, 1), along = (in + out).Normalized();
        const float stretch = 1 / std::max(0.5f, Dot(along, out)); // the edge is as wide round a corner
        UiVertex vertex = mesh.Get(outline[i]);
        vertex.position += Vector3(-along.y, along.x) * (widths[static_cast<size_t>(i)] * stretch);
        vertex.color.a = 0;
        mesh.AddVertex(vertex);
    }
    for (int i = 0; i < count; i++) {
        const int next = (i + 1) % count;
        mesh.AddTriangle(outline[i], first + i, first + next);
        mesh.AddTriangle(first + next, outline[next], outline[i]);
    }
}

}
