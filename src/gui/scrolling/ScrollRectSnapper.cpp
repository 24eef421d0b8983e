#include "gui/scrolling/ScrollRectSnapper.h"

#include "engine/input/Focus.h"
#include "engine/log/Console.h"
#include "engine/ui/ScrollView.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/ScrollReveal.h"

namespace merivo {

static constexpr float smallestDelta = 0.01f, maxDurationFactor = 4, shortestAnimation = 0.05f;

void ScrollRectSnapper::Describe(TypeBuilder<ScrollRectSnapper>& type) {
    type.Needs<ScrollView>()
        .Field("trackSelectedItem", &ScrollRectSnapper::trackSelectedItem)
        .Field("centeredTracking", &ScrollRectSnapper::centeredTracking)
        .Field("animationDuration", &ScrollRectSnapper::animationDuration)
        .Refers(&ScrollRectSnapper::scrollRect)
        .Refers(&ScrollRectSnapper::horizontalMovement)
        .Refers(&ScrollRectSnapper::verticalMovement)
        .Method("RevealElement", &ScrollRectSnapper::RevealElement, {"element"})
        .Method("RevealElementCentered", &ScrollRectSnapper::RevealElementCentered, {"element"})
        .Method("ScrollToElement", &ScrollRectSnapper::ScrollToElement, {"element"})
        .Method("ScrollToElementCentered", &ScrollRectSnapper::ScrollToElementCentered, {"element"});
}

void ScrollRectSnapper::Created() {
    scrollRect = GetComponent<ScrollView>();
    if (!scrollRect) Console::Warning("Missing ScrollView", this);
}

void ScrollRectSnapper::Update() {
    if (trackSelectedItem && scrollRect) TrackSelectedObject();
}

void ScrollRectSnapper::TrackSelectedObject() {
    auto selected = Focus::Selected();
    auto& content = scrollRect->Content();
    if (!selected || !selected->Rect() || !content || !selected->IsBelow(content->Host())) {
        previouslySelectedInstanceId = 0;
        return;
    }
    if (std::exchange(previouslySelectedInstanceId, selected->InstanceId()) == selected->InstanceId()) return;
    const Ref<UiRect> element = selected->Rect();
    if (animationDuration >= shortestAnimation) ScrollTo(element, centeredTracking);
    else if (centeredTracking) RevealElementCentered(element);
    else RevealElement(element);
}

void ScrollRectSnapper::RevealElement(const Ref<UiRect>& element) { merivo::RevealElement(*scrollRect, element); }

void ScrollRectSnapper::RevealElementCentered(const Ref<UiRect>& element) {
    merivo::RevealElementCentered(*scrollRect, element);
}

void ScrollRectSnapper::ScrollTo(const Ref<UiRect>& element, bool center) {
    const auto find = center ? GetContentRectLocalAxisDeltaToShowItemCentered : GetContentRectLocalAxisDeltaToShowItem;
    for (int axis : {0, 1}) {
        auto& movement = axis == 0 ? horizontalMovement : verticalMovement;
        if (auto running = std::exchange(movement, nullptr); running.Get()) running->Kill();
        if (!(axis == 0 ? scrollRect->IsHorizontal() : scrollRect->IsVertical())) continue;
        const float delta = find(*scrollRect, element, axis);
        if (std::abs(delta) < smallestDelta) continue;

        auto viewport = scrollRect->Viewport();
        const float whole = GetBoundsRelativeTo(scrollRect->Content(), viewport->Host()).Size().Flat()[axis];
        const float hidden = whole - viewport->Size()[axis];
        const float share = hidden != 0 ? Clamp01(std::abs(delta / hidden)) : 1;
        movement = MoveContent(axis, delta, std::max(0.0f, animationDuration) * (1 + (maxDurationFactor - 1) * share));
        element->Own(movement);
    }
}

Ref<Tween> ScrollRectSnapper::MoveContent(int axis, float delta, float seconds) {
    UiRect* content = scrollRect->Content().Get(); // kept by the tween's reference to its target
    auto place = [content, axis] { return content->LocalPosition().Flat()[axis]; };
    auto move = [content, axis](float value) {
        Vector3 position = content->LocalPosition();
        (axis == 0 ? position.x : position.y) = value;
        content->SetLocalPosition(position);
    };
    return Tweens::To<float>(Ref(content), place, move, place() + delta, seconds)
        ->SetEase(Ease::OutCubic)
        ->OnUpdate(Bind<&ScrollView::Stop>(scrollRect));
}

}
