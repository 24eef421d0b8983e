/*
 * Draws an open stroke of even thickness through a list of points and tells whether a pointer lies
 * on it. The setters store their value and mark the vertices dirty. BuildMesh turns the points
 * into a strip of quads with a round cap at either end, while HitTest measures against the stored
 * points and needs no mesh.
 */
#include "engine/ui/Polyline.h"

namespace merivo {

void Polyline::Describe(TypeBuilder<Polyline>& type) {
    type.Field("points", &Polyline::points).Field("thickness", &Polyline::thickness);
}

void Polyline::SetPoints(std::vector<Vector2> value) {
    points = std::move(value);
    SetDirty(Dirty::Vertices);
}

void Polyline::SetThickness(float value) {
    if (std::exchange(thickness, value) != value) SetDirty(Dirty::Vertices);
}

bool Polyline::HitTest(Vector2 point, const Camera* camera) const {
    auto place = Rect().ScreenToLocal(point, camera);
    if (!place) return false;
    for (size_t i = 1; i < points.size(); i++) {
        Vector2 way = points[i] - points[i - 1], from = *place - points[i - 1];
        // A repeated point has no length to divide by, so its own distance counts. With a way of
        // (10, 0) and a pointer at (4, 3) the share is 0.4, which leaves (0, 3): a hit from a
        // thickness of 6 on.
        float share = way == Vector2() ? 0 : Clamp01(Dot(from, way) / way.SquaredLength());
        if ((from - way * share).Length() <= thickness / 2) return true;
    }
    return false;
}

void Polyline::BuildMesh(MeshBuilder& mesh) {
    // Points that repeat have no direction.
    std::vector<Vector2> places;
    for (Vector2 point : points)
        if (places.empty() || Distance(places.back(), point) > 0.01f) places.push_back(point);
    if (places.size() < 2) return;

    const float radius = thickness / 2;
    auto direction = [&](size_t i) { return (places[i + 1] - places[i]).Normalized(); };
    auto across = [](Vector2 way) { return Vector2{-way.y, way.x}; };
    auto add = [&](Vector2 place) { mesh.AddVertex(place, GetColor(), {0.5f, 0.5f}); };
    /// Half a disc between two corners of the stroke, from the left of `way` over its tip to the right.
    auto addCap = [&](Vector2 end, Vector2 way, int left, int right) {
        constexpr int Steps = 8;
        for (int i = 1; i < Steps; i++) {
            float angle = Pi * static_cast<float>(i) / Steps;
            add(end + (across(way) * std::cos(angle) + way * std::sin(angle)) * radius);
            if (i > 1) mesh.AddTriangle(left, mesh.Count() - 2, mesh.Count() - 1);
        }
        mesh.AddTriangle(left, mesh.Count() - 1, right);
    };

    for (size_t i = 0; i < places.size(); i++) {
        Vector2 before = direction(i > 0 ? i - 1 : 0), after = direction(i + 1 < places.size() ? i : i - 1);
        // Both edges meet where they would cross; at sharp corners that point is far away, so it is cut off.
        Vector2 edge = (across(before) + across(after)).Normalized();
        // Where the line turns straight back, the two sides cancel out.
        if (edge == Vector2()) edge = across(before);
        // The dot product is the cosine of half the turn: a right angle gives 0.71 and a reach of
        // 1.41 radii. The lower bound of 0.5 ends this at two radii.
        float reach = radius / std::max(0.5f, Dot(edge, across(before)));
        add(places[i] + edge * reach);
        add(places[i] - edge * reach);
        if (i == 0) continue;
        int last = mesh.Count();
        mesh.AddTriangle(last - 4, last - 3, last - 2);
        mesh.AddTriangle(last - 2, last - 3, last - 1);
    }
    int last = mesh.Count() - 2;
    // Each point has added its left corner, then its right. This cap looks backwards, so its left
    // is corner 1. Both indices count on a mesh that was empty at the start.
    addCap(places.front(), -direction(0), 1, 0);
    addCap(places.back(), direction(places.size() - 2), last, last + 1);
}

}
