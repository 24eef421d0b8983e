/*
 * Runs a true or false question in a panel with two selectable answers. OnPopulate shows the
 * question, readies both answers and opens the score; the first selection closes it, reveals both
 * answers and tracks the outcome. The result goes out through Answer, either at once or after the
 * continue button. The score field doubles as the state: -1 means that an answer is still awaited.
 */
#include "minigames/kinds/truefalse/TrueFalsePanel.h"

#include "engine/ui/CornerImage.h"
#include "minigames/framework/MinigameScorer.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void SelectableTrueFalseAnswer::Describe(TypeBuilder<SelectableTrueFalseAnswer>& type) {
    type.Field("data", &SelectableTrueFalseAnswer::authoredData).Refers(&SelectableTrueFalseAnswer::background);
}

void SelectableTrueFalseAnswer::OnInitialize() {
    SelectableListAlternative::OnInitialize();
    // The value must be in the list item before a selection, because the panel compares Data()
    // with the element's answer.
    SetData(authoredData);
    if (auto look = GetComponent<portrait::AnswerLook>()) look->Reset();
    background = GetComponent<Image>();
    // Without an image of its own, the answer tints a corner image below it, even an inactive one.
    if (!background) background = Host().FindBelow<CornerImage>(Inactive::Include);
    if (!background) return;
    Tweens::Kill(background); // the last answer may still be shown
    background->SetColor(Color::White());
}

// Called for both buttons after a tap. If true is right and false was tapped, the true button gets
// (true, false), shows as missed and fades to 0.4; the false button gets (false, true), is marked
// wrong and turns grey.
void SelectableTrueFalseAnswer::Reveal(bool isCorrect, bool isPicked) {
    if (auto look = GetComponent<portrait::AnswerLook>()) {
        if (isPicked) look->Mark(isCorrect);
        else if (isCorrect) look->ShowMissed();
        else look->HideSign();
    }
    const bool isMistake = isPicked && !isCorrect;
    if (isMistake) SetIndicatorTextColor(Color::White());
    if (!background) return;
    if (!isPicked) TweenAlpha(background, 0.4f, 0.2f);
    else if (isMistake) TweenColor(background, {0.4f, 0.4f, 0.4f, 1}, 0.2f);
}

void TrueFalsePanel::Describe(TypeBuilder<TrueFalsePanel>& type) {
    type.Field("mediaElementView", &TrueFalsePanel::mediaElementView)
        .Field("trueSelectable", &TrueFalsePanel::trueSelectable)
        .Field("falseSelectable", &TrueFalsePanel::falseSelectable)
        .Field("continueButton", &TrueFalsePanel::continueButton)
        .Property("PanelTitle", &TrueFalsePanel::panelTitle);
}

void TrueFalsePanel::Enabled() {
    MinigameHandlerPanel::Enabled();
    Localizer::Register(*this);
}

void TrueFalsePanel::Disabled() {
    MinigameHandlerPanel::Disabled();
    // Texts stay registered for as long as IsEnabled() still holds after the base has done its
    // part.
    if (!IsEnabled()) Localizer::Unregister(*this);
}

void TrueFalsePanel::Localize() {
    // The text may come later. Until then, or if it fails, the title keeps the value it had.
    Texts::GetEventually("minigame.true_or_false.panel.title")
        .Then(
            this, [this](const std::string& text) { panelTitle.Set(this, text, "PanelTitle"); },
            [this](const std::exception_ptr& failure) { Console::Exception(failure, this); });
}

void TrueFalsePanel::OnPopulate(const Ref<TrueFalseMinigameElement>& element) {
    ShowContinue(continueButton, false);
    mediaElementView->PopulateWith(element->question);
    for (auto& button : {trueSelectable, falseSelectable}) {
        button->Initialize();
        button->OnSelected().Subscribe(Bind<&TrueFalsePanel::OnAnswerSelected>(this));
    }
    // Opens the panel for an answer again.
    score = -1;
}

void TrueFalsePanel::OnAnswerSelected(const Ref<SelectableListAlternative<bool>>& selection) {
    auto element = CurrentElement();
    // A wrong answer scores 0, so 0 couldn't stand for an open question.
    if (score != -1 || !element) return;
    const bool isRight = selection->Data() == element->answer;
    score = isRight ? 100 : 0;
    for (auto& button : {trueSelectable, falseSelectable}) {
        button->SetIsResponsive(false);
        // The first argument is about the button and not the tap, so it is true for exactly one of
        // the two.
        button->Reveal(button->Data() == element->answer, button == selection);
    }
    MinigameScorer::ScoreAndTrackAnswer(isRight, element, nullptr, EventLocation::ScreenClick());
    if (!continueButton) return Answer(static_cast<float>(score), false);
    continueButton->Host().Parent()->Rect()->SetAnchoredPosition({0, -186});
    // The score is already tracked by now; only the result waits for the player.
    WhenContinued(continueButton, 0, [this] { Answer(static_cast<float>(score), false); });
}

void TrueFalsePanel::Answer(float percent, bool isForceQuit) {
    // Both the continue button and ForceQuit end here, and without a current element neither
    // reports a result.
    if (CurrentElement()) OnResultReady(New<TrueFalseResult>(this, CurrentElement(), percent, isForceQuit));
}

}
