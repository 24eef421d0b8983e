/*
 * Lets an answer bubble drift by physics until a finger takes hold of it. Press and Release track
 * that finger and pass the event to PointerDown and PointerUp, which are empty here for derived
 * classes to fill. Shrink hands the bubble from physics to Update, which scales it down and then
 * lets it follow the finger; LetGo gives it back, while Pop ends it with a burst. The mode decides
 * what Update does, and restScale is the size that shrinking and growing refer to.
 */
#include "minigames/kinds/bubbles/QuizBubblesButton.h"

#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/physics2d/Body2D.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Touchable.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/effects/RandomForceApplier.h"
#include "minigames/portrait/effects/UiWobble.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"
#include "ui/feedback/BlingMaster.h"
#include "ui/feedback/PunchTween.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo::portrait {

// The quoted names are independent of the members, as "impactClips" for impactClip shows, so
// renaming a member does not rename its field. AnimationDone is registered because the animation
// calls it by name.
void QuizBubblesButton::Describe(TypeBuilder<QuizBubblesButton>& type) {
    type.Needs<Body2D, CircleShape2D, RandomForceApplier>()
        .Field("ground", &QuizBubblesButton::ground)
        .Field("animator", &QuizBubblesButton::animator)
        .Field("image", &QuizBubblesButton::image)
        .Field("pointerInteractable", &QuizBubblesButton::pointerInteractable)
        .Field("positiveSprite", &QuizBubblesButton::positiveSprite)
        .Field("negativeSprite", &QuizBubblesButton::negativeSprite)
        .Field("angleThreshold", &QuizBubblesButton::angleThreshold)
        .Field("collisionInterval", &QuizBubblesButton::collisionInterval)
        .Field("shrinkScale", &QuizBubblesButton::shrinkScale)
        .Field("shrinkSpeed", &QuizBubblesButton::shrinkSpeed)
        .Field("expandSpeed", &QuizBubblesButton::expandSpeed)
        .Field("minPitch", &QuizBubblesButton::minPitch)
        .Field("maxPitch", &QuizBubblesButton::maxPitch)
        .Field("wobbleForce", &QuizBubblesButton::wobbleForce)
        .Field("audioSource", &QuizBubblesButton::audioSource)
        .Field("impactClips", &QuizBubblesButton::impactClip)
        .Field("positiveBurstAudioClip", &QuizBubblesButton::positiveBurstAudioClip)
        .Field("negativeBurstAudioClip", &QuizBubblesButton::negativeBurstAudioClip)
        .Field("punchTweenBehaviour", &QuizBubblesButton::punchTweenBehaviour)
        .Field("uiWobble", &QuizBubblesButton::uiWobble)
        .Refers(&QuizBubblesButton::owner)
        .Refers(&QuizBubblesButton::finger)
        .Method("AnimationDone", &QuizBubblesButton::AnimationDone);
}

void QuizBubblesButton::Created() {
    QuizButton::Created();
    Tint(ThemeColors::Primary());
}

void QuizBubblesButton::Started() {
    GetComponent<Body2D>()->SetKinematic(false);
    pointerInteractable->OnPointerDown().Subscribe(Bind<&QuizBubblesButton::Press>(this));
    pointerInteractable->OnPointerUp().Subscribe(Bind<&QuizBubblesButton::Release>(this));
}

void QuizBubblesButton::Tint(Color color) {
    constexpr float tint = 0.26f;
    ground->SetColor(ColorUtility::FromRgbaToOpaqueRgb(color.WithAlpha(tint), Color::White()));
}

float QuizBubblesButton::Diameter() const { return Host().Rect()->Size().x; }

void QuizBubblesButton::SetRestScale(float value) {
    restScale = value;
    // In the other modes Update is in charge of the scale and reads restScale itself. With
    // restScale 0.8 and shrinkScale 0.85, a held bubble is 0.68 wide and high.
    if (mode == Modes::None) Host().SetLocalScale({value, value, 1});
}

void QuizBubblesButton::Appear(float delay) {
    constexpr float seconds = 0.25f;
    // Fades from whatever alpha the group has now, so the fade shows only if that is below 1.
    TweenAlpha(GetComponent<CanvasGroup>(), 1, seconds)->SetDelay(delay);
}

void QuizBubblesButton::SetFloating(bool value) {
    auto body = GetComponent<Body2D>();
    body->SetKinematic(!value);
    // A kinematic body keeps its velocity, so without this the bubble would drift on under the
    // finger.
    if (!value) body->SetVelocity({});
    GetComponent<RandomForceApplier>()->SetEnabled(value);
}

// In the hand

void QuizBubblesButton::Press(const Ref<PointerData>& pointer) {
    if (!owner || !owner->IsPanelActive()) return;
    // The first finger keeps the hold. A second one still reaches PointerDown but does not take
    // over the bubble.
    if (!finger) finger = pointer;
    PointerDown();
}

void QuizBubblesButton::Release(const Ref<PointerData>& pointer) {
    // Remembered now, because finger is cleared before the choice below needs the answer.
    const bool isHolding = finger == pointer;
    if (isHolding) finger = nullptr;
    // Any finger on it bursts it, but only the one that holds it can be taken away from it.
    if (pointer->isEligibleForClick) PointerUp();
    else if (isHolding) LetGo();
}

void QuizBubblesButton::LetGo() {
    auto page = As<BubblesMinigameElementControl>(owner);
    // Only the bubble that the page holds as active can be let go. It grows back and floats again,
    // and OnSelect is not called.
    if (!page || page->ActiveBobble() != this) return;
    page->SetActiveBobble(nullptr);
    mode = Modes::Expand;
    SetFloating(true);
}

void QuizBubblesButton::Shrink() {
    // Following starts only when Update has finished the shrinking. Physics is switched off
    // meanwhile, so that it does not pull against the positions set there.
    mode = Modes::Shrink;
    SetFloating(false);
    DrawLast(Host());
}

void QuizBubblesButton::Update() {
    constexpr float near = 0.01f, shareOfTheWay = 0.75f;
    auto scaleTo = [this](Vector3 goal, float speed) {
        // Covers a share of what is left. At speed 20 a frame of 0.016 s covers 0.32 of it; a
        // frame of 0.1 s would cover 2, and the clamp makes that 1, so the scale cannot overshoot.
        const Vector3 now = Host().LocalScale(), next = now + (goal - now) * Clamp01(speed * Clock::DeltaTime());
        Host().SetLocalScale(next);
        // Moving by shares comes ever closer without quite arriving, so being near has to be
        // enough.
        return (goal - next).Length() <= near;
    };
    // The Update that completes the shrinking goes straight on to the first step of following.
    if (mode == Modes::Shrink && scaleTo(shrinkScale * restScale, shrinkSpeed)) mode = Modes::Follow;
    if (mode == Modes::Expand && scaleTo(Vector3{1, 1, 1} * restScale, expandSpeed)) mode = Modes::None;
    if (mode != Modes::Follow) return;
    const Vector2 place = Host().Position().Flat(), goal = finger ? finger->position : Input::PointerPosition();
    // A bubble 100 away from the finger is 25 away after one Update and 6.25 after the next, so it
    // trails a little.
    Host().SetPosition(Vector3(place + (goal - place) * shareOfTheWay));
}

// The answer

void QuizBubblesButton::Pop() {
    // Taken out of the simulation first, so that nothing pushes it while it bursts. The bubble
    // itself remains until the animation calls AnimationDone.
    GetComponent<Body2D>()->SetSimulated(false);
    mode = Modes::Expand;
    PlayAnimation(IsAnswerCorrect() ? Animations::Positive : Animations::Negative);
    OnSelect();
}

void QuizBubblesButton::PlayAnimation(Animations animation) {
    const char* burst = animation == Animations::Positive ? "BubblesPopCorrect" : "BubblesPopIncorrect";
    BlingMaster::PlayParticleAndFitToUiRect(burst, *Host().Rect(), BlingMaster::EmitType::EllipseShell,
                                            BlingMaster::ScaleMethod::WidthBased);
    // A bursting bubble no longer catches touches, which then reach what lies behind it.
    GetComponent<CanvasGroup>()->SetBlocksRays(false);
    punchTweenBehaviour->Stop();
    animator->SetTrigger(animation == Animations::Positive ? "Positive" : "Negative");
}

void QuizBubblesButton::AnimationDone() { Destroy(&Host()); }

void QuizBubblesButton::UpdateInteraction() {
    // Does nothing until the answer is disabled. From then on a right answer is marked as missed
    // and a wrong one fades.
    if (!IsDisabled()) return;
    Touchable::SetAllEnabled(Host(), false);
    animator->SetEnabled(false);
    auto look = GetComponent<AnswerLook>();
    if (IsAnswerCorrect()) look->ShowMissed();
    else look->Fade(0.5f);
    if (image) image->SetSprite(IsAnswerCorrect() ? positiveSprite : negativeSprite);
    PlayBurstAudio(IsAnswerCorrect());
}

// Blows

void QuizBubblesButton::OnContact(const Contact2D& contact) {
    if (contact.other->Host().Tag() != "Bubble") return;
    const float now = static_cast<float>(Clock::Time());
    if (now <= lastCollision + collisionInterval) return;
    const Vector2 way = GetComponent<Body2D>()->Velocity().Normalized();
    // With angleThreshold 150 the limit is 0.866, so its way must lie within 30 degrees of the
    // contact normal. A bubble at rest has no way and feels nothing.
    if (way == Vector2() || Dot(way, contact.normal) <= -std::cos(ToRadians(angleThreshold))) return;
    // Noted only after all the tests, so a grazing touch does not use up the interval.
    lastCollision = now;
    punchTweenBehaviour->Play();
    PlayImpactAudio();
    if (uiWobble) uiWobble->Wobble(wobbleForce);
}

void QuizBubblesButton::PlayImpactAudio() {
    audioSource->SetPitch(Random::Range(minPitch, maxPitch));
    audioSource->PlayOnce(impactClip);
}

void QuizBubblesButton::PlayBurstAudio(bool isPositive) {
    if (audioSource->IsPlaying()) audioSource->Stop();
    // The impacts share this source and may have left another pitch on it.
    audioSource->SetPitch(1);
    audioSource->PlayOnce(isPositive ? positiveBurstAudioClip : negativeBurstAudioClip);
}

}
