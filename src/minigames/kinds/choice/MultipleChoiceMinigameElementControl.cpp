#include "minigames/kinds/choice/MultipleChoiceMinigameElementControl.h"

#include "minigames/portrait/answers/QuizButton.h"

namespace merivo::portrait {

void MultipleChoiceMinigameElementControl::Describe(TypeBuilder<MultipleChoiceMinigameElementControl>& type) {
    type.Field("footerText", &MultipleChoiceMinigameElementControl::footerText)
        .Field("questionLayoutElement", &MultipleChoiceMinigameElementControl::questionLayoutElement)
        .Refers(&MultipleChoiceMinigameElementControl::buttons)
        .Property("QuestionText", &MultipleChoiceMinigameElementControl::questionText);
}

std::vector<Ref<QuestionAnswer>> MultipleChoiceMinigameElementControl::DrawAnswers(
    const MultipleChoiceMinigameElement& element, int correct, int incorrect) {
    std::vector<Ref<QuestionAnswer>> drawn;
    for (auto& answer : Randomized(Pruned(element.answers)))
        if (int& rest = answer->isCorrect ? correct : incorrect; rest-- > 0)
            drawn.push_back(New<QuestionAnswer>(answer, answer->isCorrect));
    return Randomized(drawn);
}

void MultipleChoiceMinigameElementControl::AddButton(const Ref<QuizButton>& button, const Ref<QuestionAnswer>& answer) {
    buttons.push_back(button);
    button->AnswerSelected().Subscribe(Bind<&MultipleChoiceMinigameElementControl::OnAnswerSelected>(this));
    button->SetQuestionAnswer(answer);
}

void MultipleChoiceMinigameElementControl::Begin(RemainingAnswersIndicator::HideRule hide) {
    if (std::ranges::none_of(buttons, &QuizButton::IsAnswerCorrect)) {
        for (auto& each : buttons) each->SetIsDisabled(true);
        return CompleteEmpty(buttons.empty() ? "no answers" : "no right answer");
    }
    footerText->Set(0, Minigame()->GetNumAnswers(), hide);
    HideContinueButton();
}

void MultipleChoiceMinigameElementControl::OnAnswerSelected(const Ref<QuizButton>& button) {
    const int required = Minigame()->GetNumAnswers();
    const auto picked = std::ranges::count_if(buttons, &QuizButton::IsSelected);
    // Going on can take the button away before its score is told.
    const auto place = EventLocation::Screen(GetEventPosition(*button));
    button->ShowFeedback();
    if (picked < required) {
        footerText->Set(static_cast<int>(picked), required, RemainingAnswersIndicator::HideRule::OneAnswerTotal);
    } else {
        for (auto& each : buttons) {
            each->ShowCorrectHint();
            if (!each->IsSelected()) each->SetIsDisabled(true);
        }
        footerText->Clear(); // the button that goes on comes there
        Complete(Util::Percent(static_cast<int>(std::ranges::count_if(
                                   buttons, [](auto& each) { return each->IsSelected() && each->IsAnswerCorrect(); })),
                               required));
    }
    Score(button->IsAnswerCorrect(), place, button->Answer()->CompetenceAnswer());
}

void MultipleChoiceMinigameElementControl::OnUnload() {
    for (auto& button : buttons) button->Unload();
}

}
