#include "minigames/kinds/blanks/BlanksTextButton.h"

#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

using OverlayState = BlanksTextButtonOverlay::OverlayState;

void BlanksTextButton::Describe(TypeBuilder<BlanksTextButton>& type) {
    type.Field("foundationComponent", &BlanksTextButton::foundationComponent)
        .Field("foundationText", &BlanksTextButton::foundationText)
        .Field("correctIndicator", &BlanksTextButton::correctIndicator)
        .Field("incorrectIndicator", &BlanksTextButton::incorrectIndicator)
        .Refers(&BlanksTextButton::owner)
        .Refers(&BlanksTextButton::overlay)
        .Refers(&BlanksTextButton::currentPlaceholder);
}

void BlanksTextButton::Init(const Ref<BlanksMinigameElementControl>& page, const std::string& answer) {
    owner = page;
    word = answer;
    foundationText->SetText(word);
    overlay = Instantiate(page->ButtonOverlayTemplate(), &page->OverlayParent()->Host());
    overlay->Init(page, this);
}

void BlanksTextButton::SetPlaceholder(const Ref<BlanksPlaceholder>& placeholder) {
    currentPlaceholder = placeholder;
    overlay->SetCurrentOverlayState(OverlayState::PlacedInPlaceholder);
}

void BlanksTextButton::ResetState() {
    currentPlaceholder = nullptr;
    overlay->SetCurrentOverlayState(OverlayState::Sleep);
}

void BlanksTextButton::EnableIndicator(bool correctTick, float opacity, std::optional<float> overrideTextOpacity) {
    correctIndicator->Host().SetActive(correctTick);
    incorrectIndicator->Host().SetActive(!correctTick);
    for (auto& indicator : {correctIndicator, incorrectIndicator}) {
        indicator->SetAlpha(opacity);
        AnswerLook::Pop(*indicator);
    }
    foundationText->SetColor(correctTick ? ThemeColors::Positive() : ThemeColors::Negative());
    if (overrideTextOpacity) foundationComponent->SetAlpha(*overrideTextOpacity);
}

void BlanksTextButton::ShowWord() { foundationText->SetColor(foundationText->GetColor().WithAlpha(1)); }

void BlanksTextButton::OnPointerDown(PointerData& data) {
    if (overlay->IsAsleep()) owner->PickUp(this, data);
}
void BlanksTextButton::OnPointerUp(PointerData& data) { owner->Drop(data); }

}
