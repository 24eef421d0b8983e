#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Touchable.h"
#include "minigames/kinds/swipe/SwipeMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class CanvasGroup;
class Tween;
class TwoStatePanel;

namespace portrait {

class AnswerLook;
class MediaPanel;
class IQuickSwipeButton;
class QuickSwipeButton;

/// Cards that belong to one side or the other come one after another. Where the finger lets one go decides.
class QuickSwipeElementControl final : public QuestionPanel, public ICarrier {
    TYPE(QuickSwipeElementControl, QuestionPanel)
    static void Describe(TypeBuilder<QuickSwipeElementControl>& type);

public:
    enum class Modes { Text, Image };

    // Of the cards, in seconds and degrees.
    static constexpr float EnterDuration = 0.3f, SelectAnimationDuration = 0.2f;
    static constexpr float FallRotationRange = 20, ScaleUpAmount = 1.1f;
    static constexpr float SnapSpeed = 0.5f; ///< the share of the way that a frame takes
    // Of the sides, in pixels, and of their opacity.
    static constexpr float Deadzone = 50, AlphaPadding = 0.4f, MinAlpha = 0.4f;

    /// Where its finger was decides.
    void OnButtonReleased(const Ref<IQuickSwipeButton>& card);
    void OnButtonReachedDestination(const Ref<IQuickSwipeButton>& card);
    /// The lowest card.
    Ref<SceneObject> FindCarried(const Ref<SceneObject>& touched) override;
    std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) override;
    bool IsTakenBy(Direction way) const override { return way == Direction::Left || way == Direction::Right; }
    const Ref<SwipeMinigameElement>& Element() const { return element; }
    void SetElement(Ref<SwipeMinigameElement> value) { element = std::move(value); }
    std::string QuestionText() const { return questionText; }
    // What the sides are for; some have only a picture.
    std::string LeftText() const { return leftText; }
    std::string RightText() const { return rightText; }
    bool ShowLeftText() const { return showLeftText; }
    bool ShowRightText() const { return showRightText; }
    /// Of a card, once it has come in, in seconds.
    float TravelDuration() const { return travelDuration; }
    void SetTravelDuration(float value) { travelDuration = value; }
    /// A finger holds a card. Those of other kinds than the two here say so themselves.
    bool ItemSelected() const;
    void SetItemSelected(bool value) { itemSelected = value; }
    static float ScreenDividerPosition();
    /// From -1 at the left edge of the screen to 1 at the right one.
    static float ShareOfWidth(float x);
    // How far a place on the screen lies on a side. None in a band about the middle, and most at the edge.
    static float LeftAmount(float x = Input::PointerPosition().x);
    static float RightAmount(float x = Input::PointerPosition().x);
    /// The start card is gone.
    bool HasStarted() const { return hasStarted; }
    /// No card is left to decide, as before the start.
    bool IsCompleted() const { return alternativesLeft <= 0; }
    /// Those that can still be sorted.
    const std::vector<Ref<IQuickSwipeButton>>& Buttons() const { return buttons; }

    TimeBonusBehaviour GetTimeBonusConfig() const override {
        return TimeBonusBehaviour::GameDelayedStart | TimeBonusBehaviour::MultiplyTimeBonus;
    }
    std::string GetWikiWords() const override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void Update() override;

private:
    void StartSpawning();
    void CreateAnswer();
    /// Lets the next one come in its time. Nobody loses points behind a question that lies over the page.
    void CountDown();
    void HandleVisuals();
    void KillFades();
    Ref<AnswerLook> LookOfSide(bool isRight) const;
    /// Nobody has sorted it in time.
    void Miss(const Ref<IQuickSwipeButton>& card);
    /// To who has sorted it wrong, or not at all.
    void ShowWhereItBelongs(const Ref<IQuickSwipeButton>& card);
    void Decide(const Ref<IQuickSwipeButton>& card, bool isCorrect);

    Ref<TwoStatePanel> centerContainerPanel, tutorialFadePanel; ///< until the first card comes
    Ref<QuickSwipeButton> startButton;
    Ref<SceneObject> buttonsContainer, spawnPoint, inPlayPoint, destination;
    Ref<SceneObject> textButtonTemplate, imageButtonTemplate; ///< with a card
    Ref<SceneObject> positiveParticleSystem;                  ///< for each card that was sorted right
    Ref<CanvasGroup> leftCanvasGroup, rightCanvasGroup;       ///< of what lights up under a card
    Ref<MediaPanel> leftImage, rightImage;
    Ref<Tween> leftFadeTween, rightFadeTween;

    StringObservable questionText, leftText, rightText;
    BoolObservable showLeftText, showRightText;
    BoolObservable isOver; ///< the lanes make room for the button that goes on
    Ref<SwipeMinigameElement> element;
    std::vector<Ref<CompetenceAnswer>> answers; ///< still to come
    Modes mode = Modes::Text;
    std::vector<Ref<IQuickSwipeButton>> buttons;
    float spawnInterval = 3.5f, travelDuration = 15; // in seconds
    float untilNextCard = 0;
    int numCards = 0, numCorrect = 0, alternativesLeft = 0;
    bool hasStarted = false, itemSelected = false;
};

}

}
