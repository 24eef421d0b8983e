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

/// Answers to be put in order. The first press of the button checks them, one after the other, and shows the right
/// order.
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

    Ref<MediaPanel> mediaPanel;
    Ref<RankList> rankList;
    Ref<LayoutElement> questionLayoutElement;
    Ref<CanvasGroup> instruction; ///< until the answer was given
    StringObservable questionText;
    bool hasAnswered = false;
    Ref<RankingMinigameElement> element;
};

}
