/*
 * Handles a word's place below the statement and the dragging of its card. A press hands the word
 * to the owner and lets the overlay follow the finger; the release asks the owner for a target and
 * either puts the word there or sends it home, after which the sentence is evaluated. Where the
 * word rests is kept in currentPlaceholder, while the overlay's state decides how the card moves,
 * so both are changed together. Init has to run first, because it creates the overlay.
 */
#include "minigames/kinds/blanks/BlanksTextButton.h"

#include "engine/audio/AudioSource.h"
#include "foundation/extensions/Rects.h"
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
        .Refers(&BlanksTextButton::audioSource)
        .Refers(&BlanksTextButton::overlay)
        .Refers(&BlanksTextButton::currentPlaceholder);
}

void BlanksTextButton::Init(const Ref<BlanksMinigameElementControl>& minigameControl, const std::string& answer) {
    owner = minigameControl;
    word = answer;
    foundationText->SetText(word);
    // Needs the owner for the template and parent, and takes its text from foundationText, so both
    // are set above.
    CreateOverlay();
    correctIndicator->Host().SetActive(false);
    incorrectIndicator->Host().SetActive(false);
}

void BlanksTextButton::CreateOverlay() {
    overlay = Instantiate(owner->ButtonOverlayTemplate(), &owner->OverlayParent()->Host());
    overlay->Init(owner, this, foundationText->GetText());
}

const Ref<AudioSource>& BlanksTextButton::GetAudioSource() {
    if (!audioSource) audioSource = GetComponent<AudioSource>();
    return audioSource;
}

// Sets the word's side only; the blank learns of its word through SetButton, which OnPointerUp
// calls itself.
void BlanksTextButton::SetPlaceholder(const Ref<BlanksPlaceholder>& placeholder) {
    currentPlaceholder = placeholder;
    overlay->SetCurrentOverlayState(OverlayState::PlacedInPlaceholder);
}

void BlanksTextButton::ResetState(bool playSound) {
    if (playSound) owner->PlayClip(BlanksMinigameElementControl::ClipType::TravelClip, GetAudioSource());
    currentPlaceholder = nullptr;
    overlay->SetCurrentOverlayState(OverlayState::Sleep);
}

void BlanksTextButton::SetOverlayAsLastSibling() { DrawLast(overlay->Host()); }

void BlanksTextButton::EnableIndicator(bool correctTick, float opacity, std::optional<float> overrideTextOpacity) {
    correctIndicator->Host().SetActive(correctTick);
    incorrectIndicator->Host().SetActive(!correctTick);
    // Both marks get the opacity and the pop, but only the one activated above can be seen.
    for (auto& indicator : {correctIndicator, incorrectIndicator}) {
        indicator->SetAlpha(opacity);
        AnswerLook::Pop(*indicator);
    }
    foundationText->SetColor(correctTick ? ThemeColors::Positive() : ThemeColors::Negative());
    if (overrideTextOpacity) foundationComponent->SetAlpha(*overrideTextOpacity);
}

void BlanksTextButton::ShowWord() { foundationText->SetColor(foundationText->GetColor().WithAlpha(1)); }

void BlanksTextButton::OnPointerDown(PointerData& data) {
    // Sleep counts as asleep too, so a word can be caught again on its way home, but not out of a
    // blank.
    if (!overlay->IsAsleep() || !owner->IsFree()) return;
    owner->PlayClip(BlanksMinigameElementControl::ClipType::ExtractClip, GetAudioSource());
    owner->SetInteractable(this, &data);
    owner->SetCanPreview(true);
    overlay->SetCurrentOverlayState(OverlayState::Follow);
}

void BlanksTextButton::OnPointerUp(PointerData& data) {
    if (!owner->IsHeldBy(data) || !overlay->IsCarried()) return;
    if (auto target = owner->FindTarget()) {
        owner->PlayClip(BlanksMinigameElementControl::ClipType::InsertClip, GetAudioSource());
        SetPlaceholder(target);
        target->SetButton(this);
    } else {
        ResetState(true);
    }
    // The hold ends after a hit and a miss alike, and before the sentence is evaluated.
    owner->SetInteractable({});
    owner->EvaluateSentence();
}

}
