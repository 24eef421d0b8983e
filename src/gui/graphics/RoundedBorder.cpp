/*
 * Draws a band along the outline of a rounded rectangle, in one colour. BuildMesh lays an outer
 * and an inner arc at each corner, joins the two, and then bridges each corner to the next with a
 * straight side. Arc centres, radii and angles come from RoundedGraphic.
 */
#include "gui/graphics/RoundedBorder.h"

#include "gui/graphics/GuiUtils.h"

namespace merivo {

void RoundedBorder::Describe(TypeBuilder<RoundedBorder>& type) { type.Field("width", &RoundedBorder::width); }

Vector2 RoundedBorder::ImageSize() const {
    // A texture of 200 by 100 in a rectangle of 100 by 100 counts as 100 by 50.
    const Vector2 size = Rect().Size();
    return PreservesAspect() ? TextureSize() * ScaleToFit(size) : size;
}

void RoundedBorder::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    merivo::Rect place = PixelRect();
    const merivo::Rect part = PictureUv();
    if (PreservesAspect()) {
        const Vector2 middle = place.Center(), size = TextureSize() * ScaleToFit(place.Size());
        place = {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
    }

    // All corners have the steps of the first, so that their ends meet.
    const float first = Rounding(Corner::TopLeft), most = MaxRounding(), share = most > 0 ? first / most : 0;
    // A rounding of 100 with a highest of 200 gives 100 * 0.15625, so 16 steps. At least 7 also
    // keeps ArcAngle from dividing by zero.
    const int steps = std::max(7, static_cast<int>(std::nearbyint(first * (0.125f + 0.125f * CubicLerp(share)))));
    // Of each corner first the outer vertices, then the inner ones.
    for (Corner corner : allCorners) {
        const Vector2 center = ArcCenter(place, corner);
        const float arc = ArcRadius(place, corner);
        for (float radius : {arc, arc * (1 - width)})
            for (int step = 0; step < steps; step++) {
                const Vector2 point = GuiUtils::OnCircle(center, radius, ArcAngle(corner, step, steps));
                mesh.AddVertex(GuiUtils::CreateVertex(point, GetColor(), GuiUtils::UvAt(point, place, part)));
            }
    }
    const int count = 2 * steps;
    // Filled before the loop, since GetCornerVertexIndex sums these counts.
    cornerVerts.fill(count);
    for (int corner = 0; corner < 4; corner++)
        for (int outer = GetCornerVertexIndex(corner), last = outer + steps - 1; outer < last; outer++) {
            const int inner = outer + steps;
            mesh.AddTriangle(outer, outer + 1, inner);
            mesh.AddTriangle(outer + 1, inner + 1, inner);
        }
    for (int corner = 0; corner < 4; corner++) { // the sides between them
        // With 7 steps the first corner ends its outer arc at 6 and its inner one at 13; they join
        // 14 and 21. After the fourth corner next is 0 again.
        const int last = (corner + 1) * count - 1, next = (corner + 1) % 4 * count;
        mesh.AddTriangle(last, last - steps, next);
        mesh.AddTriangle(next, next + steps, last);
    }
}

}
