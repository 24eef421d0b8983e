#pragma once

#include "minigames/kinds/survey/SurveyMinigames.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo::portrait {

/// The page of a survey. It shows nothing itself: that is the overlay's part, which stays from one survey to the next.
class SurveyMinigameElementControl final : public QuestionPanel {
    TYPE(SurveyMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<SurveyMinigameElementControl>& type);

public:
    /// This one and the rest of its group.
    void SkipSurvey() { skipSurvey = true; }
    void SetSurveyGroupLeader(const Ref<SurveyMinigameBase>& leader);
    bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion) override;
    bool HasGround() const override { return false; }

protected:
    void OnMinigameSet() override { SetShouldAutoContinue(true); }
    void BeginShowMinigameInternal() override;

private:
    /// No answer is right or wrong.
    void CompleteSurvey(const Ref<MinigameElementBase>& element = {});

    bool skipSurvey = false, hasShownOutro = false;
    Ref<SurveyMinigameBase> surveyGroupLeader;
};

}
