/*
 * Leads the learner through a chain one row at a time and scores it at the end. OnMinigameSet
 * collects the steps and makes a progress circle for each; EndShowMinigame opens the first row.
 * From there the rows drive the page: AnswerCompleted of one calls ShowNextPair for the next,
 * until every step has its row and ShowFeedback takes over. Steps, circles and rows share one
 * index, and the last of the pairs is the row in play.
 */
#include "minigames/kinds/chain/ChoiceChainMinigameElementControl.h"

#include "engine/ui/CornerImage.h"
#include "engine/ui/ScrollView.h"
#include "foundation/execution/Execute.h"
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"
#include "minigames/kinds/chain/ChoiceChainAnswerPairControl.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo::portrait {

void ChoiceChainMinigameElementControl::Describe(TypeBuilder<ChoiceChainMinigameElementControl>& type) {
    using Self = ChoiceChainMinigameElementControl;
    type.Field("mediaPanel", &Self::mediaPanel)
        .Field("questionLayoutElement", &Self::questionLayoutElement)
        .Field("progressContainer", &Self::progressContainer)
        .Field("progressCircleTemplate", &Self::progressCircleTemplate)
        .Field("answerPairContainer", &Self::answerPairContainer)
        .Field("answerScrollRect", &Self::answerScrollRect)
        .Field("answerPairTemplate", &Self::answerPairTemplate)
        .Property("QuestionText", &Self::questionText)
        .Property("QuestionSprite", &Self::questionSprite)
        .Refers(&Self::element)
        .Refers(&Self::steps)
        .Refers(&Self::pairs)
        .Refers(&Self::progressCircles);
}

void ChoiceChainMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<ChoiceChainMinigameElement>("ChoiceChainMinigameElement created without the correct data");
    steps.clear();
    // The lists are emptied before their objects are destroyed, so no member refers to a row that
    // is going away. EndShowMinigame also relies on empty pairs to open the first row.
    for (auto& row : std::exchange(pairs, {})) Destroy(&row->Host());
    for (auto& circle : std::exchange(progressCircles, {})) Destroy(&circle->Host());
    if (!element) return;
    // Pairs that lack an answer are left out. Of five pairs with one incomplete, four become
    // steps, with four circles and four rows.
    for (auto& pair : element->answerPairs)
        if (pair && pair->correct && pair->incorrect) steps.push_back(pair);
    questionText.Set(this, element->question.text.Value());
    mediaPanel->SetMediaElement(element->question);
    if (!mediaPanel->Host().IsActive()) SpreadText(questionLayoutElement);
    for (size_t i = 0; i < steps.size(); i++)
        progressCircles.push_back(
            Instantiate(&progressCircleTemplate->Host(), progressContainer.Get())->GetComponent<CornerImage>());
}

void ChoiceChainMinigameElementControl::BeginShowMinigameInternal() { HideContinueButton(); }

void ChoiceChainMinigameElementControl::EndShowMinigame() {
    QuestionPanel::EndShowMinigame();
    // The check keeps a second call from adding a row. Without any steps, ShowNextPair goes
    // straight to ShowFeedback, which completes the page as empty.
    if (pairs.empty()) ShowNextPair();
}

void ChoiceChainMinigameElementControl::Update() {
    // On a screen that was turned, the step to answer could lie outside of the view, which gets its height later.
    const float height = answerScrollRect->Host().Rect()->Size().y;
    // The exchange comes first so that the new height is remembered even when nothing is scrolled.
    // An answered row is left alone, as its successor scrolls for itself.
    if (std::exchange(viewHeight, height) == height || pairs.empty() || pairs.back()->IsAnswered()) return;
    answerScrollRect->SetVerticalPosition(0);
}

void ChoiceChainMinigameElementControl::ShowNextPair() {
    const size_t index = pairs.size();
    // The number of rows is also the index of the next step. With three steps the calls find 0, 1
    // and 2; the fourth finds 3 and starts the feedback.
    if (index == steps.size()) {
        StartRoutine(ShowFeedback());
        return;
    }
    TweenColor(progressCircles[index], ThemeColors::Primary(), 0.2f);
    auto row = Instantiate(&answerPairTemplate->Host(), answerPairContainer.Get())
                   ->GetComponent<ChoiceChainAnswerPairControl>();
    // Added before the row can be clicked, because HighlightCorrectness finds the circle by the
    // number of rows.
    pairs.push_back(row);
    row->SetAnswer(steps[index], static_cast<int>(index));
    row->AnswerGiven().Subscribe(Bind<&ChoiceChainMinigameElementControl::HighlightCorrectness>(this));
    row->AnswerCompleted().Subscribe(Bind<&ChoiceChainMinigameElementControl::ShowNextPair>(this));
    row->Show();
    ScrollToNewRow();
}

void ChoiceChainMinigameElementControl::ScrollToNewRow() {
    const Ref<UiRect> list(answerPairContainer->Rect());
    // The height is noted now and compared at each later check. The small tolerance keeps rounding
    // from passing for growth.
    auto hasRoom = [list, before = list->Size().y] { return std::abs(list->Size().y - before) > 0.001f; };
    // The row opens while it comes: a list that still fits now may be too high in the end. One that fits stays in
    // place.
    Execute::OnCondition(hasRoom, Bind(this, [this] { ScrollTo(0, 0.4f); }));
}

// Position 1 is the top of the list and 0 its end, where the newest row lies. Callers can still
// add a delay to the returned tween.
Ref<Tween> ChoiceChainMinigameElementControl::ScrollTo(float position, float seconds) {
    return Tweens::To(answerScrollRect, &ScrollView::VerticalPosition, &ScrollView::SetVerticalPosition, position,
                      seconds);
}

void ChoiceChainMinigameElementControl::HighlightCorrectness(bool isCorrect) {
    // A new row comes only after the last one is completed, so the answer belongs to the last row:
    // with two rows, to circle 1.
    auto& circle = progressCircles[pairs.size() - 1];
    circle->SetBorderWidth(0);
    TweenColor(circle, isCorrect ? ThemeColors::Positive() : ThemeColors::Negative(), 0.4f)->SetEase(Ease::OutCubic);
    AudioManager::Instance()->PlayClipByName(isCorrect ? "Correct" : "Incorrect");
}

Routine ChoiceChainMinigameElementControl::ShowFeedback() {
    constexpr float toTop = 0.2f, toReadScore = 0.6f;
    // Taken before the scrolling and scoring below, so that these don't count as time the learner
    // needed.
    SetGameEndTimeToNow();
    ScrollTo(1, toTop);
    co_await Wait::Seconds(toTop);
    // Reached with no rows when no step was complete. It has to return here, since the code below
    // counts on at least one row.
    if (pairs.empty()) {
        CompleteEmpty("no steps");
        co_return;
    }
    // The scrolling keeps pace with the loop below. Four rows scroll for 3 * 0.6 = 1.8 s, while
    // their scores come at 0, 0.6, 1.2 and 1.8 s; the delay lets the list follow slightly behind.
    // A single row gives 0 s.
    ScrollTo(0, static_cast<float>(pairs.size() - 1) * toReadScore)->SetDelay(0.3f);
    // The score appears at the right answer, which is the one still in the row. What is reported
    // with it is the answer the learner took, so a missed row passes its wrong one.
    for (auto& pair : pairs) {
        // It follows its row as the list moves.
        Score(pair->IsCorrect(), EventLocation::Screen(pair->CorrectAnswer()->Host().Rect(), {}),
              pair->IsCorrect() ? pair->AnswerPair()->correct : pair->AnswerPair()->incorrect);
        co_await Wait::Seconds(toReadScore);
    }
    const auto numCorrect = std::ranges::count_if(pairs, [](auto& pair) { return pair->IsCorrect(); });
    // Each row weighs the same: three right out of four make 75 percent.
    Complete(Util::Percent(static_cast<int>(numCorrect), static_cast<int>(pairs.size())));
}

float ChoiceChainMinigameElementControl::TimeBonusGracePeriod() const {
    constexpr float forAnimations = 0.7f;
    // Every pair adds 0.7 s for its animations, so five pairs give 3.5 s more than the base class
    // grants.
    return QuestionPanel::TimeBonusGracePeriod() + (element ? forAnimations * element->GetNumAnswers() : 0);
}

std::string ChoiceChainMinigameElementControl::GetWikiWords() const {
    std::string words = questionText;
    // Picture answers add no words. Each text gets a space in front, which keeps it apart from the
    // question and from the text before.
    if (element && !element->isImageAnswers)
        for (auto& pair : steps)
            for (auto& answer : {pair->correct, pair->incorrect}) words += " " + answer->alternative.text.Value();
    return words;
}

}
