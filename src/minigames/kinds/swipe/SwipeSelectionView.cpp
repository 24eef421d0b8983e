/*
 * Drops answer cards one after another down the screen and scores them as they are sorted to a
 * side or fall out below. Once the list is filled, the view resets the cards and listens to their
 * events, and its Update counts down to the next card after the start button was clicked. A drop
 * or a click leads to Sort, a fall to OnAnswerBelowScreen; both raise answeredCount and call
 * CheckIfFinished, which tells the panel when it has reached the number of cards. The flags
 * isFinished, isInView and isCaught decide which card may fall, be dragged or be spawned next.
 */
#include "minigames/kinds/swipe/SwipeSelectionView.h"

#include "engine/drawing/Screen.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "minigames/framework/MinigameScorer.h"
#include "minigames/kinds/swipe/SwipePanel.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo {

static void PlaySound(const char* name) { AudioManager::Instance()->PlayClipByName(name); }

// The cards

void SelectableSwipeMinigameAnswer::Describe(TypeBuilder<SelectableSwipeMinigameAnswer>& type) {
    type.Field("bin", &SelectableSwipeMinigameAnswer::bin)
        .Refers(&SelectableSwipeMinigameAnswer::onDragged)
        .Refers(&SelectableSwipeMinigameAnswer::onBelowScreen)
        .Refers(&SelectableSwipeMinigameAnswer::moveTween)
        .Refers(&SelectableSwipeMinigameAnswer::sizeTween);
}

void SelectableSwipeMinigameAnswer::ScaleTo(float scale) {
    // Two tweens on the same scale would pull against each other, so the older one goes first.
    if (sizeTween) sizeTween->Kill();
    sizeTween = Tweens::To(Host(), &SceneObject::LocalScale, &SceneObject::SetLocalScale, {scale, scale, 0}, 0.2f);
}

void SelectableSwipeMinigameAnswer::StopMovingTween() {
    if (moveTween) moveTween->Kill();
}

void SelectableSwipeMinigameAnswer::SetWaiting(bool value) {
    if (moveTween) value ? moveTween->Pause() : moveTween->Play();
}

void SelectableSwipeMinigameAnswer::Prepare() {
    StopMovingTween();
    isFinished = isInView = isCaught = wasAnsweredCorrectly = false;
    Host().SetActive(false);
    // A card begins at half size and grows only when it becomes the front one or is caught.
    ScaleDownTween();
}

void SelectableSwipeMinigameAnswer::SpawnAnswer(float travelDuration) {
    isInView = true;
    Host().SetActive(true);
    Host().SetLocalPosition({0, 300});
    Host().SetLocalRotation({});
    for (auto& image : Host().FindAllBelow<Image>(Inactive::Include)) {
        image->SetTintAlpha(0);
        image->CrossFadeAlpha(1, 0.2f);
    }
    StopMovingTween();
    // The tween covers one second of the way and each loop goes on from there: a duration of 7
    // gives -100, so the card passes 300, 200, 100. A duration of zero or less takes the whole 700
    // in one second.
    const float way = travelDuration > 0 ? -700 / travelDuration : -700;
    auto* object = &Host(); // kept by the tween
    // This loops without end, so whatever takes the card out of its fall has to call
    // StopMovingTween. Only y is written, and x is read anew each time.
    moveTween = Tweens::To<float>(
                    Host(), [object] { return object->LocalPosition().y; },
                    [object](float y) { object->SetLocalPosition({object->LocalPosition().x, y}); }, 300 + way, 1)
                    ->SetEase(Ease::Linear)
                    ->SetLoops(-1, LoopType::Incremental);
}

void SelectableSwipeMinigameAnswer::OnDrag(PointerData& data) {
    DraggableAnswer::OnDrag(data);
    // A finger may still hold a card that has been sorted or has fallen out. From then on it no
    // longer lights up the sides.
    if (CanBeDragged()) onDragged.Invoke(&data);
}

void SelectableSwipeMinigameAnswer::Update() {
    // FallOut sets isFinished, which ends IsFalling, so a card falls out only once.
    if (IsFalling() && Host().Position().y < 0) FallOut();
}

void SelectableSwipeMinigameAnswer::FallOut() {
    isFinished = true;
    isInView = false;
    // With a bin the card stays visible there, at a slight random tilt and at the size it had just
    // then. Without one it shrinks away where it is, its own place being the target of the flight.
    if (bin) {
        if (sizeTween) sizeTween->Kill();
        StopMovingTween();
        Host().SetParent(bin.Get(), Keep::LocalPlacement);
        Host().SetLocalPosition({0, 50});
        Host().SetLocalEulerAngles({0, 0, static_cast<float>(Random::Range(-30, 30))});
    } else {
        ScaleDownAndMoveTween(Host());
    }
    // This comes last, as the listener looks for the next front card and must find this one
    // finished.
    onBelowScreen.Invoke(this);
}

void SelectableSwipeMinigameAnswer::ScaleDownAndMoveTween(const SceneObject& target) {
    isInView = false;
    StopMovingTween();
    ScaleTo(0);
    // ScaleTo has just made this tween, so the delay applies to the new one. The card flies for
    // 0.25 seconds and begins to shrink on arrival.
    sizeTween->SetDelay(0.25f);
    moveTween = Tweens::To(Host(), &SceneObject::Position, &SceneObject::SetPosition, target.Position(), 0.25f);
}

// The view

void SwipeMinigameSelectionView::Describe(TypeBuilder<SwipeMinigameSelectionView>& type) {
    type.Needs<UiRect>()
        .Refers(&SwipeMinigameSelectionView::swipeMinigamePanel)
        .Refers(&SwipeMinigameSelectionView::currentCard);
}

// The exact middle counts as right.
static bool IsOnLeft(Vector2 place) { return place.x < Screen::Size().x / 2; }

const Ref<SwipeMinigameTarget>& SwipeMinigameSelectionView::TargetAt(bool isLeft) const {
    return isLeft ? swipeMinigamePanel->LeftTarget() : swipeMinigamePanel->RightTarget();
}

void SwipeMinigameSelectionView::OnAfterPopulate() {
    using enum SwipeMinigamePanel::SwipeType;
    const auto logic = swipeMinigamePanel->SwipeLogic();
    auto group = Host().GetOrAddComponent<CanvasGroup>();
    // When only clicks count, the cards let the pointer through to what lies behind them.
    group->SetInteractable(logic != ClickImage);
    group->SetBlocksRays(logic != ClickImage);
    if (logic != Swipe)
        for (bool isLeft : {true, false}) TargetAt(isLeft)->FlashCrosshairs();

    answeredCount = 0;
    for (auto& card : Items()) {
        card->OnDragStarted().SetSubscribed(logic != ClickImage,
                                            Bind<&SwipeMinigameSelectionView::OnAnswerDragStarted>(this));
        card->OnDragged().SetSubscribed(logic != ClickImage, Bind<&SwipeMinigameSelectionView::OnAnswerDragged>(this));
        card->OnDragEnded().SetSubscribed(logic != ClickImage,
                                          Bind<&SwipeMinigameSelectionView::OnAnswerDragEnded>(this));
        // Drags depend on the mode, but a card can fall out in each of them.
        card->OnBelowScreen().Subscribe(Bind<&SwipeMinigameSelectionView::OnAnswerBelowScreen>(this));
        card->Prepare();
    }
    // This runs down only after the start button was clicked, so the first card comes shortly
    // after that.
    timeToNextSpawn = 0.1f;
}

const SwipeMinigameSelectionView::Card& SwipeMinigameSelectionView::UpdateCard() {
    const auto cards = Items();
    // Takes the first unfinished card in list order, even one that hasn't been spawned yet. When
    // all are finished, currentCard becomes null.
    auto front = std::ranges::find_if(cards, [](auto& card) { return !card->isFinished; });
    return currentCard = front == cards.end() ? nullptr : *front;
}

// Unlike UpdateCard, this passes over cards that are yet to come. Cards are spawned in list order,
// so it finds the one that has been on its way longest. One held by a finger counts too, since
// isInView stays set until it is sorted.
SwipeMinigameSelectionView::Card SwipeMinigameSelectionView::FirstFalling() {
    for (auto& card : Items())
        if (card->IsFalling()) return card;
    return {};
}

void SwipeMinigameSelectionView::Update() {
    if (!swipeMinigamePanel || !swipeMinigamePanel->CurrentElement()) return;
    // Nobody loses points behind a question that lies over the panel.
    const bool isCovered = IsCovered(*Host().Rect());
    // This has to run in both cases, as the same call lets the cards fall on once nothing covers
    // them. The return below keeps the countdown still as well.
    for (auto& card : Items()) card->SetWaiting(isCovered);
    if (isCovered) return;
    if (timeToNextSpawn <= 0) SpawnNext();
    if (swipeMinigamePanel->StartButtonClicked()) timeToNextSpawn -= static_cast<float>(Clock::DeltaTime());
}

void SwipeMinigameSelectionView::SpawnNext() {
    for (auto& card : Items()) {
        if (card->isFinished || card->isInView) continue;
        card->SpawnAnswer(swipeMinigamePanel->CurrentElement()->travelDuration *
                          swipeMinigamePanel->TravelDurationTweak());
        // The front card may be an earlier one that still falls. The new one then stays small
        // until its turn.
        if (auto& front = UpdateCard()) front->ScaleUpTween();
        // A tweak of 1 gives 3.5 seconds between cards, and 1.5 seconds remain even at 0. If no
        // card is left to spawn, the timer isn't set again.
        timeToNextSpawn = swipeMinigamePanel->IntervalTweak() * 2 + 1.5f;
        return;
    }
}

void SwipeMinigameSelectionView::OnAnswerDragStarted(const Card& card) {
    card->isCaught = true;
    // Otherwise the fall would go on moving the card under the finger.
    card->StopMovingTween();
    card->ScaleUpTween();
}

void SwipeMinigameSelectionView::OnAnswerDragged(const Ref<PointerData>& finger) {
    // The finger decides the side, not the place of the card.
    const bool isLeft = IsOnLeft(finger->position);
    TargetAt(isLeft)->HighlightGradient();
    TargetAt(isLeft)->SetHovered(true);
    TargetAt(!isLeft)->DoNormalGradient();
    TargetAt(!isLeft)->SetHovered(false);
}

void SwipeMinigameSelectionView::OnAnswerDragEnded(const Card& card) {
    // Else the drag began in the element before.
    if (!card->isCaught) return Console::Error("This is not supposed to happen", this);
    Sort(card, IsOnLeft(card->Finger()));
}

void SwipeMinigameSelectionView::Sort(const Card& card, bool isLeft) {
    card->isCaught = false;
    auto element = swipeMinigamePanel->CurrentElement();
    if (!element) return;
    PlaySound("Swipe_Throw card");
    // Set before the calls below, since FirstFalling and UpdateCard must no longer find this card.
    card->isFinished = true;
    auto& target = *TargetAt(isLeft);
    TargetAt(!isLeft)->DoNormalGradient();
    card->ScaleDownAndMoveTween(target.Host());
    card->wasAnsweredCorrectly = (isLeft ? element->left : element->right).IsContained(card->Data());
    // The score appears in the middle of the chosen half: at a width of 1000, that is x = 250 on
    // the left and 750 on the right.
    const float quarter = std::floor(Screen::Size().x / 4);
    MinigameScorer::ScoreAndTrackAnswer(
        card->wasAnsweredCorrectly, element, card->Data(),
        EventLocation::Screen(Vector2{quarter * (isLeft ? 1.0f : 3.0f), target.Host().Position().y}));
    if (card->wasAnsweredCorrectly) {
        target.ShowGreenGradient();
    } else {
        target.ShowRedGradient();
        TargetAt(!isLeft)->ShowMissed(card->Media());
    }
    target.SetHovered(false);
    answeredCount++;
    // With nothing left in the air but cards still to come, the next one is spawned at the next
    // Update instead of after the full interval.
    if (!FirstFalling() && UpdateCard()) timeToNextSpawn = 0;
    CheckIfFinished(); // the next element may be there at once, and its cards wait for the start
}

void SwipeMinigameSelectionView::OnAnswerBelowScreen(const Card& card) {
    PlaySound("swipe_trash");
    // The finger that held the card may have lit up a side, so both go back to normal.
    if (std::exchange(card->isCaught, false)) {
        for (bool isLeft : {true, false}) TargetAt(isLeft)->DoNormalGradient();
    }
    auto& element = swipeMinigamePanel->CurrentElement();
    MinigameScorer::ScoreAndTrackAnswer(false, element, card->Data(),
                                        EventLocation::Screen(Vector2{Screen::Size().x * 0.5f, 20}));
    // A card nobody sorted counts as wrong and is shown where it belonged: on the left if that
    // list has it, else on the right.
    if (element) TargetAt(element->left.IsContained(card->Data()))->ShowMissed(card->Media());
    card->wasAnsweredCorrectly = false;
    answeredCount++;
    CheckIfFinished();
}

bool SwipeMinigameSelectionView::PointerOnLeft() { return IsOnLeft(EventLocation::ScreenClick().Position().Flat()); }

void SwipeMinigameSelectionView::PlaceTopAnswerInBucket() {
    auto card = FirstFalling();
    if (!card || swipeMinigamePanel->SwipeLogic() == SwipeMinigamePanel::SwipeType::Swipe) return;
    const bool isLeft = PointerOnLeft();
    Sort(card, isLeft);
    // Sort ends the hover of this side, but after a click the pointer still rests on it.
    TargetAt(isLeft)->SetHovered(true);
}

void SwipeMinigameSelectionView::CheckIfFinished() {
    if (!swipeMinigamePanel || !swipeMinigamePanel->CurrentElement())
        return Console::Error("currentelement is null", this);
    if (auto& front = UpdateCard()) front->ScaleUpTween();
    const int count = static_cast<int>(Items().size());
    if (answeredCount >= count)
        swipeMinigamePanel->Finish(100 * CountItems([](auto& card) { return card.wasAnsweredCorrectly; }) / count);
}

void SwipeMinigameSelectionView::CleanUp() {
    ModifyItems([this](SelectableSwipeMinigameAnswer& card) {
        // Cards that are finished keep the place or the flight they have. The others shrink
        // towards the view itself, and without isInView they can be neither dragged nor fall out.
        if (!card.isFinished) card.ScaleDownAndMoveTween(Host());
        card.isFinished = card.wasAnsweredCorrectly = card.isInView = false;
    });
}

}
