#include "minigames/kinds/bubbles/BubbleImageAnswerButton.h"

#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void BubbleImageAnswerButton::Describe(TypeBuilder<BubbleImageAnswerButton>& type) {
    type.Field("answerImage", &BubbleImageAnswerButton::answerImage)
        .Field("answerLabel", &BubbleImageAnswerButton::answerLabel)
        .Refers(&BubbleImageAnswerButton::marker);
}

void BubbleImageAnswerButton::OnQuestionAnswerSet() {
    auto& alternative = Answer()->Alternative();
    answerImage->Host().SetActive(false);
    answerLabel->SetText(alternative.text.Value());
    answerLabel->Host().SetActive(!alternative.HasImage());
    if (!alternative.HasImage()) return;
    VersionedSprite::Get(alternative.image)
        .Then(
            this,
            [this](const Ref<Sprite>& sprite) {
                answerImage->SetSprite(sprite);
                answerImage->Host().SetActive(true);
                if (marker) marker->SetSprite(sprite);
            },
            [this](const std::exception_ptr&) { answerLabel->Host().SetActive(true); });
}

void BubbleImageAnswerButton::ShowBurst() {
    if (marker) marker->SetCorrect();
}

void BubbleImageAnswerButton::ShowCorrectHint() {
    QuizBubblesButton::ShowCorrectHint();
    if (marker && !IsSelected()) marker->SetWrong();
}

void BubbleImageAnswerButton::Unload() { answerImage->SetSprite(nullptr); }

}
