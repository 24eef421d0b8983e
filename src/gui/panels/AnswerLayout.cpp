#include "gui/panels/AnswerLayout.h"

#include "gui/panels/WidePlace.h"

namespace merivo {

void AnswerLayout::Describe(TypeBuilder<AnswerLayout>& type) { type.Field("spacing", &AnswerLayout::spacing); }

float AnswerLayout::ShareOfWidth(size_t count) const {
    return (Inner(Axis::Horizontal) + spacing) / static_cast<float>(count) - spacing;
}

void AnswerLayout::CalculateSize(Axis axis) {
    auto members = Members();
    LayoutSize sum{0, 0, -1};
    for (UiRect* child : members) {
        LayoutSize wish = Wish(*child, axis);
        if (axis == Axis::Vertical && !isRow) {
            sum.min += wish.min;
            sum.preferred += wish.preferred;
        } else {
            sum.min = std::max(sum.min, wish.min);
            sum.preferred = std::max(sum.preferred, wish.preferred);
        }
    }
    float around = Padding().Size()[axis];
    if (axis == Axis::Vertical && !isRow && !members.empty())
        around += spacing * static_cast<float>(members.size() - 1);
    total[axis] = {sum.min + around, sum.preferred + around, -1};
}

void AnswerLayout::ArrangeChildren(Axis axis) {
    auto members = Members();
    if (members.empty()) return;
    const float share = ShareOfWidth(members.size());
    if (axis == Axis::Horizontal)
        isRow = WidePlace::IsScreenWide() && std::ranges::all_of(members, [share](UiRect* child) {
                    return Wish(*child, Axis::Horizontal).preferred <= share;
                });
    float at = 0;
    for (size_t i = 0; i < members.size(); i++) {
        UiRect& child = *members[i];
        if (axis == Axis::Horizontal) {
            auto fromRight = static_cast<float>(members.size() - 1 - i);
            Place(child, axis, isRow ? fromRight * (share + spacing) : 0, isRow ? share : Inner(axis));
        } else {
            float height = isRow ? total[axis].preferred - Padding().Size()[axis] : Wish(child, axis).preferred;
            Place(child, axis, at, height);
            if (!isRow) at += height + spacing;
        }
    }
}

}
