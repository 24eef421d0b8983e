/*
 * Draws a rectangle with round corners, filled or as a border, out of rings of points whose alpha
 * makes the edges soft. BuildMesh lays the rings at several distances from the outline and joins
 * neighbours with triangles. Trace walks around one ring, using the radii from Radii and the steps
 * from StepsFor. GetOutline takes the same walk at distance 0, so that the outline matches what is
 * drawn.
 */
#include "engine/ui/CornerImage.h"

namespace merivo {

void CornerImage::Describe(TypeBuilder<CornerImage>& type) {
    type.Field("corners", &CornerImage::corners)
        .Field("side", &CornerImage::side)
        .Field("radius", &CornerImage::radius)
        .Field("falloff", &CornerImage::falloff)
        .Field("borderWidth", &CornerImage::borderWidth);
}

void CornerImage::Set(Corners newCorners, float newRadius, Side newSide) {
    corners = newCorners;
    radius = newRadius;
    side = newSide;
    SetDirty(Dirty::Vertices);
}

void CornerImage::SetFalloff(float value) {
    if (std::exchange(falloff, value) != value) SetDirty(Dirty::Vertices);
}

void CornerImage::SetBorderWidth(float value) {
    if (std::exchange(borderWidth, value) != value) SetDirty(Dirty::Vertices);
}

std::array<float, 4> CornerImage::Radii(Vector2 size) const {
    // In a rectangle of 200 by 60, a radius of 40 becomes 30, so that two arcs on one side can't
    // overlap.
    float most = std::min(size.x, size.y) / 2, round = std::clamp(radius, 0.0f, most);
    if (corners == Corners::Full) return {most, most, most, most};
    if (corners == Corners::Uniform) return {round, round, round, round};
    // The order is that of Trace: top right, bottom right, bottom left, top left.
    if (side == Side::Top) return {round, 0, 0, round};
    if (side == Side::Bottom) return {0, round, round, 0};
    const bool isAtLeft = (side == Side::Left) != Rect().IsMirrored();
    return isAtLeft ? std::array{0.0f, 0.0f, round, round} : std::array{round, round, 0.0f, 0.0f};
}

/// So many that the eye takes the arc for round.
static int StepsFor(float radiusInPixels) {
    // With this many steps, the straight pieces stay within a tenth of a pixel of the arc: a
    // radius of 20 pixels takes 8 for a quarter.
    return std::clamp(static_cast<int>(std::ceil(Pi / 4 / std::acos(1 - 0.1f / std::max(radiusInPixels, 0.5f)))), 1,
                      64);
}

/// Goes around the shape clockwise from the top, at a distance from its outline that is positive outside.
template <class Visit>
static void Trace(const Rect& place, const std::array<float, 4>& radii, float distance, int steps, Visit visit) {
    Vector2 half = place.Size() / 2;
    for (int corner = 0; corner < 4; corner++) {
        Vector2 toCorner{corner < 2 ? 1.0f : -1.0f, corner == 0 || corner == 3 ? 1.0f : -1.0f};
        // Further inside than the radius, the arc shrinks to a point and its centre moves inwards.
        // With a radius of 10, a distance of 2 gives an arc of 12, and -15 gives a sharp corner 15
        // from the sides.
        float inset = std::max(radii[corner], -distance), arc = std::max(radii[corner] + distance, 0.0f);
        Vector2 center =
            place.Center() + toCorner * Vector2{std::max(half.x - inset, 0.0f), std::max(half.y - inset, 0.0f)};
        // Sharp corners get steps + 1 points too, so that rings have equally many and can be
        // joined by index.
        for (int step = 0; step <= steps; step++) {
            float angle = (static_cast<float>(corner) + static_cast<float>(step) / static_cast<float>(steps)) * Pi / 2;
            visit(center + Vector2{std::sin(angle), std::cos(angle)} * arc);
        }
    }
}

bool CornerImage::GetOutline(std::vector<Vector2>& corners) const {
    // A border has a hole, and a wide falloff has no clear edge, so neither can be told by an
    // outline.
    if (borderWidth > 0 || falloff * PixelsPerUnit() > 2) return false;
    merivo::Rect place = PictureRect();
    auto radii = Radii(place.Size());
    int steps = StepsFor(*std::ranges::max_element(radii) * PixelsPerUnit());
    Trace(place, radii, 0, steps, [&](Vector2 point) { corners.push_back(point); });
    return true;
}

void CornerImage::BuildMesh(MeshBuilder& mesh) {
    const merivo::Rect place = PictureRect(), uv = PictureUv();
    if (place.width <= 0 || place.height <= 0) return;
    const auto radii = Radii(place.Size());
    const float scale = PixelsPerUnit();
    // The edge is at least a pixel soft, and no ring goes past the middle.
    const float softness = std::max(falloff, 1 / scale), deepest = -std::min(place.width, place.height) / 2;
    const int steps = StepsFor(*std::ranges::max_element(radii) * scale), around = 4 * (steps + 1);

    auto alphaAt = [&](float distance) {
        // Falls from 1 at half the softness inside to 0 at half of it outside, and is 0.5 on the
        // outline. A border rises the same way around its inner edge.
        float outer = Clamp01(0.5f - distance / softness);
        return borderWidth > 0 ? std::min(outer, Clamp01(0.5f + (distance + borderWidth) / softness)) : outer;
    };
    auto addRing = [&](float distance) {
        distance = std::max(distance, deepest);
        Color color = GetColor();
        color.a *= alphaAt(distance);
        Trace(place, radii, distance, steps, [&](Vector2 point) {
            Vector2 share = (point - place.Min()) / place.Size();
            mesh.AddVertex(point, color, uv.Min() + Vector2{Clamp01(share.x), Clamp01(share.y)} * uv.Size());
        });
        // For the first ring outer is negative, so there is nothing to join. This counts on a mesh
        // that starts out empty.
        int ring = mesh.Count() - around, outer = ring - around;
        for (int i = 0; i < around && outer >= 0; i++) {
            int next = (i + 1) % around;
            mesh.AddTriangle(outer + i, outer + next, ring + next);
            mesh.AddTriangle(ring + next, ring + i, outer + i);
        }
    };

    mesh.SetSoftEdges();
    addRing(softness / 2);
    if (borderWidth > 0) {
        // A ring thinner than its soft edges has its peak in the middle.
        float edge = std::min(softness, borderWidth) / 2;
        // With a softness of 1 and a border of 0.4, this ring lies at -0.2 and has an alpha of
        // 0.7.
        addRing(-edge);
        if (borderWidth > softness) addRing(-borderWidth + edge);
        addRing(-borderWidth - softness / 2);
        return;
    }
    addRing(-softness / 2);
    int ring = mesh.Count() - around;
    // The innermost ring is convex, so a fan from its first point fills it.
    for (int i = 1; i + 1 < around; i++) mesh.AddTriangle(ring, ring + i, ring + i + 1);
}

}
