#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/kinds/ranking/RankingSelectionView.h"
#include "services/texts/Localizer.h"

namespace merivo::minigames {

/// Lets the learner bring answers into their order. Each is scored when the order is submitted.
class RankingPanel : public MinigameHandlerPanel<RankingMinigameElement>, public ILocalizable {
    TYPE(RankingPanel, MinigameHandlerPanel<RankingMinigameElement>)
    static void Describe(TypeBuilder<RankingPanel>& type);

public:
    bool ValidateElement(const Ref<RankingMinigameElement>& element, std::string& error) override;
    void OnPopulate(const Ref<RankingMinigameElement>& element) override;
    /// Whether the button can be used. Without instructions beside it, it comes and goes.
    void ToggleContinue(bool isOn);

protected:
    void OnAwake() override;

private:
    void Localize() override;
    void Submit();
    void Reveal(const RankingSelectionView::Row& row, bool isLast);
    /// Offers the button with this text for the next step.
    void Offer(const char* token, std::function<void()> step);

    Ref<MediaElementView> mediaElementView;
    Ref<RankingSelectionView> rankingSelectionView;
    Ref<Button> continueButton;
    Ref<RichTextUi> instructionsText;
    float correctPercent = 0;
};

}
