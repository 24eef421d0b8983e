#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/landscape/DraggableAnswer.h"
#include "minigames/kinds/swipe/SwipeTarget.h"

namespace merivo {

class SwipeMinigamePanel;

/// A card that falls until it is sorted.
class SelectableSwipeMinigameAnswer final : public DraggableAnswer<SelectableSwipeMinigameAnswer> {
    TYPE(SelectableSwipeMinigameAnswer, DraggableAnswer<SelectableSwipeMinigameAnswer>)
    static void Describe(TypeBuilder<SelectableSwipeMinigameAnswer>& type);

public:
    IEngineEvent<Ref<SelectableSwipeMinigameAnswer>>& OnBelowScreen() { return onBelowScreen; }

    /// Out of sight, for a new element.
    void Prepare();
    /// Falls 700 units in this time.
    void SpawnAnswer(float travelDuration);
    /// Flies there, and is gone.
    void ScaleDownAndMoveTween(const SceneObject& target);
    void StopMovingTween();
    /// It stays where it is, until it may fall on.
    void SetWaiting(bool value);
    void ScaleUpTween() { ScaleTo(1); }
    /// While others are in front.
    void ScaleDownTween() { ScaleTo(0.5f); }
    bool IsFalling() const { return isInView && !isFinished; }

    bool isFinished = false;
    bool isInView = false;
    bool isCaught = false; ///< by a finger, while it fell
    bool wasAnsweredCorrectly = false;

protected:
    bool CanBeDragged() const override { return IsFalling(); }
    void Update() override;

private:
    void ScaleTo(float scale);
    void FallOut();

    Ref<SceneObject> bin; ///< where those lie that nobody has sorted
    Event<Ref<SelectableSwipeMinigameAnswer>> onBelowScreen;
    Ref<Tween> moveTween, sizeTween;
};

class SwipeMinigameSelectionView final : public AnswerList<Ref<CompetenceAnswer>, SelectableSwipeMinigameAnswer> {
    using Base = AnswerList<Ref<CompetenceAnswer>, SelectableSwipeMinigameAnswer>;
    TYPE(SwipeMinigameSelectionView, Base)
    static void Describe(TypeBuilder<SwipeMinigameSelectionView>& type);

public:
    using Card = Ref<SelectableSwipeMinigameAnswer>;
    void SetPanel(const Ref<SwipeMinigamePanel>& value) { swipeMinigamePanel = value; }
    const Ref<SwipeMinigamePanel>& Panel() const { return swipeMinigamePanel; }

    /// Sorts the lowest card to the side of the pointer.
    void PlaceTopAnswerInBucket();
    /// The first card that isn't done, if there is one.
    Card UpdateCard();
    void CheckIfFinished();
    static bool PointerOnLeft();
    void CleanUp();

protected:
    void OnAfterPopulate() override;
    void Update() override;

private:
    void HandleDragStarted(const Card& card);
    void HandleDragged(const Card& card);
    void HandleDragEnded(const Card& card);
    void Sort(const Card& card, bool isLeft);
    void HandleBelowScreen(const Card& card);
    void SpawnNext();
    Card FirstFalling();
    const Ref<SwipeMinigameTarget>& TargetAt(bool isLeft) const;

    Ref<SwipeMinigamePanel> swipeMinigamePanel;
    int answeredCount = 0;
    float timeToNextSpawn = 0;
};

}
