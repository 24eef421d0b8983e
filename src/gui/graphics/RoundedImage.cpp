/*
 * Draws a picture with round corners as one mesh, and gives the same arcs as an outline. The
 * aspect mode decides two rectangles: `DrawnRect`, whose corners are rounded, and `PictureRect`,
 * where the whole picture would lie and from which texture coordinates are taken. `BuildMesh` goes
 * round the corners, notes in `cornerVerts` how many vertices each one got, and then joins them
 * with triangles.
 */
#include "gui/graphics/RoundedImage.h"

#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

void RoundedImage::Describe(TypeBuilder<RoundedImage>& type) {
    type.Field("preserveAspectMode", &RoundedImage::preserveAspectMode)
        .Field("usePivotOffset", &RoundedImage::usePivotOffset)
        .Field("lockRounding", &RoundedImage::lockRounding);
}

Vector2 RoundedImage::ImageSize() const {
    const Vector2 size = Rect().Size();
    switch (preserveAspectMode) {
        case PreserveAspectMode::Stretch:
        case PreserveAspectMode::Clipping:
            return size;
        case PreserveAspectMode::NoClipping:
            return TextureSize() * ScaleToFit(size);
    }
    ThrowUnknown("preserveAspectMode", preserveAspectMode);
}

// Locked radii are held against 2^31 instead of the shorter side, so a small image does not limit
// them.
float RoundedImage::MaxRounding() const { return lockRounding ? 0x1p31f : RoundedGraphic::MaxRounding(); }

merivo::Rect RoundedImage::Fitted(const merivo::Rect& place, Vector2 size) const {
    Vector2 middle = place.Center();
    // The edge at the pivot stays in line. A picture 100 wide in a place 200 wide, with pivot x at
    // 0, moves by 100 * -0.5 = -50, so the left edges meet. A covering picture makes the
    // difference negative, and the same holds.
    if (usePivotOffset) middle += (place.Size() - size) * (Rect().Pivot() - Vector2{0.5f, 0.5f});
    return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
}

merivo::Rect RoundedImage::DrawnRect() const {
    const merivo::Rect place = PixelRect();
    if (preserveAspectMode != PreserveAspectMode::NoClipping) return place;
    return Fitted(place, TextureSize() * ScaleToFit(place.Size()));
}

merivo::Rect RoundedImage::PictureRect(const merivo::Rect& place) const {
    switch (preserveAspectMode) {
        case PreserveAspectMode::Stretch:
        case PreserveAspectMode::NoClipping:
            return place;
        case PreserveAspectMode::Clipping:
            return Fitted(place, TextureSize() * ScaleToCover(place.Size()));
    }
    ThrowUnknown("preserveAspectMode", preserveAspectMode);
}

int RoundedImage::StepsOf(Corner corner) const {
    // Counts from the authored radius, not the drawn one: 6 gives the minimum of 7 points, 100
    // gives 10.
    return std::max(7, static_cast<int>(std::nearbyint(Rounding(corner) * 0.1f)));
}

bool RoundedImage::GetOutline(std::vector<Vector2>& corners) const {
    const merivo::Rect place = DrawnRect();
    for (Corner corner : allCorners)
        for (int step = 0, steps = StepsOf(corner); step < steps; step++)
            corners.push_back(
                GuiUtils::OnCircle(ArcCenter(place, corner), ArcRadius(place, corner), ArcAngle(corner, step, steps)));
    return FillsCenter();
}

void RoundedImage::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = DrawnRect(), picture = PictureRect(place), part = PictureUv();
    const Vector2 middle = place.Center();
    auto add = [&](Vector2 point) {
        mesh.AddVertex(GuiUtils::CreateVertex(point, GetColor(), GuiUtils::UvAt(point, picture, part)));
    };

    // Each corner has a vertex inside, and then those of its arc.
    for (Corner corner : allCorners) {
        const Vector2 center = ArcCenter(place, corner);
        const float radius = ArcRadius(place, corner);
        const bool isLeft = corner == Corner::TopLeft || corner == Corner::BottomLeft;
        const bool isTop = corner == Corner::TopLeft || corner == Corner::TopRight;
        // With a radius above half the side, the inner points of opposite corners would pass each
        // other and fold the centre over, so they stop at the middle.
        add({isLeft ? std::min(center.x, middle.x) : std::max(center.x, middle.x),
             isTop ? std::max(center.y, middle.y) : std::min(center.y, middle.y)});
        const int steps = StepsOf(corner);
        for (int step = 0; step < steps; step++) add(GuiUtils::OnCircle(center, radius, ArcAngle(corner, step, steps)));
        cornerVerts[static_cast<int>(corner)] = steps + 1;
    }

    auto at = [this](int corner) { return GetCornerVertexIndex(corner % 4); };
    if (FillsCenter()) {
        mesh.AddTriangle(at(0), at(1), at(3));
        mesh.AddTriangle(at(3), at(1), at(2));
    }
    for (int corner = 0; corner < 4; corner++) {
        const int inner = at(corner), next = at(corner + 1), last = inner + cornerVerts[corner] - 1;
        for (int arc = inner + 1; arc < last; arc++) mesh.AddTriangle(inner, arc, arc + 1);
        // Closes the edge up to the next corner. With n arc points a corner makes n - 1 + 2
        // triangles, one per vertex, which `GetIndexCount` relies on.
        mesh.AddTriangle(inner, last, next + 1);
        mesh.AddTriangle(inner, next + 1, next);
    }
}

}
