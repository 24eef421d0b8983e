#pragma once

#include "engine/time/Routine.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {
class CanvasGroup;
}

namespace merivo::portrait {

class MediaPanel;

/// Answers to be put in order. The first press of the button checks them, one after the other, and shows the right
/// order.
class RankingMinigameElementControl final : public QuestionPanel {
    TYPE(RankingMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<RankingMinigameElementControl>& type);

public:
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::DelayedScoring; }
    std::string GetWikiWords() const override;
    bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion) override;
    const Ref<RankingMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }

    // As the list does it.
    void OnStartDragButton(int index) { rankList->OnStartDragButton(index); }
    void OnDragButton(int index) { rankList->OnDragButton(index); }
    void OnEndDragButton(int index) { rankList->OnEndDragButton(index); }

    // Seconds between two answers that are scored, and for one to slide to its place.
    static constexpr float ScoringInterval = 0.5f, ReorderingDuration = 0.4f;

protected:
    void Created() override;
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;

private:
    Routine CheckAnswers();

    Ref<MediaPanel> mediaPanel;
    Ref<RankList> rankList;
    Ref<RankTextAlternativeButton> buttonTemplate;
    Ref<RichTextUi> numberTemplate;
    Ref<UiRect> buttonsContainer;
    Ref<LayoutElement> answersLayoutElement;
    int buttonHeight = 0;
    float buttonPadding = 20;
    int numberLeftOffset = 50;
    Ref<LayoutElement> questionLayoutElement;
    Ref<CanvasGroup> instruction; ///< until the answer was given
    StringObservable questionText;
    bool hasAnswered = false;
    Ref<RankingMinigameElement> element;
};

}
