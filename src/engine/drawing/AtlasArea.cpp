/*
 * Shares out the area as a tree: a node is free, taken whole, or cut into two parts that are asked
 * in its place. `Take` cuts until a piece fits exactly; `Give` finds that piece again by its
 * corner and joins free neighbours on the way back up.
 */
#include "engine/drawing/AtlasArea.h"

namespace merivo {

std::optional<IntRect> AtlasArea::Take(int width, int height) {
    if (isTaken || width > area.width || height > area.height) return {};
    if (parts[0]) {
        auto found = parts[0]->Take(width, height);
        return found ? found : parts[1]->Take(width, height);
    }
    int restX = area.width - width, restY = area.height - height;
    if (restX == 0 && restY == 0) {
        isTaken = true;
        return area;
    }
    // The cut that leaves the larger piece whole.
    IntRect first = area, second = area;
    // 30 × 40 from 100 × 50 leaves 70 and 10, so the first part becomes 30 × 50, and its own
    // `Take` cuts off the lower rest.
    if (restX > restY) {
        first.width = width;
        second.x += width;
        second.width -= width;
    } else {
        first.height = height;
        second.y += height;
        second.height -= height;
    }
    parts[0] = std::make_unique<AtlasArea>(first);
    parts[1] = std::make_unique<AtlasArea>(second);
    return parts[0]->Take(width, height);
}

void AtlasArea::Give(const IntRect& taken) {
    if (!parts[0]) {
        isTaken = false;
        return;
    }
    auto& first = parts[0]->area;
    bool isInFirst = taken.x < first.x + first.width && taken.y < first.y + first.height;
    parts[isInFirst ? 0 : 1]->Give(taken);
    if (parts[0]->IsFree() && parts[1]->IsFree())
        for (auto& part : parts) part = nullptr;
}

}
