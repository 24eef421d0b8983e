#pragma once

#include "minigames/kinds/bubbles/BubblesMinigameElement.h"
#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo::portrait {

class RemainingAnswersIndicator;

/// Base of the two pages whose answers float in a pool until they are popped.
class BubblesMinigameElementControl : public QuestionPanel {
    TYPE(BubblesMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<BubblesMinigameElementControl>& type);

public:
    void EndShowMinigame() override;
    std::string GetWikiWords() const override;

    // One bubble is held at a time.
    /// False when there is one already.
    bool Hold(const Ref<QuizBubblesButton>& bubble);
    void LetGo() { activeBobble = nullptr; }

    const std::vector<Ref<QuizBubblesButton>>& Buttons() const { return buttons; }
    int NumberOfCorrect() const { return element->CountCorrect(); }
    int NumberOfRequired() const;
    int NumberOfSelected() const;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void OnUnload() override;
    void Update() override;

    /// How many the element asks for.
    virtual int CountRequired() const = 0;
    virtual void OnBubbleMade(QuizBubblesButton&) {}
    virtual void OnPopped(bool isCorrect) { (void)isCorrect; }
    /// The bubbles get their sizes.
    virtual void LayOut() {}

    Ref<BubblesMinigameElement> element;
    Ref<SceneObject> solutionParent;

private:
    void OnAnswerSelected(const Ref<QuizButton>& button);
    void SpreadBubbles();
    /// The pool has another size.
    void KeepInside();

    Ref<QuizBubblesButton> bubbleTemplate;
    Ref<UiRect> buttonsContainer;
    Ref<RemainingAnswersIndicator> footerText;
    float revealInterval = 0.05f; ///< between two bubbles: many pictures at once would hold up the slide
    float fullness = 0.5f;        ///< the share of the pool that bubbles take at most
    StringObservable questionText;
    std::vector<Ref<QuizBubblesButton>> buttons;
    Ref<QuizBubblesButton> activeBobble;
    Vector2 pool; ///< its size; none until the bubbles are there
};

/// Answers in words.
class BubblesTextMinigameElementControl final : public BubblesMinigameElementControl {
    TYPE(BubblesTextMinigameElementControl, BubblesMinigameElementControl)
    static void Describe(TypeBuilder<BubblesTextMinigameElementControl>& type);

public:
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::GameDelayedStart; }

protected:
    void OnMinigameSet() override;
    int CountRequired() const override;
    void OnPopped(bool isCorrect) override;
    void LayOut() override;

private:
    Ref<BubblesTextSolutionMarker> solutionTemplate;
};

/// Answers in pictures. All right ones are to be found, whatever number the element has.
class BubblesImageMinigameElementControl final : public BubblesMinigameElementControl {
    TYPE(BubblesImageMinigameElementControl, BubblesMinigameElementControl)
    static void Describe(TypeBuilder<BubblesImageMinigameElementControl>& type);

protected:
    int CountRequired() const override { return NumberOfCorrect(); }
    void OnBubbleMade(QuizBubblesButton& bubble) override;

private:
    Ref<BubblesImageSolutionMarker> solutionTemplate;
};

}
