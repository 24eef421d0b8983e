/*
 * Moves a swipe card and lets a finger pull its face. The card itself travels in two legs, from
 * the spawn point to its place in play and, after a pause, on to the destination, where the owner
 * is told. Meanwhile the overlay chases the finger or springs back to the card, so holding the
 * face does not stop the way. Letting go hands the finger's x to the owner, and `Resolve` ends
 * both movements, drops the face and destroys the card. The owner must be set before any of this
 * reaches it.
 */
#include "minigames/kinds/swipe/QuickSwipeButton.h"

#include "engine/drawing/Sprite.h"
#include "engine/math/Random.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "services/content/VersionedResources.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

// Shared by the growing of a held card and the effects of `Resolve`, so that fading, turning and
// shrinking end together.
constexpr float SelectAnimationDuration = 0.2f;

void QuickSwipeButton::Describe(TypeBuilder<QuickSwipeButton>& type) {
    type.Field("ghostCanvasGroup", &QuickSwipeButton::ghostCanvasGroup)
        .Field("overlay", &QuickSwipeButton::overlay)
        .Field("enterEase", &QuickSwipeButton::enterEase)
        .Field("travelEase", &QuickSwipeButton::travelEase)
        .Field("pause", &QuickSwipeButton::pause)
        .Refers(&QuickSwipeButton::owner)
        .Refers(&QuickSwipeButton::finger)
        .Refers(&QuickSwipeButton::way)
        .Property("Image", &QuickSwipeButton::image)
        .Property("HasImage", &QuickSwipeButton::hasImage);
}

void QuickSwipeButton::OnQuestionAnswerSet() {
    auto& alternative = Answer()->Alternative();
    if (!alternative.HasImage()) return;
    VersionedSprite::Get(alternative.image)
        .Then(
            this,
            [this](const Ref<Sprite>& sprite) {
                // The sprite is set before the flag, so that whatever reacts to `HasImage` already
                // finds it.
                image.Set(this, sprite);
                hasImage.Set(this, true);
            },
            [](const std::exception_ptr&) {}); // its text is there
}

// The way

const Ref<Tween>& QuickSwipeButton::Go(const Ref<SceneObject>& from, const Ref<SceneObject>& to, float seconds,
                                       Ease ease) {
    // Both ends are read anew at each step, so the card follows if they move, for example when the
    // layout changes. A share of 0.25 puts it a quarter of the way between them.
    auto place = [this, from, to](float share) {
        Host().SetPosition(from->Position() + (to->Position() - from->Position()) * share);
    };
    // Places the card at the start at once. The tween may be delayed and would otherwise leave it
    // where it was until then.
    place(0);
    way = Tweens::To<float>(this, [] { return 0.0f; }, place, 1, seconds);
    way->SetEase(ease);
    return way;
}

void QuickSwipeButton::SetWaiting(bool value) {
    // `way` is the leg now running, or nothing before the first `Travel`.
    if (way) value ? way->Pause() : way->Play();
}

void QuickSwipeButton::Travel(const Ref<SceneObject>& spawnPoint, const Ref<SceneObject>& inPlayPoint,
                              const Ref<SceneObject>& destination, float seconds) {
    constexpr float enterDuration = 0.3f;
    destinationReached = false;
    auto arrive = [this] {
        // Set before the owner is called, so that it sees the card as arrived.
        destinationReached = true;
        owner->OnButtonReachedDestination(this);
    };
    // Captures copies, because it runs when the first leg is over and `Travel` has long returned.
    auto leave = [=, this] {
        Go(inPlayPoint, destination, seconds, travelEase)->SetDelay(pause)->OnComplete(Bind(this, arrive));
    };
    Go(spawnPoint, inPlayPoint, enterDuration, enterEase)->OnComplete(Bind(this, leave));
}

// The hand

void QuickSwipeButton::OnPointerDown(PointerData& data) {
    // The first finger keeps the card; a second one is ignored until the first lets go.
    if (isResolved || finger) return;
    finger = &data;
    DrawLast(Host());
    ScaleOverlay(1.1f);
}

void QuickSwipeButton::OnPointerUp(PointerData& data) {
    // Another finger lifted over the card does not release it.
    if (isResolved || finger.Get() != &data) return;
    finger = nullptr;
    ScaleOverlay(1);
    // Comes last, since the owner may resolve the card here, and by then it is no longer held.
    owner->OnButtonReleased(this, data.position.x);
}

void QuickSwipeButton::ScaleOverlay(float scale) { TweenScale(overlay, scale, SelectAnimationDuration); }

/// After the card itself has moved on.
void QuickSwipeButton::LateUpdate() {
    constexpr float snapSpeed = 0.5f, tilt = 16;
    if (isResolved) return;
    // Covers half of the remaining distance each frame: a face 100 away is then 50, 25 and 12.5
    // away. It moves in world space towards the finger, but in local space back to the card, which
    // may still be travelling.
    if (finger) overlay->SetPosition(Lerp(overlay->Position(), Vector3(finger->position), snapSpeed));
    else overlay->SetLocalPosition(Lerp(overlay->LocalPosition(), {}, snapSpeed));
    // The tilt grows with the finger's share of the width: a share of 0.5 gives -8, and without a
    // finger the face turns back upright.
    const float angle = finger ? -tilt * owner->ShareOfWidth(finger->position.x) : 0;
    overlay->SetLocalRotation(Slerp(overlay->LocalRotation(), Quaternion::Euler({0, 0, angle}), snapSpeed));
}

void QuickSwipeButton::Resolve() {
    // Set first: from here on pointer events and `LateUpdate` do nothing, so the face is not
    // pulled back while it falls.
    isResolved = true;
    finger = nullptr;
    Tweens::Kill(this);                                            // it stays where it is decided
    Host().GetOrAddComponent<CanvasGroup>()->SetBlocksRays(false); // the next one may lie below it
    TweenAlpha(ghostCanvasGroup, 0, SelectAnimationDuration);
    // Called once per axis, so each gets its own angle between -20 and 20.
    const auto any = [] { return Random::Range(-20.0f, 20.0f); };
    const auto fallen = Quaternion::Euler({any(), any(), any()});
    Tweens::To(overlay, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, fallen, SelectAnimationDuration);
    // The card goes only when the face has shrunk to nothing, as destroying it earlier would cut
    // the effects short.
    TweenScale(overlay, 0, SelectAnimationDuration)->OnComplete(Bind(this, [this] { Destroy(&Host()); }));
}

}
