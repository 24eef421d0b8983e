/*
 * Runs an answer bubble that shows a picture, or its text when there is none or loading fails.
 * Once the picture of a right answer has arrived, a solution marker with the same sprite is put on
 * the page. A press makes the bubble the page's active one and shrinks it; the release on that
 * same bubble reveals the result, frees the page and pops it.
 */
#include "minigames/kinds/bubbles/BubbleImageAnswerButton.h"

#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void BubbleImageAnswerButton::Describe(TypeBuilder<BubbleImageAnswerButton>& type) {
    type.Field("answer", &BubbleImageAnswerButton::answer)
        .Field("answerImage", &BubbleImageAnswerButton::answerImage)
        .Field("answerLabel", &BubbleImageAnswerButton::answerLabel)
        .Field("bubblesSolutionMarkerTemplate", &BubbleImageAnswerButton::bubblesSolutionMarkerTemplate)
        .Refers(&BubbleImageAnswerButton::bubblesImageSolutionMarker);
}

// Null when the owner is no page of this kind, so callers check it.
Ref<BubblesImageMinigameElementControl> BubbleImageAnswerButton::Control() const {
    return As<BubblesImageMinigameElementControl>(Owner());
}

void BubbleImageAnswerButton::OnQuestionAnswerSet() {
    auto& alternative = Answer()->Alternative();
    answerLabel->SetText(alternative.text.Value());
    answerLabel->Host().SetActive(!alternative.HasImage());
    if (!alternative.HasImage()) return;
    VersionedSprite::Get(alternative.image)
        .Then(
            this,
            [this](const Ref<Sprite>& sprite) {
                // Has to come before the marker, which copies its sprite from answerImage.
                Init(sprite);
                if (auto page = Control(); page && IsAnswerCorrect()) CreateMarker(page->SolutionMarkersParent());
            },
            [this](const std::exception_ptr&) { answerLabel->Host().SetActive(true); });
}

void BubbleImageAnswerButton::Init(const Ref<Sprite>& sprite) {
    answerImage->SetSprite(sprite);
    answer->SetActive(!IsSelected()); // it can come late, while the bubble bursts
}

void BubbleImageAnswerButton::CreateMarker(const Ref<SceneObject>& parent) {
    bubblesImageSolutionMarker = Instantiate(bubblesSolutionMarkerTemplate, parent.Get());
    bubblesImageSolutionMarker->SetSprite(answerImage->GetSprite());
}

// There is no marker for a text answer, or while the picture is still loading.
void BubbleImageAnswerButton::SetCorrect() {
    if (bubblesImageSolutionMarker) bubblesImageSolutionMarker->SetCorrect();
    answer->SetActive(false);
}

void BubbleImageAnswerButton::SetWrong() {
    if (bubblesImageSolutionMarker) bubblesImageSolutionMarker->SetWrong();
    answer->SetActive(false);
}

void BubbleImageAnswerButton::PointerDown() {
    Console::Log("OnPointerDown", this);
    auto page = Control();
    if (!page) return;
    // One bubble at a time: a second finger gets nothing until the first bubble is released.
    if (page->ActiveBobble()) return Console::Warning("ActiveBobble IS set", this);
    if (!CanBePopped()) return;
    Console::Log("OnPointerDown -> Valid", this);
    page->SetActiveBobble(this);
    Shrink();
}

void BubbleImageAnswerButton::PointerUp() {
    Console::Log("OnPointerUp", this);
    auto page = Control();
    if (!page || !page->ActiveBobble()) return Console::Warning("No ActiveBobble", this);
    if (page->ActiveBobble() != this) return Console::Warning("ActiveBobble NOT this", this);
    if (!CanBePopped()) return;
    // Decides the result before the pop, and hides the answer either way.
    IsAnswerCorrect() ? SetCorrect() : SetWrong();
    Console::Log("OnPointerUp -> Valid", this);
    // From here on PointerDown accepts another bubble.
    page->SetActiveBobble(nullptr);
    Pop();
}

// Lets go of the button's own sprite only; the marker keeps the one it was given.
void BubbleImageAnswerButton::Unload() { answerImage->SetSprite(nullptr); }

}
