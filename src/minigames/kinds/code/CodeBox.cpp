/*
 * Fills one place of a code, marks it as the next, or turns it into a separator by hiding its box.
 */
#include "minigames/kinds/code/CodeBox.h"

#include "engine/ui/LayoutElement.h"
#include "engine/ui/RichTextUi.h"

namespace merivo::portrait {

void CodeBox::Describe(TypeBuilder<CodeBox>& type) {
    type.Field("box", &CodeBox::box).Field("next", &CodeBox::next).Field("label", &CodeBox::label);
}

const std::string& CodeBox::GetText() const { return label->GetText(); }
void CodeBox::SetText(const std::string& value) { label->SetText(value); }
void CodeBox::SetIsNext(bool value) { next->SetActive(value); }

void CodeBox::MakeSeparator(const std::string& text, bool isNarrow) {
    constexpr float narrow = 10;
    // The text has to be there before its width is measured; a narrow separator is 10 wide
    // whatever it says.
    SetText(text);
    box->SetActive(false);
    const float width = isNarrow ? narrow : label->PreferredSize(Axis::Horizontal);
    GetComponent<LayoutElement>()->SetPreferredSize(Axis::Horizontal, width);
}

}
