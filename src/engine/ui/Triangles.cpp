/*
 * Gives the slanted edges of triangles a soft rim and cuts triangles along planes, on the
 * processor, before they are drawn. Softening looks for sides that only one triangle has, moves
 * them half a pixel inwards and adds a transparent copy half a pixel outwards. Cutting builds both
 * lists anew, triangle by triangle: each becomes a polygon that goes from plane to plane, may give
 * off fading seams on the way, and ends as a fan of triangles.
 */
#include "engine/ui/Triangles.h"

namespace merivo {

namespace {

using Corner = Triangles::Corner;

Corner Between(const Corner& a, const Corner& b, float share) {
    return {Lerp(a.position, b.position, share), Lerp(a.uv, b.uv, share), Lerp(a.color, b.color, share)};
}

/// An edge that belongs to one triangle only, with the third corner of that one.
struct Edge {
    uint64_t key;
    uint32_t from, to, inner;
};

// The smaller index goes into the upper half, so both directions of a side give one key: (5, 2)
// and (2, 5) are the same.
uint64_t KeyOf(uint32_t a, uint32_t b) { return uint64_t{std::min(a, b)} << 32 | std::max(a, b); }

/// For each corner the first one at the same place: whoever adds quad after quad repeats them.
std::vector<uint32_t> FindSame(const std::vector<Corner>& corners) {
    std::vector<uint32_t> order(corners.size()), same(corners.size());
    for (uint32_t i = 0; i < order.size(); i++) order[i] = i;
    auto place = [&](uint32_t i) { return std::pair(corners[i].position.x, corners[i].position.y); };
    // Stable, so that of the corners at one place the lowest index comes first and is handed on to
    // the rest. Only x and y count: corners that differ in depth, colour or uv still share a
    // place.
    std::ranges::stable_sort(order, {}, place);
    for (size_t i = 0; i < order.size(); i++)
        same[order[i]] = i > 0 && place(order[i]) == place(order[i - 1]) ? same[order[i - 1]] : order[i];
    return same;
}

// After sorting, equal keys lie side by side, and a run of exactly one is a side without a
// neighbour. The two triangles of a quad share their diagonal, so it drops out and four sides
// remain.
std::vector<Edge> FindOuterEdges(const std::vector<uint32_t>& indices, const std::vector<uint32_t>& same) {
    std::vector<Edge> edges;
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
        for (int side = 0; side < 3; side++) {
            uint32_t from = indices[i + side], to = indices[i + (side + 1) % 3], inner = indices[i + (side + 2) % 3];
            // A side whose ends share a place has no direction to move in.
            if (same[from] != same[to]) edges.push_back({KeyOf(same[from], same[to]), from, to, inner});
        }
    std::ranges::sort(edges, {}, &Edge::key);
    std::vector<Edge> outer;
    for (size_t i = 0, end; i < edges.size(); i = end) {
        for (end = i + 1; end < edges.size() && edges[end].key == edges[i].key;) end++;
        if (end == i + 1) outer.push_back(edges[i]);
    }
    return outer;
}

/// Sharp as it is: where a pixel ends.
bool IsOnPixels(Vector3 a, Vector3 b) {
    auto isOne = [](float from, float to) {
        return std::abs(from - to) < 0.01f && std::abs(from - std::round(from)) < 0.01f;
    };
    return isOne(a.x, b.x) || isOne(a.y, b.y);
}

}

void Triangles::SoftenEdges() {
    const auto same = FindSame(corners);
    auto edges = FindOuterEdges(indices, same);
    std::erase_if(edges, [&](const Edge& edge) {
        const Corner &from = corners[edge.from], &to = corners[edge.to];
        return (from.color.a == 0 && to.color.a == 0) || IsOnPixels(from.position, to.position);
    });
    if (edges.empty()) return;

    // Where two edges meet, the corner moves so that both do by the same way.
    struct Way {
        Vector2 sum;
        float count = 0;
    };
    std::vector<Way> ways(corners.size());
    for (auto& edge : edges) {
        Vector2 from = corners[edge.from].position.Flat(), along = corners[edge.to].position.Flat() - from;
        Vector2 outwards = Vector2{along.y, -along.x}.Normalized();
        // Turned away from the third corner, so it doesn't matter which way round the triangle
        // goes.
        if (Dot(outwards, corners[edge.inner].position.Flat() - from) > 0) outwards = -outwards;
        for (uint32_t end : {edge.from, edge.to}) {
            ways[same[end]].sum += outwards;
            ways[same[end]].count++;
        }
    }
    // Scaled so that each edge moves by half a pixel, not the corner. At a right angle the sum is
    // (1, 1) with squared length 2, and 2 / 2 / 2 gives (0.5, 0.5). On a straight line it is (0,
    // 2), and 2 / 4 / 2 gives (0, 0.5). The limit keeps sharp tips from reaching far out; where
    // edges nearly cancel each other out, the corner stays.
    auto half = [&](uint32_t corner) {
        auto& way = ways[same[corner]];
        float length = way.sum.SquaredLength();
        return length > 0.1f ? way.sum * (std::min(way.count / length, 4.0f) / 2) : Vector2();
    };
    const size_t count = corners.size();
    for (auto& edge : edges) {
        auto first = static_cast<uint32_t>(corners.size());
        for (uint32_t end : {edge.from, edge.to}) {
            Corner outer = corners[end];
            outer.position += Vector3(half(end));
            outer.color.a = 0;
            corners.push_back(outer);
        }
        indices.insert(indices.end(), {edge.from, edge.to, first + 1, first + 1, first, edge.from});
    }
    // Comes last, because the outer corners start from the places as they were. Those added lie
    // beyond `count` and have no entry in `same`.
    for (uint32_t i = 0; i < count; i++) corners[i].position += Vector3(-half(i));
}

void Triangles::Cut(std::span<const Plane> planes, bool isInPixels) {
    std::vector<Corner> whole;
    std::vector<uint32_t> before;
    // CutFrom appends to the members, so they start empty. Afterwards triangles share no corners
    // with each other.
    std::swap(corners, whole);
    std::swap(indices, before);
    std::vector<Corner> polygon;
    for (size_t i = 0; i + 2 < before.size(); i += 3) {
        polygon = {whole[before[i]], whole[before[i + 1]], whole[before[i + 2]]};
        CutFrom(0, planes, isInPixels, polygon);
    }
}

/// What lies before a plane that was moved by `shift`.
static void Keep(std::vector<Corner>& polygon, const Plane& plane, float shift) {
    static std::vector<Corner> rest; // kept for its memory
    rest.clear();
    for (size_t i = 0; i < polygon.size(); i++) {
        const Corner &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        float start = plane.DistanceTo(from.position) + shift, end = plane.DistanceTo(to.position) + shift;
        if (start >= 0) rest.push_back(from);
        // One distance is negative and the other isn't, so the divisor is never 0. Distances of 3
        // and -1 put the new corner at 3 / 4 of the way.
        if ((start >= 0) != (end >= 0)) rest.push_back(Between(from, to, start / (start - end)));
    }
    std::swap(polygon, rest);
}

void Triangles::CutFrom(size_t first, std::span<const Plane> planes, bool isInPixels, std::vector<Corner>& polygon) {
    for (size_t i = first; i < planes.size() && polygon.size() > 2; i++) {
        const Plane& plane = planes[i];
        if (!isInPixels || IsUpright(plane)) {
            Keep(polygon, plane, 0);
            continue;
        }
        float nearest = std::numeric_limits<float>::max();
        for (auto& corner : polygon) nearest = std::min(nearest, plane.DistanceTo(corner.position));
        // All of it lies at least half a pixel before the plane, so there is nothing to cut or
        // fade.
        if (nearest >= 0.5f) continue;
        // The seam is the strip from half a pixel behind the plane to half a pixel before it.
        auto seam = polygon;
        Keep(seam, plane, 0.5f);
        Keep(seam, -plane, 0.5f);
        for (auto& corner : seam) {
            // Full at the inner side of the strip, none at the outer one; on the plane itself 255
            // becomes 128.
            float share = Clamp01(plane.DistanceTo(corner.position) + 0.5f);
            corner.color.a = static_cast<uint8_t>(static_cast<float>(corner.color.a) * share + 0.5f);
        }
        // The seam still has to pass the planes after this one, while the body goes on in this
        // loop from where the seam ends.
        CutFrom(i + 1, planes, isInPixels, seam);
        Keep(polygon, plane, -0.5f);
    }
    if (polygon.size() < 3) return;
    auto start = static_cast<uint32_t>(corners.size());
    corners.insert(corners.end(), polygon.begin(), polygon.end());
    // Cutting by planes leaves a triangle convex, so a fan from its first corner fills it: five
    // corners give three triangles.
    for (uint32_t corner = 2; corner < polygon.size(); corner++)
        indices.insert(indices.end(), {start, start + corner - 1, start + corner});
}

}
