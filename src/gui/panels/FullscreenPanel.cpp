/*
 * Slides, fades and flips a panel between its place and a side of the screen. `side` is what the
 * methods share: Place and Move set it to where the panel lies out of sight, Complete clears it
 * once a show has ended, and RectChanged uses it to work the place out anew. Places are offsets
 * from an anchored position of zero, which FillPlace sets at the start and Complete restores for a
 * panel that comes from a side.
 */
#include "gui/panels/FullscreenPanel.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Enums.h"

namespace merivo {

OffscreenPosition Opposite(OffscreenPosition origin) {
    switch (origin) {
        case OffscreenPosition::None:
            return OffscreenPosition::None;
        case OffscreenPosition::Right:
            return OffscreenPosition::Left;
        case OffscreenPosition::Left:
            return OffscreenPosition::Right;
        case OffscreenPosition::Bottom:
            return OffscreenPosition::Top;
        case OffscreenPosition::Top:
            return OffscreenPosition::Bottom;
    }
    ThrowUnknown("origin", origin);
}

void FullscreenPanel::Describe(TypeBuilder<FullscreenPanel>& type) {
    type.Field("useTransitionFade", &FullscreenPanel::useTransitionFade)
        .Field("moveDirection", &FullscreenPanel::offScreenOrigin) // in older scenes
        .Field("offScreenOrigin", &FullscreenPanel::offScreenOrigin)
        .Field("offScreenTarget", &FullscreenPanel::offScreenTarget)
        .Field("flipDirection", &FullscreenPanel::flipDirection)
        .Method("ShowInstant", &FullscreenPanel::ShowInstant)
        .Method("HideInstant", &FullscreenPanel::HideInstant);
}

// An offset of one panel size along a single axis. Below and above, the strip outside the safe
// area is added: with a panel 1000 high, a screen of 1100 and a safe area from 40 to 1060, Bottom
// gives -1040 and Top 1000 + 1100 - 1060 = 1040.
Vector2 FullscreenPanel::PlaceBeyond(OffscreenPosition position) const {
    const Vector2 size = RectTransform().Size();
    const merivo::Rect safe = Screen::SafeArea();
    switch (position) {
        case OffscreenPosition::None:
            return {};
        case OffscreenPosition::Right:
            return {size.x, 0};
        case OffscreenPosition::Left:
            return {-size.x, 0};
        case OffscreenPosition::Bottom:
            return {0, -size.y - safe.y};
        case OffscreenPosition::Top:
            return {0, size.y + Screen::Size().y - safe.Max().y};
    }
    ThrowUnknown("position", position);
}

Quaternion FullscreenPanel::HiddenRotation() const {
    switch (flipDirection) {
        case FlipDirection::None:
            return {};
        case FlipDirection::Horizontal:
            return Quaternion::Euler({90, 0, 0});
        case FlipDirection::Vertical:
            return Quaternion::Euler({0, 90, 0});
    }
    ThrowUnknown("flipDirection", flipDirection);
}

void FullscreenPanel::FillPlace() {
    RectTransform().SetSizeDelta({});
    RectTransform().SetAnchoredPosition({});
}

void FullscreenPanel::OnInitialize() {
    anchorMin = RectTransform().AnchorMin();
    anchorMax = RectTransform().AnchorMax();
    FillPlace();
    if (FadesOut()) GetCanvasGroup()->SetAlpha(0);
    if (DeactivateOnHide()) StopInput();
}

void FullscreenPanel::PutBeyond(OffscreenPosition position) {
    // What comes and goes in its place stays where others have moved it.
    if (side == OffscreenPosition::None && position == OffscreenPosition::None) return;
    // The side is stored along with the move, so RectChanged can later work out the offset for the
    // same side from the new size.
    RectTransform().SetAnchoredPosition(PlaceBeyond(side = position));
}

void FullscreenPanel::Place(Way way) {
    const bool shows = way == Way::Show;
    PutBeyond(shows ? OffscreenPosition::None : offScreenOrigin);
    Host().SetLocalRotation(shows ? Quaternion() : HiddenRotation());
    if (FadesOut()) GetCanvasGroup()->SetAlpha(shows ? 1 : 0);
}

// During a transition nothing is corrected here, since a tween may own the position; Complete
// allows for the new size at the end.
void FullscreenPanel::RectChanged() {
    if (State() == TransitionState::Hidden) PutBeyond(side);
}

void FullscreenPanel::Move(TweenSequence& movement, const Journey& journey) {
    const bool shows = journey.way == Way::Show;
    const float seconds = journey.Seconds();
    // A fresh show starts from its origin; one that turns round goes on from where the panel is.
    // `from` is read after this, so it names the side just taken, or the one an interrupted hide
    // was heading for.
    if (shows && !journey.turnsRound) Place(Way::Hide);
    const OffscreenPosition from = side;
    if (!shows) {
        side = offScreenTarget == OffscreenPosition::None ? offScreenOrigin : offScreenTarget;
        // With a target of its own the panel leaves from its exact place; otherwise it starts from
        // wherever it lies. Origin Right and target Left thus lead from zero to minus one width.
        if (!journey.turnsRound && offScreenTarget != OffscreenPosition::None) RectTransform().SetAnchoredPosition({});
    }

    const Vector2 end = shows ? Vector2() : PlaceBeyond(side);
    auto join = [&](const Ref<Tween>& tween) { movement.Join(Eased(tween, journey.way)); };
    // What comes and goes in its place, without a fade or a flip, does so at once.
    if (side != OffscreenPosition::None || from != OffscreenPosition::None)
        join(Tweens::To(Ref(&RectTransform()), &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition, end, seconds));
    if (flipDirection != FlipDirection::None)
        join(Tweens::To(Ref(&Host()), &SceneObject::LocalRotation, &SceneObject::SetLocalRotation,
                        shows ? Quaternion() : HiddenRotation(), seconds));
    if (FadesOut()) join(Fade(shows ? 1 : 0, {seconds, 0}));
}

void FullscreenPanel::Complete(Way way, const Action<>& onComplete) {
    Settle(way);
    if (way == Way::Show) {
        Host().SetActive(true); // also when it was switched off on the way
        if (offScreenOrigin != OffscreenPosition::None) {
            // Anchors first: the zero size and offset of FillPlace fill the space that the anchors
            // span.
            RectTransform().SetAnchorMin(anchorMin);
            RectTransform().SetAnchorMax(anchorMax);
            FillPlace();
        }
        side = OffscreenPosition::None;
        Host().SetLocalRotation({});
    } else PutBeyond(side); // the screen may have grown on the way
    TellEnd(way, onComplete);
    DeactivateHidden(); // unless somebody has shown it again
}

}
