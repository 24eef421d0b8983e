/*
 * Gives layout groups their common tools: Members picks the children that count, Wish settles what
 * each of them wants, and Place writes the result into its anchors, size and position.
 */
#include "engine/ui/LayoutGroup.h"

namespace merivo {

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) {
    type.Field("padding", &LayoutGroup::padding).Field("alignment", &LayoutGroup::alignment);
}

std::span<UiRect* const> LayoutGroup::Members() const {
    static std::vector<UiRect*> members; // kept for its memory
    members.clear();
    for (auto& child : Host().Children())
        if (UiRect* rect = child->Rect(); rect && child->IsActive() && !rect->layout.isIgnored) members.push_back(rect);
    return members;
}

float LayoutGroup::Share(Axis axis) const {
    // The value counts through rows of three: 5 is column 2 and row 1, which gives 1 across and a
    // half down.
    int place = static_cast<int>(alignment);
    return static_cast<float>(axis == Axis::Horizontal ? place % 3 : place / 3) / 2;
}

LayoutSize LayoutGroup::Wish(const UiRect& child, Axis axis) {
    LayoutSize wish = child.layout.wanted[axis];
    if (wish.preferred < 0 && wish.flexible <= 0) wish.min = wish.preferred = child.layout.ownSize[axis];
    wish.min = std::max(wish.min, 0.0f);
    wish.preferred = std::max(wish.preferred, wish.min);
    return wish;
}

void LayoutGroup::Place(UiRect& child, Axis axis, float start, float size) const {
    Vector2 min = child.AnchorMin(), max = child.AnchorMax(), delta = child.SizeDelta(), pivot = child.Pivot();
    Vector3 position = child.AnchoredPosition();
    delta[axis] = size;
    if (axis == Axis::Horizontal) {
        min.x = max.x = 0;
        position.x = padding.left + start + size * pivot.x;
    } else {
        min.y = max.y = 1;
        // Anchored to the top edge, so down is negative: padding 10, start 20, size 40 and a pivot
        // of 0.5 give -50.
        position.y = -padding.top - start - size * (1 - pivot.y);
    }
    child.SetAnchorMin(min);
    child.SetAnchorMax(max);
    child.SetSizeDelta(delta);
    child.SetAnchoredPosition(position);
}

}
