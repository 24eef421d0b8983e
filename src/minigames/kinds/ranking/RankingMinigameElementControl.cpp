/*
 * Lets the learner sort answers on a portrait page and checks them after the first press of the
 * button. Created hands the parts of the page to the RankList, and OnMinigameSet fills it. The
 * first Continue locks the list and starts CheckAnswers, which reveals and scores row by row,
 * moves the rows to the right order if needed and completes the page. A later Continue is passed
 * to QuestionPanel. hasAnswered tells the two presses apart.
 */
#include "minigames/kinds/ranking/RankingMinigameElementControl.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

void RankingMinigameElementControl::Describe(TypeBuilder<RankingMinigameElementControl>& type) {
    type.Field("mediaPanel", &RankingMinigameElementControl::mediaPanel)
        .Field("rankList", &RankingMinigameElementControl::rankList)
        .Field("buttonTemplate", &RankingMinigameElementControl::buttonTemplate)
        .Field("numberTemplate", &RankingMinigameElementControl::numberTemplate)
        .Field("buttonsContainer", &RankingMinigameElementControl::buttonsContainer)
        .Field("answersLayoutElement", &RankingMinigameElementControl::answersLayoutElement)
        .Field("buttonHeight", &RankingMinigameElementControl::buttonHeight)
        .Field("buttonPadding", &RankingMinigameElementControl::buttonPadding)
        .Field("numberLeftOffset", &RankingMinigameElementControl::numberLeftOffset)
        .Field("questionLayoutElement", &RankingMinigameElementControl::questionLayoutElement)
        .Field("instruction", &RankingMinigameElementControl::instruction)
        .Property("QuestionText", &RankingMinigameElementControl::questionText)
        .Refers(&RankingMinigameElementControl::element);
}

std::string RankingMinigameElementControl::GetWikiWords() const {
    // Joined with blanks: the question "Sort" with the answers "A" and "B" gives "Sort A B".
    std::string words = questionText;
    if (element)
        for (auto& answer : Pruned(element->answers)) words += " " + answer->alternative.text.Value();
    return words;
}

void RankingMinigameElementControl::Created() {
    // A page without an assigned list gets one on its button container; the parts are handed over
    // in both cases.
    if (!rankList) rankList = buttonsContainer->Host().GetOrAddComponent<RankList>();
    rankList->SetParts({buttonTemplate, numberTemplate, buttonsContainer, answersLayoutElement, buttonHeight,
                        buttonPadding, numberLeftOffset});
}

void RankingMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<RankingMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    ShowMedia(element->question, mediaPanel, questionLayoutElement);
    rankList->Populate(QuestionAnswer::ForAll(element->answers));
}

void RankingMinigameElementControl::BeginShowMinigameInternal() {
    // An empty list counts as answered, so the next Continue goes on and CheckAnswers isn't
    // started without rows.
    hasAnswered = rankList->Buttons().empty();
    if (hasAnswered) CompleteEmpty("no answers");
    else ShowAnswerButton();
}

bool RankingMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                             const Ref<QuestionPanel>& upcomingQuestion) {
    // The exchange reads the old value and sets the flag in one step, so a second press can't
    // start the check again.
    if (std::exchange(hasAnswered, true)) return QuestionPanel::Continue(host, upcomingQuestion);
    // Taken before the routine starts, so that the time of the reveal isn't added to the
    // learner's.
    SetGameEndTimeToNow();
    HideContinueButton();
    if (instruction) instruction->SetAlpha(0);
    rankList->Lock();
    StartRoutine(CheckAnswers());
    return true;
}

/// At the end of the row, between it and the one above: there are the fewest words. Texts float above a finger, and
/// none is here.
static EventLocation PlaceForPoints(const RankTextAlternativeButton& row) {
    constexpr float aboveFinger = 45, inset = 80;
    const Rect box = GetScreenRect(*row.Host().Rect());
    const bool endsAtLeft = row.Host().Rect()->MirrorsContent();
    // The inset points into the row from the end of its words' line. At a density of 2, a right
    // end at 1000 gives 1000 - 160 = 840, and a mirrored row whose left end is at 40 gives 200.
    const float density = Screen::Density(), end = endsAtLeft ? box.Min().x : box.Max().x;
    return EventLocation::Screen({end + (endsAtLeft ? inset : -inset) * density,
                                  QuestionPanel::GetEventPosition(row).y - aboveFinger * density});
}

Routine RankingMinigameElementControl::CheckAnswers() {
    // A copy, which stays the same while the routine waits.
    const auto rows = rankList->Buttons();
    // Counted before anything slides, so the result is that of the learner's order.
    const int right = static_cast<int>(
        std::ranges::count_if(rows, &RankTextAlternativeButton::IsInPlace, [](auto& row) -> auto& { return *row; }));
    for (auto& row : rows) {
        // The slide takes 0.4 of the 0.5 seconds, so it has ended when the points appear. The row
        // is tested again after the wait, since it may be gone by then.
        if (row) rankList->Reveal(row, ReorderingDuration);
        co_await Wait::Seconds(ScoringInterval);
        if (!row) continue;
        Console::Guard(this, [&] {
            row->ShowCorrectHint();
            Score(row->IsInPlace(), PlaceForPoints(*row), row->Answer()->CompetenceAnswer());
        });
    }
    co_await Wait::Seconds(ScoringInterval);
    // If all are right there is nothing to move, and the wait for it is saved. Four rows take 2.5
    // seconds then, and 2.9 otherwise.
    if (right < static_cast<int>(rows.size())) {
        rankList->MoveToCorrectPositions(ReorderingDuration);
        co_await Wait::Seconds(ReorderingDuration);
    }
    Complete(Util::Percent(right, static_cast<int>(rows.size())));
}

}
