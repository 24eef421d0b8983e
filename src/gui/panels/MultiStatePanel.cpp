/*
 * Moves one panel between listed positions and beyond the edges of the screen. Show, Hide and Move
 * note the goal in movingToPosition, tell the start, and then either jump or start a sequence;
 * both ways end in CompleteShow, CompleteHide or CompleteMove, where currentPosition catches up.
 * In both indices -1 stands for out of sight. The fade is a tween of its own beside the sequence,
 * and isAnimating keeps LateUpdate from following a target while a movement runs.
 */
#include "gui/panels/MultiStatePanel.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

// Multiplied by the scale factor of the canvas where it is used: at a factor of 2 the panel ends
// 20 beyond the edge.
static constexpr float gapBeyondEdge = 10;

void MultiStatePanel::Describe(TypeBuilder<MultiStatePanel>& type) {
    using Step = void (MultiStatePanel::*)();
    using Request = void (MultiStatePanel::*)(int);
    // The casts pick one overload each: `Request` the one that takes just an index, `Step` the one
    // without arguments.
    type.Field("useMaterialEasing", &MultiStatePanel::useMaterialEasing)
        .Field("showEasing", &MultiStatePanel::showEasing)
        .Field("hideEasing", &MultiStatePanel::hideEasing)
        .Field("moveEasing", &MultiStatePanel::moveEasing)
        .Field("showMaterialEasing", &MultiStatePanel::showMaterialEasing)
        .Field("hideMaterialEasing", &MultiStatePanel::hideMaterialEasing)
        .Field("moveMaterialEasing", &MultiStatePanel::moveMaterialEasing)
        .Field("positions", &MultiStatePanel::positions)
        .Field("defualtShowEdge", &MultiStatePanel::defaultShowEdge) // in older scenes
        .Field("defaultShowEdge", &MultiStatePanel::defaultShowEdge)
        .Field("defualtHideEdge", &MultiStatePanel::defaultHideEdge) // in older scenes
        .Field("defaultHideEdge", &MultiStatePanel::defaultHideEdge)
        .Field("disableMoveOnShowAndHide", &MultiStatePanel::disableMoveOnShowAndHide)
        .Field("startShowIndex", &MultiStatePanel::startShowIndex)
        .Field("arcingMoves", &MultiStatePanel::arcingMoves)
        .Refers(&MultiStatePanel::fadeTween)
        .Refers(&MultiStatePanel::moveStart)
        .Refers(&MultiStatePanel::moveComplete)
        .Property("CurrentPosition", &MultiStatePanel::CurrentPosition)
        .Property("MovingToPosition", &MultiStatePanel::MovingToPosition)
        .Property("IsAnimating", &MultiStatePanel::IsAnimating)
        .Property("DisableMoveOnShowAndHide", &MultiStatePanel::DisableMoveOnShowAndHide,
                  &MultiStatePanel::SetDisableMoveOnShowAndHide)
        .Property("DefaultShowEdge", &MultiStatePanel::DefaultShowEdge, &MultiStatePanel::SetDefaultShowEdge)
        .Property("DefaultHideEdge", &MultiStatePanel::DefaultHideEdge, &MultiStatePanel::SetDefaultHideEdge)
        .Property("UseMaterialEasing", &MultiStatePanel::UseMaterialEasing, &MultiStatePanel::SetUseMaterialEasing)
        .Property("ShowEasing", &MultiStatePanel::ShowEasing, &MultiStatePanel::SetShowEasing)
        .Property("HideEasing", &MultiStatePanel::HideEasing, &MultiStatePanel::SetHideEasing)
        .Property("MoveEasing", &MultiStatePanel::MoveEasing, &MultiStatePanel::SetMoveEasing)
        .Property("ShowMaterialEasing", &MultiStatePanel::ShowMaterialEasing, &MultiStatePanel::SetShowMaterialEasing)
        .Property("HideMaterialEasing", &MultiStatePanel::HideMaterialEasing, &MultiStatePanel::SetHideMaterialEasing)
        .Property("MoveMaterialEasing", &MultiStatePanel::MoveMaterialEasing, &MultiStatePanel::SetMoveMaterialEasing)
        .Method("Show", static_cast<Request>(&MultiStatePanel::Show), {"positionIndex"})
        .Method("Move", &MultiStatePanel::MoveToPosition, {"positionIndex"})
        .Method("NextPosition", static_cast<Step>(&MultiStatePanel::NextPosition))
        .Method("PreviousPosition", static_cast<Step>(&MultiStatePanel::PreviousPosition))
        .Method("SyncToPosition", &MultiStatePanel::SyncToPosition, {"positionIndex"});
}

void MultiStatePanel::OnInitialize() {
    LogMethod("Init");
    // One default entry makes sure that index 0 exists, on which the steps forwards and backwards
    // rely when they wrap round.
    if (positions.empty()) positions.emplace_back();
    // Must run before PutBeyond, since the layouts are completed from the rect as it lies now.
    for (auto& position : positions)
        if (!position.positionData)
            position.positionData = position.authored.Over(RectTransformData::Create(RectTransform()));
    if (!DeactivateOnHide()) PutBeyond(defaultShowEdge);
    SetAlpha(0);
    // A plain Show goes to hiddenFromIndex, so this decides where the panel first appears. A
    // startShowIndex of 5 with three positions gives 2.
    if (ShowOnStart()) hiddenFromIndex = std::clamp(startShowIndex, 0, static_cast<int>(positions.size()) - 1);
}

// Throws for an index outside the list. Show and Move call it early for that alone, so that a
// wrong index leaves their state untouched.
const PanelPosition& MultiStatePanel::At(int positionIndex) const {
    if (positionIndex < 0 || positionIndex >= static_cast<int>(positions.size()))
        throw ArgumentOutOfRangeException("positionIndex",
                                          "There is no position " + std::to_string(positionIndex) + ".");
    return positions[positionIndex];
}

// The parent of the position's target, or the panel's own parent where there is no such target.
// Move allows for null.
const UiRect* MultiStatePanel::GetPositionParent(int positionIndex) const {
    auto& target = At(positionIndex).positionTarget;
    return target && target->Host().Parent() ? target->Host().Parent()->Rect() : ParentRectTransform();
}

Ref<Canvas> MultiStatePanel::GetCanvas() const { return Host().FindAbove<Canvas>(Inactive::Include); }

// The layout's anchors refer to the parent of the position, so they are converted to the panel's
// own parent. They change without moving the panel, which lets a tween start from where it is; the
// rest of the layout is applied or tweened by the caller.
void MultiStatePanel::ApplyAnchors(int positionIndex, const RectTransformData& layout) {
    auto [min, max] = layout.TransformAnchors(GetPositionParent(positionIndex), ParentRectTransform());
    SetAnchorsWithoutMoving(RectTransform(), min, max, AnchorRange::Anywhere);
}

// Jumps to the layout only: currentPosition stays as it is and no event is told.
void MultiStatePanel::SyncToPosition(int positionIndex) {
    Initialize();
    const RectTransformData layout = At(positionIndex).GetRectData();
    ApplyAnchors(positionIndex, layout);
    layout.ApplyWithoutAnchors(RectTransform());
}

void MultiStatePanel::LateUpdate() {
    // The list may have become shorter: index 4 with three positions becomes 2, and an empty list
    // gives -1, which ends the update in the next line.
    currentPosition = std::min(currentPosition, static_cast<int>(positions.size()) - 1);
    if (currentPosition < 0 || isAnimating) return;
    auto& target = positions[currentPosition].positionTarget;
    if (target && target->Host().HasMoved()) SyncToPosition(currentPosition);
}

// Transitions

Ref<Tween> MultiStatePanel::Eased(const Ref<Tween>& tween, Easing easing, MaterialEasing materialEasing) const {
    // Without useMaterialEasing the material curve is withheld, so that just the plain easing is
    // handed on.
    return SupervisedPanelBase::Eased(tween, easing, useMaterialEasing ? std::optional(materialEasing) : std::nullopt);
}

// A running fade would overwrite the value in its next step, so it is killed first.
void MultiStatePanel::SetAlpha(float alpha) {
    if (fadeTween) fadeTween->Kill();
    if (FadesOut()) GetCanvasGroup()->SetAlpha(alpha);
}

// Kills the old fade first, so that two never work on the same alpha. As the fade is not part of
// the sequence, it needs its own time setting and easing.
void MultiStatePanel::StartFade(Way way, float seconds) {
    if (fadeTween) fadeTween->Kill();
    if (!FadesOut()) return;
    const bool shows = way == Way::Show;
    fadeTween = Fade(shows ? 1 : 0, shows ? FadeSettings().ForShow(seconds) : FadeSettings().ForHide(seconds));
    fadeTween->SetUnscaled(IgnoreTimeScale());
    if (shows) Eased(fadeTween, showEasing, showMaterialEasing);
    else Eased(fadeTween, hideEasing, hideMaterialEasing);
}

// The caller adds its tweens to the returned sequence afterwards. `complete` must lead to one of
// the Complete methods, as they clear isAnimating and let go of the sequence.
TweenSequence& MultiStatePanel::StartMovement(Action<> complete) {
    isAnimating = true;
    sequence = Tweens::Sequence(this);
    sequence->SetUnscaled(IgnoreTimeScale());
    sequence->OnComplete(std::move(complete));
    return *sequence;
}

// Returns to the position from which the panel was last hidden.
void MultiStatePanel::ShowInternal(Action<> onComplete, Transition transition) {
    Show(hiddenFromIndex, defaultShowEdge, std::move(onComplete), transition);
}

void MultiStatePanel::HideInternal(Action<> onComplete, Transition transition) {
    Hide(defaultHideEdge, std::move(onComplete), transition);
}

void MultiStatePanel::Show(int positionIndex, ScreenEdge fromEdge, Action<> onComplete, Transition transition) {
    Initialize();
    LogMethod("Show");
    At(positionIndex); // before anything changes
    if (IsUnderWay(Way::Show, onComplete, transition)) return;

    float seconds = transition.SecondsOr(TransitionDuration());
    const bool turnsRound = State() == TransitionState::HideTransition;
    // Read before the show replaces the sequence of the hide. With 0.5 s asked for and 0.2 s of
    // the hide gone, 0.3 s are left; if more has gone than was asked for, it is 0.
    if (turnsRound && sequence.Get() && !disableMoveOnShowAndHide)
        seconds = std::max(0.0f, seconds - sequence->Elapsed());
    LeaveTransition(Way::Show);
    movingToPosition = positionIndex;
    UpdateTransitionState(TransitionState::ShowTransition);
    // A false answer ends the request here, before the panel is switched on or placed.
    if (!TellStart(moveStart, -1, positionIndex) || !TellStart(Way::Show)) return;
    CoverWhatIsBehind();
    Host().SetActive(true);
    const RectTransformData layout = At(positionIndex).GetRectData();
    ApplyAnchors(positionIndex, layout);
    if (transition.IsInstant()) {
        layout.ApplyWithoutAnchors(RectTransform());
        SetAlpha(1);
        return CompleteShow(onComplete);
    }

    GetCanvasGroup()->SetInteractable(false);
    // The layout comes before PutBeyond, which measures the panel's bounds and needs the final
    // size. A panel that turns round is left where it is and tweens from there.
    if (!turnsRound) {
        layout.ApplyWithoutAnchors(RectTransform());
        if (!disableMoveOnShowAndHide) PutBeyond(fromEdge);
    }
    StartFade(Way::Show, seconds);
    auto& movement = StartMovement(Bind(this, [this, onComplete] { CompleteShow(onComplete); }));
    auto join = [&](const Ref<Tween>& tween) { movement.Join(Eased(tween, showEasing, showMaterialEasing)); };
    // Without movement an interval as long as the fade keeps the sequence running, so that
    // CompleteShow waits until the panel is fully visible.
    if (disableMoveOnShowAndHide) {
        if (FadesOut()) movement.AppendInterval(FadeSettings().ForShow(seconds).Total());
    } else {
        join(layout.TweenPosition(RectTransform(), seconds));
        // A fresh show already has its final shape; only one that turns round may have been caught
        // between two.
        if (turnsRound)
            for (auto& tween : layout.TweenShape(RectTransform(), seconds)) join(tween);
    }
    if (turnsRound) TellInterrupted();
}

// The sequence, isAnimating and currentPosition are brought up to date before anybody is told, so
// that a listener finds the panel at its new position and can make the next request.
void MultiStatePanel::CompleteShow(const Action<>& onComplete) {
    LogMethod("OnShowComplete");
    sequence = nullptr;
    isAnimating = false;
    currentPosition = movingToPosition;
    Settle(Way::Show);
    Tell(moveComplete, -1, currentPosition);
    TellEnd(Way::Show, onComplete);
}

void MultiStatePanel::Hide(ScreenEdge beyondEdge, Action<> onComplete, Transition transition) {
    Initialize();
    LogMethod("Hide");
    if (IsUnderWay(Way::Hide, onComplete, transition)) return;

    const bool turnsRound = State() == TransitionState::ShowTransition;
    // Taken from movingToPosition, because currentPosition is still -1 during a first show: hidden
    // on the way to 2, the panel comes back to 2. The next line overwrites the value, so the order
    // matters.
    hiddenFromIndex = std::max(movingToPosition, 0);
    movingToPosition = -1;
    StopSequence();
    UpdateTransitionState(TransitionState::HideTransition);
    if (!TellStart(moveStart, currentPosition, -1) || !TellStart(Way::Hide)) return;
    StopInput();
    if (transition.IsInstant()) {
        if (!disableMoveOnShowAndHide) PutBeyond(beyondEdge);
        SetAlpha(0);
        return CompleteHide(onComplete);
    }

    GetCanvasGroup()->SetInteractable(false);
    const float seconds = transition.SecondsOr(TransitionDuration());
    StartFade(Way::Hide, seconds);
    auto& movement = StartMovement(Bind(this, [this, onComplete] { CompleteHide(onComplete); }));
    // The goal is worked out once, from the bounds at this moment. Where the panel does not move,
    // the interval makes CompleteHide wait for the fade, as in Show.
    if (!disableMoveOnShowAndHide)
        movement.Join(Eased(Tweens::To(Ref(&Host()), &SceneObject::Position, &SceneObject::SetPosition,
                                       GetWorldPositionBeyondScreenEdge(beyondEdge, gapBeyondEdge), seconds),
                            hideEasing, hideMaterialEasing));
    else if (FadesOut()) movement.AppendInterval(FadeSettings().ForHide(seconds).Total());
    if (turnsRound) TellInterrupted();
}

void MultiStatePanel::CompleteHide(const Action<>& onComplete) {
    LogMethod("OnHideComplete");
    sequence = nullptr;
    isAnimating = false;
    // The old index is kept for moveComplete, which tells both where the panel was and that it is
    // now nowhere.
    const int before = std::exchange(currentPosition, -1);
    ResetCanvasGroup();
    // A panel that stays active must not catch input while out of sight; this comes after
    // ResetCanvasGroup to have the last word.
    if (DeactivateOnHide()) Host().SetActive(false);
    else GetCanvasGroup()->SetBlocksRays(false);
    UpdateTransitionState(TransitionState::Hidden);
    Tell(moveComplete, before, -1);
    TellEnd(Way::Hide, onComplete);
}

void MultiStatePanel::Move(int positionIndex, Action<> onComplete, Transition transition) {
    Initialize();
    LogMethod("Move");
    At(positionIndex);
    // A panel that is hidden or on its way out has no place to move from, so it is shown at the
    // position instead.
    if (!IsShownOrInShowTransision()) return Show(positionIndex, defaultShowEdge, std::move(onComplete), transition);
    // Both indices must match. On the way from 1 to 2 a request for 1 finds currentPosition 1 but
    // movingToPosition 2, and turns the panel back.
    if (positionIndex == currentPosition && positionIndex == movingToPosition) {
        LogInfo("Ignoring move, panel is already at position " + std::to_string(positionIndex) + ".", this);
        return onComplete();
    }

    StopSequence();
    movingToPosition = positionIndex;
    if (!TellStart(moveStart, currentPosition, positionIndex)) return;
    const RectTransformData layout = At(positionIndex).GetRectData();
    ApplyAnchors(positionIndex, layout);
    if (transition.IsInstant()) {
        layout.ApplyWithoutAnchors(RectTransform());
        return CompleteMove(onComplete);
    }

    const float seconds = transition.SecondsOr(TransitionDuration());
    auto& movement = StartMovement(Bind(this, [this, layout, onComplete] {
        layout.ApplyWithoutAnchors(RectTransform()); // an arc leads to where that was when it began
        CompleteMove(onComplete);
    }));
    auto join = [&](const Ref<Tween>& tween) { movement.Join(Eased(tween, moveEasing, moveMaterialEasing)); };
    // An arc needs the goal as a world position, which takes a parent to work out; without one the
    // panel goes straight. Size and shape change alongside in either case.
    auto* parent = GetPositionParent(positionIndex);
    join(arcingMoves && parent ? TweenAlongArc(layout.GetWorldPosition(*parent), seconds)
                               : layout.TweenPosition(RectTransform(), seconds));
    for (auto& tween : layout.TweenShape(RectTransform(), seconds)) join(tween);
}

// May also end a show that the move cut short, which is why it sets the state to Shown and calls
// TellInterrupted.
void MultiStatePanel::CompleteMove(const Action<>& onComplete) {
    LogMethod("OnMoveComplete");
    sequence = nullptr;
    isAnimating = false;
    const int before = std::exchange(currentPosition, movingToPosition);
    ResetCanvasGroup();
    UpdateTransitionState(TransitionState::Shown);
    Tell(moveComplete, before, currentPosition);
    onComplete();
    TellInterrupted();
}

void MultiStatePanel::ShowDelayed(float delaySeconds, int positionIndex, ScreenEdge fromEdge, Action<> onComplete,
                                  Transition transition) {
    LogMethod("ShowDelayed");
    // The index is checked when Show runs, so a wrong one throws after the delay and not here.
    Execute::Delayed(delaySeconds, Bind(this, [=, this] { Show(positionIndex, fromEdge, onComplete, transition); }));
}

void MultiStatePanel::HideDelayed(float delaySeconds, ScreenEdge beyondEdge, Action<> onComplete,
                                  Transition transition) {
    LogMethod("HideDelayed");
    Execute::Delayed(delaySeconds, Bind(this, [=, this] { Hide(beyondEdge, onComplete, transition); }));
}

void MultiStatePanel::MoveDelayed(float delaySeconds, int positionIndex, Action<> onComplete, Transition transition) {
    LogMethod("MoveDelayed");
    // Whether this moves the panel or shows it depends on its state when the delay is over.
    Execute::Delayed(delaySeconds, Bind(this, [=, this] { Move(positionIndex, onComplete, transition); }));
}

// A position under way counts as reached, so that quick steps add up: during a move from 0 to 1
// the next step leads to 2. As currentPosition is changed too, Move then tells 1 as its start.
// During a hide movingToPosition is -1 and the old position stays.
int MultiStatePanel::PositionToStepFrom() {
    Initialize();
    if (isAnimating && movingToPosition >= 0) currentPosition = movingToPosition;
    return currentPosition;
}

void MultiStatePanel::NextPosition(Action<> onComplete, AtEnd atEnd, Transition transition) {
    LogMethod("NextPosition");
    // Out of sight the position is -1, so the first step leads to 0. With three positions, 2 leads
    // to 3, which hides the panel or wraps to 0.
    int next = PositionToStepFrom() + 1;
    if (next >= static_cast<int>(positions.size())) {
        if (atEnd == AtEnd::Hide) return Hide(defaultHideEdge, std::move(onComplete), transition);
        next = 0;
    }
    Move(next, std::move(onComplete), transition);
}

void MultiStatePanel::PreviousPosition(Action<> onComplete, AtEnd atEnd, Transition transition) {
    LogMethod("PreviousPosition");
    int previous = PositionToStepFrom() - 1;
    // Position 0 gives -1 and a hidden panel -2; both hide the panel or wrap to the last position.
    // With a single position the wrapped move is ignored and just calls back.
    if (previous < 0) {
        if (atEnd == AtEnd::Hide) return Hide(defaultHideEdge, std::move(onComplete), transition);
        previous = static_cast<int>(positions.size()) - 1;
    }
    Move(previous, std::move(onComplete), transition);
}

// Geometry

void MultiStatePanel::PutBeyond(ScreenEdge edge) {
    Host().SetPosition(GetWorldPositionBeyondScreenEdge(edge, gapBeyondEdge));
}

// Measures to the middle of each edge, not to the nearest point on it. On a screen of 1000 by 2000
// a panel at (300, 1500) is about 583 from the left and 539 from the top, so Top wins although the
// left edge itself is nearer. Right wins a tie with Left, and Top one with Bottom.
ScreenEdge MultiStatePanel::ClosestEdge() const {
    const Vector2 size = Screen::Size(), place = Host().Position().Flat();
    const float left = Distance(place, {0, size.y / 2}), top = Distance(place, {size.x / 2, size.y});
    const float right = Distance(place, {size.x, size.y / 2}), bottom = Distance(place, {size.x / 2, 0});
    if (left < std::min({top, right, bottom})) return ScreenEdge::Left;
    if (right < std::min(top, bottom)) return ScreenEdge::Right;
    return bottom < top ? ScreenEdge::Bottom : ScreenEdge::Top;
}

Rect MultiStatePanel::GetBounds() const { return GetScreenRect(RectTransform()); }

// Shifts the present place along one axis until the bounds are clear of the edge. With bounds from
// x 100 to 400 and a gap of 10, Left moves by -410, so the right side ends at -10. Screen
// distances are added to a world position, which requires a canvas where both have the same units.
Vector3 MultiStatePanel::GetWorldPositionBeyondScreenEdge(ScreenEdge edge, float padding) const {
    const Vector2 screen = Screen::Size();
    const merivo::Rect bounds = GetBounds();
    auto canvas = GetCanvas();
    const float gap = padding * (canvas ? canvas->ScaleFactor() : 1);
    Vector3 place = Host().Position();
    switch (edge == ScreenEdge::Closest ? ClosestEdge() : edge) {
        case ScreenEdge::Left:
            place.x -= bounds.Max().x + gap;
            return place;
        case ScreenEdge::Top:
            place.y += screen.y - bounds.y + gap;
            return place;
        case ScreenEdge::Right:
            place.x += screen.x - bounds.x + gap;
            return place;
        case ScreenEdge::Bottom:
            place.y -= bounds.Max().y + gap;
            return place;
        case ScreenEdge::Closest:
            // ClosestEdge names a real side, so Closest is already replaced before the switch.
            break;
    }
    ThrowUnknown("edge", edge);
}

// The corner towards which the arc bends. Going up, the panel sets out sideways and arrives
// vertically; going down, it is the reverse. On a level path the corner falls on the start, which
// makes the way straight.
Vector3 MultiStatePanel::GetBezierControlPoint(Vector3 endPoint) const {
    const Vector3 start = Host().Position();
    const float z = (start.z + endPoint.z) / 2;
    return endPoint.y > start.y ? Vector3(endPoint.x, start.y, z) : Vector3(start.x, endPoint.y, z);
}

// A quadratic curve whose weights add up to 1. From (0, 0) to (100, 200) with the control point
// (100, 0), half way is (75, 50). Through the clamp an easing that overshoots stops at the end
// point.
Vector3 MultiStatePanel::GetPoint(Vector3 start, Vector3 control, Vector3 end, float t) {
    t = Clamp01(t);
    const float u = 1 - t;
    return start * (u * u) + control * (2 * u * t) + end * (t * t);
}

// Tweens a share from 0 to 1, so the easing acts on progress along the curve. Start, control and
// end points are fixed when the tween is made; a goal that moves meanwhile does not bend the arc.
Ref<Tween> MultiStatePanel::TweenAlongArc(Vector3 end, float seconds) const {
    SceneObject* object = &Host(); // kept by the tween's reference to its target
    auto place = [object, start = object->Position(), control = GetBezierControlPoint(end), end](float share) {
        object->SetPosition(GetPoint(start, control, end, share));
    };
    return Tweens::To<float>(Ref(object), [] { return 0.0f; }, place, 1, seconds);
}

}
