/*
 * Turns the pointer events of one row into events that carry its present index, and shows by size,
 * tilt and order of drawing that the row is held. `hold` tells whether it is free, pressed or
 * dragged, and `carried` whether a drag was more than a tap. Down and begin drag take the row up;
 * up and end drag let it go, though it stays marked as held until FinishedMoving, which a slide
 * calls when it arrives. SetLocked ends a hold by the same steps.
 */
#include "minigames/portrait/answers/RankTextAlternativeButton.h"

#include "engine/input/EventSystem.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiRect.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/answers/RankList.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo::portrait {

void RankTextAlternativeButton::Describe(TypeBuilder<RankTextAlternativeButton>& type) {
    type.Needs<AnswerLook>()
        .Field("answerTextField", &RankTextAlternativeButton::answerTextField)
        .Field("result", &RankTextAlternativeButton::result)
        .Field("grip", &RankTextAlternativeButton::grip)
        .Refers(&RankTextAlternativeButton::startDrag)
        .Refers(&RankTextAlternativeButton::drag)
        .Refers(&RankTextAlternativeButton::endDrag)
        .Refers(&RankTextAlternativeButton::tapped)
        .Refers(&RankTextAlternativeButton::slide)
        .Property("Rank", &RankTextAlternativeButton::rank)
        .Property("FontSize", &RankTextAlternativeButton::fontSize)
        .Property("IsHeld", &RankTextAlternativeButton::isHeld);
}

// The finger

bool RankTextAlternativeButton::Heeds(const PointerData& data, const char* what) {
    if (data.id <= 0) return !isLocked;
    Console::Error(std::string("Ignoring multi touch ") + what, this);
    return false;
}

void RankTextAlternativeButton::OnPointerDown(PointerData& data) {
    if (!Heeds(data, "pointer down")) return;
    hold = Hold::Pressed;
    TakeUp();
}

static Ref<ScrollView> FindScroller(const SceneObject& row) {
    auto list = row.FindAbove<RankList>();
    return list ? list->FindScroller() : nullptr;
}

void RankTextAlternativeButton::OnPotentialDrag(PointerData& data) {
    // A row that wants the drag does without the threshold, so the slightest movement can begin
    // one; OnEndDrag therefore has to tell taps from drags.
    data.usesDragThreshold = !WantsDrag(data);
    if (auto view = FindScroller(Host())) view->OnPotentialDrag(data);
}

bool RankTextAlternativeButton::WantsDrag(const PointerData& data) const {
    if (!FindScroller(Host())) return true;
    if (isLocked) return false;
    // A finger must press within half the row's height to either side of the grip's centre: with a
    // row 160 high on the screen and the grip at x 500, a press at 570 drags and one at 590
    // doesn't.
    const float reach = GetScreenRect(*Host().Rect()).Size().y / 2;
    return !data.IsFinger() || !grip || std::abs(GetScreenRect(*grip).Center().x - data.pressPosition.x) <= reach;
}

void RankTextAlternativeButton::OnBeginDrag(PointerData& data) {
    if (!Heeds(data, "begin drag")) return;
    hold = Hold::Dragged;
    carried = data.IsByKeys() ? Carried::ByKeys : Carried::Hardly;
    if (slide) slide->Kill(); // it may still be on its way from the last drag
    startDrag.Invoke(index);
    Turn(-7);
    AudioManager::Instance()->PlayClipByName("RankAlternativeDrag");
}

void RankTextAlternativeButton::OnDrag(PointerData& data) {
    // A lock may have ended the drag and been lifted again while the finger still moves; what
    // follows then is ignored.
    if (!Heeds(data, "drag") || hold != Hold::Dragged) return;
    // Not taken back during this drag: a finger that returns to where it started has still
    // dragged.
    if (IsTapped() && EventSystem::HasWandered(data)) carried = Carried::ByFinger;
    const Vector2 place = Host().Position().Flat();
    desiredPosition = {place.x, place.y + data.delta.y};
    drag.Invoke(index);
}

void RankTextAlternativeButton::OnEndDrag(PointerData& data) {
    if (!Heeds(data, "end drag") || hold != Hold::Dragged) return;
    // Cleared before the event, as FinishedMoving does nothing while a finger holds the row.
    hold = Hold::None;
    Turn(0);
    endDrag.Invoke(index);
    AudioManager::Instance()->PlayClipByName("RankAlternativeDrop");
    if (IsTapped()) tapped.Invoke(index);
}

void RankTextAlternativeButton::OnPointerClick(PointerData& data) {
    if (data.id <= 0 && !isLocked) tapped.Invoke(index);
}

void RankTextAlternativeButton::OnPointerUp(PointerData& data) {
    if (!Heeds(data, "pointer up")) return;
    Lower();
    if (hold == Hold::Dragged) return; // the end of the drag follows
    hold = Hold::None;
    FinishedMoving();
}

void RankTextAlternativeButton::SetLocked(bool value) {
    // From here on Heeds turns the finger away, so its up and end drag do nothing; their work is
    // done below, without the sound and the tap.
    isLocked = value;
    if (!isLocked || hold == Hold::None) return;
    const bool wasDragged = std::exchange(hold, Hold::None) == Hold::Dragged;
    Lower();
    Turn(0);
    if (wasDragged) endDrag.Invoke(index);
    else FinishedMoving();
}

// What it does

void RankTextAlternativeButton::FinishedMoving() {
    if (hold != Hold::None || isPicked || !isHeld) return; // it may have been taken up again meanwhile
    isHeld.Set(this, false);
    // Siblings are drawn in order, so the others cover it again.
    Host().SetSiblingIndex(0);
}

void RankTextAlternativeButton::SetPicked(bool value) {
    // Unpicking only shrinks the row; it stays held until a slide or a caller comes to
    // FinishedMoving.
    isPicked = value;
    if (isPicked) TakeUp();
    else Lower();
}

void RankTextAlternativeButton::SlideTo(float y, float seconds) {
    if (slide) slide->Kill();
    auto* rect = Host().Rect(); // kept by the tween's target
    slide = Tweens::To<float>(
        Host(), [rect] { return rect->AnchoredPosition().y; },
        [rect](float value) { rect->SetAnchoredPosition({rect->AnchoredPosition().x, value}); }, y, seconds);
    // Wherever it arrives: others can push it on while it still falls into its place.
    slide->OnComplete(Bind<&RankTextAlternativeButton::FinishedMoving>(this));
}

void RankTextAlternativeButton::SlideOver(float y, float seconds) {
    DrawLast(Host());
    SlideTo(y, seconds);
    // For a row that wasn't held, FinishedMoving would return early and leave it on top.
    slide->OnComplete(Bind(this, [this] { Host().SetSiblingIndex(0); }));
}

void RankTextAlternativeButton::Turn(float degrees) {
    Tweens::To(Host(), &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, Quaternion::Euler({0, 0, degrees}),
               0.2f);
}

void RankTextAlternativeButton::TakeUp() {
    SetRank(std::to_string(index + 1));
    isHeld.Set(this, true);
    Resize(1.05f);
    DrawLast(Host());
}

Ref<Tween> RankTextAlternativeButton::Resize(float size) { return TweenScale(&Host(), size, 0.2f); }

void RankTextAlternativeButton::Lower() {
    // Asked when the tween ends, not now: a row that is pressed again or picked within the 0.2
    // seconds keeps its rank, while one just dropped from a drag, where `hold` is still Dragged at
    // this point, loses it.
    Resize(1)->OnComplete(Bind(this, [this] {
        if (hold == Hold::None && !isPicked) SetRank("");
    }));
}

void RankTextAlternativeButton::ShowCorrectHint() {
    if (result) result->Host().SetActive(true);
    AnswerLook::SetClass(result ? *result : *answerTextField, AnswerLook::StatusClass(IsInPlace()));
    auto look = GetComponent<AnswerLook>();
    look->HideSign();
    if (IsInPlace()) look->Mark(true); // the others go to their places
}

}
