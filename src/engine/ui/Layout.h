#pragma once

#include "engine/ui/ILayoutElement.h"
#include "engine/ui/UiRect.h"

namespace merivo {

/// Gives rectangles the sizes and places that the layout components want. Twice a frame it goes to where something has
/// changed, and nowhere else: first all widths, then all heights. Sizes read in between are the old ones.
class Layout {
public:
    /// For components whose wishes have changed.
    static void MarkForRebuild(UiRect& rect);
    /// Brings the rectangle and everything below it up to date inside the call.
    static void RebuildNow(UiRect& rect);

    // What the components of the rectangle want; 0 when they don't say.
    static float MinSize(const UiRect& rect, Axis axis);
    static float PreferredSize(const UiRect& rect, Axis axis);

    /// The engine's call. Components hear of the new sizes.
    static void Update();

private:
    template <class Prepare>
    static LayoutSize Ask(const UiRect& rect, Axis axis, Prepare prepare);
    static void Run(UiRect& rect);
    static void Measure(UiRect& rect, Axis axis);
    static void Arrange(UiRect& rect, Axis axis);
};

}
