/*
 * Breaks children into lines by their preferred widths and places them line by line. LineFrom()
 * finds where a line ends, and both measuring and arranging go through it, so they agree on the
 * breaks. The height depends on the inner width, which therefore has to be settled before the
 * vertical pass.
 */
#include "engine/ui/FlowLayout.h"

namespace merivo {

void FlowLayout::Describe(TypeBuilder<FlowLayout>& type) {
    type.Field("spacing", &FlowLayout::spacing).Field("isRightToLeft", &FlowLayout::isRightToLeft);
}

FlowLayout::Line FlowLayout::LineFrom(std::span<UiRect* const> members, size_t first) const {
    float room = Inner(Axis::Horizontal) + 0.01f; // sums of widths differ in their last digits
    Line line{first, 0, 0};
    for (; line.end < members.size(); line.end++) {
        float width = Wish(*members[line.end], Axis::Horizontal).preferred;
        if (line.end > first) width += spacing.x;
        // With room for 100 and a spacing of 10, widths of 40, 40 and 30 add up to 40, 90 and 130,
        // so the third begins a new line. The first child is taken even if it is too wide;
        // otherwise the callers' loops would never advance.
        if (line.end > first && line.width + width > room) break;
        line.width += width;
        line.height = std::max(line.height, Wish(*members[line.end], Axis::Vertical).preferred);
    }
    return line;
}

void FlowLayout::CalculateSize(Axis axis) {
    auto members = Members();
    float least = 0, most = 0;
    if (axis == Axis::Horizontal) {
        for (UiRect* child : members) {
            LayoutSize wish = Wish(*child, axis);
            least = std::max(least, wish.min);
            // The least width is that of the widest minimum, the preferred one has all children in
            // a single line.
            most += wish.preferred + (child == members.front() ? 0 : spacing.x);
        }
    } else {
        for (size_t first = 0; first < members.size();) {
            Line line = LineFrom(members, first);
            most += line.height + (first > 0 ? spacing.y : 0);
            first = line.end;
        }
        least = most;
    }
    float around = Padding().Size()[axis];
    total[axis] = {least + around, most + around, -1};
}

void FlowLayout::ArrangeChildren(Axis axis) {
    auto members = Members();
    float room = Inner(axis), top = std::max(0.0f, Rect().Size().y - total[Axis::Vertical].preferred) * Share(axis);
    for (size_t first = 0; first < members.size();) {
        Line line = LineFrom(members, first);
        float left = std::max(0.0f, room - line.width) * Share(axis);
        for (; first < line.end; first++) {
            UiRect& child = *members[first];
            float size = Wish(child, axis).preferred;
            if (axis == Axis::Horizontal) {
                // A child wider than the room is cut down to it.
                size = std::clamp(room, 0.0f, size);
                Place(child, axis, isRightToLeft ? room - left - size : left, size);
                left += size + spacing.x;
            } else Place(child, axis, top + (line.height - size) * Share(axis), size);
        }
        top += line.height + spacing.y;
    }
}

}
