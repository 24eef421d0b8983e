/*
 * Fills a survey panel and sends its result, while the subclasses supply the controls. The data is
 * kept before the subclass hook runs, since reporting later takes the id and the once-only flag
 * from it. Without data the main text stays as it is.
 */
#include "minigames/kinds/survey/SurveyMinigamePanel.h"

#include "minigames/portrait/pages/ReadingRow.h"
#include "services/backend/Analytics.h"

namespace merivo::portrait {

void SurveyMinigamePanel::Describe(TypeBuilder<SurveyMinigamePanel>& type) {
    type.Property("MainText", &SurveyMinigamePanel::mainText)
        .Refers(&SurveyMinigamePanel::continueButtonVisibleChanged)
        .Refers(&SurveyMinigamePanel::minigame);
}

SurveyMinigamePanel::ButtonState SurveyMinigamePanel::Populate(const Ref<SurveyMinigameBase>& data) {
    minigame = data;
    if (data) mainText.Set(this, data->question.text.Value());
    SetContinueButtonVisible(PopulateInternal(data));
    ReadingRow::TurnAll(Host(), mainText);
    return continueButtonVisible;
}

void SurveyMinigamePanel::SetContinueButtonVisible(ButtonState value) {
    // The new value is stored before the listeners hear of it, and setting the same value again
    // tells them nothing. A panel that starts Visible and is filled as Visible therefore raises no
    // event, so its caller needs the result of `Populate`.
    if (std::exchange(continueButtonVisible, value) != value) continueButtonVisibleChanged.Invoke(value);
}

void SurveyMinigamePanel::ReportResult() {
    // Marked when the result is reported, not when the survey is shown.
    if (minigame && minigame->spawnOnlyOnce) minigame->MarkSpawnedOnlyOnce();
    ReportResultInternal();
}

void SurveyMinigamePanel::Answer(std::vector<std::string> answers) const {
    Analytics::AnswerSurvey(MinigameId(), std::move(answers));
}

}
