#include "gui/graphics/GuiUtils.h"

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

Vector2 GuiUtils::RotatePointAroundPivot(Vector2 point, Vector2 pivot, float angle) {
    const Vector2 arm = point - pivot;
    const float sine = std::sin(ToRadians(angle)), cosine = std::cos(ToRadians(angle));
    return pivot + Vector2{arm.x * cosine - arm.y * sine, arm.x * sine + arm.y * cosine};
}

Vector2 GuiUtils::UvAt(Vector2 point, const Rect& area, const Rect& uv) {
    const Vector2 share = PositionToNormalizedUnclamped(area, point);
    return uv.Min() + Vector2{Clamp01(share.x), Clamp01(share.y)} * uv.Size();
}

void GuiUtils::AddQuad(MeshBuilder& mesh, const Rect& place, Color32 color, const Rect& uv) {
    const auto points = place.Corners(), places = uv.Corners();
    mesh.AddQuad(std::array{UiVertex(points[0], color, places[0]), UiVertex(points[1], color, places[1]),
                            UiVertex(points[2], color, places[2]), UiVertex(points[3], color, places[3])});
}

void GuiUtils::SoftenEdge(MeshBuilder& mesh, std::span<const int> outline, float width) {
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
        vertex.position += Vector3(-along.y, along.x) * (width * stretch);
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
