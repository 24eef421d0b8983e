#pragma once

#include "binding/Observable.h"
#include "minigames/kinds/survey/SurveyMinigames.h"

namespace merivo::portrait {

/// Base of what the survey overlay shows: one question, or the words before and after all.
class SurveyMinigamePanel : public ObservableComponent {
    TYPE(SurveyMinigamePanel, ObservableComponent)
    static void Describe(TypeBuilder<SurveyMinigamePanel>& type);

public:
    enum class ButtonState { Visible = 0, Hidden = 1 };
    using EngineButtonStateEvent = Event<ButtonState>;

    /// Answers whether one can go on at once. Intros and outros get no survey.
    ButtonState Populate(const Ref<SurveyMinigameBase>& data);
    /// Sends the answer.
    void ReportResult();

    /// The question.
    std::string MainText() const { return mainText; }
    EngineButtonStateEvent& ContinueButtonVisibleChanged() { return continueButtonVisibleChanged; }
    /// Empty for intros and outros.
    std::string MinigameId() const { return minigame ? minigame->resourceId : ""; }
    ButtonState ContinueButtonVisible() const { return continueButtonVisible; }
    void SetContinueButtonVisible(ButtonState value);

protected:
    virtual ButtonState PopulateInternal(const Ref<SurveyMinigameBase>& data) = 0;
    virtual void ReportResultInternal() = 0;

    void Answer(std::vector<std::string> answers) const;

private:
    StringObservable mainText;
    EngineButtonStateEvent continueButtonVisibleChanged;
    ButtonState continueButtonVisible = ButtonState::Visible;
    Ref<SurveyMinigameBase> minigame;
};

}
