/*
 * Picks the text for a learner who has met a challenge a number of times. The texts and their
 * usual limits belong to the challenge, which is looked up by its resource id, and a scenario can
 * put its own limit in place of each.
 */
#include "model/scenarios/ScenarioChallenge.h"

#include "engine/log/Console.h"
#include "model/challenges/Challenges.h"

namespace merivo {

void ScenarioChallengeFeedback::Describe(TypeBuilder<ScenarioChallengeFeedback>& type) {
    type.Field("FeedbackResourceId", &ScenarioChallengeFeedback::feedbackResourceId)
        .Field("OverrideMinLimit", &ScenarioChallengeFeedback::overrideMinLimit);
}

void ScenarioChallenge::Describe(TypeBuilder<ScenarioChallenge>& type) {
    type.Field("ChallengeResourceId", &ScenarioChallenge::challengeResourceId)
        .Field("Feedbacks", &ScenarioChallenge::feedbacks);
}

int ScenarioChallenge::MinLimitOf(const ChallengeFeedback& feedback) const {
    // The first entry for this feedback decides, even if its limit is 0.
    for (auto& own : feedbacks)
        if (own->feedbackResourceId == feedback.resourceId) return own->overrideMinLimit;
    return feedback.minLimit;
}

std::string ScenarioChallenge::GetFeedbackForChallengeCount(int count) const {
    auto challenge = Challenges::TryGetByResourceId(challengeResourceId);
    if (!challenge) {
        Console::Error("Could not get challenge with resource ID: '" + challengeResourceId + "'");
        return {};
    }
    // Begins below 0 so that a limit of 0 can win. The highest limit that count reaches is chosen,
    // whatever the order: with limits 0, 3 and 5 and a count of 4, the text for 3 remains. Of
    // equal limits the first one stays.
    int limit = -1;
    std::string text;
    for (auto& feedback : challenge->feedbacks)
        if (int own = MinLimitOf(*feedback); own > limit && own <= count) {
            limit = own;
            text = feedback->feedback.Value();
        }
    return text;
}

}
