/*
 * Holds a distance for each edge of a box, and gives the room they take together or the rectangle
 * left inside them.
 */
#pragma once

#include "engine/math/Rect.h"

namespace merivo {

/// Room inside the edges of a box.
struct Insets {
    float left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const Insets&) const = default;

    Vector2 Size() const { return {left + right, top + bottom}; }
    // The origin moves up by `bottom`, not `top`, because y grows upwards. A box 100 wide with
    // left 10 and right 20 keeps a width of 70; insets larger than the box give a negative size.
    Rect In(const Rect& box) const {
        return {box.x + left, box.y + bottom, box.width - left - right, box.height - top - bottom};
    }
};

}
