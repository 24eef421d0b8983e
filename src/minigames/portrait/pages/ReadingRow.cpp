/*
 * Finds out from the first letter whether a page is read from right to left, and if so mirrors the
 * content of its rows.
 */
#include "minigames/portrait/pages/ReadingRow.h"

#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/ui/RichTextUi.h"

namespace merivo::portrait {

// What stands before the first letter is passed over, so "12 abc" goes by the a. Without a letter
// the answer is false.
bool ReadingRow::IsReadFromRight(std::string_view words) {
    const std::u32string characters = ToCharacters(words);
    const auto letter = std::ranges::find_if(characters, IsLetter);
    return letter != characters.end() && IsRightToLeft(*letter);
}

void ReadingRow::TurnAll(const SceneObject& page, std::string words) {
    for (auto& text : page.FindAllBelow<RichTextUi>(Inactive::Include)) words += text->GetText();
    if (!IsReadFromRight(words)) return;
    // Rows that are mirrored already are left alone, so a second call changes nothing.
    for (auto& row : page.FindAllBelow<ReadingRow>(Inactive::Include))
        if (UiRect& rect = *row->Host().Rect(); !rect.MirrorsContent()) rect.SetMirrorsContent(true);
}

// Anchors from 0 to 0.25 become 0.75 to 1, a pivot of 0 becomes 1, and x = 10 becomes -10. Both
// anchors are read before either is written, as each new one comes from the other.
void ReadingRow::Mirror(UiRect& part) {
    const Vector2 from = part.AnchorMin(), to = part.AnchorMax(), pivot = part.Pivot();
    const Vector3 place = part.AnchoredPosition();
    part.SetAnchorMin({1 - to.x, from.y});
    part.SetAnchorMax({1 - from.x, to.y});
    part.SetPivot({1 - pivot.x, pivot.y});
    part.SetAnchoredPosition({-place.x, place.y, place.z});
}

}
