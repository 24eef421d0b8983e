#include "engine/solid/OpenSky.h"

namespace merivo {

/// So many small suns stand for the sky.
constexpr int SunCount = 24, MapSide = 256;
/// What is this far away stops no light: it gives some of its own.
constexpr float Far = 10;
/// How wide the shade on floors is, and how high what throws it may be.
constexpr float Wide = 0.3f, Low = 0.9f;

/// A turn that never comes back to the same place: it spreads points evenly.
static Vector2 Spiral(int step) {
    float angle = static_cast<float>(step) * 2.399963f;
    return {std::cos(angle), std::sin(angle)};
}

/// Those that end below a height.
static Obstacles LowOnes(const Obstacles& all, float height) {
    Obstacles low;
    for (size_t i = 0; i + 2 < all.corners.size(); i += 3) {
        auto corners = std::span(all.corners).subspan(i, 3);
        if (std::ranges::any_of(corners, [&](uint32_t corner) { return all.y[corner] >= height; })) continue;
        for (uint32_t corner : corners) {
            low.corners.push_back(static_cast<uint32_t>(low.x.size()));
            low.x.push_back(all.x[corner]), low.y.push_back(all.y[corner]), low.z.push_back(all.z[corner]);
        }
    }
    return low;
}

void OpenSky::Begin(Obstacles all) {
    obstacles = std::move(all);
    if (obstacles.corners.empty()) return;
    auto [west, east] = std::ranges::minmax(obstacles.x);
    auto [ground, top] = std::ranges::minmax(obstacles.y);
    auto [south, north] = std::ranges::minmax(obstacles.z);
    bounds = Bounds::Between({west, ground, south}, {east, top, north});
    lowOnes = LowOnes(obstacles, ground + Low);
    suns.resize(SunCount);
}

void OpenSky::Build(size_t piece) {
    if (piece == suns.size()) return low.Build({0, 1, 0}, lowOnes, MapSide * 4);
    float height = (static_cast<float>(piece) + 0.5f) / SunCount;
    Vector2 side = Spiral(static_cast<int>(piece)) * std::sqrt(1 - height * height);
    suns[piece].towards = {side.x, height, side.y};
    suns[piece].map.Build(suns[piece].towards, obstacles, MapSide);
}

bool OpenSky::IsNear(Vector3 point) const {
    Vector3 way = point - bounds.center;
    return std::abs(way.x) < bounds.extents.x + Wide && std::abs(way.z) < bounds.extents.z + Wide;
}

float OpenSky::At(Vector3 point, Vector3 normal) const {
    if (!IsNear(point)) return 1;
    // What looks down has the light that comes back from the ground.
    float open = 0.01f, all = 0.01f;
    for (auto& [towards, map] : suns) {
        float share = Dot(normal, towards);
        if (share <= 0) continue;
        open += share * map.FadingAt(point, Far);
        all += share;
    }
    open /= all;
    return open * (0.5f + open * (1.5f - open)); // corners a little darker, open places brighter
}

float OpenSky::OnGround(Vector3 point) const {
    if (!IsNear(point)) return 1;
    constexpr int count = 24;
    static const auto places = [] {
        std::array<Vector3, count> places;
        for (int i = 0; i < count; i++) {
            Vector2 side = Spiral(i) * (Wide * (static_cast<float>(i) + 0.5f) / count);
            places[i] = {side.x, 0.05f, side.y};
        }
        return places;
    }();
    float free = 0;
    for (auto& place : places) free += low.At(point + place);
    return At(point, {0, 1, 0}) * (0.2f + 0.8f * free / count);
}

}
