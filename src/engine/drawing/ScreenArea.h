#pragma once

#include <array>
#include <span>

#include "engine/math/Rect.h"

namespace merivo {

/// A part of the screen, as a few rectangles of whole pixels that don't overlap. What lies close together is joined.
class ScreenArea {
public:
    /// All pixels that the place touches.
    void Add(const Rect& place);
    void Add(const IntRect& place);
    void Clear() { count = 0; }
    /// Leaves out what this covers, but for scraps that aren't worth a rectangle of their own.
    void Remove(const IntRect& place);
    bool IsEmpty() const { return count == 0; }
    std::span<const IntRect> Parts() const& { return {parts.data(), count}; }
    void Parts() && = delete; // they would be gone before a loop over them begins

private:
    /// What the other doesn't cover.
    void AddBeside(const IntRect& place, const IntRect& other);

    std::array<IntRect, 24> parts;
    size_t count = 0;
};

/// What two rectangles share; without width or height where that is nothing.
IntRect Overlap(const IntRect& a, const IntRect& b);
bool Contains(const IntRect& outer, const IntRect& inner);
/// The pixels that the place touches.
IntRect PixelsOf(const Rect& place);

}
