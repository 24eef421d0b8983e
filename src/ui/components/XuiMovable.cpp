/*
 * Moves a UI panel between places, by tween or at once, and runs a slide show of such panels. A
 * place given as index, name, rectangle or preset is first resolved to a preset; an unknown one
 * rejects the promise before anything is touched. The preset then supplies the anchors, applied
 * first, and the remaining shape, tweened or set. A new move ends the running one, which resolves
 * the promise of that one too. A leaving panel is hidden on arrival only if the shared hiding flag
 * is still set, so methods that show the panel clear the flag first.
 */
#include "ui/components/XuiMovable.h"

#include "foundation/extensions/Rects.h"

namespace merivo {

using ExpandedPosition = XuiMovable::ExpandedPosition;

void RectTransformPreset::Describe(TypeBuilder<RectTransformPreset>& type) {
    type.Field("name", &RectTransformPreset::name)
        .Field("trackTransform", &RectTransformPreset::trackTransform)
        .Field("targetPosition", &RectTransformPreset::targetPosition)
        .Field("positionData", &RectTransformPreset::authored);
}

// A followed rectangle is read anew on each call, so two calls can differ when it moves in
// between. Otherwise data set by code wins over the authored data, which is what presets loaded
// from a scene use.
RectTransformData RectTransformPreset::GetRectData() const {
    if (trackTransform && targetPosition) return RectTransformData::Create(*targetPosition);
    return positionData.value_or(authored.Over({}));
}

void XuiMovable::Describe(TypeBuilder<XuiMovable>& type) {
    using Self = XuiMovable;
    type.Implements<IHasHome>()
        .Field("customEasing", &Self::customEasing)
        .Field("showEasing", &Self::showEasing)
        .Field("hideEasing", &Self::hideEasing)
        .Field("resizeToPreset", &Self::resizeToPreset)
        .Field("movableType", &Self::movableType)
        .Field("twoStatePresets", &Self::twoStatePresets)
        .Field("multiStatePresets", &Self::multiStatePresets)
        .Field("presets", &Self::olderPresets) // in older scenes
        .Field("startPreset", &Self::startPreset)
        .Field("onMoveStart", &Self::onMoveStart)
        .Field("onMoveEnd", &Self::onMoveEnd)
        .Refers(&Self::moveTween)
        .Property("ShowEasing", &Self::ShowEasing, &Self::SetShowEasing)
        .Property("HideEasing", &Self::HideEasing, &Self::SetHideEasing);
}

// Built on first use, when the panel's present rectangle is also kept as home. Authored presets
// are copied, so later changes to the authored lists have no effect here. With nothing authored,
// home itself becomes the one place, at index 0, so the returned list has at least one entry.
std::vector<XuiMovable::Preset>& XuiMovable::Presets() {
    if (presets.empty()) {
        home = RectTransformData::Create(RectTransform());
        for (auto& preset : AuthoredPresets()) presets.push_back(std::make_shared<RectTransformPreset>(preset));
        if (presets.empty()) presets.push_back(std::make_shared<RectTransformPreset>(*home));
    }
    return presets;
}

void XuiMovable::SetHome(const RectTransformData& value) {
    // A tween still running would write over the new rectangle.
    EndMove();
    value.Apply(RectTransform());
    // Presets will take the rectangle just applied as home when it is first called.
    if (!home) return; // it hasn't moved yet
    home = value;
    // With nothing authored, the first preset is the copy of home that Presets made, so it has to
    // change along with home.
    if (AuthoredPresets().empty()) presets.front()->positionData = value;
    // The panel belongs at its current preset rather than at home, so that place is put back on
    // top.
    if (currentPreset >= 0) Apply(*presets[currentPreset]);
}

void XuiMovable::OnAwake() {
    BaseClass::OnAwake();
    // Calling Presets here captures home before the start preset can move the panel, also when
    // startPreset is out of range and nothing is applied.
    const auto count = static_cast<int>(Presets().size());
    if (startPreset < 0 || startPreset >= count) return;
    currentPreset = startPreset;
    Apply(*presets[currentPreset]);
}

void XuiMovable::OnDestroyed() {
    BaseClass::OnDestroyed();
    onMoveStart.RemoveAllListeners();
    onMoveEnd.RemoveAllListeners();
}

Promise<> XuiMovable::Show() { return movableType == MovableType::TwoState ? ShowAndMoveTo(0) : XuiShowable::Show(); }

Promise<> XuiMovable::Hide() { return movableType == MovableType::TwoState ? MoveToAndHide(1) : XuiShowable::Hide(); }

// The problem text is written before each search and matters only when the result is null. Looking
// up a target rectangle adds it to the known places if no match is there yet. A preset is handed
// back as it is, known or not, and a null one counts as missing.
XuiMovable::Preset XuiMovable::Find(const Place& place, std::string& problem) {
    auto& known = Presets();
    if (auto* name = std::get_if<std::string>(&place)) {
        problem = "Preset with name " + *name + " does not exist!";
        auto found = std::ranges::find(known, *name, [](auto& preset) { return preset->name; });
        return found == known.end() ? nullptr : *found;
    }
    problem = "Index does not exist!";
    if (auto* target = std::get_if<Target>(&place))
        return target->rect ? AddRectTransformTarget(target->rect, target->isTracked) : nullptr;
    if (auto* preset = std::get_if<Preset>(&place)) return *preset;
    const int index = std::get<int>(place);
    return index >= 0 && index < static_cast<int>(known.size()) ? known[index] : nullptr;
}

// Returns the known place for the rectangle or appends a new one. A followed rectangle is matched
// by identity, any other by the name of its host alone, so a known place of that name is returned
// with its own stored data. New places go to the end, which keeps the existing indexes valid.
XuiMovable::Preset XuiMovable::AddRectTransformTarget(const Ref<UiRect>& target, bool trackTarget) {
    auto& known = Presets();
    for (auto& preset : known)
        if (trackTarget ? preset->targetPosition == target : preset->name == target->Host().Name()) return preset;
    auto added = std::make_shared<RectTransformPreset>(RectTransformData::Create(*target));
    added->trackTransform = trackTarget;
    if (trackTarget) added->targetPosition = target;
    else added->name = target->Host().Name();
    known.push_back(added);
    return added;
}

// Tells whether there is anything to do, and records the place as current before the move has
// begun. With currentPreset 0, entering index 1 stores 1 and gives true; entering 1 again gives
// false, unless the preset is followed, since its rectangle may have moved meanwhile. A preset
// outside the list gives true and leaves currentPreset alone.
bool XuiMovable::Enter(const Preset& preset) {
    auto& known = Presets();
    auto found = std::ranges::find(known, preset);
    if (found == known.end()) return true;
    int index = static_cast<int>(found - known.begin());
    return std::exchange(currentPreset, index) != index || preset->trackTransform;
}

// Anchors are relative to a parent, so those taken from a rectangle under another parent are
// converted from that parent to the panel's own. Without such a rectangle both are the same.
void XuiMovable::ApplyAnchors(const RectTransformPreset& preset) {
    auto* parent = ParentRectTransform();
    auto* from = preset.targetPosition && preset.targetPosition->Host().Parent()
                     ? preset.targetPosition->Host().Parent()->Rect()
                     : parent;
    auto anchors = preset.GetRectData().TransformAnchors(from, parent);
    SetAnchorsWithoutMoving(RectTransform(), anchors.min, anchors.max, AnchorRange::Anywhere);
}

void XuiMovable::Apply(const RectTransformPreset& preset) {
    ApplyAnchors(preset);
    ApplyRest(preset);
}

void XuiMovable::ApplyRest(const RectTransformPreset& preset) {
    RectTransformContainer::Apply(preset.GetRectData(), RectTransform(), false, resizeToPreset);
}

// The single gate for callers that pass a Place: the action receives a preset that isn't null, or
// doesn't run at all and the problem text goes into the rejection.
template <class Action>
Promise<> XuiMovable::With(const Place& place, Action action) {
    std::string problem;
    if (auto preset = Find(place, problem)) return action(preset);
    return Promise<>::Rejected(Exception(problem));
}

void XuiMovable::EndMove() {
    // The field is emptied before the kill, because the kill callback tells listeners, and a move
    // begun by one of them must not find the dying tween here.
    if (auto running = std::exchange(moveTween, nullptr)) running->Kill();
}

Promise<> XuiMovable::MoveTo(const Place& place) {
    return With(place, [&](const Preset& preset) { return MoveTo(preset); });
}

// A listed place that is already current resolves at once, without touching a running tween.
// Otherwise the old move ends first, so its onMoveEnd comes before the new onMoveStart. The
// entering flag only chooses between showEasing and hideEasing, and has no effect without
// customEasing.
Promise<> XuiMovable::MoveTo(const Preset& preset, bool entering) {
    if (!Enter(preset)) return Promise<>::Resolved();
    Promise<> promise;
    EndMove();
    onMoveStart.Invoke();
    ApplyAnchors(*preset);

    auto data = preset->GetRectData();
    auto [size, rotation, pivot, scale] = data.TweenShape(RectTransform(), TransitionDuration());
    auto sequence = Tweens::Sequence(this);
    std::vector<Ref<Tween>> parts{rotation, pivot, data.TweenPosition(RectTransform(), TransitionDuration()), scale};
    // TweenShape has made the size tween in any case. When the size is to stay, it must be killed,
    // or it would run on its own outside the sequence.
    if (resizeToPreset) parts.push_back(size);
    else size->Kill();
    for (auto& part : parts) {
        if (customEasing) part->SetEase(TweenEnumConverter::AsTweenEase(entering ? showEasing : hideEasing));
        // Inserted at time 0, the parts all run side by side rather than one after the other.
        sequence->Insert(0, part);
    }
    promise.OwedBy(this);
    // Resolving on kill rather than on completion lets a move that EndMove stops resolve as well.
    // The field is cleared before onMoveEnd, since clearing it afterwards would lose the tween of
    // a move that a listener has started.
    sequence->OnKill(Bind(this, [this, promise] {
        moveTween = {};
        onMoveEnd.Invoke(); // listeners may begin the next one
        promise.Resolve();
    }));
    moveTween = sequence;
    return promise;
}

Promise<> XuiMovable::PositionAt(const Place& place) {
    return With(place, [&](const Preset& preset) { return PositionAt(preset); });
}

// Listeners get both the start and the end event although no time passes, so they needn't tell a
// jump from a move.
Promise<> XuiMovable::PositionAt(const Preset& preset) {
    if (!Enter(preset)) return Promise<>::Resolved();
    EndMove(); // it would carry the panel on
    ApplyAnchors(*preset);
    onMoveStart.Invoke();
    ApplyRest(*preset);
    onMoveEnd.Invoke();
    return Promise<>::Resolved();
}

Promise<> XuiMovable::ShowAt(const Place& place) {
    return With(place, [&](const Preset& preset) {
        // Cleared before PositionAt, which ends a running leave; the continuation of that leave
        // would otherwise hide the panel again.
        isHiding = false;
        // Hidden first, so that the jump to the new place isn't seen.
        Show(false, Transition::Instant());
        PositionAt(preset);
        return Show(true, Transition());
    });
}

Promise<> XuiMovable::ShowAndMoveTo(const Place& place) {
    return With(place, [&](const Preset& preset) {
        // The fade isn't awaited: it runs along with the move, and the returned promise is that of
        // the move.
        if (!IsShown()) Show(true, Transition());
        isHiding = false;
        return MoveTo(preset, true);
    });
}

// A panel that isn't shown is put there at once, as there is nothing to animate or hide.
Promise<> XuiMovable::MoveToAndHide(const Place& place) {
    return With(place,
                [&](const Preset& preset) { return IsShown() ? LeaveTo(preset, Transition()) : PositionAt(preset); });
}

Promise<> XuiMovable::LeaveTo(const Preset& preset, Transition transition) {
    // Set before MoveTo, which can return a promise that is already resolved. Any method that
    // clears the flag on the way turns the final hide into nothing.
    isHiding = true;
    return MoveTo(preset, false).Then(this, [this, transition] {
        if (std::exchange(isHiding, false)) Show(false, transition);
    });
}

// Each call makes a preset that isn't in the list, so Enter lets it through every time and
// currentPreset stays as it was.
XuiMovable::Preset XuiMovable::GetExpandedPreset(ExpandedPosition position) const {
    struct Layout {
        Vector2 anchorMin, anchorMax, pivot, share;
    };
    // Rows follow the order of ExpandedPosition. For Left, both x anchors are 0 and the pivot's x
    // is 1, so the panel's right side lies on the parent's left edge, just outside. The share says
    // which parent dimension goes into sizeDelta: a parent of 800 by 600 gives (800, 0), as the
    // anchors already stretch the height.
    static const Layout layouts[] = {{{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}},
                                     {{0, 0}, {0, 1}, {1, 0.5f}, {1, 0}},
                                     {{1, 0}, {1, 1}, {0, 0.5f}, {1, 0}},
                                     {{0, 1}, {1, 1}, {0.5f, 0}, {0, 1}},
                                     {{0, 0}, {1, 0}, {0.5f, 1}, {0, 1}}};
    // A value outside the enum falls back to Center, and a negative one becomes huge in the cast
    // and does the same.
    auto& layout = layouts[static_cast<size_t>(position) < std::size(layouts) ? static_cast<size_t>(position) : 0];
    RectTransformData data;
    data.anchorMin = layout.anchorMin;
    data.anchorMax = layout.anchorMax;
    data.pivot = layout.pivot;
    if (auto parent = Host().Parent() ? Host().Parent()->FindAbove<UiRect>(Inactive::Include) : nullptr) {
        data.sizeDelta = parent->Size() * layout.share;
        data.localRotation = parent->Host().LocalRotation();
    }
    return std::make_shared<RectTransformPreset>(data);
}

// From the centre there is no way to travel, so the panel fades in where it is. From an edge it is
// made visible at once while still outside, then slides in.
Promise<> XuiMovable::ShowExpanded(ExpandedPosition enterFrom) {
    isHiding = false;
    PositionAtExpanded(enterFrom);
    if (enterFrom == ExpandedPosition::Center) return Show(true, Transition());
    Show(true, Transition::Instant());
    return MoveTo(GetExpandedPreset(ExpandedPosition::Center), true);
}

// A panel that isn't shown is left where it is. The final hide is instant, because after leaving
// over an edge nothing remains to fade.
Promise<> XuiMovable::HideExpanded(ExpandedPosition exitEdge) {
    return IsShown() ? LeaveTo(GetExpandedPreset(exitEdge), Transition::Instant()) : Promise<>::Resolved();
}

void XuiMovableSlideShow::Describe(TypeBuilder<XuiMovableSlideShow>& type) {
    using Self = XuiMovableSlideShow;
    type.Field("direction", &Self::direction)
        .Field("startIndex", &Self::startIndex)
        .Field("instantShowOnStart", &Self::instantShowOnStart)
        .Field("slides", &Self::slides)
        .Field("loopAround", &Self::loopAround)
        .Field("noMovement", &Self::noMovement)
        .Field("transitionDuration", &Self::transitionDuration)
        .Field("onSlideIndexChangedEvent", &Self::onSlideIndexChangedEvent)
        .Property("NoMovement", &Self::NoMovement, &Self::SetNoMovement)
        .Method("NextSlide", &Self::NextSlide)
        .Method("PreviousSlide", &Self::PreviousSlide)
        .Method("JumpToSlide", &Self::JumpToSlide, {"slideIndex"})
        .Method("JumpToSlideInstant", &Self::JumpToSlideInstant, {"slideIndex"});
}

void XuiMovableSlideShow::HideAtOnce(XuiMovable& slide) const {
    slide.Show(false, Transition::Instant());
    // The slide show's duration replaces the slide's own, so arriving and leaving slides keep
    // pace.
    slide.SetTransitionDuration(transitionDuration);
}

void XuiMovableSlideShow::AddSlide(const Ref<XuiMovable>& newSlide) {
    HideAtOnce(*newSlide);
    slides.push_back(newSlide);
}

void XuiMovableSlideShow::Started() {
    // Loops over a copy, so that a slide added while another is being hidden can't invalidate the
    // iteration.
    for (auto& slide : std::vector(slides)) HideAtOnce(*slide);
    if (ShowOnStart()) {
        index = startIndex;
        if (instantShowOnStart) {
            slides[index]->PositionAtExpanded(ExpandedPosition::Center);
            slides[index]->Show(true, Transition::Instant());
        } else slides[index]->ShowExpanded(GetPositionForDirection(direction, false, false));
    }
    // Sent also when startIndex is out of range and no slide is shown; listeners then get the
    // unchanged index, -1 by default.
    onSlideIndexChangedEvent.Invoke(index);
}

// Flipping the lowest bit of the index swaps Left with Right and Top with Bottom. For Up, index 2,
// a forward step exits over Top, and the next slide enters from 2 ^ 1 = 3, Bottom. In reverse the
// two change places.
ExpandedPosition XuiMovableSlideShow::GetPositionForDirection(Direction direction, bool exitTo, bool reverse) {
    constexpr ExpandedPosition exits[] = {ExpandedPosition::Left, ExpandedPosition::Right, ExpandedPosition::Top,
                                          ExpandedPosition::Bottom};
    // The opposite edge stands beside it.
    return exits[static_cast<int>(direction) ^ (exitTo == reverse ? 1 : 0)];
}

// An indexOverride of -1 means one step; any other value must be a valid index. The returned
// promise is that of the arriving slide, and the leaving one isn't awaited. The index event is
// sent only when a slide really arrives.
Promise<> XuiMovableSlideShow::MoveSlide(bool reverse, int indexOverride) {
    int old = index, count = SlideCount(), next = old + (reverse ? -1 : 1);
    if (indexOverride != -1) {
        if (indexOverride < 0 || indexOverride >= count) {
            Console::Error("Cant jump to this index, not enough slides", this);
            return Promise<>::Resolved();
        }
        if (indexOverride == old) return Promise<>::Resolved();
        next = indexOverride;
    } else if (count == 0) {
        return Promise<>::Resolved();
    } else if (next < 0 || next >= count) {
        if (!loopAround) {
            index = std::clamp(next, 0, count - 1);
            return Promise<>::Resolved();
        }
        // With three slides, stepping on from 2 gives 3 and wraps to 0, and stepping back from 0
        // gives -1 and wraps to 2.
        next = next < 0 ? count - 1 : 0;
    }
    // Stored before the slides move, so listeners called on the way already read the new index.
    index = next;
    auto arriving = slides[next], leaving = old >= 0 ? slides[old] : nullptr; // listeners may add some
    Promise<> shown = nullptr;
    if (noMovement) {
        if (leaving) leaving->Show(false, Transition::Instant());
        arriving->PositionAtExpanded(ExpandedPosition::Center);
        shown = arriving->Show(true, Transition::Instant());
    } else {
        if (leaving) leaving->HideExpanded(GetPositionForDirection(direction, true, reverse));
        shown = arriving->ShowExpanded(GetPositionForDirection(direction, false, reverse));
    }
    onSlideIndexChangedEvent.Invoke(index);
    return shown;
}

// An index out of range is ignored silently. Jumping to the current slide shows it again and still
// sends the event, unlike MoveSlide.
void XuiMovableSlideShow::JumpToSlideInstant(int slideIndex) {
    if (slideIndex < 0 || slideIndex >= SlideCount()) return;
    auto target = slides[slideIndex], current = index >= 0 ? slides[index] : nullptr;
    target->SetTransitionDuration(0);
    target->ShowExpanded(ExpandedPosition::Center);
    // Can be restored right away, since MoveTo reads the duration while it builds its tweens.
    target->SetTransitionDuration(transitionDuration);
    if (current && current != target) {
        current->SetTransitionDuration(0);
        current->HideExpanded(ExpandedPosition::Center);
        current->SetTransitionDuration(transitionDuration);
    }
    index = slideIndex;
    onSlideIndexChangedEvent.Invoke(index);
}

}
