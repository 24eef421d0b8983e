/*
 * Carries a card across the screen and lets a finger pull its face away from it. The host object
 * follows the tween in way, while LateUpdate draws the overlay toward the finger, or back to the
 * host when nobody holds it. The owner hears when the way ends and when the finger lets go, and
 * calls Resolve once the card is decided. Travel reads the owner's duration when its first leg
 * ends, so SetOwner has to come before that.
 */
#include "minigames/kinds/swipe/QuickSwipeCard.h"

#include "engine/math/Random.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

using Page = QuickSwipeElementControl;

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
    // The sides count as at least 1, so a parent without a size causes no division by zero. In a
    // room 400 wide that begins at -200, a local x of 100 lies 300 in, which is a share of 0.75.
    return {local.x / std::max(room.width, 1.0f), local.y / std::max(room.height, 1.0f)};
}

Vector2 QuickSwipeCard::FromShare(Vector2 share) const {
    auto& parent = *Host().Parent();
    const Rect room = parent.Rect()->Rect();
    const Vector2 local{share.x * std::max(room.width, 1.0f), share.y * std::max(room.height, 1.0f)};
    return parent.ToWorld(room.Min() + local).Flat();
}

void QuickSwipeCard::SetPosition(Vector2 pos) { Host().SetPosition(Vector3(pos)); }

// The start is fixed at the call, and the tween only counts from 0 to 1. Each step works out the
// place from shares, so a card keeps to its path when the parent changes its size on the way.
const Ref<Tween>& QuickSwipeCard::Go(Vector2 toShare, float seconds, Leg leg) {
    const Vector2 from = ToShare(Host().Position().Flat());
    way = Tweens::To<float>(
        this, [] { return 0.0f; }, [=, this](float done) { SetPosition(FromShare(from + (toShare - from) * done)); }, 1,
        seconds);
    way->SetEase(leg.ease)->SetDelay(leg.pause);
    return way;
}

void QuickSwipeCard::Travel(Vector2 start, Vector2 destination, Leg enter, Leg travel) {
    destinationReached = false;
    // The end becomes a share now, before the room can change during the first leg.
    auto leave = [=, this, end = ToShare(destination)] {
        Go(end, owner->TravelDuration(), travel)->OnComplete(Bind<&QuickSwipeCard::OnDestinationReached>(this));
    };
    Go(ToShare(start), Page::EnterDuration, enter)->OnComplete(Bind(this, leave));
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
    if (isResolved || isFollowingInput) return;
    isFollowingInput = true;
    finger = &data;
    DrawLast(Host());
    ScaleOverlay(Page::ScaleUpAmount);
}

void QuickSwipeCard::OnPointerUp(PointerData& data) {
    // Another finger that lifts does not drop the card.
    if (isResolved || !isFollowingInput || finger.Get() != &data) return;
    isFollowingInput = false;
    ScaleOverlay(1);
    if (owner) owner->OnButtonReleased(this);
}

void QuickSwipeCard::ScaleOverlay(float scale) { TweenScale(overlay, scale, Page::SelectAnimationDuration); }

/// After the card itself has moved on.
void QuickSwipeCard::LateUpdate() {
    constexpr float tilt = 16, share = Page::SnapSpeed;
    if (!overlay) return;
    // The host is not stopped by Resolve, so the face is pinned to the place it had last.
    if (isResolved) return overlay->SetPosition(Vector3(lastOverlayPosition));
    if (isFollowingInput) overlay->SetPosition(Lerp(overlay->Position(), Vector3(finger->position), share));
    else overlay->SetLocalPosition(Lerp(overlay->LocalPosition(), {}, share));
    // A finger at the right edge gives -16 degrees, one three quarters across gives -8, and the
    // middle gives none.
    const float angle = isFollowingInput ? -tilt * Page::ShareOfWidth(finger->position.x) : 0;
    overlay->SetLocalRotation(Slerp(overlay->LocalRotation(), Quaternion::Euler({0, 0, angle}), share));
    lastOverlayPosition = overlay->Position().Flat();
}

void QuickSwipeCard::Resolve() {
    isResolved = true;
    isFollowingInput = false;
    Host().GetOrAddComponent<CanvasGroup>()->SetBlocksRays(false); // the next one may lie below it
    TweenAlpha(ghostCanvasGroup, 0, Page::SelectAnimationDuration);
    const auto any = [] { return Random::Range(-Page::FallRotationRange, Page::FallRotationRange); };
    const auto fallen = Quaternion::Euler({any(), any(), any()});
    Tweens::To(overlay, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, fallen,
               Page::SelectAnimationDuration);
    TweenScale(overlay, 0, Page::SelectAnimationDuration)->OnComplete(Bind(this, [this] { Destroy(&Host()); }));
}

}
