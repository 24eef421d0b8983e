#pragma once

#include <vector>

#include "engine/math/Rect.h"

namespace merivo {

/// A part of the screen, as a few rectangles of whole pixels. What lies close together is joined.
class ScreenArea {
public:
    /// All pixels that the place touches.
    void Add(const Rect& place);
    void Add(const IntRect& place);
    void Clear() { parts.clear(); }
    bool IsEmpty() const { return parts.empty(); }
    const std::vector<IntRect>& Parts() const { return parts; }

private:
    std::vector<IntRect> parts;
};

/// What two rectangles share; without width or height where that is nothing.
IntRect Overlap(const IntRect& a, const IntRect& b);
/// The pixels that the place touches.
IntRect PixelsOf(const Rect& place);

}
