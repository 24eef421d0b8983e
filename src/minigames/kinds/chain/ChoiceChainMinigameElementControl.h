#pragma once

#include "engine/time/Routine.h"
#include "minigames/kinds/chain/ChoiceChainMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class CornerImage;
class ScrollView;
class Tween;

namespace portrait {

class ChoiceChainAnswerPairControl;
class MediaPanel;

/// Step by step one of two answers. The right ones stay, one below the other, and are scored together in the end.
class ChoiceChainMinigameElementControl final : public QuestionPanel {
    TYPE(ChoiceChainMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<ChoiceChainMinigameElementControl>& type);

public:
    void EndShowMinigame() override;
    TimeBonusBehaviour GetTimeBonusConfig() const override {
        return TimeBonusBehaviour::MultiplyTimeBonus | TimeBonusBehaviour::DelayedScoring;
    }
    float TimeBonusGracePeriod() const override;
    std::string GetWikiWords() const override;
    const Ref<ChoiceChainMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }
    Ref<Sprite> QuestionSprite() const { return questionSprite; }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void Update() override;

private:
    void ShowNextPair();
    /// Once the list has made room for it, and only when not all of that is seen.
    void ScrollToNewRow();
    Ref<Tween> ScrollTo(float position, float seconds);
    void HighlightCorrectness(bool isCorrect);
    Routine ShowFeedback();

    Ref<MediaPanel> mediaPanel;
    Ref<LayoutElement> questionLayoutElement;
    Ref<SceneObject> progressContainer, answerPairContainer;
    Ref<CornerImage> progressCircleTemplate;
    Ref<ScrollView> answerScrollRect;
    Ref<ChoiceChainAnswerPairControl> answerPairTemplate;

    StringObservable questionText;
    SpriteObservable questionSprite; ///< none; for templates that bind it
    Ref<ChoiceChainMinigameElement> element;
    std::vector<Ref<ChoiceChainAnswerPair>> steps; ///< that can be answered
    std::vector<Ref<ChoiceChainAnswerPairControl>> pairs;
    std::vector<Ref<CornerImage>> progressCircles;
    float viewHeight = 0;
};

}

}
