/*
 * Derives one side of a rectangle from the other by a ratio, or both from the parent's size.
 * PreferredSize() tells the layout the derived side, and Fit() sets it in the vertical pass. A
 * ratio of 0 or less turns both off.
 */
#include "engine/ui/FitAspectRatio.h"

namespace merivo {

void FitAspectRatio::Describe(TypeBuilder<FitAspectRatio>& type) {
    type.Field("ratio", &FitAspectRatio::ratio)
        .Field("mode", &FitAspectRatio::mode)
        .Property("ratio", &FitAspectRatio::Ratio, &FitAspectRatio::SetRatio);
}

float FitAspectRatio::PreferredSize(Axis axis) const {
    Vector2 size = Rect().Size();
    if (ratio <= 0) return -1;
    if (mode == AspectMode::HeightFollowsWidth && axis == Axis::Vertical) return size.x / ratio;
    if (mode == AspectMode::WidthFollowsHeight && axis == Axis::Horizontal) return size.y * ratio;
    return -1;
}

// Only once the height is known; a width that follows from it is news for everything below.
void FitAspectRatio::Fit(Axis axis) {
    if (axis == Axis::Horizontal || ratio <= 0) return;
    UiRect& rect = Rect();
    if (mode == AspectMode::HeightFollowsWidth) return rect.SetSize(Axis::Vertical, rect.Size().x / ratio);
    if (mode != AspectMode::WidthFollowsHeight) {
        auto* parent = Host().Parent();
        if (!parent || !parent->Rect()) return;
        Vector2 room = parent->Rect()->Size();
        const Vector2 anchor = mode == AspectMode::AroundParent ? rect.Pivot() : Vector2{0.5f, 0.5f};
        rect.SetAnchorMin(anchor);
        rect.SetAnchorMax(anchor);
        // The height at which the parent's full width is used. With a ratio of 2 in a parent of
        // 100 by 100 it is 50: InsideParent takes the smaller height and becomes 100 by 50,
        // AroundParent the larger and becomes 200 by 100.
        const float wide = room.x / ratio;
        rect.SetSize(Axis::Vertical,
                     mode == AspectMode::InsideParent ? std::min(room.y, wide) : std::max(room.y, wide));
        rect.SetAnchoredPosition(Vector3((rect.Pivot() - anchor) * rect.Size(), rect.AnchoredPosition().z));
    }
    rect.SetSize(Axis::Horizontal, rect.Size().y * ratio);
}

}
