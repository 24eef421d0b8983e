#pragma once

#include <vector>

#include "engine/math/Vector.h"

namespace merivo {

/// How large something should be along one axis. Negative where nobody says it.
struct LayoutSize {
    float min = -1, preferred = -1, flexible = -1;
};

class LayoutComponent;

/// What the layout remembers of a rectangle.
struct LayoutState {
    std::vector<LayoutComponent*> components; ///< themselves keep it, while they are enabled
    LayoutSize wanted[2];                     ///< by all components
    Vector2 ownSize;                          ///< before a layout changed it
    Vector2 arranged{-1, -1};                 ///< the size that everything below was arranged for
    bool isIgnored = false;                   ///< by the layout of its parent
    bool followsParent = false;               ///< wants another size when its parent has one
    bool isStale = false;                     ///< it or something below
    bool isQueued = false;
};

}
