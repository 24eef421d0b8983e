#pragma once

#include "model/records/ResourceElement.h"

namespace merivo {

/// Has one of a challenge's feedbacks begin at another count in this scenario.
class ScenarioChallengeFeedback : public ResourceElement {
    TYPE(ScenarioChallengeFeedback, ResourceElement)
    static void Describe(TypeBuilder<ScenarioChallengeFeedback>& type);

public:
    std::string feedbackResourceId;
    int overrideMinLimit = 0;
};

/// A challenge that the learner can meet in a scenario.
class ScenarioChallenge : public ResourceElement {
    TYPE(ScenarioChallenge, ResourceElement)
    static void Describe(TypeBuilder<ScenarioChallenge>& type);

public:
    /// What the learner is told who has met it so many times; empty when there is nothing to say.
    std::string GetFeedbackForChallengeCount(int count) const;

    std::string challengeResourceId;
    std::vector<Ref<ScenarioChallengeFeedback>> feedbacks;

private:
    int MinLimitOf(const class ChallengeFeedback& feedback) const;
};

}
