/*
 * Runs a multiple choice survey in which the first pick ends the minigame. Populating shows the
 * question and the answers; a pick then colours the answer, reports it if tracking is on, locks
 * the list and finishes. The popping variant of the list changes how answers come in and how a
 * press looks, not what a pick does.
 */
#include "minigames/kinds/survey/SurveyMultipleChoicePanel.h"

#include "model/scoring/ScoreColors.h"
#include "services/backend/Analytics.h"

namespace merivo {

void SurveySelectableMultipleChoiceAnswer::Describe(TypeBuilder<SurveySelectableMultipleChoiceAnswer>& type) {
    type.Field("backgroundSignalImage", &SurveySelectableMultipleChoiceAnswer::backgroundSignalImage);
}

void SurveySelectableMultipleChoiceAnswer::Reveal() {
    backgroundSignalImage->Host().SetActive(true);
    // The positive colour is used whichever answer is picked, since it marks the choice and not
    // its correctness.
    backgroundSignalImage->SetColor(Settings::Get<ScoreColors>().positive);
    SetIndicatorTextColor(Color::White());
}

void SurveySelectableMultipleChoiceAnswer::HideSignal() {
    if (backgroundSignalImage) backgroundSignalImage->Host().SetActive(false);
}

void SurveyPoppingMultipleChoiceSelectionView::OnAfterPopulate() {
    // Signals are hidden before the answers pop in, so that none appears as already picked.
    ModifyItems([](SurveySelectableMultipleChoiceAnswer& item) { item.HideSignal(); });
    LetPopIn(PopIn(PopIn::Punch::Scale));
}

void SurveyPoppingMultipleChoiceSelectionView::HandleOnItemSelected(const Item& alternative) {
    // The base handles the selection first; the press effect is only added to it.
    SurveyMultipleChoiceSelectionView::HandleOnItemSelected(alternative);
    ShowPress(*alternative);
}

void SurveyMultipleChoicePanel::Describe(TypeBuilder<SurveyMultipleChoicePanel>& type) {
    type.Field("mediaElementView", &SurveyMultipleChoicePanel::mediaElementView)
        .Field("multipleChoiceSelectionView", &SurveyMultipleChoicePanel::multipleChoiceSelectionView);
}

void SurveyMultipleChoicePanel::OnAwake() {
    multipleChoiceSelectionView->OnAlternativeSelected().Subscribe(
        Bind<&SurveyMultipleChoicePanel::OnAlternativeSelected>(this));
    multipleChoiceSelectionView->OnAlternativeDeselected().Subscribe(
        Bind<&SurveyMultipleChoicePanel::OnDeselected>(this));
}

bool SurveyMultipleChoicePanel::ValidateElement(const Ref<SurveyMultipleChoiceMinigame>& element, std::string& error) {
    // The message decides the result: an empty one means the element is valid, so a text from an
    // earlier check must not be left in it.
    error = element->answers.empty() ? "must have at least one answer" : "";
    return error.empty();
}

void SurveyMultipleChoicePanel::OnPopulate(const Ref<SurveyMultipleChoiceMinigame>& element) {
    mediaElementView->PopulateWith(element->question);
    multipleChoiceSelectionView->Populate(
        InShownOrder(*element, element->answers), {},
        [](SurveySelectableMultipleChoiceAnswer& item, auto& answer) { item.SetMedia(answer->alternative); });
}

void SurveyMultipleChoicePanel::OnAlternativeSelected(const Answer& answer) {
    // Without an element there is no id to report, so the pick ends here and the minigame does not
    // finish.
    if (!CurrentElement()) return Console::Error("Something is wrong!", this);
    answer->Reveal();
    SendToAnalytics(answer);
    // Locked before finishing, so that a second tap does not report and finish again.
    multipleChoiceSelectionView->SetResponsive(false);
    // The full 100 for any answer, as none is wrong.
    Finish(100);
}

void SurveyMultipleChoicePanel::OnDeselected(const Answer& answer) {
    Console::Log("Deselected: " + answer->Data()->alternative.text.Value());
}

void SurveyMultipleChoicePanel::SendToAnalytics(const Answer& answer) const {
    // This sends the text of the answer, whereas the portrait panel for multiple choice sends its
    // resource id.
    if (Settings::Get<AnalyticsSettings>().trackMinigameSelections)
        Analytics::AnswerSurvey(CurrentElement()->resourceId, {answer->Media().text.Value()});
}

}
