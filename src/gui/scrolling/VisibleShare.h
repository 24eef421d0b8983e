#pragma once

#include "engine/ui/ILayoutElement.h"
#include "engine/ui/ScrollView.h"

namespace merivo {

/// How much of the content is in view: what the handle of a scroll bar shows, with or without one. 1 when all of it is.
inline float VisibleShare(const ScrollView& view, Axis axis) {
    auto viewport = view.Viewport();
    const float whole = viewport ? view.Content()->Size()[axis] : 0;
    return whole > 0 ? std::min(1.0f, viewport->Size()[axis] / whole) : 1;
}

}
