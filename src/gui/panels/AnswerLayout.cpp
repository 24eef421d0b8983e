/*
 * Puts answers side by side in equal shares if the place is wide enough for them, and otherwise
 * below each other. Arranging the horizontal axis decides isRow, which both vertical steps read,
 * so the horizontal axis has to go first.
 */
#include "gui/panels/AnswerLayout.h"

namespace merivo {

void AnswerLayout::Describe(TypeBuilder<AnswerLayout>& type) { type.Field("spacing", &AnswerLayout::spacing); }

void AnswerLayout::CalculateSize(Axis axis) {
    auto members = Members();
    LayoutSize sum{0, 0, -1};
    for (UiRect* child : members) {
        LayoutSize wish = Wish(*child, axis);
        if (axis == Axis::Vertical && !isRow) {
            sum.min += wish.min;
            sum.preferred += wish.preferred;
        } else {
            // For widths, and for the height of a row, the largest member counts.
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
    constexpr float widestOnPhones = 350;
    // For a width of 400, 2 members and a spacing of 10, the share is 410 / 2 - 10 = 195, and 195
    // + 10 + 195 fills the width.
    const float width = Inner(Axis::Horizontal),
                share = (width + spacing) / static_cast<float>(members.size()) - spacing;
    if (axis == Axis::Horizontal)
        isRow = width > widestOnPhones && std::ranges::all_of(members, [share](UiRect* child) {
                    return Wish(*child, Axis::Horizontal).preferred <= share;
                });
    float at = 0;
    for (size_t i = 0; i < members.size(); i++) {
        UiRect& child = *members[i];
        if (axis == Axis::Horizontal) {
            // The first member gets the largest offset, the last one 0.
            auto fromRight = static_cast<float>(members.size() - 1 - i);
            Place(child, axis, isRow ? fromRight * (share + spacing) : 0, isRow ? share : Inner(axis));
        } else {
            // In a row all get the height of the tallest, which CalculateSize left in the total
            // with the padding added.
            float height = isRow ? total[axis].preferred - Padding().Size()[axis] : Wish(child, axis).preferred;
            Place(child, axis, at, height);
            if (!isRow) at += height + spacing;
        }
    }
}

}
