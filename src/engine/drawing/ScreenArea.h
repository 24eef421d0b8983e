#pragma once

#include <array>
#include <span>

#include "engine/math/Rect.h"

namespace merivo {

/// A part of the screen, as a few rectangles of whole pixels. What lies close together is joined.
class ScreenArea {
public:
    /// All pixels that the place touches.
    void Add(const Rect& place);
    void Add(const IntRect& place);
    void Clear() { count = 0; }
    bool IsEmpty() const { return count == 0; }
    std::span<const IntRect> Parts() const& { return {parts.data(), count}; }
    void Parts() && = delete; // they would be gone before a loop over them begins

private:
    std::array<IntRect, 6> parts;
    size_t count = 0;
};

/// What two rectangles share; without width or height where that is nothing.
IntRect Overlap(const IntRect& a, const IntRect& b);
/// The pixels that the place touches.
IntRect PixelsOf(const Rect& place);

}
