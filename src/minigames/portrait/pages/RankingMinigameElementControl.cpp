/*
 * Runs a question whose answers the learner puts in order. OnMinigameSet fills the media panel and
 * the rank list, and BeginShowMinigameInternal offers the answer button. The first Continue locks
 * the list and starts CheckAnswers, which scores row by row, moves the rows if some are wrong, and
 * completes last. The flag hasAnswered tells that first press from later ones.
 */
#include "minigames/portrait/pages/RankingMinigameElementControl.h"

#include "minigames/portrait/toolkit/MediaPanel.h"
#include "minigames/portrait/toolkit/RankList.h"
#include "services/texts/Texts.h"

namespace merivo::portrait {

void RankingMinigameElementControl::Describe(TypeBuilder<RankingMinigameElementControl>& type) {
    type.Field("mediaPanel", &RankingMinigameElementControl::mediaPanel)
        .Field("rankList", &RankingMinigameElementControl::rankList)
        .Field("questionLayoutElement", &RankingMinigameElementControl::questionLayoutElement)
        .Property("QuestionText", &RankingMinigameElementControl::questionText)
        .Refers(&RankingMinigameElementControl::element);
}

std::string RankingMinigameElementControl::GetWikiWords() const {
    std::string words = questionText;
    if (element)
        for (auto& answer : element->answers) words += " " + answer->alternative.text.Value();
    return words;
}

void RankingMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<RankingMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    mediaPanel->SetMediaElement(element->question);
    InitializeAudio(element->question.audio);
    // The text spreads only if the media panel's object is inactive once it has been given its
    // element, so this comes after SetMediaElement.
    if (questionLayoutElement && !mediaPanel->Host().IsActive()) SpreadText(questionLayoutElement);
    rankList->Populate(QuestionAnswer::ForAll(element->answers));
}

void RankingMinigameElementControl::BeginShowMinigameInternal() {
    // An empty list counts as answered already, so the next press goes on instead of checking
    // nothing.
    hasAnswered = rankList->Buttons().empty();
    if (hasAnswered) CompleteEmpty("no answers");
    else ShowContinueButton(Texts::Get("btn_answer"));
}

bool RankingMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                             const Ref<QuestionPanel>& upcomingQuestion) {
    // The flag is read and set in one step: the first press finds false and checks, each later one
    // is left to the base class.
    if (std::exchange(hasAnswered, true)) return QuestionPanel::Continue(host, upcomingQuestion);
    SetGameEndTimeToNow();
    HideContinueButton();
    rankList->Lock();
    StartRoutine(CheckAnswers());
    return true;
}

Routine RankingMinigameElementControl::CheckAnswers() {
    constexpr double scoringInterval = 0.5;
    constexpr float reorderingDuration = 0.4f;
    const auto rows = rankList->Buttons();
    for (auto& row : rows) {
        co_await Wait::Seconds(scoringInterval);
        auto check = [&] {
            rankList->ShowCorrectHint(row);
            ScoreAbove(*row, row->IsInPlace(), row->Answer()->CompetenceAnswer());
        };
        Console::Guard(this, check);
    }
    // The last row gets its pause too: with 4 rows, 4 × 0.5 + 0.5 = 2.5 seconds pass before rows
    // move or the page completes.
    co_await Wait::Seconds(scoringInterval);
    // Counted before the rows are moved, so that the result is that of the learner's own order.
    const int right = static_cast<int>(
        std::ranges::count_if(rows, &RankTextAlternativeButton::IsInPlace, [](auto& row) -> auto& { return *row; }));
    if (right < static_cast<int>(rows.size())) {
        rankList->MoveToCorrectPositions(reorderingDuration);
        co_await Wait::Seconds(reorderingDuration);
    }
    Complete(Util::Percent(right, static_cast<int>(rows.size())));
}

void RankingMinigameElementControl::OnUnload() {
    if (mediaPanel) mediaPanel->Unload();
}

}
