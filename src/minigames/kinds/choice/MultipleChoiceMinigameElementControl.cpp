/*
 * Does the work that the pages with a few answers have in common: drawing answers, wiring buttons,
 * showing the solution and counting. A page fills the list of buttons through AddButton and hears
 * of each pick in its own OnAnswerSelected. Solution, result and unloading go over that same list,
 * so a button outside it would take no part in them.
 */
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
    // Shuffled first, so that chance decides which answers are taken. The two parameters are
    // copies that count down: with one right answer wanted, the first passes at 1 and the next is
    // skipped at 0.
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

void MultipleChoiceMinigameElementControl::ShowSolution() {
    for (auto& each : buttons) {
        each->ShowCorrectHint();
        // Picked buttons aren't disabled, as being selected already stops them from reacting.
        if (!each->IsSelected()) each->SetIsDisabled(true);
    }
}

int MultipleChoiceMinigameElementControl::CountPicked() const {
    return static_cast<int>(std::ranges::count_if(buttons, &QuizButton::IsSelected));
}

// A wrong pick adds nothing and takes nothing away. Where two answers are asked for, one right and
// one wrong pick make one of two, so 50 percent.
float MultipleChoiceMinigameElementControl::PercentCorrect() const {
    const auto right =
        std::ranges::count_if(buttons, [](auto& each) { return each->IsSelected() && each->IsAnswerCorrect(); });
    return Util::Percent(static_cast<int>(right), Minigame()->GetNumAnswers());
}

void MultipleChoiceMinigameElementControl::OnUnload() {
    for (auto& button : buttons) button->Unload();
}

}
