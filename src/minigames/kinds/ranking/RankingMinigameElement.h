/*
 * Holds a question with its ordered answers and tells the framework their number, the page, the
 * icon and the score group.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// The answers stand in their right order.
class RankingMinigameElement final : public MinigameElementBase {
    TYPE(RankingMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<RankingMinigameElement>& type);

public:
    int GetNumAnswers() const override { return static_cast<int>(answers.size()); }
    std::string PageName() const override { return "ranking/Page"; }
    std::string IconName() const override { return "Ranking"; }
    // Keeps the order of answers and refers to the same objects.
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override { return {answers.begin(), answers.end()}; }
    std::string ScoreGroup() const override { return "Ranking"; }
    bool HasRecording() const override { return question.HasRecording(); }

    MediaElement question;
    // The order is the solution itself, so code that shuffles for display has to work on a copy.
    std::vector<Ref<CompetenceAnswer>> answers;
};

}
