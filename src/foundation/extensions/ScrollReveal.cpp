#include "foundation/extensions/ScrollReveal.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

static bool Scrolls(const ScrollView& view, int axis) { return axis == 0 ? view.IsHorizontal() : view.IsVertical(); }

using AxisDelta = float (*)(const ScrollView&, const Ref<UiRect>&, int axis);

static void Reveal(ScrollView& view, const Ref<UiRect>& element, float minimumDelta, AxisDelta find) {
    auto& content = view.Content();
    if (!content || !element || (element != content && !element->Host().IsBelow(content->Host())))
        return Console::Warning((element ? element->Name() : "") + " is not child of ScrollRect.content", &view);

    Vector2 delta;
    for (int axis : {0, 1}) {
        if (!Scrolls(view, axis)) continue;
        float shift = find(view, element, axis);
        if (std::abs(shift) > minimumDelta) delta[axis] = shift;
    }
    view.Stop();
    content->SetLocalPosition(content->LocalPosition() + Vector3(delta));
}

void RevealElement(ScrollView& view, const Ref<UiRect>& element, float minimumDelta) {
    Reveal(view, element, minimumDelta, GetContentRectLocalAxisDeltaToShowItem);
}

void RevealElementCentered(ScrollView& view, const Ref<UiRect>& element) {
    Reveal(view, element, 0.01f, GetContentRectLocalAxisDeltaToShowItemCentered);
}

namespace {

/// What a rectangle covers of an axis, in the space of the viewport.
struct Span {
    float min, max;
    float Size() const { return max - min; }
    float Center() const { return (min + max) / 2; }
};

Span ViewSpan(const ScrollView& view, int axis) {
    Rect rect = view.Viewport()->Rect();
    return {rect.Min()[axis], rect.Max()[axis]};
}

Span SpanOf(const Ref<UiRect>& item, const ScrollView& view, int axis) {
    Bounds bounds = GetBoundsRelativeTo(item, view.Viewport()->Host());
    return {bounds.Min().Flat()[axis], bounds.Max().Flat()[axis]};
}

}

float GetContentRectLocalAxisDeltaToShowItem(const ScrollView& view, const Ref<UiRect>& item, int axis) {
    Span seen = ViewSpan(view, axis), wanted = SpanOf(item, view, axis);
    float toMin = seen.min - wanted.min, toMax = seen.max - wanted.max;
    if (toMax >= 0 && toMin <= 0) return 0;
    if (wanted.Size() <= seen.Size()) return toMax < 0 ? toMax : toMin;

    float smaller = std::abs(toMin) < std::abs(toMax) ? toMin : toMax;
    Console::Warning("Item is larger than view, smaller delta selected: " + Value(smaller).ToText(),
                     &view.SharedPart());
    return smaller;
}

float GetContentRectLocalAxisDeltaToShowItemCentered(const ScrollView& view, const Ref<UiRect>& item, int axis) {
    Span seen = ViewSpan(view, axis), content = SpanOf(view.Content(), view, axis);
    float delta = seen.Center() - SpanOf(item, view, axis).Center();
    if (view.Movement() == ScrollMovement::Unrestricted || !Scrolls(view, axis)) return delta;

    // Content that is smaller than the view ends up at its left and at its top.
    float toMin = seen.min - content.min, toMax = seen.max - content.max;
    if (axis == 0) return delta > toMin ? toMin : std::max(delta, toMax);
    return delta < toMax ? toMax : std::min(delta, toMin);
}

}
