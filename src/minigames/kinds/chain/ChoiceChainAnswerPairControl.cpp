/*
 * Plays one step of a chain, from two answers coming in to the right one staying alone. SetAnswer
 * deals the pair to the two sides, Show brings them in, and the first click leads to GiveFeedback,
 * which locks the row, colours it and has the layout move the answers. AnswerGiven fires at the
 * click, AnswerCompleted only after the last animation, so a listener can react at once and still
 * wait with the next row.
 */
#include "minigames/kinds/chain/ChoiceChainAnswerPairControl.h"

#include "engine/math/Random.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"
#include "minigames/kinds/chain/ChoiceChainRowLayout.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void ChoiceChainAnswerPairControl::Describe(TypeBuilder<ChoiceChainAnswerPairControl>& type) {
    using Self = ChoiceChainAnswerPairControl;
    type.Needs<ChoiceChainRowLayout>()
        .Field("leftAnswer", &Self::leftAnswer)
        .Field("rightAnswer", &Self::rightAnswer)
        .Field("leftInAnchor", &Self::leftInAnchor)
        .Field("rightInAnchor", &Self::rightInAnchor)
        .Field("leftOutAnchor", &Self::leftOutAnchor)
        .Field("rightOutAnchor", &Self::rightOutAnchor)
        .Field("middleAnchor", &Self::middleAnchor)
        .Field("midArrowsCanvasGroup", &Self::midArrowsCanvasGroup)
        .Field("indexCanvasGroup", &Self::indexCanvasGroup)
        .Field("grayColor", &Self::grayColor)
        .Property("IndexColor", &Self::indexColor)
        .Property("ShowCorrect", &Self::showCorrect)
        .Refers(&Self::layout)
        .Refers(&Self::correctAnswer)
        .Refers(&Self::incorrectAnswer)
        .Refers(&Self::selectedAnswer)
        .Refers(&Self::answerPair)
        .Refers(&Self::answerGiven)
        .Refers(&Self::answerCompleted);
}

void ChoiceChainAnswerPairControl::Created() {
    layout = GetComponent<ChoiceChainRowLayout>();
    layout->SetAnchors({leftInAnchor, rightInAnchor}, {leftOutAnchor, rightOutAnchor}, middleAnchor);
    // The handlers only tell which side was clicked. Which side is right is drawn later, in
    // SetAnswer.
    leftAnswer->Click().Subscribe(Bind<&ChoiceChainAnswerPairControl::OnLeftClicked>(this));
    rightAnswer->Click().Subscribe(Bind<&ChoiceChainAnswerPairControl::OnRightClicked>(this));
}

void ChoiceChainAnswerPairControl::SetAnswer(const Ref<ChoiceChainAnswerPair>& pair, int answerIndex) {
    answerPair = pair;
    // The index counts from 0 and the badge from 1: the first row gets "1".
    indexCanvasGroup->Host().FindBelow<Text>(Inactive::Include)->SetText(std::to_string(answerIndex + 1));
    correctAnswer = leftAnswer;
    incorrectAnswer = rightAnswer;
    // A draw of 0.3 puts the right answer on the right side, one of 0.7 leaves it on the left.
    // Only the references are swapped; the controls keep their sides.
    if (Random::Range(0.0f, 1.0f) <= 0.5f) std::swap(correctAnswer, incorrectAnswer);
    correctAnswer->SetAnswer(pair->correct);
    incorrectAnswer->SetAnswer(pair->incorrect);
}

// Takes one progress value of the layout from where it stands to 1. The duration is the same for
// all, so tweens that start together also end together.
static Ref<Tween> Go(const Ref<ChoiceChainRowLayout>& layout, float (ChoiceChainRowLayout::*get)() const,
                     void (ChoiceChainRowLayout::*set)(float), Ease ease) {
    return Tweens::To(layout, get, set, 1, ChoiceChainAnswerPairControl::SpawnAnimationDuration)->SetEase(ease);
}

void ChoiceChainAnswerPairControl::Show() {
    Go(layout, &ChoiceChainRowLayout::Entry, &ChoiceChainRowLayout::SetEntry, Ease::OutQuad);
    TweenAlpha(midArrowsCanvasGroup, 1, SpawnAnimationDuration)->SetEase(Ease::InQuad)->OnComplete(Bind(this, [this] {
        // Set only when the arrows have faded in. After a click before that, the click lies before
        // this time, and TimeBonusTime gives 0 instead of a negative number.
        spawnTime = static_cast<float>(Clock::RealTime());
    }));
}

void ChoiceChainAnswerPairControl::GiveFeedback(const Ref<ChoiceChainAnswerControl>& selected) {
    constexpr float toSee = 0.3f, toNotice = 0.1f, toFade = 0.2f;
    // The first choice counts. As selectedAnswer is set right below, a second click on either side
    // ends here.
    if (IsAnswered()) return;
    selectedAnswer = selected;
    clickedTime = static_cast<float>(Clock::RealTime());
    isCorrect = selected == correctAnswer;
    // Listeners run before the animations are built, but already find IsAnswered, IsCorrect and
    // SelectedAnswer up to date.
    answerGiven.Invoke(isCorrect);
    leftAnswer->DisableInput();
    rightAnswer->DisableInput();
    indexColor.Set(this, isCorrect ? ThemeColors::Positive() : ThemeColors::Negative());
    auto badge = indexCanvasGroup->GetComponent<AnswerLook>();
    if (isCorrect) badge->Mark(true);
    else badge->Fill(indexColor.Value(), 0); // what is kept is right: it has its number
    // The layout has to know which answer stays before Gathering and Exit begin to move them.
    layout->SetKept(&correctAnswer->Host(), correctAnswer->HasImage());
    auto sequence = Tweens::Sequence(this)->Append(correctAnswer->SetColor(ThemeColors::Positive(), toSee));
    // A missed row takes longer: 0.3 s of colour, 0.1 s of pause, 0.2 s to gray and 0.35 s to move
    // make 0.95 s. A right choice needs 0.3 + 0.35 = 0.65 s.
    if (!isCorrect)
        sequence->Join(incorrectAnswer->SetColor(ThemeColors::Negative(), toSee))
            ->AppendInterval(toNotice)
            ->Append(correctAnswer->SetColor(grayColor, toFade))
            ->AppendCallback(Bind(this, [this] { correctAnswer->ShowMissed(); }));
    sequence->Append(Go(layout, &ChoiceChainRowLayout::Gathering, &ChoiceChainRowLayout::SetGathering, Ease::InOutQuad))
        ->Join(Go(layout, &ChoiceChainRowLayout::Exit, &ChoiceChainRowLayout::SetExit, Ease::InQuad))
        ->Join(TweenAlpha(midArrowsCanvasGroup, 0, SpawnAnimationDuration)->SetEase(Ease::OutQuad))
        ->AppendCallback(Bind(this, [this] {
            // Hidden and marked before the event, so that whoever hears AnswerCompleted finds the
            // row in its final state.
            incorrectAnswer->Host().SetActive(false);
            showCorrect.Set(this, isCorrect);
            answerCompleted.Invoke();
        }));
}

}
