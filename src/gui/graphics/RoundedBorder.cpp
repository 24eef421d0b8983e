#include "gui/graphics/RoundedBorder.h"

#include "gui/graphics/GuiUtils.h"

namespace merivo {

void RoundedBorder::Describe(TypeBuilder<RoundedBorder>& type) { type.Field("width", &RoundedBorder::width); }

Vector2 RoundedBorder::ImageSize() const {
    const Vector2 size = Rect().Size();
    return PreservesAspect() ? TextureSize() * ScaleToFit(size) : size;
}

void RoundedBorder::BuildMesh(MeshBuilder& mesh) {
    merivo::Rect place = PixelRect();
    const merivo::Rect part = PictureUv();
    if (PreservesAspect()) {
        const Vector2 middle = place.Center(), size = TextureSize() * ScaleToFit(place.Size());
        place = {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
    }

    // All corners have the steps of the first, so that their ends meet.
    const float first = Rounding(Corner::TopLeft), most = MaxRounding(), share = most > 0 ? first / most : 0;
    const int steps =
        std::max(7, static_cast<int>(std::nearbyint(first * (0.125f + 0.125f * (share - share * share)))));
    std::vector<int> outer, inner;
    std::vector<float> softness; // the edge is no wider than the band, which ends at a square corner
    const float pixel = 1 / PixelsPerUnit();
    for (Corner corner : allCorners) {
        const Vector2 center = ArcCenter(place, corner);
        const float arc = ArcRadius(place, corner);
        softness.insert(softness.end(), static_cast<size_t>(steps), std::clamp(arc * width, -pixel, pixel));
        for (auto [ring, radius] : {std::pair(&outer, arc), {&inner, arc * (1 - width)}})
            for (int step = 0; step < steps; step++) {
                const Vector2 point = GuiUtils::OnCircle(center, radius, ArcAngle(corner, step, steps));
                ring->push_back(mesh.Count());
                mesh.AddVertex(point, GetColor(), GuiUtils::UvAt(point, place, part));
            }
    }
    for (size_t i = 0; i < outer.size(); i++) {
        const size_t next = (i + 1) % outer.size();
        mesh.AddTriangle(outer[i], outer[next], inner[i]);
        mesh.AddTriangle(outer[next], inner[next], inner[i]);
    }
    const auto isRound = [&](Corner corner) { return ArcRadius(place, corner) > 0; };
    if (width == 0 || std::ranges::none_of(allCorners, isRound)) return; // it has no area
    GuiUtils::SoftenEdge(mesh, outer, softness);
    for (float& each : softness) each = -each;
    GuiUtils::SoftenEdge(mesh, inner, softness);
}

}
