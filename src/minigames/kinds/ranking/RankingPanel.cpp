/*
 * Lets the learner rank answers in the landscape layout, with one button that serves two steps.
 * OnPopulate fills the list and offers "answer", which leads to Submit. Submit works out the
 * percentage, moves the rows to their right places and plans a delayed Reveal for each of them.
 * The last Reveal offers "continue", which finishes the element with the stored correctPercent.
 */
#include "minigames/kinds/ranking/RankingPanel.h"

#include "gui/texts/LocalizedUIText.h"
#include "minigames/framework/MinigameScorer.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::minigames {

void RankingPanel::Describe(TypeBuilder<RankingPanel>& type) {
    type.Field("mediaElementView", &RankingPanel::mediaElementView)
        .Field("rankingSelectionView", &RankingPanel::rankingSelectionView)
        .Field("continueButton", &RankingPanel::continueButton)
        .Field("instructionsText", &RankingPanel::instructionsText);
}

void RankingPanel::OnAwake() {
    // Localize uses the text without a test, so the panel registers for it only when there is one.
    if (instructionsText) Texts::Loaded().Then(this, [this] { Localizer::Register(*this); });
}

void RankingPanel::Localize() { instructionsText->SetText(Texts::Get("drag_and_drop_to_rank")); }

bool RankingPanel::ValidateElement(const Ref<RankingMinigameElement>& element, std::string& error) {
    const size_t count = element->answers.size();
    // One answer alone has no order, so two are the least. Submit relies on this when it divides
    // by the number of rows.
    error = count == 0 ? "has no answers" : count == 1 ? "must have at least two answers" : "";
    return error.empty();
}

void RankingPanel::OnPopulate(const Ref<RankingMinigameElement>& element) {
    rankingSelectionView->Populate(element->answers);
    mediaElementView->PopulateWith(element->question);
    if (instructionsText) {
        instructionsText->SetEnabled(true);
        // A punch still running from the last element would go on changing the scale, so it is
        // stopped and the scale put back to 1 before the new one.
        Tweens::Kill(instructionsText->Host());
        instructionsText->Host().SetLocalScale({1, 1, 1});
        PunchScale(&instructionsText->Host(), {1, 1, 1}, 0.7f, 0, 0.5f);
    }
    Offer("answer", [this] { Submit(); });
}

void RankingPanel::ToggleContinue(bool isOn) {
    // With an instruction the button stays visible and just can't be pressed; without one it is
    // hidden.
    if (instructionsText) continueButton->SetInteractable(isOn);
    else ShowContinue(continueButton, isOn);
}

void RankingPanel::Offer(const char* token, std::function<void()> step) {
    OnNextClick(continueButton, [this, step = std::move(step)] {
        // Switched off before the step runs, so a step that makes a new offer finds its button
        // still on afterwards.
        ToggleContinue(false);
        step();
    });
    ToggleContinue(true);
    if (auto label = continueButton->Host().FindBelow<LocalizedUIText>(Inactive::Include)) label->SetToken(token);
}

void RankingPanel::Submit() {
    auto rows = rankingSelectionView->GetAnswerList();
    rankingSelectionView->MoveToCorrectPositions();
    if (instructionsText) instructionsText->SetEnabled(false); // there is nothing left to drag, and its room stays
    int right = 0;
    for (size_t i = 0; i < rows.size(); i++) {
        // The comparison adds 1 or 0. Reveal makes it again for the mark and the score, so both
        // have to stay the same.
        right += rows[i]->correctIndex == rows[i]->Index();
        // Three rows are revealed after 1, 1.5 and 2 seconds. The first delay leaves time for the
        // rows to move, and correctPercent is set long before the last one needs it.
        Later(1 + 0.5 * static_cast<double>(i),
              [this, row = rows[i], isLast = i + 1 == rows.size()] { Reveal(row, isLast); });
    }
    correctPercent = 100.0f * static_cast<float>(right) / static_cast<float>(rows.size());
}

void RankingPanel::Reveal(const RankingSelectionView::Row& row, bool isLast) {
    const bool isRight = row->correctIndex == row->Index();
    row->Reveal(isRight);
    MinigameScorer::ScoreAndTrackAnswer(isRight, CurrentElement(), row->Data(),
                                        EventLocation::Screen(row->Host().Rect(), {}));
    // The button comes back with the last row, so the learner can't leave before all are scored.
    if (isLast) Offer("continue", [this] { Finish(correctPercent); });
}

}
