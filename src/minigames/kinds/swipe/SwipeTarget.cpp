/*
 * Shows on one side of the screen what the cards and the pointer do there: a gradient behind it,
 * flashing crosshairs, an image that stands out, and a card that was missed. The view calls it
 * while cards are dragged and sorted, and pointer events set the hover too. While hovered, Update
 * keeps the image in step with what there is to point at. Changes of the gradient's colour go
 * through Tint, which ends the one before.
 */
#include "minigames/kinds/swipe/SwipeTarget.h"

#include "engine/ui/CanvasGroup.h"
#include "minigames/kinds/swipe/SwipePanel.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void SwipeMinigameTarget::Describe(TypeBuilder<SwipeMinigameTarget>& type) {
    type.Field("gradientBack", &SwipeMinigameTarget::gradientBack)
        .Field("crossHair", &SwipeMinigameTarget::crossHair)
        .Field("image", &SwipeMinigameTarget::image)
        .Field("missedCard", &SwipeMinigameTarget::missedCard)
        .Refers(&SwipeMinigameTarget::view)
        .Refers(&SwipeMinigameTarget::crosshairFlashing)
        .Refers(&SwipeMinigameTarget::gradient);
}

void SwipeMinigameTarget::Begin(const Ref<SwipeMinigameSelectionView>& newView) {
    view = newView;
    // Who goes on quickly has just been shown a card of the last round.
    if (auto look = GetComponent<portrait::AnswerLook>()) look->Reset();
}

void SwipeMinigameTarget::Update() {
    if (!hovered || !view || !view->swipeMinigamePanel) return;
    auto& panel = *view->swipeMinigamePanel;
    // Before the start the side points at the start button, afterwards at the front card. Once all
    // cards are done there is none, and the image dims.
    if (!panel.StartButtonClicked()) IndicatorTween(panel.StartButton().Get());
    else IndicatorTween(view->CurrentCard() ? &view->CurrentCard()->Host() : nullptr);
}

void SwipeMinigameTarget::SetHovered(bool value) {
    hovered = value;
    if (!value) IndicatorTween(nullptr);
}

void SwipeMinigameTarget::IndicatorTween(const SceneObject* something) {
    const bool hasSomething = something;
    // Update asks in every hovered frame, so only a change may start a tween. At first indicated
    // is empty and equals neither value, so even the first false sets the image to half strength.
    if (!image || std::exchange(indicated, hasSomething) == hasSomething) return;
    TweenAlpha(image, hasSomething ? 1 : 0.5f, 0.2f);
}

void SwipeMinigameTarget::FlashCrosshairs() {
    if (!crossHair) return;
    // The flashing never ends by itself; an older one would go on beside the new.
    if (crosshairFlashing) crosshairFlashing->Kill();
    crossHair->SetAlpha(0);
    crosshairFlashing = TweenAlpha(crossHair, 1, 0.75f)->SetLoops(-1, LoopType::Yoyo);
}

void SwipeMinigameTarget::StopCrosshairs() {
    if (!crossHair) return;
    if (auto tween = std::exchange(crosshairFlashing, nullptr); tween.Get()) tween->Kill();
    TweenAlpha(crossHair, 0, 0.25f);
}

Ref<Tween> SwipeMinigameTarget::Tint(Color color, float seconds) {
    if (gradient) gradient->Kill();
    return gradient = TweenColor(gradientBack, color, seconds);
}

void SwipeMinigameTarget::ShowMissed(const merivo::MediaElement& card) {
    constexpr double toRead = 1.6;
    if (missedCard) missedCard->PopulateWith(card);
    if (auto look = GetComponent<portrait::AnswerLook>()) look->ShowMissedBriefly(toRead);
}

void SwipeMinigameTarget::Flash(bool isRight) {
    auto& colors = Settings::Get<ScoreColors>();
    if (auto look = GetComponent<portrait::AnswerLook>()) look->MarkBriefly(isRight);
    // The mark fades in within 0.25 seconds, then the gradient takes half a second back to its
    // usual colour.
    Tint(isRight ? colors.positive : colors.negative, 0.25f)->OnComplete(Bind(this, [this] {
        Tint(OriginalColor, 0.5f);
    }));
}

void SwipeMinigameTarget::ShowGreenGradient() {
    auto& back = gradientBack->Host();
    Tweens::Kill(back); // else the second of two quick cards would leave it larger
    back.SetLocalScale({1, 1, 1});
    PunchScale(&back, {0.3f, 0.3f, 0}, 0.25f);
    Flash(true);
}

void SwipeMinigameTarget::ShowRedGradient() { Flash(false); }

}
