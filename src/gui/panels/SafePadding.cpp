/*
 * Adds the part of the screen outside the safe area to the padding of a layout, at the edges its
 * anchors touch, and does so again when that area or the mirroring changes.
 */
#include "gui/panels/SafePadding.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/Canvas.h"

namespace merivo {

void SafePadding::Describe(TypeBuilder<SafePadding>& type) { type.Needs<UiRect>().Refers(&SafePadding::layout); }

void SafePadding::Created() {
    layout = GetComponent<LayoutGroup>();
    authored = layout->Padding();
    Apply();
}

void SafePadding::Apply() {
    auto canvas = Host().FindAbove<Canvas>(Inactive::Include);
    const bool isTurned = Host().Rect()->IsMirrored();
    // Runs with each update, so it stops here while nothing has changed.
    if (!canvas || (safeArea == Screen::SafeArea() && isMirrored == isTurned)) return;
    safeArea = Screen::SafeArea();
    isMirrored = isTurned;
    const float scale = canvas->ScaleFactor();
    Vector2 above = Screen::Size() - safeArea.Max(), below = safeArea.Min();
    if (isMirrored) std::swap(above.x, below.x);
    const Vector2 least = Host().Rect()->AnchorMin(), most = Host().Rect()->AnchorMax();
    // Starts from the authored padding, so repeated changes don't add up.
    Insets padding = authored;
    // Screen pixels become canvas units: 90 pixels at a scale of 3 add 30.
    if (least.y == 0) padding.bottom += below.y / scale;
    if (most.y == 1) padding.top += above.y / scale;
    if (most.x == 0) padding.left += below.x / scale;
    if (least.x == 1) padding.right += above.x / scale;
    layout->SetPadding(padding);
}

}
