#include "engine/solid/SunMap.h"

#include "engine/math/Quaternion.h"
#include "engine/solid/Workers.h"

namespace merivo {

/// Surfaces would otherwise throw shadows on themselves.
constexpr float Tolerance = 0.03f;
/// Behind everything that stops the light.
constexpr uint16_t Nothing = 0xffff;

void SunMap::Aim(Vector3 towardsSun, const std::vector<Vector3>& corners) {
    Clear();
    if (corners.empty()) return;
    Quaternion turn = Quaternion::Looking(-towardsSun);
    right = turn * Vector3{1, 0, 0};
    up = turn * Vector3{0, 1, 0};
    away = -towardsSun;
    Vector3 low{INFINITY, INFINITY, INFINITY}, high = -low;
    for (auto& corner : corners) {
        Vector3 place{Dot(corner, right), Dot(corner, up), Dot(corner, away)};
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    float scale = static_cast<float>(size - 8) / std::max({high.x - low.x, high.y - low.y, 0.01f});
    steps = (Nothing - 1) / std::max(high.z - low.z, 0.01f);
    right = right * scale;
    up = up * scale;
    away = away * steps;
    shift = {4 - low.x * scale, 4 - low.y * scale, -low.z * steps};
    depths.assign(static_cast<size_t>(size) * size, Nothing);
}

void SunMap::Build(Vector3 towardsSun, const std::vector<Vector3>& corners) {
    Aim(towardsSun, corners);
    std::vector<Vector3> places(corners.size());
    const size_t pieces = 64, rows = size / pieces;
    Workers::Get().Run(pieces, [&](size_t piece) {
        for (size_t i = piece * corners.size() / pieces; i < (piece + 1) * corners.size() / pieces; i++)
            places[i] = OnMap(corners[i]);
    });
    Workers::Get().Run(pieces, [&](size_t piece) {
        int first = static_cast<int>(piece * rows), last = first + static_cast<int>(rows) - 1;
        for (size_t i = 0; i + 2 < places.size(); i += 3) Fill(&places[i], first, last);
    });
}

void SunMap::BuildAlone(Vector3 towardsSun, const std::vector<Vector3>& corners, int pixels) {
    size = pixels;
    Aim(towardsSun, corners);
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const Vector3 places[] = {OnMap(corners[i]), OnMap(corners[i + 1]), OnMap(corners[i + 2])};
        Fill(places, 0, size - 1);
    }
}

/// Whatever the light meets first stays, in the rows that the caller works on.
void SunMap::Fill(const Vector3* corners, int firstRow, int lastRow) {
    auto &a = corners[0], &b = corners[1], &c = corners[2];
    float low = std::min({a.y, b.y, c.y}), high = std::max({a.y, b.y, c.y});
    if (!(high >= static_cast<float>(firstRow) && low <= static_cast<float>(lastRow) + 1)) return;
    float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
    if (std::abs(area) < 1e-9f) return;
    // How the depth grows to the right and upwards.
    float slopeX = ((b.z - a.z) * (c.y - a.y) - (c.z - a.z) * (b.y - a.y)) / area;
    float slopeY = ((c.z - a.z) * (b.x - a.x) - (b.z - a.z) * (c.x - a.x)) / area;
    int first = std::max(firstRow, static_cast<int>(std::floor(low))), last = std::min(lastRow, static_cast<int>(high));
    for (int row = first; row <= last; row++) {
        float y = static_cast<float>(row) + 0.5f, left = INFINITY, end = -INFINITY;
        for (auto [from, to] : {std::pair{&a, &b}, {&b, &c}, {&c, &a}}) {
            if ((from->y <= y) == (to->y <= y)) continue;
            float x = from->x + (to->x - from->x) * (y - from->y) / (to->y - from->y);
            left = std::min(left, x);
            end = std::max(end, x);
        }
        if (left > end) continue;
        int start = std::max(0, static_cast<int>(std::ceil(left - 0.5f)));
        int stop = std::min(size, static_cast<int>(std::ceil(end - 0.5f)));
        uint16_t* line = &depths[static_cast<size_t>(row) * size];
        float depth = a.z + slopeY * (y - a.y) + slopeX * (static_cast<float>(start) + 0.5f - a.x);
        for (int x = start; x < stop; x++, depth += slopeX)
            line[x] = static_cast<uint16_t>(std::min<int>(line[x], std::max(0, static_cast<int>(depth + 0.5f))));
    }
}

/// Of the four pixels round a point. `light` tells what arrives at its depth, behind what a pixel has.
template <class Light>
float SunMap::Mean(Vector3 point, const Light& light) const {
    if (depths.empty()) return 1;
    Vector3 place = OnMap(point);
    float x = place.x - 0.5f, y = place.y - 0.5f, z = std::min(place.z - Tolerance * steps, float{Nothing});
    auto last = static_cast<float>(size - 1);
    if (!(x >= 0 && y >= 0 && x < last && y < last)) return 1;
    int column = static_cast<int>(x), row = static_cast<int>(y);
    float u = x - static_cast<float>(column), v = y - static_cast<float>(row);
    const uint16_t *lower = &depths[static_cast<size_t>(row) * size + column], *upper = lower + size;
    float down = Lerp(light(lower[0], z), light(lower[1], z), u), top = Lerp(light(upper[0], z), light(upper[1], z), u);
    return down + (top - down) * v;
}

float SunMap::At(Vector3 point) const {
    return Mean(point, [](float met, float depth) { return met >= depth ? 1.0f : 0.0f; });
}

float SunMap::FadingAt(Vector3 point, float reach) const {
    float fade = 1 / (reach * steps);
    return Mean(point,
                [fade](float met, float depth) { return met >= depth ? 1.0f : std::min((depth - met) * fade, 1.0f); });
}

float SunMap::SoftAt(Vector3 point) const {
    if (depths.empty()) return 1;
    Vector3 place = OnMap(point);
    // A square of three pixels a side, so its edges cut through the outer ones of four.
    float x = place.x - 1.5f, y = place.y - 1.5f, z = std::min(place.z - Tolerance * steps, float{Nothing});
    auto last = static_cast<float>(size - 4);
    if (!(x >= 0 && y >= 0 && x < last && y < last)) return 1;
    int column = static_cast<int>(x), row = static_cast<int>(y);
    float u = x - static_cast<float>(column), v = y - static_cast<float>(row), sum = 0;
    const float across[] = {1 - u, 1, 1, u}, along[] = {1 - v, 1, 1, v};
    for (int j = 0; j < 4; j++) {
        const uint16_t* line = &depths[static_cast<size_t>(row + j) * size + column];
        for (int i = 0; i < 4; i++) sum += line[i] >= z ? across[i] * along[j] : 0;
    }
    return sum / 9;
}

}
