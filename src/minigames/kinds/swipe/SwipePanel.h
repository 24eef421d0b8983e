#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/kinds/swipe/SwipeMinigameElement.h"
#include "minigames/kinds/swipe/SwipeSelectionView.h"

namespace merivo {

/// Lets the learner sort falling cards to two sides. It begins with a click on its start button.
class SwipeMinigamePanel final : public MinigameHandlerPanel<SwipeMinigameElement> {
    TYPE(SwipeMinigamePanel, MinigameHandlerPanel<SwipeMinigameElement>)
    static void Describe(TypeBuilder<SwipeMinigamePanel>& type);

public:
    enum class SwipeType {
        Swipe = 0,      ///< cards are dragged
        ClickImage = 1, ///< a click on a side sorts the lowest card
        SwipeAndClick = 2
    };

    SwipeType SwipeLogic() const { return swipeLogic; }
    bool StartButtonClicked() const { return startButtonClicked; }
    const Ref<MediaElementView>& QuestionMediaElementView() const { return questionMediaElementView; }
    const Ref<SwipeMinigameTarget>& LeftTarget() const { return leftTarget; }
    const Ref<SwipeMinigameTarget>& RightTarget() const { return rightTarget; }
    const Ref<SceneObject>& StartButton() const { return startButton; }
    float TravelDurationTweak() const { return travelDurationTweak; }
    float IntervalTweak() const { return intervalTweak; }

    void StartGame();
    /// Begins, and sorts a card from then on.
    void BucketButton();
    /// All cards are done: it ends when the learner goes on.
    void Finish(int correctPercent);
    void ForceQuit() override;

    bool ValidateElement(const Ref<SwipeMinigameElement>& element, std::string& error) override;
    void OnPopulate(const Ref<SwipeMinigameElement>& element) override;

private:
    /// For clicks.
    void SetSidesOpen(bool value);

    SwipeType swipeLogic = SwipeType::Swipe;
    Ref<MediaElementView> questionMediaElementView;
    Ref<SwipeMinigameTarget> leftTarget, rightTarget;
    Ref<SwipeMinigameSelectionView> swipeSelectionView;
    Ref<SceneObject> startButton;
    float travelDurationTweak = 1, intervalTweak = 1;
    Ref<Button> continueButton;
    bool startButtonClicked = false;
};

}
