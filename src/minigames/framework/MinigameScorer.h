#pragma once

#include "foundation/events/EventLocation.h"
#include "minigames/framework/content/MinigameContainer.h"

namespace merivo {

class ScoringDefinition;

/// Scores the answers of all quizzes. What an answer is worth stands on itself, else on its element, else on the
/// container, else in `MinigameSettings`.
class MinigameScorer {
public:
    /// Publishes the scores where the answer was given, and reports the answer if answers are tracked. The element as a
    /// whole has no answer.
    static void ScoreAndTrackAnswer(bool correct, const Ref<MinigameElementBase>& currentElement,
                                    const Ref<ResourceElement>& answer, const EventLocation& eventLocation);
};

/// What can be scored in an element or a whole container.
class MinigameExtensions {
public:
    /// What a right answer gives.
    static Ref<ScoringDefinition> GetCorrectScoringDef(const Ref<MinigameElementBase>& element,
                                                       const Ref<ResourceElement>& answer);
    // What can be reached at most, in one category or in all of them.
    static int GetMaxScore(const Ref<MinigameElementBase>& element, const std::optional<std::string>& scoreCategory);
    static int GetMaxScore(const MinigameContainer& container, const std::optional<std::string>& scoreCategory);
    /// What whoever does everything right is given. `GetMaxScore` leaves out some kinds.
    static int GetFullScore(const MinigameContainer& container);
};

}
