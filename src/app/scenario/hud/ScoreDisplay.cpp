/*
 * Shows the score as a filling bar, as stars and with drifting bubbles. ScoreBar adds up the
 * points of floating notifications and moves the right edge of its mask; its static calls reach
 * the bar through barState, which also keeps the colour. ScoreStarDisplay shows or hides stars at
 * once, but lets the newest fly in, one flight at a time, and applies the latest count again after
 * each. The spawner replaces each bubble that has crossed the bar.
 */
#include "app/scenario/hud/ScoreDisplay.h"

#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "gui/graphics/UIGradient.h"
#include "model/scoring/ScoreEventMessage.h"
#include "model/scoring/ScoringDefinition.h"
#include "ui/components/GraphicTweens.h"
#include "ui/feedback/FloatyNotification.h"
#include "ui/styling/ThemeColors.h"
#include "world/audio/AudioManager.h"

namespace merivo {

namespace {

constexpr float AnimationTime = 0.5f, FlashSeconds = 0.25f;

// The colour is kept apart from the bar, so that one set before the bar exists isn't lost: Started
// applies it.
struct BarState {
    Ref<ScoreBar> bar;
    std::optional<Color> barColor;
};
PerRun<BarState> barState;

}

// The bar

void ScoreBar::Describe(TypeBuilder<ScoreBar>& type) {
    type.Field("maxScore", &ScoreBar::maxScore)
        .Field("mask", &ScoreBar::mask)
        .Field("scoreTransform", &ScoreBar::scoreTransform)
        .Field("bar", &ScoreBar::bar)
        .Refers(&ScoreBar::filling)
        .Refers(&ScoreBar::flash)
        .Property("CurrentScore", &ScoreBar::currentScore);
}

// The bar created last is the one the static calls reach.
void ScoreBar::Created() {
    barState->bar = this;
    EventBus::Subscribe(Bind<&ScoreBar::HandleModuleSelected>(this));
    EventBus::Subscribe(Bind<&ScoreBar::HandleScoreNotification>(this));
}

void ScoreBar::Started() {
    if (barState->barColor) return SetColor(*barState->barColor);
    // The theme may not be loaded yet. The colour is tested again afterwards, since SetColor may
    // have been called during the wait.
    Execute::OnCondition(&ThemeColors::HasBeenSet, Bind(this, [] {
        if (!barState->barColor) SetColor(ThemeColors::Primary());
    }));
}

void ScoreBar::SetColor(Color color) {
    barState->barColor = color;
    auto& self = barState->bar;
    if (!self || !self->bar) return;
    if (self->flash) self->flash->Kill(); // it would bring the former colour back
    self->bar->SetColor(color);
}

void ScoreBar::ShowScore(int score) {
    if (auto& self = barState->bar) self->SetScore(score);
}

// White becomes the stored colour as well, so a later flash returns to white.
void ScoreBar::SetGradient(Color left, Color right) {
    SetColor(Color::White());
    auto& self = barState->bar;
    if (auto gradient = self && self->bar ? self->bar->GetComponent<UIGradient>() : nullptr) {
        gradient->color1 = left;
        gradient->color2 = right;
        // The gradient's colours are plain fields; the image has to be told that its vertices need
        // building anew.
        self->bar->SetDirty(Dirty::Vertices);
    }
}

void ScoreBar::HandleModuleSelected(const ModuleEvent::Selected& message) { ResetScore(message.Scenario()->maxScore); }

void ScoreBar::HandleScoreNotification(const FloatyScoreNotification& message) {
    // The message brings the points gained, not the new total.
    SetScore(currentScore + message.Score());
}

// Goes past SetScore, which would do nothing if the score were 0 already, and leave the mask as it
// was.
void ScoreBar::ResetScore(int newMaxScore) {
    maxScore = newMaxScore;
    currentScore.Set(this, 0);
    SetMaskSize(0);
}

void ScoreBar::SetScore(int score) {
    int former = currentScore;
    if (!currentScore.Set(this, score)) return;
    if (score > former) FlashBar();
    // Of at most 200, a score of 50 fills 0.25 and one of 250 fills 1; below 0 it stays empty. A
    // maximum under 1 gives a full bar instead of a division by zero. The score itself isn't
    // limited.
    SetMaskSize(maxScore < 1 ? 1 : std::clamp(static_cast<float>(score) / static_cast<float>(maxScore), 0.0f, 1.0f));
}

void ScoreBar::SetMaskSize(float value) {
    // Two tweens would pull at the same anchor.
    if (filling) filling->Kill();
    if (mask)
        filling =
            Tweens::To(mask, &UiRect::AnchorMax, &UiRect::SetAnchorMax, {value, mask->AnchorMax().y}, AnimationTime);
}

// Goes to the flash colour and back in twice FlashSeconds, as long as the mask moves. The way back
// ends at the stored colour, not the present one, so a flash cut short by the next leaves no tint.
void ScoreBar::FlashBar() {
    if (!barState->barColor || !bar) return;
    if (flash) flash->Kill();
    auto sequence = Tweens::Sequence(bar);
    sequence->Append(TweenColor(bar, CalculateBarFlashColor(*barState->barColor), FlashSeconds)->SetEase(Ease::Linear));
    sequence->Append(TweenColor(bar, *barState->barColor, FlashSeconds)->SetEase(Ease::Linear));
    flash = sequence;
}

// The stars

void ScoreStarDisplay::Describe(TypeBuilder<ScoreStarDisplay>& type) {
    type.Field("stars", &ScoreStarDisplay::stars)
        .Field("movingStar", &ScoreStarDisplay::movingStar)
        .Field("starGain", &ScoreStarDisplay::starGain)
        .Method("SetStars", &ScoreStarDisplay::SetStars, {"starCount"});
}

// With 3 stars, 0 and 1 are shown at once, 2 flies in and the rest hide; with 0 all hide. If a
// star is still flying, the newest is left out here and gets its turn from EndFlight.
void ScoreStarDisplay::SetStars(int starCount) {
    if (starCount == previousStarCount) return;
    previousStarCount = starCount;
    int newest = starCount - 1;
    for (int i = 0; i < static_cast<int>(stars.size()); i++) {
        bool isShown = stars[i]->IsShown();
        if (i < newest && !isShown) stars[i]->Show();
        else if (i > newest && isShown) stars[i]->Hide();
        else if (i == newest && !isShown && !isAnimating) Fly(i);
    }
}

// The star at the target stays hidden during the flight. Without a moving star it is simply shown.
void ScoreStarDisplay::Fly(int star) {
    if (!movingStar) {
        stars[star]->Show();
        return;
    }
    isAnimating = true;
    movingStar->ShowAt("Big");
    Execute::Promise::Wait(0.375)
        .Then(this,
              [this, star] {
                  BlingExtensions::BlingMe(stars[star]->Host(), "FastStars");
                  return movingStar->MoveTo(star);
              })
        .Then(this, [this, star] { Land(star); });
}

void ScoreStarDisplay::Land(int star) {
    // The count fell during the flight: star 2 needs a count of at least 3. It then leaves without
    // a sound.
    if (previousStarCount <= star) {
        movingStar->Hide();
        return EndFlight();
    }
    if (!starGain.empty()) AudioManager::Instance()->PlayClipByName(starGain);
    Execute::Promise::Wait(0.75).Then(this, [this, star] {
        // Asked again, as the count may have fallen during the wait too. The resting star replaces
        // the moving one without a fade, so no gap is seen.
        if (previousStarCount > star) stars[star]->ImmediateVisibility(true);
        movingStar->ImmediateVisibility(false);
        EndFlight();
    });
}

void ScoreStarDisplay::EndFlight() {
    isAnimating = false;
    // The -1 gets the count past the early return in SetStars. If it rose from 1 to 3 while star 0
    // flew, star 2 was left out and sets off now. isAnimating has to be down by then.
    SetStars(std::exchange(previousStarCount, -1));
}

// Its bubbles

void ScoreBarBubbleSpawner::Describe(TypeBuilder<ScoreBarBubbleSpawner>& type) {
    type.Needs<UiRect>()
        .Field("bubbleTemplate", &ScoreBarBubbleSpawner::bubbleTemplate)
        .Field("alphaRange", &ScoreBarBubbleSpawner::alphaRange)
        .Field("scaleRange", &ScoreBarBubbleSpawner::scaleRange)
        .Field("durationRange", &ScoreBarBubbleSpawner::durationRange);
}

void ScoreBarBubbleSpawner::Created() {
    // Spawn switches its copies on itself.
    if (bubbleTemplate) bubbleTemplate->Host().SetActive(false);
}

void ScoreBarBubbleSpawner::Started() {
    static constexpr int NumberOfBubbles = 6;
    if (!bubbleTemplate) return;
    // Each bubble spawns its successor when it ends, so the number stays the same.
    for (int i = 0; i < NumberOfBubbles; i++) Spawn();
}

void ScoreBarBubbleSpawner::Spawn() {
    static constexpr float AppearanceDuration = 0.2f;
    static constexpr double StepsPerSecond = 12;
    auto bubble = Instantiate(bubbleTemplate, &Host());
    Ref<SceneObject> object = &bubble->Host();
    // Read for each bubble, so a new size of the bar counts from the next one on.
    Vector2 size = Host().Rect()->Size();
    object->SetLocalPosition({0, Random::Range(0.0f, size.y), 0});
    object->SetActive(true);
    bubble->SetColor(Color::White().WithAlpha(0));
    TweenAlpha(bubble, alphaRange.RandomWithin(), AppearanceDuration);
    object->SetLocalScale({});
    TweenScale(object, scaleRange.RandomWithin(), AppearanceDuration);
    auto* moved = object.Get();
    // All in the same frames: each of those composes the interface anew.
    auto drift = [moved, last = 0](float x) mutable {
        // Steps go by the common clock, not the age of a bubble: 2.00 and 2.05 seconds both give
        // step 24, so nothing moves until 2.09 gives 25.
        const int step = static_cast<int>(Clock::Time() * StepsPerSecond);
        if (std::exchange(last, step) != step) moved->SetLocalPosition({x, moved->LocalPosition().y, 0});
    };
    Tweens::To<float>(
        object, [moved] { return moved->LocalPosition().x; }, drift, size.x, durationRange.RandomWithin())
        ->OnComplete(Bind(this, [this, moved] {
            Destroy(Ref<SceneObject>(moved));
            Spawn();
        }));
}

void ScoreTester::Describe(TypeBuilder<ScoreTester>& type) { type.Method("Test", &ScoreTester::Test, {"value"}); }

// Goes out on the same bus as other score events, so listeners such as the challenges react to it
// too.
void ScoreTester::Test(int value) {
    EventBus::Publish(New<ScoringDefinition>("test", "Test", "Test", value)->CreateEvent());
}

}
