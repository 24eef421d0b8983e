/*
 * Keeps a region of pixels as a few rectangles that don't overlap. `Add` joins a new rectangle
 * with a near one where that wastes little, or has `AddBeside` cut it around a part it meets,
 * which calls `Add` again for the pieces. `Remove` builds the region anew with the same two.
 */
#include "engine/drawing/ScreenArea.h"

namespace merivo {

/// To draw a rectangle on its own takes about as long as so many pixels more.
static constexpr int64_t CostOfPart = 2000;

// In 64 bits, as sides of 2,000,000, which `PixelsOf` can return, would overflow an int.
static int64_t SizeOf(const IntRect& rect) { return int64_t{rect.width} * rect.height; }

static IntRect Around(const IntRect& a, const IntRect& b) {
    int left = std::min(a.x, b.x), bottom = std::min(a.y, b.y);
    return {left, bottom, std::max(a.x + a.width, b.x + b.width) - left,
            std::max(a.y + a.height, b.y + b.height) - bottom};
}

IntRect Overlap(const IntRect& a, const IntRect& b) {
    int left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    return {left, bottom, std::max(0, std::min(a.x + a.width, b.x + b.width) - left),
            std::max(0, std::min(a.y + a.height, b.y + b.height) - bottom)};
}

bool Contains(const IntRect& outer, const IntRect& inner) {
    return inner.width <= 0 || inner.height <= 0 || Overlap(outer, inner) == inner;
}

// Rounds outwards, so pixels touched in part count: x 1.2 with width 2 gives 1 to 4. The clamp
// keeps the casts within the range of int.
IntRect PixelsOf(const Rect& place) {
    auto whole = [](float value) { return static_cast<int>(std::clamp(value, -1e6f, 1e6f)); };
    int left = whole(std::floor(place.x)), bottom = whole(std::floor(place.y));
    return {left, bottom, whole(std::ceil(place.x + place.width)) - left,
            whole(std::ceil(place.y + place.height)) - bottom};
}

void ScreenArea::Add(const Rect& place) { Add(PixelsOf(place)); }

void ScreenArea::Add(const IntRect& place) {
    if (SizeOf(place) <= 0) return;
    IntRect added = place;
    auto extra = [&](const IntRect& part) {
        // Pixels that only the joined rectangle would cover. Two of 10 by 10, side by side with a
        // gap of 10: 300 + 0 - 100 - 100 = 100, below `CostOfPart`, so they are joined.
        return SizeOf(Around(part, added)) + SizeOf(Overlap(part, added)) - SizeOf(part) - SizeOf(added);
    };
    bool wasFull = false;
    while (count > 0) {
        auto all = std::span(parts).first(count);
        auto best = std::ranges::min_element(all, {}, extra);
        const IntRect joined = Around(*best, added);
        const bool isApart =
            std::ranges::none_of(all, [&](auto& part) { return &part != &*best && SizeOf(Overlap(part, joined)) > 0; });
        wasFull |= count == parts.size();
        // Without a free slot the cheapest join is made at any cost, which leaves room for the
        // last line.
        if (count < parts.size() && (extra(*best) > CostOfPart || !isApart)) break;
        added = joined;
        *best = parts[--count];
    }
    for (size_t i = 0; i < count;) {
        if (SizeOf(Overlap(parts[i], added)) <= 0) {
            i++;
            continue;
        }
        // Copied, since `Add` changes `parts` while the pieces are added.
        if (!wasFull) return AddBeside(added, IntRect(parts[i]));
        // Its pieces would only fill the area again, be joined again, and so on without end.
        added = Around(parts[i], added);
        parts[i] = parts[--count];
        // Having grown, it may meet parts already passed.
        i = 0;
    }
    parts[count++] = added;
}

// Needs two that overlap. A 10 by 10 `place` around a 2 by 2 `other` at 4, 4 gives 10 by 4 below
// and above, and 4 by 2 on each side. `Add` drops empty strips.
void ScreenArea::AddBeside(const IntRect& place, const IntRect& other) {
    auto [x, y, width, height] = Overlap(place, other);
    const int right = x + width, top = y + height;
    Add(IntRect{place.x, place.y, place.width, y - place.y});
    Add(IntRect{place.x, y, x - place.x, height});
    Add(IntRect{right, y, place.x + place.width - right, height});
    Add(IntRect{place.x, top, place.width, place.y + place.height - top});
}

void ScreenArea::Remove(const IntRect& place) {
    const ScreenArea before = std::exchange(*this, {});
    for (auto& part : before.Parts())
        if (SizeOf(Overlap(part, place)) > 0) AddBeside(part, place);
        else Add(part);
}

}
