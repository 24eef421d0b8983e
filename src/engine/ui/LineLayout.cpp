/*
 * Lines children up along one axis and aligns or stretches them across it. CalculateSize adds up
 * their wishes in `total`, which ArrangeChildren hands to Arrange afterwards, so the sums have to
 * be current by then.
 */
#include "engine/ui/LineLayout.h"

#include "engine/drawing/Screen.h"

namespace merivo {

void LineLayout::Describe(TypeBuilder<LineLayout>& type) {
    type.Field("spacing", &LineLayout::spacing)
        .Field("stretches", &LineLayout::stretches)
        .Field("turnsUpright", &LineLayout::turnsUpright)
        .Field("isRightToLeft", &LineLayout::isRightToLeft)
        .Field("maximumRoom", &LineLayout::maximumRoom);
}

Axis LineLayout::Direction() const { return turnsUpright && Screen::IsUpright() ? Axis::Vertical : authored; }

void LineLayout::CalculateSize(Axis axis) { total[axis] = SizeOf(Members(), axis); }

LayoutSize LineLayout::SizeOf(std::span<UiRect* const> members, Axis axis) const {
    const Axis direction = Direction();
    LayoutSize sum{0, 0, 0};
    for (UiRect* child : members) {
        LayoutSize wish = Wish(*child, axis);
        if (axis == direction) {
            sum.min += wish.min;
            sum.preferred += wish.preferred;
            sum.flexible += std::max(wish.flexible, 0.0f);
        } else {
            sum.min = std::max(sum.min, wish.min);
            sum.preferred = std::max(sum.preferred, wish.preferred);
            sum.flexible = std::max(sum.flexible, wish.flexible);
        }
    }
    float around = Padding().Size()[axis];
    // Without the check for no members, the unsigned `size() - 1` would wrap round to a huge
    // number.
    if (axis == direction && !members.empty()) around += spacing * static_cast<float>(members.size() - 1);
    return {sum.min + around, sum.preferred + around, sum.flexible > 0 ? sum.flexible : -1};
}

void LineLayout::Arrange(std::span<UiRect* const> members, LayoutSize all, Axis axis, float from, float inner) {
    const float most = maximumRoom[axis], room = most > 0 ? std::min(most, inner) : inner;
    // With a maximum of 600 in an inner room of 1000, the line starts 200 further in.
    const float start = from + (inner - room) / 2;
    if (axis != Direction()) {
        for (UiRect* child : members) {
            LayoutSize wish = Wish(*child, axis);
            bool fills = wish.flexible > 0 || (wish.flexible < 0 && stretches);
            float size = fills ? room : std::min(wish.preferred, std::max(wish.min, room));
            Place(*child, axis, start + (room - size) * Share(axis), size);
        }
        return;
    }

    // The sum of preferred sizes includes the padding and the room doesn't, so it is added back
    // before comparing.
    float spare = room + Padding().Size()[axis] - all.preferred;
    float perShare = all.flexible > 0 ? std::max(spare, 0.0f) / all.flexible : 0;
    // The part of the way from preferred to smallest that all go: 50 too little between 300 and
    // 100 is 0.25, so a child that prefers 80 and needs 40 gets 70.
    float givenWay = spare < 0 && all.preferred > all.min ? std::min(-spare / (all.preferred - all.min), 1.0f) : 0;
    float at = start + (all.flexible > 0 ? 0 : std::max(spare, 0.0f) * Share(axis));
    for (UiRect* child : members) {
        LayoutSize wish = Wish(*child, axis);
        float size = Lerp(wish.preferred, wish.min, givenWay) + std::max(wish.flexible, 0.0f) * perShare;
        // Mirrored within the whole inner room: of 500, a child of 100 at 0 goes to 400.
        Place(*child, axis, isRightToLeft && axis == Axis::Horizontal ? 2 * from + inner - at - size : at, size);
        at += size + spacing;
    }
}

}
