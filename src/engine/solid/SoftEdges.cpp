/*
 * Finds stair steps in a finished picture by brightness alone and blends the pixels beside them
 * with a neighbour. `Know` fills `brightness` from the colours, then `Smooth` copies each row to
 * the result and lets `SmoothRow` replace the pixels that stand out. `Fit` has to come first,
 * since it sets the size by which both find their rows. A row reads the brightness of the rows
 * around it, even from another part, so the whole surroundings must be known before smoothing
 * starts.
 */
#include "engine/solid/SoftEdges.h"

#include <cstring>

#include "engine/core/Workers.h"
#include "engine/math/Wide.h"

namespace merivo {

/// Smaller differences between neighbours are shades, not edges.
constexpr int LeastContrast = 24;
/// How far along an edge its end is looked for: steps of lines that are nearly level are that long.
constexpr int FarthestEnd = 12;

// The three factors add up to 256, so the shift brings white back to exactly 255 and nothing
// overflows a byte.
WIDE static void FindBrightness(const Color32* from, uint8_t* to, int count) {
    for (int i = 0; i < count; i++)
        to[i] = static_cast<uint8_t>((from[i].r * 77 + from[i].g * 150 + from[i].b * 29) >> 8);
}

/// Marks the pixels that differ from a neighbour.
WIDE static void FindContrast(const uint8_t* row, int count, int width, uint8_t* marks) {
    const uint8_t *left = row - 1, *right = row + 1, *down = row - width, *up = row + width;
    for (int i = 0; i < count; i++) {
        uint8_t high = std::max(std::max(row[i], std::max(left[i], right[i])), std::max(down[i], up[i]));
        uint8_t low = std::min(std::min(row[i], std::min(left[i], right[i])), std::min(down[i], up[i]));
        marks[i] = static_cast<uint8_t>(high - low) >= LeastContrast ? 1 : 0;
    }
}

void SoftEdges::Smooth(std::span<const Color32> picture, std::span<Color32> result, int newWidth, int newHeight) {
    Fit(newWidth, newHeight);
    // Rounded up, so that a rest gets its own stripe: a height of 100 gives four, and the last has
    // 100 - 96 = 4 rows.
    constexpr int rows = 32;
    auto run = [&](auto work) {
        Workers::Get().Run(static_cast<size_t>((height + rows - 1) / rows), [&](size_t stripe) {
            int first = static_cast<int>(stripe) * rows;
            work(IntRect{0, first, width, std::min(rows, height - first)});
        });
    };
    run([&](const IntRect& part) { Know(picture, part); });
    run([&](const IntRect& part) { Smooth(picture, result, part); });
}

void SoftEdges::Fit(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    brightness.resize(static_cast<size_t>(width) * height);
}

void SoftEdges::Know(std::span<const Color32> picture, const IntRect& part) {
    for (int row = part.y; row < part.y + part.height; row++) {
        size_t start = static_cast<size_t>(row) * width + part.x;
        FindBrightness(&picture[start], &brightness[start], part.width);
    }
}

void SoftEdges::Smooth(std::span<const Color32> picture, std::span<Color32> result, const IntRect& part) const {
    for (int row = part.y; row < part.y + part.height; row++) {
        size_t start = static_cast<size_t>(row) * width;
        std::copy_n(&picture[start + part.x], part.width, &result[start + part.x]);
        // The border pixels keep their copied colour, because some of their neighbours lie outside
        // the picture.
        if (row == 0 || row == height - 1) continue;
        int first = std::max(part.x, 1), end = std::min(part.x + part.width, width - 1);
        SmoothRow(&picture[start], &result[start], row, first, end);
    }
}

void SoftEdges::SmoothRow(const Color32* original, Color32* result, int row, int first, int end) const {
    const uint8_t* middle = &brightness[static_cast<size_t>(row) * width];
    thread_local std::vector<uint8_t> marks;
    // The eight bytes more let the loop below read eight marks at once from the last pixel. The
    // buffer stays with its thread and never shrinks, so it holds marks of earlier rows until they
    // are overwritten.
    marks.resize(std::max<size_t>(marks.size(), width + 8));
    FindContrast(middle + first, end - first, width, &marks[first]);
    std::fill_n(&marks[end], 8, 0);
    for (int x = first; x < end; x++) {
        // Most pixels lie in even surfaces.
        uint64_t eight;
        while (x < end && (std::memcpy(&eight, &marks[x], sizeof eight), eight == 0)) x += 8;
        // Steps of eight can pass `end`, so this has to be asked before `marks[x]` is used.
        if (x >= end) return;
        if (!marks[x]) continue;
        const uint8_t* here = middle + x;
        int m = here[0], left = here[-1], right = here[1], down = here[-width], up = here[width];

        // The edge runs where brightness changes least.
        int across = std::abs(down + up - 2 * m) * 2 + std::abs(here[-width - 1] + here[width - 1] - 2 * left) +
                     std::abs(here[-width + 1] + here[width + 1] - 2 * right);
        int along = std::abs(left + right - 2 * m) * 2 + std::abs(here[-width - 1] + here[-width + 1] - 2 * down) +
                    std::abs(here[width - 1] + here[width + 1] - 2 * up);
        // With 0 in the row below and 100 in this one and the one above, `across` is 200 + 100 +
        // 100 = 400 and `along` is 0: the edge is level.
        bool isLevel = across >= along;
        int below = isLevel ? down : left, above = isLevel ? up : right;
        bool isAbove = std::abs(above - m) >= std::abs(below - m);
        int other = isAbove ? above : below;
        int side = (isLevel ? width : 1) * (isAbove ? 1 : -1), step = isLevel ? 1 : width;

        // It ends where the pair of pixels on its two sides no longer looks like this one.
        int pair = m + other, limit = std::max(1, std::abs(other - m) / 2), position = isLevel ? x : row;
        // Keeps the search inside the picture: at column 95 of 100 there are four steps to the
        // right, not twelve.
        int room[] = {std::min(position, FarthestEnd),
                      std::min((isLevel ? width : height) - 1 - position, FarthestEnd)};
        int reach[2], change[2] = {};
        for (int end = 0; end < 2; end++) {
            const uint8_t* at = here;
            int direction = end ? step : -step;
            // Without a break the count ends at `room + 1`, at most 13, and `change` keeps the
            // small difference of the last pair.
            for (reach[end] = 1; reach[end] <= room[end]; reach[end]++) {
                at += direction;
                // The other side of the outermost rows lies outside.
                change[end] = at[0] + at[side] - pair;
                if (std::abs(change[end]) >= limit) break;
            }
        }
        int near = reach[0] < reach[1] ? 0 : 1;
        // Grows towards the end of the step: reaches of 1 and 7 give 0.5 - 1 / 8 = 0.375, while 4
        // and 4 give 0.
        float share = 0;
        // Only on the side where the neighbour's colour comes in does this pixel belong to both.
        if (change[near] != 0 && (change[near] < 0) == (other < m))
            share = 0.5f - static_cast<float>(reach[near]) / static_cast<float>(reach[0] + reach[1]);
        // Dots and lines that are thinner than a pixel fade, as they would with more samples.
        int corners = here[-width - 1] + here[-width + 1] + here[width - 1] + here[width + 1];
        float around = static_cast<float>(2 * (left + right + down + up) + corners) / 12;
        int contrast = std::max({m, left, right, down, up}) - std::min({m, left, right, down, up});
        // `contrast` can't be 0 here, as a marked pixel differs by at least `LeastContrast` among
        // the same five values.
        float alone = std::min(std::abs(around - static_cast<float>(m)) / static_cast<float>(contrast), 1.0f);
        alone = alone * alone * (3 - 2 * alone);
        // In parts of 256. A single white dot on black has `alone` 1, which gives 192 and takes
        // its 255 down to 63.
        int part = static_cast<int>(std::max(share, alone * alone * 0.75f) * 256);
        if (part <= 0) continue;
        // Both colours come from the original, so pixels that are already smoothed don't affect
        // the next ones.
        const Color32& own = original[x];
        const Color32& next = (&own)[side];
        auto mixed = [part](int a, int b) { return static_cast<uint8_t>(a + ((b - a) * part >> 8)); };
        result[x] = Color32(mixed(own.r, next.r), mixed(own.g, next.g), mixed(own.b, next.b), mixed(own.a, next.a));
    }
}

}
