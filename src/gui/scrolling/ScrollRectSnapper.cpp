/*
 * Moves the content of a scroll view until a given element is in view, at once or with a tween for
 * each axis. While tracking is on, Update looks for a newly selected element and picks one of the
 * two ways by the animation duration. The animated way measures the distance per axis, derives a
 * duration from it and leaves the tween in axisMovements. That slot has to be free of an active
 * tween before another can start, so a new request kills the old movement first.
 */
#include "gui/scrolling/ScrollRectSnapper.h"

#include "engine/input/Focus.h"
#include "engine/log/Console.h"
#include "engine/ui/ScrollView.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/ScrollReveal.h"

namespace merivo {

// An animation duration below shortestAnimation makes tracking jump instead of scroll; direct
// calls of ScrollToElement don't look at it.
static constexpr float smallestDelta = 0.01f, maxDurationFactor = 4, shortestAnimation = 0.05f;

// ScrollToElement is overloaded, so the one that takes just an element has to be picked with a
// cast.
void ScrollRectSnapper::Describe(TypeBuilder<ScrollRectSnapper>& type) {
    using Request = void (ScrollRectSnapper::*)(const Ref<UiRect>&);
    type.Needs<ScrollView>()
        .Field("trackSelectedItem", &ScrollRectSnapper::trackSelectedItem)
        .Field("centeredTracking", &ScrollRectSnapper::centeredTracking)
        .Field("animationDuration", &ScrollRectSnapper::animationDuration)
        .Refers(&ScrollRectSnapper::scrollRect)
        .Refers(&ScrollRectSnapper::axisMovements)
        .Method("RevealElement", &ScrollRectSnapper::RevealElement, {"element"})
        .Method("RevealElementCentered", &ScrollRectSnapper::RevealElementCentered, {"element"})
        .Method("ScrollToElement", static_cast<Request>(&ScrollRectSnapper::ScrollToElement), {"element"})
        .Method("ScrollToElementCentered", &ScrollRectSnapper::ScrollToElementCentered, {"element"});
}

void ScrollRectSnapper::Created() {
    scrollRect = GetComponent<ScrollView>();
    // Without a view Update does nothing, but the reveal and scroll methods dereference it and
    // need it to be there.
    if (!scrollRect) Console::Warning("Missing ScrollView", this);
}

void ScrollRectSnapper::Update() {
    if (trackSelectedItem && scrollRect) TrackSelectedObject();
}

void ScrollRectSnapper::TrackSelectedObject() {
    auto selected = Focus::Selected();
    auto& content = scrollRect->Content();
    if (!selected || !selected->Rect() || !content || !selected->IsBelow(content->Host())) {
        // Forgetting the id lets the same element be scrolled to again when the selection leaves
        // the content and comes back.
        previouslySelectedInstanceId = 0;
        return;
    }
    // Stores the new id and compares the old one in a single step. An element that stays selected
    // is followed once, so the user can scroll away from it afterwards.
    if (std::exchange(previouslySelectedInstanceId, selected->InstanceId()) == selected->InstanceId()) return;
    const Ref<UiRect> element = selected->Rect();
    if (animationDuration >= shortestAnimation) ScrollToElement(element, centeredTracking);
    else if (centeredTracking) RevealElementCentered(element);
    else RevealElement(element);
}

void ScrollRectSnapper::RevealElement(const Ref<UiRect>& element) { merivo::RevealElement(*scrollRect, element); }

void ScrollRectSnapper::RevealElementCentered(const Ref<UiRect>& element) {
    merivo::RevealElementCentered(*scrollRect, element);
}

void ScrollRectSnapper::ScrollToElement(const Ref<UiRect>& element, bool center) {
    const auto find = center ? GetContentRectLocalAxisDeltaToShowItemCentered : GetContentRectLocalAxisDeltaToShowItem;
    for (int axis : {0, 1}) {
        // Comes before the measuring, so that the distance is taken from where the content now
        // stands, and TweenContentLocalAxis doesn't refuse the axis as busy. An old movement ends
        // here even if the axis needs no new one.
        if (auto running = std::exchange(axisMovements[axis], nullptr); running.Get()) running->Kill();
        if (!(axis == 0 ? scrollRect->IsHorizontal() : scrollRect->IsVertical())) continue;
        const float delta = find(*scrollRect, element, axis);
        if (std::abs(delta) < smallestDelta) continue;

        auto viewport = scrollRect->Viewport();
        // Measured relative to the viewport, so that it can be compared with the viewport's own
        // size.
        const float whole = GetBoundsRelativeTo(scrollRect->Content(), viewport->Host()).Size().Flat()[axis];
        const float hidden = whole - viewport->Size()[axis];
        // The part of the hidden length that has to be travelled. Content of 1000 in a viewport of
        // 400 hides 600, so a delta of 300 gives 0.5. With nothing hidden it is 1, which avoids
        // dividing by zero.
        const float share = hidden != 0 ? Clamp01(std::abs(delta / hidden)) : 1;
        // Grows from one to four times the set duration: at 0.1 seconds a share of 0.5 takes 0.25
        // seconds and a full one 0.4.
        const float seconds = std::max(0.0f, animationDuration) * (1 + (maxDurationFactor - 1) * share);
        TweenContentLocalAxis(element, delta, seconds, axis);
    }
}

Ref<Tween> ScrollRectSnapper::TweenContentLocalAxis(const Ref<UiRect>& target, float delta, float duration, int axis) {
    auto& movement = axisMovements.at(axis);
    if (movement.Get() && movement->IsActive()) {
        Console::Warning("Already animating axis: " + std::to_string(axis), this);
        return {};
    }
    UiRect* content = scrollRect->Content().Get(); // kept by the tween's reference to its target
    const float seconds = std::abs(duration), start = content->LocalPosition().Flat()[axis];
    // Reads the position anew at every step and replaces one coordinate, so that the tweens of
    // both axes can run side by side without undoing each other.
    auto move = [=](float elapsed) {
        Vector3 position = content->LocalPosition();
        (axis == 0 ? position.x : position.y) = EaseOutCubic(elapsed, start, delta, seconds);
        content->SetLocalPosition(position);
    };
    // Runs linearly from 0 to the duration, so the value handed to move is the elapsed time. The
    // easing happens in EaseOutCubic; another ease here would come on top of it.
    movement = Tweens::To<float>(
                   Ref(content), [] { return 0.0f; }, move, seconds, seconds)
                   ->SetEase(Ease::Linear)
                   ->OnUpdate(Bind<&ScrollView::Stop>(scrollRect));
    target->Own(movement);
    return movement;
}

// Fast at first, slow at the end: halfway through, rest is 0.5 and 0.875 of the way is done, so a
// start of 100 with a delta of 40 gives 135. A duration of zero gives the end value.
float ScrollRectSnapper::EaseOutCubic(float t, float initValue, float deltaValue, float duration) {
    const float rest = duration > 0 ? 1 - t / duration : 0;
    return initValue + deltaValue * (1 - rest * rest * rest);
}

}
