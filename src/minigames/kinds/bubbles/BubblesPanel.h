/*
 * Declares the panel for a round of popping bubbles. An element comes in through OnPopulate, pops
 * arrive one by one, and both a normal end and a forced one leave through Progress.
 */
#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/bubbles/BubblesMinigameElement.h"
#include "minigames/kinds/bubbles/BubblesSelectionView.h"

namespace merivo {

/// Lets the learner pop the right ones among floating answers.
class BubblesMinigamePanel final : public MinigameHandlerPanel<BubblesMinigameElement> {
    TYPE(BubblesMinigamePanel, MinigameHandlerPanel<BubblesMinigameElement>)
    static void Describe(TypeBuilder<BubblesMinigamePanel>& type);

public:
    using Bubble = Ref<SelectableBubblesMinimageAnswer>;

    void OnPopulate(const Ref<BubblesMinigameElement>& element) override;
    // Takes the same way out as a finished round, so the percentage reached so far is still handed
    // on, with quit set.
    void ForceQuit() override { Progress(true); }
    /// One was popped.
    void OnAlternativeSelected(const Bubble& answer);
    /// Ends the element.
    void Progress(bool quit);
    float GetCorrectPercent() const;

protected:
    void OnAwake() override;

private:
    int CountSelectedCorrect() const;
    bool IsOver() const;

    float maxAnswerWidth = 320, imageAnswerWidth = 180;
    Ref<MediaElementView> mediaElementView;
    Ref<BubblesMinigameSelectionView> bubblesSelectionView;
    Ref<Button> continueButton;
    // The bubbles popped in the current element, each held once.
    std::vector<Bubble> selectedAnswers;
};

}
