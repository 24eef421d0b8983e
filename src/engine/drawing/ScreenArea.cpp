#include "engine/drawing/ScreenArea.h"

namespace merivo {

/// To draw a rectangle on its own takes about as long as so many pixels more.
static constexpr int64_t CostOfPart = 100 * 100;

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

IntRect PixelsOf(const Rect& place) {
    auto whole = [](float value) { return static_cast<int>(std::clamp(value, -1e6f, 1e6f)); };
    int left = whole(std::floor(place.x)), bottom = whole(std::floor(place.y));
    return {left, bottom, whole(std::ceil(place.x + place.width)) - left,
            whole(std::ceil(place.y + place.height)) - bottom};
}

void ScreenArea::Add(const Rect& place) { Add(PixelsOf(place)); }

void ScreenArea::Add(const IntRect& place) {
    if (place.width <= 0 || place.height <= 0) return;
    IntRect added = place;
    while (count > 0) {
        auto extra = [&](const IntRect& part) { return SizeOf(Around(part, added)) - SizeOf(part) - SizeOf(added); };
        auto best = std::ranges::min_element(std::span(parts).first(count), {}, extra);
        if (extra(*best) > CostOfPart && count < parts.size()) break;
        added = Around(*best, added);
        *best = parts[--count];
    }
    parts[count++] = added;
}

}
