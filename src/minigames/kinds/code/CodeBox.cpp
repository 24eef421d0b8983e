#include "minigames/kinds/code/CodeBox.h"

#include "engine/ui/LayoutElement.h"
#include "engine/ui/RichTextUi.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void CodeBox::Describe(TypeBuilder<CodeBox>& type) {
    type.Field("box", &CodeBox::box).Field("next", &CodeBox::next).Field("label", &CodeBox::label);
}

const std::string& CodeBox::GetText() const { return label->GetText(); }
void CodeBox::SetText(const std::string& value) { label->SetText(value); }
void CodeBox::SetIsNext(bool value) { next->SetActive(value); }

void CodeBox::Nudge() {
    constexpr float seconds = 0.3f, growth = 0.15f;
    Tweens::Kill(*next);
    next->SetLocalScale({1, 1, 1});
    PunchScale(next.Get(), {growth, growth, 0}, seconds);
}

void CodeBox::MakeSeparator(const std::string& text) {
    constexpr float width = 10;
    SetText(text);
    box->SetActive(false);
    GetComponent<LayoutElement>()->SetPreferredSize(Axis::Horizontal, width);
}

}
