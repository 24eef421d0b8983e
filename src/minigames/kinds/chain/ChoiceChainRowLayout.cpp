#include "minigames/kinds/chain/ChoiceChainRowLayout.h"

namespace merivo::portrait {

void ChoiceChainRowLayout::Describe(TypeBuilder<ChoiceChainRowLayout>& type) {
    type.Field("spacing", &ChoiceChainRowLayout::spacing)
        .Field("openHeight", &ChoiceChainRowLayout::openHeight)
        .Field("closedHeight", &ChoiceChainRowLayout::closedHeight)
        .Field("closedWidth", &ChoiceChainRowLayout::closedWidth)
        .Refers(&ChoiceChainRowLayout::kept);
}

void ChoiceChainRowLayout::SetKept(const Ref<SceneObject>& answer, bool isPicture) {
    kept = answer;
    if (!isPicture) return;
    closedHeight = openHeight;
    closedWidth = 0;
}

void ChoiceChainRowLayout::CalculateSize(Axis axis) {
    total[axis] = {0, 0, -1};
    if (axis == Axis::Horizontal) return;
    height = Lerp(openHeight, closedHeight, gathering);
    for (auto* answer : Members()) {
        const float share = kept && &answer->Host() != kept.Get() ? 1 - gathering : 1;
        height = std::max(height, Wish(*answer, axis).preferred * share);
    }
    const float all = (height + Padding().Size()[axis]) * entry;
    total[axis] = {all, all, -1};
}

void ChoiceChainRowLayout::ArrangeChildren(Axis axis) {
    const float room = Inner(axis);
    if (axis == Axis::Vertical) {
        // From the lower edge, so that they come in at the height where they stay.
        for (auto* answer : Members()) Place(*answer, axis, room - height, height);
        return;
    }
    const float half = (room - spacing) / 2;
    float start = 0, outside = -room;
    for (auto* answer : Members()) {
        const float inside = Lerp(outside, start, entry), width = closedWidth > 0 ? std::min(closedWidth, room) : half;
        if (&answer->Host() == kept.Get())
            Place(*answer, axis, Lerp(inside, (room - width) / 2, gathering), Lerp(half, width, gathering));
        else Place(*answer, axis, Lerp(inside, outside, exit), half);
        start = half + spacing;
        outside = 2 * room;
    }
}

}
