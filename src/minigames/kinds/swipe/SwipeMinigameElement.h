/*
 * Holds the content of one swipe game: a question, two buckets of answers with a hint for each
 * side, and the times. The bucket that holds an answer is what makes it right or left, and no card
 * carries its side itself.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// Cards that belong to one side or the other.
class SwipeMinigameElement final : public MinigameElementBase {
    TYPE(SwipeMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<SwipeMinigameElement>& type);

public:
    struct CompetenceAnswerBucket {
        static void Describe(TypeBuilder<CompetenceAnswerBucket>& type);
        bool IsContained(const Ref<CompetenceAnswer>& answer) const;

        MediaElement hint;
        std::vector<Ref<CompetenceAnswer>> answers;
    };

    // Counts the entries of both buckets, even empty ones, so it can be more than the number of
    // cards the portrait page deals.
    int GetNumAnswers() const override { return static_cast<int>(left.answers.size() + right.answers.size()); }
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override;
    std::string ScoreGroup() const override { return "Swipe"; }
    std::string PageName() const override { return "swipe/Page"; }
    std::string IconName() const override { return "Swipe"; }
    std::vector<Ref<CompetenceAnswer>> GetRandomizedAnswers() const;
    // An answer that is in neither bucket counts as left.
    bool IsRight(const Ref<CompetenceAnswer>& answer) const { return right.IsContained(answer); }

    LocalizedString question;
    bool isImageAnswers = false;
    CompetenceAnswerBucket left, right;
    // For travelDuration and interval, 0 means that the portrait page keeps its own default.
    float enterDuration = 0, travelDuration = 0, interval = 0; // in seconds
};

}
