#include "minigames/portrait/pages/PageLayout.h"

#include "engine/drawing/Screen.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

void PageLayout::Describe(TypeBuilder<PageLayout>& type) {
    type.Field("answersBeside", &PageLayout::answersBeside).Field("spreads", &PageLayout::spreads);
}

void PageLayout::ArrangeChildren(Axis axis) {
    constexpr float between = 96, beside = 54, leastWidth = 600, widest = 1.25f;
    const auto children = Members();
    std::vector<UiRect*> members(children.begin(), children.end());
    const Vector2 room{Inner(Axis::Horizontal), Inner(Axis::Vertical)};
    const float column = MaximumRoom().x, left = room.x - column - between - 2 * beside;
    if (spreads && !members.empty() && !Screen::IsUpright()) {
        const float width = std::min(room.x, widest * room.y + column);
        columnOffset = (width - column) / 2;
        if (axis == Axis::Horizontal) return Place(*members.front(), axis, (room.x - width) / 2, width);
        return Place(*members.front(), axis, 0, room.y);
    }
    const bool isForAnswers = answersBeside && members.size() > 1;
    const auto media = std::ranges::find_if(
        members, [](auto* member) { return static_cast<bool>(member->Host().template GetComponent<MediaPanel>()); });
    const bool hasMedia = media != members.end();
    if (room.x < room.y || left < leastWidth || (!isForAnswers && !hasMedia)) {
        columnOffset = 0;
        return LineLayout::ArrangeChildren(axis);
    }

    if (!isForAnswers) std::rotate(members.begin(), media, media + 1);
    const float width = std::min(left, isForAnswers ? column : widest * room.y), start = beside + (left - width) / 2;
    const float columnStart = start + width + between;
    const size_t first = isForAnswers ? members.size() - 1 : 1;
    const std::span<UiRect* const> all(members), atLeft = all.first(first), atRight = all.subspan(first);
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

void BelowColumn::Describe(TypeBuilder<BelowColumn>& type) { type.Needs<UiRect>(); }

void BelowColumn::LateUpdate() {
    auto layout = Host().FindAbove<PageLayout>(Inactive::Include);
    if (auto pages = Host().FindAbove<VerticalMinigameHandlerPanel>(Inactive::Include); !layout && pages)
        if (auto& page = pages->CurrentQuestionPanel()) layout = page->GetComponent<PageLayout>();
    auto& rect = *Host().Rect();
    const Vector3 place = rect.AnchoredPosition();
    const float x = layout ? layout->ColumnOffset() : 0;
    if (place.x != x) rect.SetAnchoredPosition({x, place.y, place.z});
}

}
