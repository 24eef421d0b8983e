/*
 * Sets anchors beyond 0 and 1, so that a rectangle whose parent fills the safe area covers the
 * whole screen.
 */
#include "gui/panels/ScreenFiller.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/UiRect.h"

namespace merivo {

void ScreenFiller::Describe(TypeBuilder<ScreenFiller>& type) { type.Needs<UiRect>(); }

void ScreenFiller::Apply() {
    const Rect area = Screen::SafeArea();
    // The size is a divisor below.
    if (area.width <= 0 || area.height <= 0) return;
    // With a safe area from 100 to 900 on a screen 1000 wide, the anchors become -0.125 and 1.125.
    Vector2 least = Vector2() - area.Min() / area.Size(), most = (Screen::Size() - area.Min()) / area.Size();
    auto& rect = *Host().Rect();
    if (rect.IsMirrored()) std::tie(least.x, most.x) = std::pair(1 - most.x, 1 - least.x);
    if (rect.AnchorMin() != least) rect.SetAnchorMin(least);
    if (rect.AnchorMax() != most) rect.SetAnchorMax(most);
}

}
