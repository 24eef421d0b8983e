/*
 * Runs the swipe game on a panel with two targets and a stack of answers. OnPopulate puts
 * everything back to the start and fills the views, StartGame takes the start button away, and
 * from then on BucketButton sorts the top answer. Finish and ForceQuit both clean up the selection
 * view before they hand over to MinigameHandlerPanel.
 */
#include "minigames/kinds/swipe/SwipePanel.h"

#include "ui/components/GraphicTweens.h"

namespace merivo {

void SwipeMinigamePanel::Describe(TypeBuilder<SwipeMinigamePanel>& type) {
    type.Field("swipeLogic", &SwipeMinigamePanel::swipeLogic)
        .Field("questionMediaElementView", &SwipeMinigamePanel::questionMediaElementView)
        .Field("leftTarget", &SwipeMinigamePanel::leftTarget)
        .Field("rightTarget", &SwipeMinigamePanel::rightTarget)
        .Field("swipeSelectionView", &SwipeMinigamePanel::swipeSelectionView)
        .Field("startButton", &SwipeMinigamePanel::startButton)
        .Field("travelDurationTweak", &SwipeMinigamePanel::travelDurationTweak)
        .Field("intervalTweak", &SwipeMinigamePanel::intervalTweak)
        .Field("continueButton", &SwipeMinigamePanel::continueButton)
        .Method("StartGame", &SwipeMinigamePanel::StartGame)
        .Method("BucketButton", &SwipeMinigamePanel::BucketButton);
}

bool SwipeMinigamePanel::ValidateElement(const Ref<SwipeMinigameElement>& element, std::string& error) {
    // The error is written in either case, so a text left from an earlier check cannot make a good
    // element fail.
    error = element->GetNumAnswers() == 0 ? "has no cards" : "";
    return error.empty();
}

void SwipeMinigamePanel::OnPopulate(const Ref<SwipeMinigameElement>& element) {
    ShowContinue(continueButton, false);
    PlaySound("Fanfare4");
    startButtonClicked = false;
    SetSidesOpen(true);
    // A shrinking tween from StartGame may still run, and its end would switch the button off
    // again after it has been shown here.
    Tweens::Kill(startButton);
    // From nothing, so that the tween below lets it grow to its full size.
    startButton->SetLocalScale({});
    startButton->SetActive(true);
    startButton->SetLocalPosition({});
    TweenScale(startButton, 1, 0.36f)->SetEase(Ease::OutBack);

    swipeSelectionView->swipeMinigamePanel = this;
    MediaElement question;
    // The view takes a media element, so the question is wrapped in one that has only a text.
    question.text = element->question;
    questionMediaElementView->PopulateWith(question);
    leftTarget->PopulateWith(element->left.hint);
    rightTarget->PopulateWith(element->right.hint);
    for (auto& target : {leftTarget, rightTarget}) target->Begin(swipeSelectionView);
    swipeSelectionView->Populate(
        element->GetRandomizedAnswers(), {},
        [](SelectableSwipeMinigameAnswer& card, auto& answer) { card.SetMedia(answer->alternative); });
}

void SwipeMinigamePanel::StartGame() {
    startButtonClicked = true;
    Tweens::Kill(startButton);
    TweenScale(startButton, 0, 0.1f)->OnComplete(Bind(this, [this] { startButton->SetActive(false); }));
    PlaySound("TimerStarts");
    for (auto& target : {leftTarget, rightTarget}) target->StopCrosshairs();
}

// One button does two things: the first press starts the game and sorts nothing, and each later
// one places an answer.
void SwipeMinigamePanel::BucketButton() {
    if (startButtonClicked) swipeSelectionView->PlaceTopAnswerInBucket();
    else StartGame();
}

void SwipeMinigamePanel::SetSidesOpen(bool value) {
    // A target without a Selectable is left as it is.
    for (auto& target : {leftTarget, rightTarget})
        if (auto side = target->GetComponent<Selectable>()) side->SetEnabled(value);
}

void SwipeMinigamePanel::Finish(int correctPercent) {
    if (!CurrentElement()) return Console::Error("element null", this);
    // The sides close at once, while the cards stay until the player continues. Without a continue
    // button the panel cleans up and finishes right away.
    SetSidesOpen(false);
    auto complete = [this, correctPercent] {
        swipeSelectionView->CleanUp();
        MinigameHandlerPanel::Finish(static_cast<float>(correctPercent));
    };
    if (continueButton) WhenContinued(continueButton, 0, complete);
    else complete();
}

void SwipeMinigamePanel::ForceQuit() {
    // The crosshairs stop even when there is no element, but the rest of the cleaning up needs
    // one.
    for (auto& target : {leftTarget, rightTarget}) target->StopCrosshairs();
    if (!CurrentElement()) return;
    swipeSelectionView->CleanUp();
    MinigameHandlerPanel::ForceQuit();
}

}
