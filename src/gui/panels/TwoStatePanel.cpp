/*
 * Moves a panel between a start layout, where it lies hidden, and an end layout, where it is
 * shown. `OnInitialize` works both out from the rectangle as it stands and from what was authored,
 * then puts the panel at the start. From then on `LayoutFor` tells where an end is now: `Place`
 * goes there at once, `Move` in tweens, and `LateUpdate` keeps a resting panel on the rectangle it
 * follows. Initialization has to come before the first move, since following a layout group writes
 * to both stored layouts.
 */
#include "gui/panels/TwoStatePanel.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

void TwoStatePanel::Describe(TypeBuilder<TwoStatePanel>& type) {
    // The document's "startRectData" and "endRectData" fill the authored members; the members of
    // those names are worked out from them later.
    type.Implements<IHasHome>()
        .Field("useSyncStart", &TwoStatePanel::useSyncStart)
        .Field("startRectData", &TwoStatePanel::authoredStart)
        .Field("useSyncEnd", &TwoStatePanel::useSyncEnd)
        .Field("endRectData", &TwoStatePanel::authoredEnd)
        .Field("startRectTransformReference", &TwoStatePanel::startRectTransformReference)
        .Field("endRectTransformReference", &TwoStatePanel::endRectTransformReference);
}

const Ref<UiRect>& TwoStatePanel::ReferenceFor(Way way) const {
    // An empty reference that outlives the call, as the result is returned by reference.
    static const Ref<UiRect> none;
    if (way == Way::Show) return useSyncEnd ? endRectTransformReference : none;
    return useSyncStart ? startRectTransformReference : none;
}

// Both ends need the same size and anchors, for a size delta counts from the anchors and gives
// another size under others. `LayoutFor` then takes the present size: a panel stored as 200 high
// that its content has made 260 slides at 260 and isn't pulled back to 200.
bool TwoStatePanel::KeepsItsSize() const {
    return !authoredStart.sizeDelta && !authoredEnd.sizeDelta && !useSyncStart && !useSyncEnd && startRectData &&
           endRectData && startRectData->sizeDelta == endRectData->sizeDelta &&
           startRectData->anchorMin == endRectData->anchorMin && startRectData->anchorMax == endRectData->anchorMax;
}

TwoStatePanel::Layout TwoStatePanel::LayoutFor(Way way) const {
    const UiRect* parent = ParentRectTransform();
    const bool shows = way == Way::Show;
    // Before initialization nothing may be stored yet; the authored parts are then laid over the
    // rectangle as it is now.
    auto& stored = shows ? endRectData : startRectData;
    RectTransformData data =
        stored ? *stored : (shows ? authoredEnd : authoredStart).Over(RectTransformData::Create(RectTransform()));
    // A followed rectangle replaces the whole layout. Its anchors belong to its own parent, so
    // they are converted for the panel's parent below.
    if (auto& reference = ReferenceFor(way)) {
        data = RectTransformData::Create(*reference);
        if (auto* above = reference->Host().Parent()) parent = above->Rect();
    } else if (KeepsItsSize()) data.sizeDelta = RectTransform().SizeDelta();
    return {data, parent, data.TransformAnchors(parent, ParentRectTransform())};
}

void TwoStatePanel::OnInitialize() {
    LogMethod("Init");
    if (useSyncStart && !startRectTransformReference) LogError("Start Rect reference is null!", this);
    else if (useSyncEnd && !endRectTransformReference) LogError("End Rect reference is null!", this);

    // Read before `Place` moves the panel away. Layouts that a setter has stored already are kept.
    home = RectTransformData::Create(RectTransform());
    if (!startRectData) startRectData = authoredStart.Over(*home);
    if (!endRectData) endRectData = authoredEnd.Over(*home);
    Place(Way::Hide);
}

void TwoStatePanel::SetHome(const RectTransformData& value) {
    // The running transition ends first, or its tweens would go on towards the old layout.
    if (auto running = sequence; running.Get()) running->Complete();
    value.Apply(RectTransform());
    if (!home) return; // it hasn't moved yet
    home = value;
    startRectData = authoredStart.Over(value);
    endRectData = authoredEnd.Over(value);
    Place(State() == TransitionState::Shown ? Way::Show : Way::Hide);
}

void TwoStatePanel::FollowLayoutGroup() {
    auto group = ParentRectTransform() ? ParentRectTransform()->GetComponent<LayoutGroup>() : nullptr;
    if (!group || !group->IsActiveAndEnabled() || RectTransform().layout.isIgnored) return;
    merivo::Layout::RebuildNow(*group->Host().Rect());
    auto place = RectTransformData::Create(RectTransform());
    // The end's pivot may differ from the present one, and the position is that of the pivot. With
    // a size of 100 and a pivot going from 0.5 to 1, it moves by 50, and the rectangle stays where
    // the group put it.
    place.anchoredPosition3D += Vector3(place.sizeDelta * (endRectData->pivot - place.pivot));
    auto take = [&](RectTransformData& data, const AuthoredRectData& authored) {
        if (!authored.anchorMin && !authored.anchorMax) data.SetAnchors({place.anchorMin, place.anchorMax});
        if (!authored.anchoredPosition3D) data.anchoredPosition3D = place.anchoredPosition3D;
        if (!authored.sizeDelta) data.sizeDelta = place.sizeDelta;
    };
    // The end takes all of the group's place, the start only what wasn't authored for it.
    take(*endRectData, {});
    take(*startRectData, authoredStart);
}

void TwoStatePanel::SyncTo(Way way) {
    const Layout layout = LayoutFor(way);
    if (!layout.parent)
        return LogError(
            std::string(way == Way::Show ? "end" : "start") + "RectTransformReference parent is not a RectTransform!",
            this);
    RectTransformData wanted = layout.data;
    wanted.SetAnchors(layout.anchors);
    wanted.scale = Host().LocalScale();
    wanted.Apply(RectTransform());
}

void TwoStatePanel::Place(Way way) {
    if (way == Way::Show) FollowLayoutGroup();
    const Layout layout = LayoutFor(way);
    RectTransformData wanted = layout.data;
    if (way == Way::Show) wanted.SetAnchors(layout.anchors);
    wanted.Apply(RectTransform());
    if (FadesOut()) GetCanvasGroup()->SetAlpha(way == Way::Show ? 1 : 0);
}

void TwoStatePanel::ShowInternal(Action<> onComplete, Transition transition) {
    LogMethod("Show");
    SlidingPanel::ShowInternal(std::move(onComplete), transition);
}

void TwoStatePanel::HideInternal(Action<> onComplete, Transition transition) {
    LogMethod("Hide");
    SlidingPanel::HideInternal(std::move(onComplete), transition);
}

void TwoStatePanel::Move(TweenSequence& movement, const Journey& journey) {
    const bool shows = journey.way == Way::Show;
    // A journey that turns round goes on from where the panel is; a rebuilt layout or a sync to
    // the start would make it jump.
    if (!journey.turnsRound) FollowLayoutGroup();
    if (shows && !journey.turnsRound) SyncTo(Way::Hide);

    // Anchors change at once, without a trace on the screen; the rest follows in time.
    const Layout layout = LayoutFor(journey.way);
    SetAnchorsWithoutMoving(RectTransform(), layout.anchors.min, layout.anchors.max, AnchorRange::Anywhere);
    const float seconds = journey.Seconds();
    auto join = [&](const Ref<Tween>& tween) { movement.Join(Eased(tween, journey.way)); };
    join(layout.data.TweenPosition(RectTransform(), seconds));
    for (auto& tween : layout.data.TweenShape(RectTransform(), seconds)) join(tween);
    if (FadesOut())
        join(Fade(shows ? 1 : 0, shows ? FadeSettings().ForShow(seconds) : FadeSettings().ForHide(seconds)));
}

void TwoStatePanel::Complete(Way way, const Action<>& onComplete) {
    LogMethod(way == Way::Show ? "OnShowComplete" : "OnHideComplete");
    // Inactive before anybody is told, so that a listener that shows the panel again isn't undone
    // afterwards.
    if (way == Way::Hide && DeactivateOnHide()) Host().SetActive(false);
    Settle(way);
    TellEnd(way, onComplete);
}

void TwoStatePanel::LateUpdate() {
    auto follow = [this](Way way) {
        auto& reference = ReferenceFor(way);
        if (reference && reference->Host().HasMoved()) SyncTo(way);
    };
    // Only at rest: during a transition the tweens move the rectangle, and a sync would fight
    // them.
    if (State() == TransitionState::Hidden) follow(Way::Hide);
    else if (State() == TransitionState::Shown) follow(Way::Show);
}

}
