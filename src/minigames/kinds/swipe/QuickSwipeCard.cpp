#include "minigames/kinds/swipe/QuickSwipeCard.h"

#include "engine/math/Random.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

constexpr float SelectAnimationDuration = 0.2f;

void QuickSwipeCard::Describe(TypeBuilder<QuickSwipeCard>& type) {
    type.Implements<IQuickSwipeButton>()
        .Field("ghostCanvasGroup", &QuickSwipeCard::ghostCanvasGroup)
        .Field("overlay", &QuickSwipeCard::overlay)
        .Refers(&QuickSwipeCard::owner)
        .Refers(&QuickSwipeCard::finger)
        .Refers(&QuickSwipeCard::way);
}

void QuickSwipeCard::SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) {
    QuizButton::SetQuestionAnswer(questionAnswer);
}

// The way

Vector2 QuickSwipeCard::ToShare(Vector2 place) const {
    auto& parent = *Host().Parent();
    const Rect room = parent.Rect()->Rect();
    const Vector2 local = parent.ToLocal(place).value_or(Vector3()).Flat() - room.Min();
    return {local.x / std::max(room.width, 1.0f), local.y / std::max(room.height, 1.0f)};
}

Vector2 QuickSwipeCard::FromShare(Vector2 share) const {
    auto& parent = *Host().Parent();
    const Rect room = parent.Rect()->Rect();
    const Vector2 local{share.x * std::max(room.width, 1.0f), share.y * std::max(room.height, 1.0f)};
    return parent.ToWorld(room.Min() + local).Flat();
}

void QuickSwipeCard::SetPosition(Vector2 pos) { Host().SetPosition(Vector3(pos)); }

const Ref<Tween>& QuickSwipeCard::Go(Vector2 toShare, float seconds, Leg leg) {
    const Vector2 from = ToShare(Host().Position().Flat());
    way = Tweens::To<float>(
        this, [] { return 0.0f; }, [=, this](float done) { SetPosition(FromShare(from + (toShare - from) * done)); }, 1,
        seconds);
    way->SetEase(leg.ease)->SetDelay(leg.pause);
    return way;
}

void QuickSwipeCard::Travel(Vector2 start, Vector2 destination, Leg enter, Leg travel) {
    constexpr float enterDuration = 0.3f;
    destinationReached = false;
    auto leave = [=, this, end = ToShare(destination)] {
        Go(end, owner->TravelDuration(), travel)->OnComplete(Bind<&QuickSwipeCard::OnDestinationReached>(this));
    };
    Go(ToShare(start), enterDuration, enter)->OnComplete(Bind(this, leave));
}

void QuickSwipeCard::OnDestinationReached() {
    destinationReached = true;
    owner->OnButtonReachedDestination(this);
}

void QuickSwipeCard::SetWaiting(bool value) {
    if (way) value ? way->Pause() : way->Play();
}

// The hand

void QuickSwipeCard::OnPointerDown(PointerData& data) {
    if (isResolved || finger) return;
    finger = &data;
    DrawLast(Host());
    ScaleOverlay(1.1f);
}

void QuickSwipeCard::OnPointerUp(PointerData& data) {
    if (isResolved || finger.Get() != &data) return;
    finger = nullptr;
    ScaleOverlay(1);
    owner->OnButtonReleased(this, data.position.x);
}

void QuickSwipeCard::ScaleOverlay(float scale) { TweenScale(overlay, scale, SelectAnimationDuration); }

/// After the card itself has moved on.
void QuickSwipeCard::LateUpdate() {
    constexpr float snapSpeed = 0.5f, tilt = 16;
    if (isResolved || !overlay) return;
    if (finger) overlay->SetPosition(Lerp(overlay->Position(), Vector3(finger->position), snapSpeed));
    else overlay->SetLocalPosition(Lerp(overlay->LocalPosition(), {}, snapSpeed));
    const float angle = finger ? -tilt * owner->ShareOfWidth(finger->position.x) : 0;
    overlay->SetLocalRotation(Slerp(overlay->LocalRotation(), Quaternion::Euler({0, 0, angle}), snapSpeed));
}

void QuickSwipeCard::Resolve() {
    isResolved = true;
    finger = nullptr;
    Tweens::Kill(this);                                            // it stays where it is decided
    Host().GetOrAddComponent<CanvasGroup>()->SetBlocksRays(false); // the next one may lie below it
    TweenAlpha(ghostCanvasGroup, 0, SelectAnimationDuration);
    const auto any = [] { return Random::Range(-20.0f, 20.0f); };
    const auto fallen = Quaternion::Euler({any(), any(), any()});
    Tweens::To(overlay, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, fallen, SelectAnimationDuration);
    TweenScale(overlay, 0, SelectAnimationDuration)->OnComplete(Bind(this, [this] { Destroy(&Host()); }));
}

}
