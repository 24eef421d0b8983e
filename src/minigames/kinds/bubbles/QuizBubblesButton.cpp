#include "minigames/kinds/bubbles/QuizBubblesButton.h"

#include "engine/audio/AudioSource.h"
#include "engine/math/Random.h"
#include "engine/physics2d/Body2D.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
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

namespace merivo::portrait {

void QuizBubblesButton::Describe(TypeBuilder<QuizBubblesButton>& type) {
    type.Needs<Body2D, CircleShape2D, RandomForceApplier>()
        .Field("ground", &QuizBubblesButton::ground)
        .Field("angleThreshold", &QuizBubblesButton::angleThreshold)
        .Field("collisionInterval", &QuizBubblesButton::collisionInterval)
        .Field("shrinkScale", &QuizBubblesButton::shrinkScale)
        .Field("shrinkSpeed", &QuizBubblesButton::shrinkSpeed)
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
        .Refers(&QuizBubblesButton::finger);
}

void QuizBubblesButton::Created() {
    constexpr float tint = 0.22f;
    QuizButton::Created();
    ground->SetColor(ColorUtility::FromRgbaToOpaqueRgb(ThemeColors::Primary().WithAlpha(tint), Color::White()));
}

float QuizBubblesButton::Diameter() const { return Host().Rect()->Size().x; }

void QuizBubblesButton::SetFloating(bool value) {
    auto body = GetComponent<Body2D>();
    body->SetKinematic(!value);
    if (!value) body->SetVelocity({});
    GetComponent<RandomForceApplier>()->SetEnabled(value);
}

void QuizBubblesButton::Appear(Vector2 place, float scale, float delay) {
    constexpr float seconds = 0.25f;
    restScale = scale;
    Host().Rect()->SetAnchoredPosition(Vector3(place));
    Host().SetLocalScale({scale, scale, 1});
    auto group = GetComponent<CanvasGroup>();
    TweenAlpha(group, 1, seconds)->SetDelay(delay);
}

// In the hand

void QuizBubblesButton::OnPointerDown(PointerData& data) {
    canPop = false;
    if (IsDisabled() || IsSelected() || !owner->Hold(this)) return;
    finger = &data;
    SetFloating(false);
    DrawLast(Host());
}

void QuizBubblesButton::OnPointerUp(PointerData& data) {
    if (!finger || finger != &data) return;
    finger = nullptr;
    canPop = true;
    owner->LetGo();
    SetFloating(true);
}

void QuizBubblesButton::OnPointerClick(PointerData&) {
    if (std::exchange(canPop, false) && !IsDisabled()) Pop();
}

void QuizBubblesButton::Update() {
    constexpr float near = 0.001f, shareOfTheWay = 0.75f, frames = 60;
    if (IsSelected()) return;
    const float goal = restScale * (finger ? shrinkScale : 1), scale = Host().LocalScale().x;
    if (std::abs(goal - scale) > near) {
        const float next = scale + (goal - scale) * std::min(1.0f, shrinkSpeed * Clock::DeltaTime());
        Host().SetLocalScale({next, next, 1});
    }
    if (!finger) return;
    const Vector2 place = Host().Position().Flat();
    const float share = 1 - std::pow(1 - shareOfTheWay, frames * Clock::DeltaTime());
    Host().SetPosition(Vector3(place + (finger->position - place) * share));
}

// The answer

void QuizBubblesButton::Pop() {
    constexpr float seconds = 0.2f, grown = 1.3f;
    const bool isCorrect = IsAnswerCorrect();
    GetComponent<Body2D>()->SetSimulated(false);
    PlaySound(isCorrect ? positiveBurstAudioClip : negativeBurstAudioClip, 1);
    BlingMaster::PlayParticleAndFitToUiRect(isCorrect ? "BubblesPopCorrect" : "BubblesPopIncorrect", *Host().Rect(),
                                            BlingMaster::EmitType::EllipseShell, BlingMaster::ScaleMethod::WidthBased);
    ShowBurst();
    auto group = GetComponent<CanvasGroup>();
    group->SetBlocksRays(false);
    TweenScale(&Host(), restScale * grown, seconds)->SetEase(Ease::OutCubic);
    TweenAlpha(group, 0, seconds)->SetEase(Ease::OutCubic);
    OnSelect();
}

void QuizBubblesButton::ShowCorrectHint() {
    if (IsSelected()) return;
    SetIsDisabled(true);
    Touchable::SetAllEnabled(Host(), false);
    GetComponent<AnswerLook>()->Show(IsAnswerCorrect() ? AnswerOutcome::Missed : AnswerOutcome::Other);
}

// Blows

void QuizBubblesButton::OnContact(const Contact2D& contact) {
    if (!contact.other->GetComponent<QuizBubblesButton>()) return;
    const float now = static_cast<float>(Clock::Time());
    if (now <= lastCollision + collisionInterval) return;
    const Vector2 way = GetComponent<Body2D>()->Velocity().Normalized();
    if (way == Vector2() || Dot(way, contact.normal) < -std::cos(ToRadians(angleThreshold))) return;
    lastCollision = now;
    punchTweenBehaviour->Play();
    PlaySound(impactClip, Random::Range(minPitch, maxPitch));
    if (uiWobble) uiWobble->Wobble(wobbleForce);
}

void QuizBubblesButton::PlaySound(const Ref<AudioClip>& clip, float pitch) {
    audioSource->SetPitch(pitch);
    audioSource->PlayOnce(clip);
}

}
