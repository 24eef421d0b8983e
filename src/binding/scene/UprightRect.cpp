/*
 * Exchanges the layout of the rectangle with the stored one whenever the screen turns between
 * upright and wide. The fields hold the layout for the other orientation, so turning back restores
 * the first.
 */
#include "binding/scene/UprightRect.h"

#include "engine/drawing/Screen.h"

namespace merivo {

void UprightRect::Describe(TypeBuilder<UprightRect>& type) {
    type.Needs<UiRect>()
        .Field("anchorMin", &UprightRect::anchorMin)
        .Field("anchorMax", &UprightRect::anchorMax)
        .Field("pivot", &UprightRect::pivot)
        .Field("position", &UprightRect::position)
        .Field("sizeDelta", &UprightRect::sizeDelta);
}

void UprightRect::Choose() {
    // Without this return the two layouts would change places in every frame.
    if (isUpright == Screen::IsUpright()) return;
    isUpright = !isUpright;
    auto& rect = *Host().Rect();
    // With pivot (0, 1) in the rectangle and (0.5, 0.5) in the field, each ends up with the
    // other's value.
    auto swap = [&rect](auto& other, auto now, auto set) { (rect.*set)(std::exchange(other, now)); };
    swap(anchorMin, rect.AnchorMin(), &UiRect::SetAnchorMin);
    swap(anchorMax, rect.AnchorMax(), &UiRect::SetAnchorMax);
    swap(pivot, rect.Pivot(), &UiRect::SetPivot);
    swap(sizeDelta, rect.SizeDelta(), &UiRect::SetSizeDelta);
    swap(position, rect.AnchoredPosition(), &UiRect::SetAnchoredPosition);
}

}
