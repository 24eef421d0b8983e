#pragma once

#include <memory>
#include <optional>

#include "engine/math/Rect.h"

namespace merivo {

/// Shares out a rectangle to pictures, and takes their places back.
class AtlasArea {
public:
    explicit AtlasArea(const IntRect& area) : area(area) {}

    std::optional<IntRect> Take(int width, int height);
    void Give(const IntRect& taken);

private:
    bool IsFree() const { return !isTaken && !parts[0]; }

    IntRect area;
    bool isTaken = false;
    std::unique_ptr<AtlasArea> parts[2]; ///< both or none
};

}
