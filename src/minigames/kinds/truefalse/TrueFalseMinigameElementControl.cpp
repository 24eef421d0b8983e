/*
 * Runs the page for one statement: it shows text and media, takes one tap, marks the buttons, then
 * scores and completes with 100 or 0. Whether the buttons are interactable is also the record of
 * whether an answer is still awaited, so there is no separate flag. They are switched on when the
 * page begins to show and off by the first tap that counts.
 */
#include "minigames/kinds/truefalse/TrueFalseMinigameElementControl.h"

#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

void TrueFalseMinigameElementControl::Describe(TypeBuilder<TrueFalseMinigameElementControl>& type) {
    type.Field("mediaPanel", &TrueFalseMinigameElementControl::mediaPanel)
        .Field("incorrectColor", &TrueFalseMinigameElementControl::incorrectColor)
        .Field("trueButton", &TrueFalseMinigameElementControl::trueButton)
        .Field("falseButton", &TrueFalseMinigameElementControl::falseButton)
        .Field("questionLayoutElement", &TrueFalseMinigameElementControl::questionLayoutElement)
        .Property("QuestionText", &TrueFalseMinigameElementControl::questionText)
        .Refers(&TrueFalseMinigameElementControl::element)
        .Method("AnswerClicked", &TrueFalseMinigameElementControl::AnswerClicked, {"trueClicked"});
}

void TrueFalseMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<TrueFalseMinigameElement>("TrueFalseMinigameElement created witout the correct data");
    // Data of another kind leaves the page unfilled, and AnswerClicked then ignores taps.
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    ShowMedia(element->question, mediaPanel, questionLayoutElement);
}

void TrueFalseMinigameElementControl::BeginShowMinigameInternal() {
    HideContinueButton();
    SetButtonsInteractable(true);
}

void TrueFalseMinigameElementControl::SetButtonsInteractable(bool value) {
    trueButton->SetInteractable(value);
    falseButton->SetInteractable(value);
}

void TrueFalseMinigameElementControl::AnswerClicked(bool trueClicked) {
    // Asking one button is enough, as both are switched together. A second tap ends here, so
    // nothing is scored twice.
    if (!element || !trueButton->IsInteractable()) return;
    // Right is whatever agrees with the data: a tap on the false button is correct when answer is
    // false.
    const bool isCorrect = trueClicked == element->answer;
    SetButtonsInteractable(false);
    for (auto& button : {trueButton, falseButton}) button->GetComponent<CanvasGroup>()->SetAlpha(1);
    auto look = [](const Ref<Button>& button) { return button->Host().GetOrAddComponent<AnswerLook>(); };
    auto tapped = look(trueClicked ? trueButton : falseButton), other = look(trueClicked ? falseButton : trueButton);
    other->HideSign();
    other->Fade(0.5f);
    if (!isCorrect) tapped->Fill(incorrectColor.a > 0 ? incorrectColor : ThemeColors::Negative());
    tapped->Mark(isCorrect);
    Score(isCorrect, EventLocation::ScreenClick());
    Complete(isCorrect ? 100 : 0);
}

}
