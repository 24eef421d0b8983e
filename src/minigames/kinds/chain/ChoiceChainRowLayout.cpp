/*
 * Places the answers of a row from three shares that run from 0 to 1: entry, gathering and exit.
 * The vertical size pass works out the height that the answers have in common, and the vertical
 * placing reads it, so sizes have to be calculated before children are arranged. Across the row,
 * each answer moves between the spans of its own anchors, which are matched to the members by
 * index.
 */
#include "minigames/kinds/chain/ChoiceChainRowLayout.h"

namespace merivo::portrait {

void ChoiceChainRowLayout::Describe(TypeBuilder<ChoiceChainRowLayout>& type) {
    type.Field("openHeight", &ChoiceChainRowLayout::openHeight)
        .Field("closedHeight", &ChoiceChainRowLayout::closedHeight)
        .Refers(&ChoiceChainRowLayout::inAnchors)
        .Refers(&ChoiceChainRowLayout::outAnchors)
        .Refers(&ChoiceChainRowLayout::middleAnchor)
        .Refers(&ChoiceChainRowLayout::kept);
}

void ChoiceChainRowLayout::SetKept(const Ref<SceneObject>& answer, bool isPicture) {
    kept = answer;
    isPictureKept = isPicture;
    // With both heights equal, gathering no longer lowers the row. The old closed height is gone
    // after this, even if a text is kept later.
    if (isPicture) closedHeight = openHeight;
}

void ChoiceChainRowLayout::SetAnchors(std::vector<Ref<UiRect>> in, std::vector<Ref<UiRect>> out, Ref<UiRect> middle) {
    inAnchors = std::move(in);
    outAnchors = std::move(out);
    middleAnchor = std::move(middle);
}

void ChoiceChainRowLayout::CalculateSize(Axis axis) {
    total[axis] = {0, 0, -1};
    if (axis == Axis::Horizontal) return;
    height = Lerp(openHeight, closedHeight, gathering);
    for (auto* answer : Members()) {
        // Once an answer is kept, the wish of the other one counts less as gathering grows: at
        // 0.75 a wish of 200 asks for 50. Without a kept answer both count in full.
        const float share = kept && &answer->Host() != kept.Get() ? 1 - gathering : 1;
        height = std::max(height, Wish(*answer, axis).preferred * share);
    }
    // Only the room that the row asks for grows with entry, not the height of the answers. With a
    // height of 180 and a padding of 20, an entry of 0.5 asks for 100.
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
    if (!middleAnchor) return;
    struct Span {
        float start, width;
    };
    auto between = [](Span from, Span to, float share) {
        return Span{Lerp(from.start, to.start, share), Lerp(from.width, to.width, share)};
    };
    auto spanOf = [&](const UiRect& anchor) {
        const merivo::Rect area = anchor.Rect();
        return Span{anchor.LocalPosition().x + area.x - Host().Rect()->Rect().x, area.width};
    };
    for (size_t side = 0; auto* answer : Members()) {
        // Nothing checks the index, so both lists need an anchor for each member, in the order of
        // the members.
        const Span in = spanOf(*inAnchors[side]), out = spanOf(*outAnchors[side]);
        Span place = between(out, in, entry);
        if (&answer->Host() == kept.Get()) {
            // A text takes the width of the middle anchor, but no more than the row has. In a room
            // of 900, a width of 600 starts at 150.
            const float width = isPictureKept ? in.width : std::min(spanOf(*middleAnchor).width, room);
            place = between(place, {(room - width) / 2, width}, gathering);
        } else {
            place = between(place, out, exit);
        }
        Place(*answer, axis, place.start, place.width);
        side++;
    }
}

}
