#pragma once

#include "minigames/kinds/bubbles/BubblesMinigameElement.h"
#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class RichTextUi;

namespace portrait {

class RemainingAnswersIndicator;

/// Base of the two pages whose answers float in a pool until they are popped.
class BubblesMinigameElementControl : public QuestionPanel {
    TYPE(BubblesMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<BubblesMinigameElementControl>& type);

public:
    std::string GetWikiWords() const override;
    const Ref<BubblesMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }
    Ref<Sprite> Image() const { return image; }

    /// The one that is held.
    const Ref<QuizBubblesButton>& ActiveBobble() const { return activeBobble; }
    void SetActiveBobble(const Ref<QuizBubblesButton>& value) { activeBobble = value; }

    const std::vector<Ref<QuizBubblesButton>>& Buttons() const { return buttons; }
    int NumberOfCorrect() const { return element ? element->CountCorrect() : 0; }
    /// How many are to be popped.
    virtual int NumberOfRequired() const { return CountRequired(); }
    int NumberOfSelected() const;
    /// Those of the popped bubbles.
    std::vector<Ref<MultipleChoiceAnswer>> GetAnsweredAlternatives() const;
    float GetCorrectPercent() const;

    /// What each bubble calls when it is popped.
    virtual void OnAnswerSelected(const Ref<QuizButton>& button);
    /// Those that are left show what they would have been.
    void ShowCorrectHintAll();

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void OnUnload() override;
    void Update() override;

    virtual int CountRequired() const = 0;
    /// They, or the pool, have another size.
    void FitBubbles();
    /// `isLast`: no more are required.
    virtual void OnPopped(const QuizButton& bubble, bool isLast) = 0;

    Ref<BubblesMinigameElement> element;
    Ref<SceneObject> solutionParent;
    Ref<UiRect> spawnPoint; ///< the bubbles begin around its middle

private:
    Ref<QuizBubblesButton> bubbleTemplate;
    Ref<UiRect> buttonsContainer;
    Ref<RemainingAnswersIndicator> footerText;
    float revealInterval = 0.05f; ///< between two bubbles: many pictures at once would hold up the slide
    float fullness = 0.5f;        ///< the share of the pool that bubbles take at most
    StringObservable questionText;
    SpriteObservable image; ///< none; for templates that bind it
    std::vector<Ref<QuizBubblesButton>> buttons;
    std::vector<Ref<MultipleChoiceAnswer>> alternatives; ///< one for each button; burst ones have lost theirs
    Ref<QuizBubblesButton> activeBobble;
    Vector2 poolSize; ///< none until the bubbles are there
};

/// Answers in words. They come once one has had the time to read the question.
class BubblesTextMinigameElementControl final : public BubblesMinigameElementControl {
    TYPE(BubblesTextMinigameElementControl, BubblesMinigameElementControl)
    static void Describe(TypeBuilder<BubblesTextMinigameElementControl>& type);

public:
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::GameDelayedStart; }
    void OnAnswerSelected(const Ref<QuizButton>& button) override;
    /// Shows a right answer that was popped.
    void AddPositiveText(const std::string& text);

    /// Sets the answers in their bubbles. `onComplete` hears of the end, not before one has had time to read.
    void PopulateText(Action<> onComplete);
    void PopulateTextCompleted();
    /// Lets the page come up with its bubbles.
    void ScaleTextContainerToFitTopBar();

    // One for each answer to give.
    void CreateSolutionMarkers(int amount);
    void SetNextSolutionMarkers(bool isCorrect);
    /// None when all have a result.
    Ref<BubblesTextSolutionMarker> GetNextSolutionMarker() const;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    int CountRequired() const override;
    void OnPopped(const QuizButton& bubble, bool isLast) override;

private:
    Ref<BubblesTextSolutionMarker> solutionTemplate;
    Ref<SceneObject> positiveTextParent, positiveTextTemplate;
    float revealDuration = 0.6f, minIntroDuration = 2;
    Action<> onPopulateTextCompleted;
    int populateTextCounter = 0; ///< what it still waits for
};

/// Answers in pictures. All right ones are to be found, whatever number the element has.
class BubblesImageMinigameElementControl final : public BubblesMinigameElementControl {
    TYPE(BubblesImageMinigameElementControl, BubblesMinigameElementControl)
    static void Describe(TypeBuilder<BubblesImageMinigameElementControl>& type);

public:
    int NumberOfRequired() const override;
    const Ref<SceneObject>& SolutionMarkersParent() const { return solutionParent; }

protected:
    void OnMinigameSet() override;
    int CountRequired() const override { return NumberOfCorrect(); }
    void OnPopped(const QuizButton& bubble, bool isLast) override;
};

}

}
