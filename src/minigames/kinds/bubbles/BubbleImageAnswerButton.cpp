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

void BubbleImageAnswerButton::OnQuestionAnswerSet() {
    auto& alternative = Answer()->Alternative();
    answerLabel->SetText(alternative.text.Value());
    answerLabel->Host().SetActive(!alternative.HasImage());
    if (!alternative.HasImage()) return;
    VersionedSprite::Get(alternative.image)
        .Then(
            this,
            [this](const Ref<Sprite>& sprite) {
                Init(sprite);
                if (auto page = As<BubblesImageMinigameElementControl>(Owner()); page && IsAnswerCorrect())
                    CreateMarker(page->SolutionMarkersParent());
            },
            [this](const std::exception_ptr&) { answerLabel->Host().SetActive(true); });
}

void BubbleImageAnswerButton::Init(const Ref<Sprite>& sprite) {
    answerImage->SetSprite(sprite);
    answer->SetActive(true);
}

void BubbleImageAnswerButton::CreateMarker(const Ref<SceneObject>& parent) {
    bubblesImageSolutionMarker = Instantiate(bubblesSolutionMarkerTemplate, parent.Get());
    bubblesImageSolutionMarker->SetSprite(answerImage->GetSprite());
}

void BubbleImageAnswerButton::ShowBurst() {
    if (auto& marker = bubblesImageSolutionMarker) IsAnswerCorrect() ? marker->SetCorrect() : marker->SetWrong();
    answer->SetActive(false);
}

void BubbleImageAnswerButton::PointerDown(const Ref<PointerData>& data) {
    Console::Log("OnPointerDown", this);
    QuizBubblesButton::PointerDown(data);
}

void BubbleImageAnswerButton::PointerUp(const Ref<PointerData>& data) {
    Console::Log("OnPointerUp", this);
    if (!Owner()->ActiveBobble()) return Console::Warning("No ActiveBobble", this);
    QuizBubblesButton::PointerUp(data);
}

void BubbleImageAnswerButton::Unload() { answerImage->SetSprite(nullptr); }

}
