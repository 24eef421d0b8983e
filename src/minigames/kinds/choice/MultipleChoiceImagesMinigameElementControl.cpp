/*
 * Runs the page on which one of a few pictures is picked. OnMinigameSet chooses the grid and fills
 * it with drawn answers, and BeginShowMinigameInternal then sets the question, or completes at
 * once if there are no buttons. The first pick shows the solution, scores and completes the page.
 */
#include "minigames/kinds/choice/MultipleChoiceImagesMinigameElementControl.h"

#include "engine/ui/GridLayout.h"
#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"

namespace merivo::portrait {

void MultipleChoiceImagesMinigameElementControl::Describe(
    TypeBuilder<MultipleChoiceImagesMinigameElementControl>& type) {
    type.Field("buttonTemplate", &MultipleChoiceImagesMinigameElementControl::buttonTemplate)
        .Field("gridLayoutGroup", &MultipleChoiceImagesMinigameElementControl::gridLayoutGroup)
        .Refers(&MultipleChoiceImagesMinigameElementControl::element);
}

void MultipleChoiceImagesMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<MultipleChoiceImagesMinigameElement>();
    if (!element) return;
    SpreadText(questionLayoutElement);
    // Some content leaves the number out. The right one alone would be no question.
    constexpr int usual = 4;
    const int count = element->answerCount > 0 ? element->answerCount : usual;
    const bool areLarge = count <= 2;
    // Up to two pictures are shown large, one below the other; from three on they go into two
    // columns of squares.
    gridLayoutGroup->SetColumns(areLarge ? 1 : 2);
    gridLayoutGroup->SetCellSize(areLarge ? Vector2{1000, 500} : Vector2{460, 460});
    buttons.clear();
    // At most one right picture is drawn, however many there are. A count of 4 gives one right and
    // three wrong ones, or four wrong ones if none is right. If there are too few wrong ones,
    // fewer pictures are shown.
    const int correct = std::min(element->CountCorrect(), 1);
    for (auto& answer : DrawAnswers(*element, correct, count - correct))
        AddButton(Instantiate(buttonTemplate, &gridLayoutGroup->Host()), answer);
}

void MultipleChoiceImagesMinigameElementControl::BeginShowMinigameInternal() {
    footerText->Set(0, 1, RemainingAnswersIndicator::HideRule::Never);
    HideContinueButton();
    if (element) SetQuestion(element->question);
    if (buttons.empty()) CompleteEmpty("no answers");
}

void MultipleChoiceImagesMinigameElementControl::OnAnswerSelected(const Ref<QuizButton>& button) {
    // The picked button must already be selected here: the solution skips it for that reason, and
    // PercentCorrect counts only selected ones.
    ShowSolution();
    button->ShowFeedback();
    ScoreAbove(*button, button->IsAnswerCorrect(), button->Answer()->CompetenceAnswer());
    Complete(PercentCorrect());
}

}
