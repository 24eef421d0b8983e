/*
 * Joins the framework's request handling to the view in which the pieces are moved about. The view
 * keeps a reference to this panel, reads the current element through it and ends the round through
 * FinishWhenContinued.
 */
#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/connect/ConnectMinigameElement.h"
#include "minigames/kinds/connect/ConnectSelectionView.h"

namespace merivo {

/// Lets the learner join what belongs together. There are as many attempts as pairs.
class ConnectMinigamePanel final : public MinigameHandlerPanel<ConnectMinigameElement> {
    TYPE(ConnectMinigamePanel, MinigameHandlerPanel<ConnectMinigameElement>)
    static void Describe(TypeBuilder<ConnectMinigamePanel>& type);

public:
    Promise<Result> HandleRequest(const Ref<ConnectMinigameElement>& element) override;
    bool ValidateElement(const Ref<ConnectMinigameElement>& element, std::string& error) override;
    void OnPopulate(const Ref<ConnectMinigameElement>& element) override;
    using MinigameHandlerPanel::Finish;
    /// Once the learner wants to go on.
    void FinishWhenContinued(const Ref<Button>& button, float percent) {
        // The percentage is captured by value when the round closes, so it stays what it was,
        // however long the learner takes to go on.
        WhenContinued(button, 0, [this, percent] { Finish(percent); });
    }

private:
    Ref<MediaElementView> questionMediaElementView;
    Ref<ConnectMinigameSelectionView> connectSelectionView;
};

}
