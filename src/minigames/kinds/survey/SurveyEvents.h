#pragma once

#include "foundation/events/PromiseEvent.h"
#include "minigames/kinds/survey/SurveyMinigames.h"

namespace merivo::portrait {

// Surveys that follow each other are a group. The first one, its leader, tells whether there is an intro and an outro,
// and whether it can be skipped.

/// Shows a survey over the pages. The answer is false when the learner has skipped it.
class ShowSurveyMinigame final : public PromiseEvent<bool> {
    TYPE(ShowSurveyMinigame, PromiseEvent<bool>)
public:
    ShowSurveyMinigame(Ref<SurveyMinigameBase> minigame, Ref<SurveyMinigameBase> surveyGroupLeader)
        : minigame(std::move(minigame)), surveyGroupLeader(std::move(surveyGroupLeader)) {
        if (!this->surveyGroupLeader)
            throw ArgumentException("A survey minigame must have a group leader when showing", "surveyGroupLeader");
    }
    const Ref<SurveyMinigameBase>& Minigame() const { return minigame; }
    const Ref<SurveyMinigameBase>& SurveyGroupLeader() const { return surveyGroupLeader; }

private:
    Ref<SurveyMinigameBase> minigame, surveyGroupLeader;
};

/// The group is over. Answered once the learner has seen the outro, if there is one.
class SurveyMinigameOutro final : public PromiseEvent<> {
    TYPE(SurveyMinigameOutro, PromiseEvent<>)
public:
    SurveyMinigameOutro(Ref<SurveyMinigameBase> surveyGroupLeader, bool isSkipping)
        : surveyGroupLeader(std::move(surveyGroupLeader)), isSkipping(isSkipping) {
        if (!this->surveyGroupLeader)
            throw ArgumentException("A survey minigame must have a group leader when hiding", "surveyGroupLeader");
    }
    const Ref<SurveyMinigameBase>& SurveyGroupLeader() const { return surveyGroupLeader; }
    bool IsSkipping() const { return isSkipping; }

private:
    Ref<SurveyMinigameBase> surveyGroupLeader;
    bool isSkipping;
};

}
