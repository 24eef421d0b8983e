#pragma once

#include "binding/Observable.h"
#include "minigames/kinds/chain/ChoiceChainMinigameElement.h"

namespace merivo {

class CanvasGroup;
class UiRect;

namespace portrait {

class ChoiceChainAnswerControl;
class ChoiceChainRowLayout;

/// One step of a chain: two answers to choose from, of which the right one stays.
class ChoiceChainAnswerPairControl final : public ObservableComponent {
    TYPE(ChoiceChainAnswerPairControl, ObservableComponent)
    static void Describe(TypeBuilder<ChoiceChainAnswerPairControl>& type);

public:
    /// How long its answers are on their way, in seconds.
    static constexpr float SpawnAnimationDuration = 0.35f;

    void SetAnswer(const Ref<ChoiceChainAnswerPair>& pair, int answerIndex);
    const Ref<ChoiceChainAnswerPair>& AnswerPair() const { return answerPair; }
    const Ref<ChoiceChainAnswerControl>& CorrectAnswer() const { return correctAnswer; }
    const Ref<ChoiceChainAnswerControl>& IncorrectAnswer() const { return incorrectAnswer; }
    void Show();
    void OnLeftClicked() { GiveFeedback(leftAnswer); }
    void OnRightClicked() { GiveFeedback(rightAnswer); }

    /// The learner has chosen.
    Event<bool>& AnswerGiven() { return answerGiven; }
    const Ref<ChoiceChainAnswerControl>& SelectedAnswer() const { return selectedAnswer; }
    bool IsAnswered() const { return selectedAnswer.Get(); }
    bool IsCorrect() const { return isCorrect; }
    /// Of the badge.
    Color IndexColor() const { return indexColor; }
    /// The same as `IsCorrect`, once the row is as it stays.
    bool ShowCorrect() const { return showCorrect; }
    /// In seconds, since both answers were in their places. One can choose before that.
    float TimeBonusTime() const { return spawnTime > 0 ? std::max(clickedTime - spawnTime, 0.0f) : 0; }
    /// The row is as it stays.
    Event<>& AnswerCompleted() { return answerCompleted; }

protected:
    void Created() override;

private:
    void GiveFeedback(const Ref<ChoiceChainAnswerControl>& selected);

    Ref<ChoiceChainAnswerControl> leftAnswer, rightAnswer;
    Ref<UiRect> leftInAnchor, rightInAnchor;   ///< where they wait for the learner
    Ref<UiRect> leftOutAnchor, rightOutAnchor; ///< where they come from, and where the wrong one leaves to
    Ref<UiRect> middleAnchor;                  ///< where the right one stays
    Ref<CanvasGroup> midArrowsCanvasGroup;     ///< between the two
    Ref<CanvasGroup> indexCanvasGroup;         ///< the badge, whose number turns into the mark
    Color grayColor;                           ///< of a right answer that wasn't chosen

    Ref<ChoiceChainRowLayout> layout;
    Ref<ChoiceChainAnswerControl> correctAnswer, incorrectAnswer, selectedAnswer;
    Ref<ChoiceChainAnswerPair> answerPair;
    ColorObservable indexColor;
    BoolObservable showCorrect;
    Event<bool> answerGiven;
    Event<> answerCompleted;
    bool isCorrect = false;
    float spawnTime = 0, clickedTime = 0;
};

}

}
