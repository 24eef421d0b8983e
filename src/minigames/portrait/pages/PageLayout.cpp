#include "minigames/portrait/pages/PageLayout.h"

#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

void PageLayout::Describe(TypeBuilder<PageLayout>& type) { type.Field("answersBeside", &PageLayout::answersBeside); }

void PageLayout::ArrangeChildren(Axis axis) {
    constexpr float between = 96, beside = 54, leastWidth = 600, widest = 1.25f, low = 1200;
    auto members = Members();
    const Vector2 room{Inner(Axis::Horizontal), Inner(Axis::Vertical)};
    const float column = MaximumRoom().x, left = room.x - column - between - 2 * beside;
    const bool isForAnswers = answersBeside && members.size() > 1 && room.y < low;
    const bool hasMedia = !members.empty() && members.front()->Host().GetComponent<MediaPanel>();
    if (room.x < room.y || left < leastWidth || (!isForAnswers && !hasMedia)) {
        columnOffset = 0;
        return LineLayout::ArrangeChildren(axis);
    }

    const float width = std::min(left, isForAnswers ? column : widest * room.y), start = beside + (left - width) / 2;
    const float columnStart = start + width + between;
    const size_t first = isForAnswers ? members.size() - 1 : 1;
    auto atLeft = members.first(first), atRight = members.subspan(first);
    if (axis == Axis::Horizontal) {
        columnOffset = columnStart + (column - room.x) / 2;
        if (isForAnswers) Arrange(atLeft, SizeOf(atLeft, axis), axis, start, width);
        else Place(*members.front(), axis, start, width);
        Arrange(atRight, SizeOf(atRight, axis), axis, columnStart, column);
    } else {
        if (isForAnswers) Arrange(atLeft, SizeOf(atLeft, axis), axis, 0, room.y);
        else Place(*members.front(), axis, 0, room.y);
        Arrange(atRight, SizeOf(atRight, axis), axis, 0, room.y);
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
