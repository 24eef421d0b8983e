#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/kinds/ranking/RankingSelectionView.h"

namespace merivo::minigames {

/// Lets the learner bring answers into their order. Each is scored when the order is submitted.
class RankingPanel : public MinigameHandlerPanel<RankingMinigameElement> {
    TYPE(RankingPanel, MinigameHandlerPanel<RankingMinigameElement>)
    static void Describe(TypeBuilder<RankingPanel>& type);

protected:
    void OnAwake() override;
    std::string ValidateElement(const Ref<RankingMinigameElement>& element) override;
    void OnPopulate(const Ref<RankingMinigameElement>& element) override;

private:
    void ShowInstructions();
    void Submit();
    void Reveal(const RankingSelectionView::Row& row, bool isLast);
    void ToggleContinue(bool isOn);
    /// Offers the button with this text for the next step.
    void Offer(const char* token, std::function<void()> step);

    Ref<MediaElementView> mediaElementView;
    Ref<RankingSelectionView> rankingSelectionView;
    Ref<Button> continueButton;
    Ref<RichTextUi> instructionsText;
    float correctPercent = 0;
};

}
