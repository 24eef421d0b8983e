/*
 * Moves a content rectangle within its parent by finger, wheel, bars or code, one axis at a time
 * with 0 for x and 1 for y. Beyond tells how far a shift would lead past an end, and callers take
 * that off before MoveContent applies it. Drags move the content at once and leave a velocity
 * behind. StepAll then steps the enabled views, which glide, spring back or snap, update their
 * bars and report where they are.
 */
#include "engine/ui/ScrollView.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "engine/ui/ScrollBar.h"

namespace merivo {

namespace {

PerRun<std::vector<Ref<ScrollView>>> views;

constexpr float GlideTime = 0.5f, SnapTime = 0.15f; ///< in which the speed falls to a third
constexpr float Stiffness = 12;                     ///< of the ends
constexpr float Slowest = 1;                        ///< below which nobody sees it glide
constexpr float Catchable = 50;                     ///< a press on something faster only stops it

// At an end the content follows the finger less and less, and never by more than the size of the view.
constexpr float Yield = 0.55f;
// For a view of 100, a finger 100 past the end moves the content by 35.5; longer ways come ever
// closer to 100.
float Stretched(float way, float size) { return size <= 0 ? 0 : size * way * Yield / (std::abs(way) * Yield + size); }
// The inverse of Stretched: 35.5 in a view of 100 gives 100 again. The clamp keeps the divisor
// from zero, which it would reach at the full size of the view.
float Unstretched(float beyond, float size) {
    if (size <= 0) return 0;
    beyond = std::clamp(beyond, -0.95f * size, 0.95f * size);
    return beyond * size / (Yield * (size - std::abs(beyond)));
}

}

void ScrollView::Describe(TypeBuilder<ScrollView>& type) {
    type.Needs<UiRect>()
        .Field("content", &ScrollView::content)
        .Field("horizontal", &ScrollView::isHorizontal)
        .Field("vertical", &ScrollView::isVertical)
        .Field("movement", &ScrollView::movement)
        .Field("wheelStep", &ScrollView::wheelStep)
        .Field("snaps", &ScrollView::snaps)
        .Field("horizontalBar", &ScrollView::horizontalBar)
        .Field("verticalBar", &ScrollView::verticalBar)
        .Field("changed", &ScrollView::changed)
        .Refers(&ScrollView::pointer)
        .Property("horizontalPosition", &ScrollView::HorizontalPosition, &ScrollView::SetHorizontalPosition)
        .Property("verticalPosition", &ScrollView::VerticalPosition, &ScrollView::SetVerticalPosition);
}

void ScrollView::SetContent(const Ref<UiRect>& value) {
    content = value;
    knownHidden[0] = knownHidden[1] = {};
    // The next report then only notes where the new content is and raises no event.
    reported = {};
}

// A result also proves that there is content, which ExtentAlong and Step rely on when they use it
// unchecked.
Ref<UiRect> ScrollView::Viewport() const {
    auto* parent = content ? content->Host().Parent() : nullptr;
    return parent ? parent->Rect() : nullptr;
}

// Where the content is

ScrollView::Extent ScrollView::ExtentAlong(int axis) const {
    auto viewport = Viewport();
    if (!viewport) return {};
    // All is measured in the space of the viewport. A content at -50 with a scale of 2 and a left
    // edge of -100 starts at -250.
    Rect view = viewport->Rect(), whole = content->Rect();
    Vector3 place = content->LocalPosition(), scale = content->Host().LocalScale();
    return {view.Min()[axis], view.Size()[axis], place.Flat()[axis] + scale.Flat()[axis] * whole.Min()[axis],
            scale.Flat()[axis] * whole.Size()[axis], content->SeenPivot()[axis]};
}

float ScrollView::PositionAlong(int axis) const {
    Extent extent = ExtentAlong(axis);
    // With 300 hidden and the content starting 75 before the view, the position is 0.25. Content
    // that fits has no range to divide by and counts as 0.
    return extent.Hidden() > 0.01f ? (extent.view - extent.content) / extent.Hidden() : 0;
}

void ScrollView::SetPositionAlong(int axis, float value) {
    Extent extent = ExtentAlong(axis);
    // A glide still under way would carry the content off the place set here.
    velocity[axis] = 0;
    if (extent.Hidden() > 0.01f) MoveContent(axis, extent.view - value * extent.Hidden() - extent.content);
}

void ScrollView::SetPosition(Vector2 value) {
    SetHorizontalPosition(value.x);
    SetVerticalPosition(value.y);
}

void ScrollView::Reveal(const UiRect& part) {
    auto viewport = Viewport();
    if (!viewport) return;
    constexpr float margin = 8;
    auto inView = [&](Vector3 corner) { return viewport->Host().ToLocal(corner).value_or(Vector3()).Flat(); };
    auto corners = part.WorldCorners();
    const Rect place = Rect::Between(inView(corners[0]), inView(corners[2])), view = viewport->Rect();
    Stop();
    for (int axis : {0, 1}) {
        if (!Scrolls(axis)) continue;
        // Of what is larger than the view, the beginning shows.
        float toMin = view.Min()[axis] + margin - place.Min()[axis];
        float toMax = view.Max()[axis] - margin - place.Max()[axis];
        // Takes the shortest way: in a view from 0 to 200, a part from 250 to 300 moves by -108
        // and ends at 192, inside the margin. Upright the signs swap, because y grows upwards and
        // the beginning is at the top.
        float shift = axis == 0 ? (toMin > 0 ? toMin : std::max(toMin, std::min(0.0f, toMax)))
                                : (toMax < 0 ? toMax : std::min(toMax, std::max(0.0f, toMin)));
        // The margin gives way at the ends, where the content could otherwise be pulled out of its
        // range.
        MoveContent(axis, shift - Beyond(axis, shift));
    }
}

float ScrollView::Beyond(int axis, float shift) const {
    if (movement == ScrollMovement::Unrestricted) return 0;
    auto [view, viewSize, place, size, pivot] = ExtentAlong(axis);
    // With a view from 0 to 100 and content of 300, the start may lie between -200 and 0, so a
    // start at -220 is beyond by -20. Content of 60 with a pivot of 0.5 has a single place, 20.
    float free = viewSize - size;
    // Content that fits rests where its pivot says.
    float lowest = view + (free > 0 ? free * pivot : free), highest = view + (free > 0 ? free * pivot : 0);
    float beyond = place + shift - std::clamp(place + shift, lowest, highest);
    // Rounding alone must not set off the spring.
    return std::abs(beyond) < 0.01f ? 0 : beyond;
}

void ScrollView::MoveContent(int axis, float shift) {
    if (shift == 0 || !content) return;
    Vector2 way;
    way[axis] = shift;
    content->Move(way);
}

// Under the pointer

void ScrollView::OnPotentialDrag(PointerData& data) {
    // A press catches this view and every active one around it, so a gliding page stops even when
    // the finger lands on a row inside of it.
    if (data.button != MouseButton::Left) return;
    for (auto* object = &Host(); object; object = object->Parent())
        if (auto view = object->GetComponent<ScrollView>(); view && view->IsActiveAndEnabled()) view->Catch(data);
}

void ScrollView::Catch(PointerData& data) {
    if (isDragging) return; // another finger holds it, until this one moves too
    pointer = &data;
    // Has to be read before the speed is cleared below.
    if (velocity.Length() > Catchable) data.isEligibleForClick = false;
    velocity = {};
    // Set with the press already, so that a row stopped between two elements settles on one even
    // if no drag follows.
    isLetGo = snaps;
}

bool ScrollView::IsHeld() const {
    // Before the finger moves both flags are false, and the press holds the view. Once the pointer
    // drags while this view doesn't, another one has taken the drag and this one is free.
    return pointer && pointer->dragged && pointer->dragged->IsBelow(Host()) && isDragging == pointer->isDragging;
}

// Reads the camera from the pointer, so that has to be set before: OnBeginDrag sets it, OnDrag
// compares it, and Velocity comes here only during a drag.
std::optional<Vector2> ScrollView::ToView(Vector2 point) const {
    auto viewport = Viewport();
    return viewport ? viewport->ScreenToLocal(point, pointer->pressCamera.Get()) : std::nullopt;
}

bool ScrollView::WantsDrag(const PointerData& data) const {
    // The larger part of the movement picks the axis: (3, -8) is upright. Equal parts count as
    // sideways.
    Vector2 direction = data.position - data.pressPosition;
    const int axis = std::abs(direction.x) < std::abs(direction.y) ? 1 : 0;
    // What can't move leaves the press to the button under the finger.
    return Scrolls(axis) && (movement != ScrollMovement::Clamped || ExtentAlong(axis).Hidden() > 0);
}

void ScrollView::OnBeginDrag(PointerData& data) {
    if (data.button != MouseButton::Left || !content) return;
    pointer = &data;
    auto start = ToView(data.dragStart);
    if (!start) return;
    isDragging = true;
    velocity = {};
    pointerStart = *start;
    // The first is where the content was last put, the second where it would be if the ends didn't
    // resist.
    draggedTo = freeContent = content->LocalPosition().Flat();
    // Content caught beyond an end is converted back into the way of a finger. Otherwise the first
    // OnDrag would stretch it a second time and make it jump.
    for (int axis : {0, 1})
        if (float beyond = Beyond(axis)) freeContent[axis] += Unstretched(beyond, ExtentAlong(axis).viewSize) - beyond;
}

void ScrollView::OnDrag(PointerData& data) {
    if (!isDragging || pointer != &data || !content) return;
    auto point = ToView(data.position);
    if (!point) return;
    Vector2 place = content->LocalPosition().Flat();
    freeContent += place - draggedTo; // what others have moved it by
    for (int axis : {0, 1}) {
        if (!Scrolls(axis)) continue;
        float shift = freeContent[axis] + (*point)[axis] - pointerStart[axis] - place[axis];
        // Beyond an end, an elastic view keeps the shortened part of the way and a clamped one
        // nothing.
        if (float beyond = Beyond(axis, shift))
            shift += (movement == ScrollMovement::Elastic ? Stretched(beyond, ExtentAlong(axis).viewSize) : 0) - beyond;
        MoveContent(axis, shift);
    }
    draggedTo = content->LocalPosition().Flat();
}

Vector2 ScrollView::Velocity() const {
    if (!isDragging) return velocity;
    constexpr float moment = 0.01f;
    // Both points are converted before they are subtracted, so the speed is in units of the view
    // and not in pixels of the screen.
    auto now = ToView(pointer->position), then = ToView(pointer->position - pointer->velocity * moment);
    Vector2 speed = now && then ? (*now - *then) / moment : Vector2();
    for (int axis : {0, 1})
        if (!Scrolls(axis)) speed[axis] = 0;
        else if (float beyond = Beyond(axis)) {
            // This is the slope of Stretched, so the content goes on as fast as it was seen to
            // move: half a view beyond the end, it has 0.55 * 0.25, about 14 percent of the
            // finger's speed.
            float left = 1 - std::min(1.0f, std::abs(beyond) / ExtentAlong(axis).viewSize);
            speed[axis] *= Yield * left * left;
        }
    return speed;
}

void ScrollView::OnEndDrag(PointerData& data) {
    if (!isDragging || pointer != &data) return;
    // Must come before the flag is cleared, since Velocity measures the pointer only during a
    // drag.
    velocity = Velocity();
    isDragging = false;
}

// What one can't use goes to the one around it: a row lets the page move on.
void ScrollView::OnScroll(PointerData& data) {
    Vector2 way = -data.scroll;
    bool isUpOrDown = way.x == 0, hasPage = false;
    for (auto* object = &Host(); object; object = object->Parent()) {
        auto view = object->GetComponent<ScrollView>();
        if (!view || !view->IsActiveAndEnabled()) continue;
        view->Turn(way);
        hasPage |= view->isVertical && view->ExtentAlong(1).Hidden() > 0.01f;
    }
    // Most mice have only one wheel.
    Vector2 sideways{-way.y, 0};
    // An upright wheel moves a row sideways only where no view in the chain has anything hidden
    // above or below. A scroll of -1 becomes -1 along x, which brings what is further right into
    // view.
    if (isUpOrDown && !hasPage) Turn(sideways);
}

void ScrollView::Turn(Vector2& way) {
    for (int axis : {0, 1}) {
        if (!Scrolls(axis) || way[axis] == 0) continue;
        velocity = {};
        // The wheel stops at the end and never stretches. At the end nothing is moved, so the way
        // stays for the next view around this one.
        float shift = way[axis] * wheelStep, moved = shift - Beyond(axis, shift);
        MoveContent(axis, moved);
        if (wheelStep != 0 && moved != 0) way[axis] = 0; // the rest would start the next one with a jerk
    }
}

// In each step

void ScrollView::Enabled() {
    views->push_back(this);
    if (horizontalBar) horizontalBar->Moved().Subscribe(Bind<&ScrollView::SetHorizontalPosition>(this));
    if (verticalBar) verticalBar->Moved().Subscribe(Bind<&ScrollView::SetVerticalPosition>(this));
}

void ScrollView::Disabled() {
    std::erase(*views, this);
    velocity = {};
    isDragging = false;
}

void ScrollView::StepAll() {
    if (!views.Exists()) return;
    // Listeners called in a step may enable or disable views and so change the list. An index and
    // a fresh size survive that, as does the reference copied below; iterators would not.
    for (size_t i = 0; i < views->size(); i++) {
        Ref<ScrollView> view = (*views)[i];
        Console::Guard(view, [&] { view->Step(Clock::UnscaledDeltaTime()); });
    }
}

// The order matters: the aim sets the speed that Glide uses, and FollowSize settles a changed size
// before Glide could take it for a stretch. Bars and listeners come last and see the final place.
void ScrollView::Step(float seconds) {
    if (!Viewport()) return;
    content->SetMovesAsOne(true);
    if (isLetGo && !IsHeld()) AimAtElement();
    for (int axis : {0, 1}) {
        if (!Scrolls(axis)) continue;
        FollowSize(axis);
        if (!IsHeld()) Glide(axis, seconds);
        wasBeyond[axis] = Beyond(axis) != 0;
    }
    ShowBar(horizontalBar, 0);
    ShowBar(verticalBar, 1);
    Report();
}

/// Gives the content the speed with which it glides to the element that it would have come closest to.
void ScrollView::AimAtElement() {
    isLetGo = false;
    constexpr int axis = 0;
    // Content beyond an end is left to the spring.
    if (!Scrolls(axis) || Beyond(axis) != 0) return;
    const Extent extent = ExtentAlong(axis);
    // The way a glide has left in all is its speed times its time: 600 a second leads 90 further.
    const float free = velocity[axis] * SnapTime;
    // Rows that are read from the right rest there.
    const bool isMirrored = content->MirrorsContent();
    const float toEnd = isMirrored ? extent.viewSize - extent.contentSize : 0;
    std::optional<float> start, best;
    for (auto& child : content->Host().Children()) {
        if (!child->IsActive() || !child->Rect()) continue;
        const Rect box = child->Rect()->Rect();
        const float place = child->Rect()->LocalPosition().x + (isMirrored ? box.Max() : box.Min()).x;
        if (!start) start = place;
        // Elements are measured from the first active one, so space before it stays visible when
        // that one is at rest. The line below keeps the target in range, so the last elements may
        // share one.
        float way = extent.view + toEnd - extent.content - (place - *start) * content->Host().LocalScale().x;
        way -= Beyond(axis, way);
        if (!best || std::abs(way - free) < std::abs(*best - free)) best = way;
    }
    // Reverses the sum above: a way of 100 needs a speed of 667.
    velocity[axis] = best.value_or(0) / SnapTime;
}

/// What a new size of the view or the content has pushed over an end is no movement that could spring back.
void ScrollView::FollowSize(int axis) {
    float hidden = ExtentAlong(axis).Hidden();
    // Content that was already beyond in the last step is springing back and is left alone, as is
    // content that a finger holds.
    if (knownHidden[axis] != hidden && !wasBeyond[axis] && !IsHeld()) MoveContent(axis, -Beyond(axis));
    knownHidden[axis] = hidden;
}

// Exact for any length of a step, so that it looks the same at every frame rate.
void ScrollView::Glide(int axis, float seconds) {
    float& speed = velocity[axis];
    const float glideTime = snaps ? SnapTime : GlideTime;
    float beyond = Beyond(axis);
    if (beyond == 0) {
        if (speed == 0) return;
        float left = std::exp(-seconds / glideTime);
        // The sum of a speed that decays over the whole step. Starting at 1000 with a time of 0.5,
        // it comes closer and closer to 500.
        float way = speed * glideTime * (1 - left);
        float over = Beyond(axis, way);
        MoveContent(axis, way - over);
        if (over == 0) {
            speed = std::abs(speed * left) < Slowest ? 0 : speed * left;
            return;
        }
        // The rest of the step belongs to the end that it has reached.
        left = 1 - (way - over) / (speed * glideTime);
        // The logarithm is negative and takes off the time used to reach the end. If 250 of those
        // 500 were free, half the speed is left after 0.35 seconds, and the spring gets the rest
        // of the step.
        seconds += glideTime * std::log(left);
        speed *= left;
    }
    if (movement == ScrollMovement::Clamped) {
        speed = 0;
        return MoveContent(axis, -beyond);
    }

    // A spring that doesn't swing.
    float pull = speed + Stiffness * beyond, left = std::exp(-Stiffness * seconds);
    // From rest at 100 beyond, a step of 0.1 seconds leaves (100 + 1200 * 0.1) * 0.30, about 66.
    float after = (beyond + pull * seconds) * left;
    speed = (speed - Stiffness * pull * seconds) * left;
    // It stops at the end but keeps its speed, with which the next step glides on inside the
    // range.
    if (after * beyond < 0) after = 0; // thrown back into its range
    // The spring only ever comes closer to its end, so this is what lets it come to rest.
    if (std::abs(after) < 0.1f && std::abs(speed) < 10) after = speed = 0;
    MoveContent(axis, after - beyond);
}

void ScrollView::ShowBar(const Ref<ScrollBar>& bar, int axis) {
    if (!bar) return;
    Extent extent = ExtentAlong(axis);
    bool isNeeded = Scrolls(axis) && extent.Hidden() > 0.01f;
    bar->Host().SetActive(isNeeded);
    // The share is worked out only when something is hidden, so empty content is never a divisor.
    bar->Show(PositionAlong(axis), isNeeded ? extent.viewSize / extent.contentSize : 1);
}

void ScrollView::Report() {
    std::pair now(content->AnchoredPosition().Flat(), Position());
    // With nothing reported yet, the current state is compared with itself and only stored.
    if (std::exchange(reported, now).value_or(now) != now) changed.Invoke(now.second);
}

}
