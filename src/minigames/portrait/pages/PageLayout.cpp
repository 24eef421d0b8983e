#include "minigames/portrait/pages/PageLayout.h"

#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

void PageLayout::ArrangeChildren(Axis axis) {
    constexpr float between = 96, beside = 54, leastWidth = 600, widest = 1.25f;
    auto members = Members();
    const Vector2 room{Inner(Axis::Horizontal), Inner(Axis::Vertical)};
    const float column = MaximumRoom().x, left = room.x - column - between - 2 * beside;
    if (members.empty() || !members.front()->Host().GetComponent<MediaPanel>() || room.x < room.y ||
        left < leastWidth) {
        columnOffset = 0;
        return LineLayout::ArrangeChildren(axis);
    }

    const float width = std::min(left, widest * room.y), start = beside + (left - width) / 2;
    const float columnStart = start + width + between;
    auto rest = members.subspan(1);
    if (axis == Axis::Horizontal) {
        columnOffset = columnStart + (column - room.x) / 2;
        Place(*members.front(), axis, start, width);
        Arrange(rest, SizeOf(rest, axis), axis, columnStart, column);
    } else {
        Place(*members.front(), axis, 0, room.y);
        Arrange(rest, SizeOf(rest, axis), axis, 0, room.y);
    }
}

void BelowColumn::Update() {
    auto layout = Host().FindAbove<PageLayout>(Inactive::Include);
    if (auto pages = Host().FindAbove<VerticalMinigameHandlerPanel>(Inactive::Include); !layout && pages)
        if (auto& page = pages->CurrentQuestionPanel()) layout = page->GetComponent<PageLayout>();
    auto& rect = *Host().Rect();
    const Vector3 place = rect.AnchoredPosition();
    const float x = layout ? layout->ColumnOffset() : 0;
    if (place.x != x) rect.SetAnchoredPosition({x, place.y, place.z});
}

}
