/*
 * Turns a scroll view into a carousel that brings one item to the middle. LoadItems collects the
 * children of the content and must run again when they change. From then on scroll changes go
 * through OnScroll and SetPosition to ChooseItem, which picks the nearest item or a neighbour, and
 * SetAndStickItem leads to StickRoutine, which moves the content over several frames. While
 * isSticking is set, further requests are dropped and the scroll changes caused by the movement
 * choose nothing. Scale, alpha and tilt of the items are derived from the same scroll changes.
 */
#include "ui/components/XuiStickyScroll.h"

#include "engine/math/SmoothDamp.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineLayout.h"
#include "foundation/execution/Execute.h"

namespace merivo {

void XuiStickyScrollItem::Describe(TypeBuilder<XuiStickyScrollItem>& type) {
    type.Refers(&XuiStickyScrollItem::eventOnClick)
        .Refers(&XuiStickyScrollItem::canvasGroup)
        .Refers(&XuiStickyScrollItem::rotationTween);
}

// Has to come before the select, unselect and alpha calls, since they use the canvasGroup that is
// fetched here. LoadItems keeps to that order.
void XuiStickyScrollItem::RegisterCallBack(Action<Ref<XuiStickyScrollItem>> callback) {
    eventOnClick = std::move(callback);
    canvasGroup = Host().GetOrAddComponent<CanvasGroup>();
}

void XuiStickyScrollItem::OnPointerClick(PointerData&) { eventOnClick(this); }
void XuiStickyScrollItem::SetToSelect() { canvasGroup->SetInteractable(true); }
void XuiStickyScrollItem::SetToUnselect() { canvasGroup->SetInteractable(false); }
void XuiStickyScrollItem::SetScale(float size) { Host().SetLocalScale({size, size, size}); }
void XuiStickyScrollItem::SetAlpha(float alpha) { canvasGroup->SetAlpha(alpha); }

void XuiStickyScrollItem::SetZRotation(float degrees) {
    // An elastic swing back to zero may still be running and would write the same rotation, so it
    // ends first.
    if (auto running = std::exchange(rotationTween, nullptr)) running->Kill();
    Host().SetLocalEulerAngles({0, 0, degrees});
}

void XuiStickyScrollItem::TweenToZeroRotation(float seconds) {
    rotationTween = Tweens::To(Host(), &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, {}, seconds)
                        ->SetEase(Ease::OutElastic);
}

void XuiStickyScroll::Describe(TypeBuilder<XuiStickyScroll>& type) {
    using Self = XuiStickyScroll;
    type.Needs<ScrollView>()
        .Field("canvas", &Self::canvas)
        .Field("autoContentPadding", &Self::autoContentPadding)
        .Field("stickToCenter", &Self::stickToCenter)
        .Field("stickAnimCurve", &Self::stickAnimCurve)
        .Field("leavesFree", &Self::leavesFree)
        .Field("minMoveDelta", &Self::minMoveDelta)
        .Field("minStickSpeed", &Self::minStickSpeed)
        .Field("minStickDistance", &Self::minStickDistance)
        .Field("stickOnEndDragSpeed", &Self::stickOnEndDragSpeed)
        .Field("rotateElements", &Self::rotateElements)
        .Field("rotationAmount", &Self::rotationAmount)
        .Field("smoothTime", &Self::smoothTime)
        .Field("scaleElements", &Self::scaleElements)
        .Field("scaleCurve", &Self::scaleCurve)
        .Field("fadeElements", &Self::fadeElements)
        .Field("fadeCurve", &Self::fadeCurve)
        .Field("onCurrentItemChange", &Self::onCurrentItemChange)
        .Field("onCurrentIndexChange", &Self::onCurrentIndexChange)
        .Field("onCollectionSizeChange", &Self::onCollectionSizeChange)
        .Refers(&Self::scrollRect)
        .Refers(&Self::items)
        .Refers(&Self::currentItem)
        .Method("LoadItems", &Self::LoadItems)
        .Method("PrevItem", &Self::PrevItem)
        .Method("NextItem", &Self::NextItem);
}

void XuiStickyScroll::OnAwake() {
    // A second pass would add OnScroll as a listener twice and handle every scroll change double.
    if (scrollRect) return; // it was filled before it was active
    scrollRect = GetComponent<ScrollView>();
    if (!canvas) canvas = Host().FindAbove<Canvas>(Inactive::Include);
    scrollRect->Changed().AddListener(Bind<&XuiStickyScroll::OnScroll>(this));
}

// The movement ends with the activity, half-way too.
void XuiStickyScroll::Disabled() { isSticking = false; }

void XuiStickyScroll::RectChanged() {
    if (!currentItem) return;
    ArrangeItems();
    toPosition = PlaceForCurrentItem(); // also for a movement that is under way
    MoveContentTo(scrollRect->Content()->Host().Position(), WayTo(toPosition));
    // StickRoutine reads both positions only after its first wait, so equal values give it a way
    // of zero. A routine already past that point keeps its own start and way, and lands on the new
    // toPosition with its last step.
    fromPosition = toPosition; // one that is about to begin has nothing left to do
    ShowDistances();
}

int XuiStickyScroll::IndexOf(const Item& item) const {
    // An empty or unlisted item gives -1. NextItem then asks for index 0, the first item, while
    // PrevItem asks for -2, which SelectAt ignores just as it ignores steps past either end.
    auto found = std::ranges::find(items, item);
    return item && found != items.end() ? static_cast<int>(found - items.begin()) : -1;
}

void XuiStickyScroll::ArrangeItems() {
    auto& content = scrollRect->Content();
    // With a viewport 800 wide and leavesFree at 100, each child gets a preferred width of 700.
    // The layout is rebuilt at once because the padding below measures the first child.
    if (leavesFree >= 0) {
        for (auto& item : content->Host().Children())
            item->GetOrAddComponent<LayoutElement>()->SetPreferredSize(Axis::Horizontal,
                                                                       scrollRect->Viewport()->Size().x - leavesFree);
        Layout::RebuildNow(*content);
    }
    auto layout = content->GetComponent<LineLayout>();
    if (!autoContentPadding || !layout || content->Host().Children().empty()) return;
    const Ref<UiRect> first = content->Host().Children().front()->GetOrAddComponent<UiRect>();
    // Half of the room that the first child leaves goes on both sides, so that items at the ends
    // can reach the middle: a viewport of 800 and a child of 600 give a padding of 100. The other
    // items are taken to be of the same size.
    const Vector2 room = (scrollRect->Viewport()->Size() - first->Size()) * 0.5f;
    Insets padding = layout->Padding();
    if (scrollRect->IsHorizontal()) padding.left = padding.right = std::trunc(room.x);
    else padding.top = padding.bottom = std::trunc(room.y);
    layout->SetPadding(padding);
    Layout::RebuildNow(*content);
}

void XuiStickyScroll::LoadItems() {
    if (!scrollRect) OnAwake(); // its object may never have been active
    items.clear();
    isSticking = false;
    keyParam = 0;
    previousPosition = fromPosition = toPosition = {};
    // Unselects the old item without raising an event, and lets ChooseItem see that nothing is
    // current yet.
    SetCurrentItem({});
    ArrangeItems();
    scrollRect->SetEnabled(true);
    for (auto& child : scrollRect->Content()->Host().Children()) {
        auto item = child->GetOrAddComponent<XuiStickyScrollItem>();
        item->RegisterCallBack(Bind<&XuiStickyScroll::OnClickItem>(this));
        item->SetToUnselect();
        items.push_back(item);
    }
    onCollectionSizeChange.Invoke(static_cast<int>(items.size()));
    // With no current item this makes ChooseItem select the first one instantly, provided that
    // stickToCenter is on, the component is enabled and nobody is dragging.
    SetPosition(scrollRect->Position());
}

void XuiStickyScroll::SetCurrentItem(const Item& item) {
    if (item == currentItem) return;
    if (currentItem) currentItem->SetToUnselect();
    currentItem = item;
    if (!item) return;
    item->SetToSelect();
    onCurrentItemChange.Invoke(item);
    onCurrentIndexChange.Invoke(IndexOf(item));
}

void XuiStickyScroll::SelectAt(int index, bool instantly) {
    if (index >= 0 && index < static_cast<int>(items.size())) SetAndStickItem(items[index], instantly);
}

void XuiStickyScroll::PrevItem() { SelectAt(IndexOf(currentItem) - 1); }
void XuiStickyScroll::NextItem() { SelectAt(IndexOf(currentItem) + 1); }

void XuiStickyScroll::SetAndStickItem(const Item& item, bool instantly) {
    Execute::OnCondition([this] { return IsActiveAndEnabled(); }, Bind(this, [this, item, instantly] {
                             // Checked when the condition is met, not when the call is made: by
                             // then another movement may be running or the item may be gone. Such
                             // a request is dropped, not queued.
                             if (isSticking || !item) return;
                             SetCurrentItem(item);
                             StickToSelectItem(instantly);
                         }));
}

void XuiStickyScroll::OnBeginDrag(PointerData&) { isDragging = true; }

void XuiStickyScroll::OnEndDrag(PointerData&) {
    isDragging = false;
    StickWithDragEnd();
}

void XuiStickyScroll::StickWithDragEnd() {
    // A faster release is left to glide. Its scroll changes reach ChooseItem, because isDragging
    // is already false.
    if (scrollRect->Velocity().Length() < stickOnEndDragSpeed && !isSticking) Stick();
}

void XuiStickyScroll::Tilt(float target, float seconds) {
    zRotation = SmoothDamp(zRotation, target, zVelocity, seconds, Clock::DeltaTime());
    for (auto& item : items)
        if (item) item->SetZRotation(zRotation);
}

void XuiStickyScroll::OnScroll(Vector2 position) {
    // Tilting is armed by the first drag after a finished StickRoutine and disarmed at the end of
    // the next one, so the content's own gliding can't start it.
    if (didFinishRotation && isDragging) {
        didFinishRotation = false;
        canRotate = true;
    }
    // Needs previousPosition as it was, so it comes before SetPosition. Going from 0.50 to 0.51
    // with a rotationAmount of 150 aims at -1.5 degrees.
    if (rotateElements && !isSticking && canRotate)
        Tilt((previousPosition.x - position.x) * rotationAmount, smoothTime);
    SetPosition(position);
}

void XuiStickyScroll::SetPosition(Vector2 position) {
    if (!IsEnabled() || items.empty()) return;
    if (stickToCenter && !isSticking && !isDragging) ChooseItem(position);
    previousPosition = position;
    if (scaleElements || fadeElements) ShowDistances();
}

void XuiStickyScroll::ChooseItem(Vector2 position) {
    // Positions run from 0 to 1 across the content. From 0.50 to 0.47 the move of 0.03 exceeds
    // minMoveDelta and x falls, so PrevItem follows, or NextItem if the content is mirrored. A
    // tiny move, or a list at either end, goes to the nearest item instead.
    const float moved = (position - previousPosition).Length();
    if (!currentItem) SelectAt(0, true);
    else if (moved <= minMoveDelta || scrollRect->HorizontalPosition() <= 0 || scrollRect->HorizontalPosition() >= 1)
        Stick();
    else if ((position.x < previousPosition.x) != scrollRect->Content()->MirrorsContent()) PrevItem();
    else NextItem();
}

void XuiStickyScroll::ShowDistances() {
    const bool isHorizontal = scrollRect->IsHorizontal(), isVertical = scrollRect->IsVertical();
    const float scale = canvas ? std::max(canvas->Host().LocalScale().x, 1e-6f) : 1;
    const float half = std::max(RectTransform().Size()[isHorizontal ? 0 : 1] / 2, 1e-6f);
    for (auto& item : items) {
        if (!item) continue;
        const Vector2 way = (item->Host().Position() - Host().Position()).Flat();
        const float distance = isHorizontal && isVertical ? way.Length() : isHorizontal ? way.x : way.y;
        // World distance is divided by the canvas scale to compare it with the list's own size.
        // With a scale of 2, a list 600 wide and an item 300 away: 300 / 2 / 300 = 0.5, so
        // closeness is 0.5. It is 1 in the middle, 0 at the edge and negative beyond. The lower
        // limits above prevent a division by zero.
        const float closeness = 1 - std::abs(distance / scale / half);
        if (scaleElements) item->SetScale(scaleCurve(closeness));
        if (fadeElements) item->SetAlpha(fadeCurve(closeness));
    }
}

void XuiStickyScroll::Stick() {
    Item nearest;
    // Only items closer than 1000 units count, and of two equally near ones the earlier wins. If
    // none is that close, nothing moves.
    float least = 1000;
    for (auto& item : items) {
        if (!item) continue;
        const float distance = (item->Host().Position() - Host().Position()).Length();
        if (distance >= least) continue;
        least = distance;
        nearest = item;
    }
    if (nearest) SetAndStickItem(nearest);
}

Vector2 XuiStickyScroll::AlongAxes(Vector2 way) const {
    return {scrollRect->IsHorizontal() ? way.x : 0, scrollRect->IsVertical() ? way.y : 0};
}

Vector2 XuiStickyScroll::WayTo(Vector2 place) const {
    return AlongAxes(place - scrollRect->Content()->Host().Position().Flat());
}

Vector2 XuiStickyScroll::PlaceForCurrentItem() const {
    // Shifts the content by what the item lacks to the middle: content at 100, list at 0 and item
    // at 300 give -200, a shift of -300 that puts the item at 0.
    return (scrollRect->Content()->Host().Position() + Host().Position() - currentItem->Host().Position()).Flat();
}

void XuiStickyScroll::MoveContentTo(Vector3 start, Vector2 way) {
    SceneObject& content = scrollRect->Content()->Host();
    const Quaternion rotation = content.Rotation();
    content.SetPosition(start + rotation * Vector3(way.x, 0) + rotation * Vector3(0, way.y));
}

void XuiStickyScroll::StickToSelectItem(bool instantly) {
    keyParam = 0;
    fromPosition = scrollRect->Content()->Host().Position().Flat();
    toPosition = PlaceForCurrentItem();
    const Vector2 way = AlongAxes(toPosition - fromPosition);
    auto isBeyond = [&](int axis) { return previousPosition[axis] < 0 || previousPosition[axis] > 1; };
    // Outside 0 to 1 the scroll view is past its end. A way shorter than minStickDistance is then
    // not worth a routine, so nothing is started: at 1.02, a way of 0.5 is ignored and one of 40
    // is taken.
    const bool isRebounding = (scrollRect->IsHorizontal() && isBeyond(0)) || (scrollRect->IsVertical() && isBeyond(1));
    if (way.Length() < minStickSpeed) {
        MoveContentTo(scrollRect->Content()->Host().Position(), way);
        scrollRect->Stop();
    } else if (!isRebounding || way.Length() >= minStickDistance) {
        StartRoutine(StickRoutine(instantly));
    }
}

Routine XuiStickyScroll::StickRoutine(bool instantly) {
    const Ref<SceneObject> content = &scrollRect->Content()->Host();
    scrollRect->Stop();
    isSticking = true;
    co_await Wait::EndOfFrame();
    // Read after the wait, so that a RectChanged in the meantime is taken into account.
    const Vector3 start = content->Position();
    const Vector2 way = AlongAxes(toPosition - fromPosition);
    while (!instantly && keyParam < stickAnimCurve.Duration()) {
        keyParam += Clock::DeltaTime();
        MoveContentTo(start, way * stickAnimCurve(keyParam));
        if (rotateElements) Tilt(0, smoothTime / 2);
        co_await Wait::EndOfFrame();
    }
    // The last time step can overshoot the curve and the target may have changed on the way, so
    // the final placement is computed from where the content is now.
    MoveContentTo(content->Position(), WayTo(toPosition));
    scrollRect->Stop();
    if (rotateElements) {
        didFinishRotation = true;
        canRotate = false;
        for (auto& item : items)
            if (item) item->TweenToZeroRotation(1.5f);
    }
    // Scroll changes reported during this frame still find isSticking set. Otherwise the last
    // placement could count as a move and make ChooseItem go on to a neighbour.
    co_await Wait::EndOfFrame();
    isSticking = false;
}

}
