/*
 * Asks for one or more of up to four texts and ends the question when enough are picked.
 * OnMinigameSet draws the answers, makes their buttons and sets numCorrect, on which the footer
 * and the end of the question depend. BeginShowMinigameInternal then prepares the footer, and
 * OnAnswerSelected handles the picks one by one.
 */
#include "minigames/kinds/choice/MultipleChoiceTextMinigameElementControl.h"

#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

using HideRule = RemainingAnswersIndicator::HideRule;

void MultipleChoiceTextMinigameElementControl::Describe(TypeBuilder<MultipleChoiceTextMinigameElementControl>& type) {
    type.Field("oneAnswerButtonTemplate", &MultipleChoiceTextMinigameElementControl::oneAnswerButtonTemplate)
        .Field("multipleAnswersButtonTemplate",
               &MultipleChoiceTextMinigameElementControl::multipleAnswersButtonTemplate)
        .Field("buttonsContainer", &MultipleChoiceTextMinigameElementControl::buttonsContainer)
        .Field("mediaPanel", &MultipleChoiceTextMinigameElementControl::mediaPanel)
        .Refers(&MultipleChoiceTextMinigameElementControl::element);
}

std::string MultipleChoiceTextMinigameElementControl::GetWikiWords() const {
    std::string words = QuestionText();
    if (element)
        for (auto& answer : Pruned(element->answers)) words += " " + answer->alternative.text.Value();
    return words;
}

void MultipleChoiceTextMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<MultipleChoiceTextMinigameElement>();
    if (!element) return;
    SetQuestion(element->question);
    ShowMedia(element->question, mediaPanel, questionLayoutElement);

    constexpr int most = 4;
    buttons.clear();
    numCorrect = element->GetNumAnswers();
    // The two counts add up to four: where 2 are to be picked, 2 others are asked for.
    const auto answers = DrawAnswers(*element, numCorrect, most - numCorrect);
    if (answers.empty()) return Console::Warning("No elements for multiple choice", this);
    // The size is worked out from the whole set before a button is made, so that the buttons share
    // it.
    const int fontSize = QuizButton::FontSizeFor(answers);
    for (auto& answer : answers) {
        Ref<QuizButton> button;
        if (numCorrect > 1) button = Instantiate(multipleAnswersButtonTemplate, &buttonsContainer->Host());
        else button = Instantiate(oneAnswerButtonTemplate, &buttonsContainer->Host());
        button->SetFontSize(fontSize);
        AddButton(button, answer);
    }
}

void MultipleChoiceTextMinigameElementControl::BeginShowMinigameInternal() {
    if (numCorrect == 1) footerText->Clear();
    else footerText->Set(0, numCorrect, HideRule::OneAnswerTotal);
    // With no button there is nothing to pick and the question could not end, so it completes with
    // 100.
    if (!buttons.empty()) return HideContinueButton();
    Console::Warning("No answers available for multiple choice, will just complete question", this);
    Complete(100);
}

void MultipleChoiceTextMinigameElementControl::OnAnswerSelected(const Ref<QuizButton>& button) {
    // Going on takes the button away.
    const auto place = EventLocation::Screen(GetEventPosition(*button));
    const int picked = CountPicked();
    button->ShowFeedback();
    if (numCorrect > 1) {
        footerText->Set(picked, numCorrect, HideRule::OneAnswerTotal);
        HideContinueButton();
    }
    // With two to pick, the first leaves the footer at 1 of 2 and the question open, and the
    // second ends it.
    if (picked == numCorrect) {
        ShowSolution();
        Complete(PercentCorrect());
    }
    // This follows Complete, so the last pick is scored as well.
    Score(button->IsAnswerCorrect(), place, button->Answer()->CompetenceAnswer());
}

}
