/*
 * Arranges a page as one column, or as two parts side by side when the room is wide enough.
 * ArrangeChildren runs once for each axis and works out the same split both times. It leaves the
 * shift of the column in columnOffset, which BelowColumn reads every frame to keep its own object
 * under that column.
 */
#include "minigames/portrait/pages/PageLayout.h"

#include "engine/drawing/Screen.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

constexpr float WidestPicture = 1.25f; ///< by its height

void PageLayout::Describe(TypeBuilder<PageLayout>& type) {
    type.Field("answersBeside", &PageLayout::answersBeside).Field("spreads", &PageLayout::spreads);
}

void PageLayout::ArrangeChildren(Axis axis) {
    constexpr float between = 96, beside = 54, leastWidth = 600;
    const auto children = Members();
    std::vector<UiRect*> members(children.begin(), children.end());
    const Vector2 room{Inner(Axis::Horizontal), Inner(Axis::Vertical)};
    if (spreads && !members.empty() && !Screen::IsUpright()) return Spread(*members.front(), axis, room);

    // In a room of 1920 by 1080 with a column of 900, left is 1920 - 900 - 96 - 108 = 816, which
    // is enough for two parts.
    const float column = MaximumRoom().x, left = room.x - column - between - 2 * beside;
    const bool isForAnswers = answersBeside && members.size() > 1;
    const auto media = std::ranges::find_if(
        members, [](auto* member) { return static_cast<bool>(member->Host().template GetComponent<MediaPanel>()); });
    const bool hasMedia = media != members.end();
    // Back to a single column, the offset must be cleared, or what lies below would stay shifted
    // after the screen is turned.
    if (room.x < room.y || left < leastWidth || (!isForAnswers && !hasMedia)) {
        columnOffset = 0;
        return LineLayout::ArrangeChildren(axis);
    }

    // There is a picture here, as the check above has returned otherwise. The other children keep
    // their order.
    if (!isForAnswers) std::rotate(members.begin(), media, media + 1);
    const float width = std::min(left, isForAnswers ? column : WidestPicture * room.y);
    const float start = beside + (left - width) / 2, columnStart = start + width + between;
    // With the numbers above, width is 816, start 54 and columnStart 966, so the offset is 966 -
    // 510 = 456: the column's middle is at 1416, the page's at 960.
    columnOffset = columnStart + (column - room.x) / 2;
    const bool isAcross = axis == Axis::Horizontal;
    auto arrange = [&](std::span<UiRect* const> part, float from, float inner) {
        Arrange(part, SizeOf(part, axis), axis, isAcross ? from : 0, isAcross ? inner : room.y);
    };
    const std::span<UiRect* const> all(members);
    // Of four children, three stand on the left when the answers are beside them; otherwise only
    // the picture does.
    const size_t first = isForAnswers ? members.size() - 1 : 1;
    if (isForAnswers) arrange(all.first(first), start, width);
    else Place(*members.front(), axis, isAcross ? start : 0, isAcross ? width : room.y);
    arrange(all.subspan(first), columnStart, column);
}

void PageLayout::Spread(UiRect& child, Axis axis, Vector2 room) {
    const float column = MaximumRoom().x, width = std::min(room.x, WidestPicture * room.y + column);
    // The column is taken to be at the right end of the child: a width of 1920 and a column of 900
    // give 510.
    columnOffset = (width - column) / 2;
    if (axis == Axis::Horizontal) Place(child, axis, (room.x - width) / 2, width);
    else Place(child, axis, 0, room.y);
}

void BelowColumn::Describe(TypeBuilder<BelowColumn>& type) { type.Needs<UiRect>(); }

// A layout above this object comes first. One that lies over all pages has none, and follows the
// page the host shows at present, so its offset can change with each slide.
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
