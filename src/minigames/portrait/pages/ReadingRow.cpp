#include "minigames/portrait/pages/ReadingRow.h"

#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/ui/LineLayout.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Slider.h"

namespace merivo::portrait {

bool ReadingRow::IsReadFromRight(std::string_view words) {
    const std::u32string characters = ToCharacters(words);
    const auto letter = std::ranges::find_if(characters, IsLetter);
    return letter != characters.end() && IsRightToLeft(*letter);
}

void ReadingRow::TurnAll(const SceneObject& page, std::string words) {
    for (auto& text : page.FindAllBelow<RichTextUi>(Inactive::Include)) words += text->GetText();
    if (!IsReadFromRight(words)) return;
    for (auto& row : page.FindAllBelow<ReadingRow>(Inactive::Include)) row->TurnRound();
}

void ReadingRow::Mirror(UiRect& part) {
    const Vector2 from = part.AnchorMin(), to = part.AnchorMax(), pivot = part.Pivot();
    const Vector3 place = part.AnchoredPosition();
    part.SetAnchorMin({1 - to.x, from.y});
    part.SetAnchorMax({1 - from.x, to.y});
    part.SetPivot({1 - pivot.x, pivot.y});
    part.SetAnchoredPosition({-place.x, place.y, place.z});
}

void ReadingRow::TurnRound() {
    if (auto row = GetComponent<RowLayout>()) row->SetRightToLeft(true);
    for (auto& part : Host().Children()) {
        if (part->Rect()) Mirror(*part->Rect());
        const Vector3 scale = part->LocalScale();
        if (part->GetComponent<Slider>()) part->SetLocalScale({-scale.x, scale.y, scale.z});
    }
    // Names and numbers in other letters begin there as well.
    for (auto& text : Host().FindAllBelow<RichTextUi>(Inactive::Include))
        if (text->Horizontal() == HorizontalAlignment::Left) text->SetHorizontal(HorizontalAlignment::Right);
}

}
