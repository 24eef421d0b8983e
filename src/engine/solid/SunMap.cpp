/*
 * Draws triangles as the sun sees them into a square picture of depths, and compares points with
 * it to tell how much sun they get. Aim chooses axes and scales, lays the obstacles out in pixels
 * and makes room for the depths. Fill then writes these row by row from the places that Aim
 * returned, and only after that may the map be asked. The asking methods put a point through the
 * same axes. Without obstacles there are no depths, and the answer is 1.
 */
#include "engine/solid/SunMap.h"

#include "engine/math/Quaternion.h"
#include "engine/math/Wide.h"

namespace merivo {

/// Surfaces would otherwise throw shadows on themselves.
constexpr float Tolerance = 0.03f;
/// Behind everything that stops the light.
constexpr uint16_t Nothing = 0xffff;

/// How far the points lie in a direction.
static std::vector<float> Along(Vector3 direction, const Obstacles& obstacles) {
    std::vector<float> places(obstacles.x.size());
    const float *x = obstacles.x.data(), *y = obstacles.y.data(), *z = obstacles.z.data();
    for (size_t i = 0; i < places.size(); i++) places[i] = direction.x * x[i] + direction.y * y[i] + direction.z * z[i];
    return places;
}

/// Makes the lowest number `start`, and a difference of 1 so much larger.
static void Spread(std::vector<float>& numbers, float low, float scale, float start) {
    for (float& number : numbers) number = (number - low) * scale + start;
}

SunMap::Places SunMap::Aim(Vector3 towardsSun, const Obstacles& obstacles) {
    Clear();
    if (obstacles.corners.empty()) return {};
    constexpr float margin = 4;
    Quaternion turn = Quaternion::Looking(-towardsSun);
    right = turn * Vector3{1, 0, 0};
    up = turn * Vector3{0, 1, 0};
    away = -towardsSun;
    Places places{Along(right, obstacles), Along(up, obstacles), Along(away, obstacles)};
    auto [left, end] = std::ranges::minmax(places.x);
    auto [bottom, top] = std::ranges::minmax(places.y);
    auto [near, far] = std::ranges::minmax(places.z);
    // One scale for both directions, taken from the wider: 20 units on 2048 pixels give (2048 - 8)
    // / 20 = 102 pixels a unit. The 0.01 keeps obstacles without any extent from dividing by zero.
    float scale = (static_cast<float>(size) - 2 * margin) / std::max({end - left, top - bottom, 0.01f});
    // The furthest obstacle comes to 65534, so that it still differs from an empty pixel.
    steps = (Nothing - 1) / std::max(far - near, 0.01f);
    Spread(places.x, left, scale, margin);
    Spread(places.y, bottom, scale, margin);
    Spread(places.z, near, steps, 0);
    right = right * scale;
    up = up * scale;
    away = away * steps;
    // With this, OnMap does to any point what Spread did to the obstacles: a place p becomes (p -
    // left) * scale + margin. Change one only with the other.
    shift = {margin - left * scale, margin - bottom * scale, -near * steps};
    // The numbers in it are undefined until Fill has gone over every row.
    depths = std::make_unique_for_overwrite<uint16_t[]>(static_cast<size_t>(size) * size);
    return places;
}

void SunMap::Build(Vector3 towardsSun, const Obstacles& obstacles, int pixels) {
    size = pixels;
    const Places places = Aim(towardsSun, obstacles);
    Fill(0, size, places, obstacles);
}

/// The first pixel whose middle lies beyond a place. No place is negative.
static int PixelFrom(float place) { return static_cast<int>(place + 0.5f); }

namespace {

struct SunCorner {
    float x, y, z;
};

/// One triangle of a map with so many pixels a side.
inline void FillTriangle(SunCorner a, SunCorner b, SunCorner c, int firstRow, int endRow, int size, uint16_t* depths) {
    // Only rows whose middle lies within the triangle's height count: from 2.3 to 4.6 these are 2,
    // 3 and 4. The limits of the caller's rows keep threads out of each other's memory.
    const int first = std::max(firstRow, PixelFrom(std::min({a.y, b.y, c.y})));
    const int end = std::min(endRow, PixelFrom(std::max({a.y, b.y, c.y})));
    // Most triangles are so small that they lie between the middles of all pixels.
    if (first >= end || PixelFrom(std::min({a.x, b.x, c.x})) == PixelFrom(std::max({a.x, b.x, c.x}))) return;
    // Twice the area, negative for one of the two ways round. The slopes are divided by it, so the
    // sign cancels out, but a triangle seen edge-on has to go.
    const float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
    if (std::abs(area) < 1e-9f) return;
    // How the depth grows to the right and upwards.
    const float slopeX = ((b.z - a.z) * (c.y - a.y) - (c.z - a.z) * (b.y - a.y)) / area;
    const float slopeY = ((c.z - a.z) * (b.x - a.x) - (b.z - a.z) * (c.x - a.x)) / area;
    // A level side divides by zero here. That does no harm, as both its ends are on the same side
    // of each row's middle and its slope isn't used.
    const struct {
        SunCorner from, to;
        float slope;
    } sides[] = {
        {a, b, (b.x - a.x) / (b.y - a.y)}, {b, c, (c.x - b.x) / (c.y - b.y)}, {c, a, (a.x - c.x) / (a.y - c.y)}};
    for (int row = first; row < end; row++) {
        const float y = static_cast<float>(row) + 0.5f;
        float left = static_cast<float>(size), right = 0;
        for (auto& [from, to, slope] : sides) {
            // An end exactly on the line counts as above it, so a row meets two sides of the
            // triangle and not a third at a shared corner.
            if ((from.y < y) == (to.y < y)) continue;
            const float x = from.x + (y - from.y) * slope;
            left = std::min(left, x);
            right = std::max(right, x);
        }
        const int start = std::max(0, PixelFrom(left)), count = std::min(size, PixelFrom(right)) - start;
        uint16_t* line = depths + static_cast<size_t>(row) * size + start;
        // At the middle of the first pixel; the last half rounds to the nearest step.
        const float depth = a.z + slopeY * (y - a.y) + slopeX * (static_cast<float>(start) + 0.5f - a.x) + 0.5f;
        for (int i = 0; i < count; i++) {
            // Rounding can lead slightly below zero, which as an unsigned number would be far away
            // instead of near.
            const int here = std::max(0, static_cast<int>(depth + slopeX * static_cast<float>(i)));
            line[i] = static_cast<uint16_t>(std::min<int>(line[i], here));
        }
    }
}

WIDE void FillTriangles(const float* x, const float* y, const float* z, std::span<const uint32_t> corners, int firstRow,
                        int endRow, int size, uint16_t* depths) {
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        auto corner = [&](size_t k) { return SunCorner{x[corners[i + k]], y[corners[i + k]], z[corners[i + k]]}; };
        FillTriangle(corner(0), corner(1), corner(2), firstRow, endRow, size, depths);
    }
}

}

/// Whatever the light meets first stays.
void SunMap::Fill(int firstRow, int endRow, const Places& places, const Obstacles& obstacles) {
    // Aim found nothing that stops the light.
    if (!depths) return;
    std::fill_n(depths.get() + static_cast<size_t>(firstRow) * size, static_cast<size_t>(endRow - firstRow) * size,
                Nothing);
    FillTriangles(places.x.data(), places.y.data(), places.z.data(), obstacles.corners, firstRow, endRow, size,
                  depths.get());
}

/// Of the four pixels round a point. `light` tells what arrives at its depth, behind what a pixel has.
template <class Light>
float SunMap::Mean(Vector3 point, const Light& light) const {
    if (!depths) return 1;
    Vector3 place = OnMap(point);
    // Depths belong to the middles of pixels, so place 10.7 becomes 10.2: column 10, and a fifth
    // of the way to 11. A point far behind all obstacles would lie deeper than an empty pixel and
    // be shaded by it, hence the upper limit.
    float x = place.x - 0.5f, y = place.y - 0.5f, z = std::min(place.z - Tolerance * steps, float{Nothing});
    auto last = static_cast<float>(size - 1);
    // The pixels to the right and above are read too, so the last column and row are out. Beyond
    // the map the sun shines.
    if (!(x >= 0 && y >= 0 && x < last && y < last)) return 1;
    int column = static_cast<int>(x), row = static_cast<int>(y);
    float u = x - static_cast<float>(column), v = y - static_cast<float>(row);
    const uint16_t *lower = &depths[static_cast<size_t>(row) * size + column], *upper = lower + size;
    float down = Lerp(light(lower[0], z), light(lower[1], z), u), top = Lerp(light(upper[0], z), light(upper[1], z), u);
    return down + (top - down) * v;
}

float SunMap::At(Vector3 point) const {
    // Each pixel is compared first and only the answers are blended, since a mean of depths would
    // be a surface that doesn't exist.
    return Mean(point, [](float met, float depth) { return met >= depth ? 1.0f : 0.0f; });
}

float SunMap::FadingAt(Vector3 point, float reach) const {
    // `reach` has to be above zero. With 3000 steps a unit and a reach of 2, something 1500 steps
    // in front leaves 1500 / 6000, a quarter of the light.
    float fade = 1 / (reach * steps);
    return Mean(point,
                [fade](float met, float depth) { return met >= depth ? 1.0f : std::min((depth - met) * fade, 1.0f); });
}

float SunMap::SoftAt(Vector3 point) const {
    if (!depths) return 1;
    Vector3 place = OnMap(point);
    // A square of three pixels a side, so its edges cut through the outer ones of four.
    float x = place.x - 1.5f, y = place.y - 1.5f, z = std::min(place.z - Tolerance * steps, float{Nothing});
    auto last = static_cast<float>(size - 4);
    if (!(x >= 0 && y >= 0 && x < last && y < last)) return 1;
    int column = static_cast<int>(x), row = static_cast<int>(y);
    float u = x - static_cast<float>(column), v = y - static_cast<float>(row), sum = 0;
    // How much of each pixel the square covers. Place 10.7 has it from 9.2 to 12.2, so columns 9
    // to 12 count 0.8, 1, 1 and 0.2. Either row of weights adds up to 3, which makes the 9 below.
    const float across[] = {1 - u, 1, 1, u}, along[] = {1 - v, 1, 1, v};
    for (int j = 0; j < 4; j++) {
        const uint16_t* line = &depths[static_cast<size_t>(row + j) * size + column];
        for (int i = 0; i < 4; i++) sum += line[i] >= z ? across[i] * along[j] : 0;
    }
    return sum / 9;
}

}
