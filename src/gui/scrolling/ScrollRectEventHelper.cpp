/*
 * Tells listeners when a scroll view reaches or leaves its edges. While enabled it hears of each
 * scroll, and `OnScrollChanged` hands the position to the two axes, which pass a truth value to
 * each of their edges; `UpdateState` there decides whether that is news. With
 * `useScrollbarDetection`, `Update` also watches whether the view scrolls along each axis at all,
 * and tells the edges anew when that changes, even if their state stays the same.
 */
#include "gui/scrolling/ScrollRectEventHelper.h"

#include "engine/text/NumberText.h"
#include "engine/time/Routine.h"
#include "engine/ui/ScrollView.h"
#include "gui/scrolling/VisibleShare.h"

namespace merivo {

void ScrollRectEdgeEvents::Describe(TypeBuilder<ScrollRectEdgeEvents>& type) {
    type.Field("onScrolledToEdge", &ScrollRectEdgeEvents::onScrolledToEdge)
        .Field("onScrolledFromEdge", &ScrollRectEdgeEvents::onScrolledFromEdge)
        .Field("onScrolledToEdgeChanged", &ScrollRectEdgeEvents::onScrolledToEdgeChanged);
}

void ScrollRectEdgeEvents::UpdateState(bool newState, Tell tell) {
    // The exchange stands first so that the new state is stored in any case, also when nothing is
    // told. Listeners are therefore called after the edge has changed, the general event before
    // the one for its direction.
    if (std::exchange(currentState, newState) == newState && tell == Tell::Changes) return;
    onScrolledToEdgeChanged.Invoke(newState);
    (newState ? onScrolledToEdge : onScrolledFromEdge).Invoke();
}

void ScrollRectEventHelper::Describe(TypeBuilder<ScrollRectEventHelper>& type) {
    using Helper = ScrollRectEventHelper;
    type.Needs<ScrollView>()
        .Field("normalizedTolerance", &Helper::normalizedTolerance)
        .Field("topEdge", &Helper::topEdge)
        .Field("bottomEdge", &Helper::bottomEdge)
        .Field("leftEdge", &Helper::leftEdge)
        .Field("rightEdge", &Helper::rightEdge)
        .Field("useScrollbarDetection", &Helper::useScrollbarDetection)
        .Refers(&Helper::scrollRect)
        .Property("NormalizedVerticalPosition", &Helper::NormalizedVerticalPosition,
                  &Helper::SetNormalizedVerticalPosition)
        .Property("NormalizedHorizontalPosition", &Helper::NormalizedHorizontalPosition,
                  &Helper::SetNormalizedHorizontalPosition);
}

void ScrollRectEventHelper::Created() {
    scrollRect = GetComponent<ScrollView>();
    if (!scrollRect) Console::Warning("Required component missing ScrollView", this);
}

static Routine TellWhenLaidOut(Ref<ScrollRectEventHelper> helper, Ref<ScrollView> view) {
    co_await Wait::NextFrame();
    helper->OnScrollChanged(view->Position());
}

void ScrollRectEventHelper::Enabled() {
    // Finds a view that was added after `Created`. Without one there is nothing to hear from, and
    // `Disabled` has nothing to remove.
    if (!scrollRect) scrollRect = GetComponent<ScrollView>();
    if (!scrollRect) return;
    scrollRect->Changed().Subscribe(Bind<&ScrollRectEventHelper::OnScrollChanged>(this));
    // A frame later the content has been laid out. The position then goes the way of a scroll, so
    // the edges start from where the view really is without waiting for a first movement.
    StartRoutine(TellWhenLaidOut(this, scrollRect));
}

void ScrollRectEventHelper::Disabled() {
    if (scrollRect) scrollRect->Changed().RemoveListener(Bind<&ScrollRectEventHelper::OnScrollChanged>(this));
}

void ScrollRectEventHelper::OnScrollChanged(Vector2 position) {
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log("OnScrollChanged:" + merivo::ToText(position), this);
    SetNormalizedVerticalPosition(position.y);
    SetNormalizedHorizontalPosition(position.x);
    UpdateVertical(position.y, Tell::Changes);
    UpdateHorizontal(position.x, Tell::Changes);
}

void ScrollRectEventHelper::UpdateVertical(float position, Tell tell) {
    topEdge.UpdateState(IsAtTop(position), tell);
    bottomEdge.UpdateState(IsAtBottom(position), tell);
}

void ScrollRectEventHelper::UpdateHorizontal(float position, Tell tell) {
    // The sign of the tolerance doesn't matter. With 0.01 the left edge is reached up to 0.01 and
    // the right one from 0.99; from 0.5 on, both can be reached at once.
    const float tolerance = std::abs(normalizedTolerance.x);
    leftEdge.UpdateState(position <= tolerance, tell);
    rightEdge.UpdateState(position >= 1 - tolerance, tell);
}

// Reads the view without a check, so `scrollRect` has to be set; `Update` makes sure of that.
void ScrollRectEventHelper::WriteVerticalScrollbar(bool isThere) const {
    const std::string size = NumberText(VisibleShare(*scrollRect, Axis::Vertical));
    if (!isThere) return Console::Log("Vertical Scrollbar Removed:" + size);
    const Vector2 position = scrollRect->Position();
    auto write = [](bool value) { return value ? "True" : "False"; };
    Console::Log("Vertical Scrollbar Added => Size: " + size + " Position: " + merivo::ToText(position) +
                 " Is at edges? -> Top: " + write(IsAtTop(position.y)) + " | Bottom: " + write(IsAtBottom(position.y)));
}

void ScrollRectEventHelper::Update() {
    if (!useScrollbarDetection || !scrollRect) return;
    // Compared with what was last seen, so that a change is told once and not in each frame.
    if (const bool scrolls = scrollRect->IsVertical(); hadVerticalScrollbar != scrolls) {
        hadVerticalScrollbar = scrolls;
        if (Allow(DebugFilter(), DebugLevel::Verbose)) WriteVerticalScrollbar(scrolls);
        // `Tell::Always` because a view that begins to scroll may leave an edge in the state it
        // had, and listeners should still hear where they are.
        if (scrolls) UpdateVertical(scrollRect->VerticalPosition(), Tell::Always);
        else
            for (auto* edge : {&topEdge, &bottomEdge}) edge->UpdateState(true, Tell::Always);
    }
    if (const bool scrolls = scrollRect->IsHorizontal(); hadHorizontalScrollbar != scrolls) {
        hadHorizontalScrollbar = scrolls;
        // A share of 0.995 counts as all of it, so a remainder too small to notice leaves both
        // edges reached.
        const bool isAtBoth = !scrolls || VisibleShare(*scrollRect, Axis::Horizontal) > 0.99f;
        for (auto* edge : {&leftEdge, &rightEdge}) edge->UpdateState(isAtBoth, Tell::Always);
    }
}

}
