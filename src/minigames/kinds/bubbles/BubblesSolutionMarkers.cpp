/*
 * Sets the look of two kinds of solution marker. The image marker starts hidden with its question
 * mark prepared, and SetCorrect or SetWrong reveals the answer through ShowAnswer before colouring
 * the frame. The text marker only changes colour and remembers that it has been resolved.
 */
#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"

#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

void BubblesImageSolutionMarker::Describe(TypeBuilder<BubblesImageSolutionMarker>& type) {
    type.Field("answerImage", &BubblesImageSolutionMarker::answerImage)
        .Field("borderImage", &BubblesImageSolutionMarker::borderImage)
        .Field("questionmarkImage", &BubblesImageSolutionMarker::questionmarkImage)
        .Field("defaultBorderColor", &BubblesImageSolutionMarker::defaultBorderColor);
}

void BubblesImageSolutionMarker::Created() {
    ShowQuestionmark();
    Host().SetActive(false);
    borderImage->SetColor(defaultBorderColor);
    questionmarkImage->SetColor(defaultBorderColor);
}

// Swaps only the two pictures inside. Unlike ShowAnswer it does not activate the marker itself, so
// a hidden marker stays hidden.
void BubblesImageSolutionMarker::ShowQuestionmark() {
    answerImage->Host().SetActive(false);
    questionmarkImage->Host().SetActive(true);
}

void BubblesImageSolutionMarker::ShowAnswer() {
    Host().SetActive(true);
    answerImage->Host().SetActive(true);
    questionmarkImage->Host().SetActive(false);
}

void BubblesImageSolutionMarker::SetCorrect() {
    ShowAnswer();
    borderImage->SetColor(ThemeColors::Positive());
}

void BubblesImageSolutionMarker::SetWrong() {
    ShowAnswer();
    borderImage->SetColor(ThemeColors::Negative());
}

void BubblesTextSolutionMarker::Describe(TypeBuilder<BubblesTextSolutionMarker>& type) {
    type.Field("answerImage", &BubblesTextSolutionMarker::answerImage)
        .Field("defaultColor", &BubblesTextSolutionMarker::defaultColor);
}

void BubblesTextSolutionMarker::Set(bool isCorrect) {
    answerImage->SetColor(isCorrect ? ThemeColors::Positive() : ThemeColors::Negative());
    // Set for a wrong answer as well: it tells that an answer was given, not that it was right.
    isResolved = true;
}

}
