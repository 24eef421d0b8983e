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
    ItemEvent& OnDragStarted() { return dragStarted; }
    IEngineEvent<Ref<PointerData>>& OnDragged() { return onDragged; }
    ItemEvent& OnDragEnded() { return dragEnded; }
    ItemEvent& OnBelowScreen() { return onBelowScreen; }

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

    void OnDrag(PointerData& data) override;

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
    Event<Ref<PointerData>> onDragged;
    Event<Ref<SelectableSwipeMinigameAnswer>> onBelowScreen;
    Ref<Tween> moveTween, sizeTween;
};

class SwipeMinigameSelectionView final : public AnswerList<Ref<CompetenceAnswer>, SelectableSwipeMinigameAnswer> {
    using Base = AnswerList<Ref<CompetenceAnswer>, SelectableSwipeMinigameAnswer>;
    TYPE(SwipeMinigameSelectionView, Base)
    static void Describe(TypeBuilder<SwipeMinigameSelectionView>& type);

public:
    using Card = Ref<SelectableSwipeMinigameAnswer>;
    /// Sorts the lowest card to the side of the pointer.
    void PlaceTopAnswerInBucket();
    /// Finds the front card.
    const Card& UpdateCard();
    /// The first one that isn't done, if there is one.
    const Card& CurrentCard() const { return currentCard; }
    void CheckIfFinished();
    static bool PointerOnLeft();
    void CleanUp();

    void OnAnswerDragStarted(const Card& card);
    void OnAnswerDragged(const Ref<PointerData>& finger);
    void OnAnswerDragEnded(const Card& card);
    void OnAnswerBelowScreen(const Card& card);

    Ref<SwipeMinigamePanel> swipeMinigamePanel; ///< which it belongs to

protected:
    void OnAfterPopulate() override;
    void Update() override;

private:
    void Sort(const Card& card, bool isLeft);
    void SpawnNext();
    Card FirstFalling();
    const Ref<SwipeMinigameTarget>& TargetAt(bool isLeft) const;

    Card currentCard;
    int answeredCount = 0;
    float timeToNextSpawn = 0;
};

}
