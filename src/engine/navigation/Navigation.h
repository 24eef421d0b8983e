#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace merivo {

/// What can be asked of the ground that agents walk on.
class Navigation {
public:
    /// The nearest place to stand, at most this far away.
    static std::optional<Vector3> Sample(Vector3 point, float distance);

    /// The engine's call, once a frame: obstacles take effect, and agents walk.
    static void Step(float seconds);
};

}
