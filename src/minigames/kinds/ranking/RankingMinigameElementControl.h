#pragma once

#include "engine/time/Routine.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {
class CanvasGroup;
}

namespace merivo::portrait {

class MediaPanel;
class RankList;

/// Answers to be put in order. The first press of the button checks them, one after the other; the next one goes on,
/// also in the middle of that.
class RankingMinigameElementControl final : public QuestionPanel {
    TYPE(RankingMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<RankingMinigameElementControl>& type);

public:
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::DelayedScoring; }
    std::string GetWikiWords() const override;
    bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion) override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;

private:
    Routine CheckAnswers();
    /// The answers from the top down to this rank, unless they have their scores.
    void ScoreUntil(size_t rank);

    Ref<MediaPanel> mediaPanel;
    Ref<RankList> rankList;
    Ref<LayoutElement> questionLayoutElement;
    Ref<CanvasGroup> instruction; ///< until the answer was given
    StringObservable questionText;
    bool hasAnswered = false;
    size_t numScored = 0;
    Ref<RankingMinigameElement> element;
};

}
