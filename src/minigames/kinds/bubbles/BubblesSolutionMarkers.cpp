#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"

#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void BubblesImageSolutionMarker::Describe(TypeBuilder<BubblesImageSolutionMarker>& type) {
    type.Field("answerImage", &BubblesImageSolutionMarker::answerImage)
        .Field("borderImage", &BubblesImageSolutionMarker::borderImage)
        .Field("questionmarkImage", &BubblesImageSolutionMarker::questionmarkImage)
        .Field("defaultBorderColor", &BubblesImageSolutionMarker::defaultBorderColor);
}

void BubblesImageSolutionMarker::Created() {
    answerImage->Host().SetActive(false);
    borderImage->SetColor(defaultBorderColor);
    questionmarkImage->SetColor(defaultBorderColor);
}

void BubblesImageSolutionMarker::ShowAnswer(Color border) {
    answerImage->Host().SetActive(answerImage->GetSprite() != nullptr);
    questionmarkImage->Host().SetActive(!answerImage->GetSprite());
    borderImage->SetColor(border);
    questionmarkImage->SetColor(border);
}

void BubblesImageSolutionMarker::SetCorrect() { ShowAnswer(ThemeColors::Positive()); }
void BubblesImageSolutionMarker::SetWrong() { ShowAnswer(ThemeColors::Negative()); }

void BubblesTextSolutionMarker::Describe(TypeBuilder<BubblesTextSolutionMarker>& type) {
    type.Field("answerImage", &BubblesTextSolutionMarker::answerImage);
}

void BubblesTextSolutionMarker::Set(bool isCorrect) {
    constexpr float seconds = 0.2f;
    isResolved = true;
    TweenColor(answerImage, isCorrect ? ThemeColors::Positive() : ThemeColors::Negative(), seconds);
}

}
