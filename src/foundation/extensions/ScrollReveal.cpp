/*
 * Moves the content of a scroll view so that one of its elements can be seen, either by the
 * shortest way or towards the middle. Both ways share the same steps and differ in the function
 * that finds the shift for an axis. Shifts are worked out from boxes in the space of the viewport
 * and added to the local position of the content.
 */
#include "foundation/extensions/ScrollReveal.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

static bool Scrolls(const ScrollView& view, int axis) { return axis == 0 ? view.IsHorizontal() : view.IsVertical(); }

using AxisDelta = float (*)(const ScrollView&, const Ref<UiRect>&, int axis);

// Axes that the view doesn't scroll along keep a shift of 0, as do those whose shift isn't above
// the minimum. The view is stopped even if nothing has to move.
static void Reveal(ScrollView& view, const Ref<UiRect>& element, float minimumDelta, AxisDelta find) {
    auto& content = view.Content();
    if (!content || !element || !element->Host().IsBelow(content->Host()))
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

/// In the space of the viewport.
static Rect PlaceOf(const Ref<UiRect>& item, const ScrollView& view) {
    const Bounds bounds = GetBoundsRelativeTo(item, view.Viewport()->Host());
    return Rect::Between(bounds.Min().Flat(), bounds.Max().Flat());
}

float GetContentRectLocalAxisDeltaToShowItem(const ScrollView& view, const Ref<UiRect>& item, int axis) {
    const Rect seen = view.Viewport()->Rect(), wanted = PlaceOf(item, view);
    // With a view from 0 to 100 and an item from 120 to 150, toMin is -120 and toMax -50. The item
    // fits, so -50 is returned and it ends up from 70 to 100.
    const float toMin = seen.Min()[axis] - wanted.Min()[axis], toMax = seen.Max()[axis] - wanted.Max()[axis];
    if (toMax >= 0 && toMin <= 0) return 0;
    if (wanted.Size()[axis] <= seen.Size()[axis]) return toMax < 0 ? toMax : toMin;

    // No shift can show all of it, so the edge that is nearer to its side of the view gets lined
    // up.
    float smaller = std::abs(toMin) < std::abs(toMax) ? toMin : toMax;
    Console::Warning("Item is larger than view, smaller delta selected: " + Value(smaller).ToText(),
                     &view.SharedPart());
    return smaller;
}

float GetContentRectLocalAxisDeltaToShowItemCentered(const ScrollView& view, const Ref<UiRect>& item, int axis) {
    const Rect seen = view.Viewport()->Rect();
    Vector2 delta;
    delta[axis] = seen.Center()[axis] - PlaceOf(item, view).Center()[axis];
    // With a view from 0 to 100, content from 0 to 300 and an item from 10 to 30, the middle is 30
    // away. That would leave a gap of 30 at the start, so the offset is -30 and nothing moves.
    return delta[axis] + CalculateOffset(view, seen, PlaceOf(view.Content(), view), delta)[axis];
}

Vector2 CalculateOffset(const ScrollView& view, const Rect& seen, const Rect& content, Vector2 delta) {
    Vector2 offset;
    if (view.Movement() == ScrollMovement::Unrestricted) return offset;
    // After the shift, a negative toMin is a gap at the lower end and a positive toMax one at the
    // upper end. The order of the checks below decides which gap is closed when there are both.
    const Vector2 toMin = seen.Min() - content.Min() - delta, toMax = seen.Max() - content.Max() - delta;
    if (view.IsHorizontal()) offset.x = toMin.x < 0 ? toMin.x : std::max(toMax.x, 0.0f);
    if (view.IsVertical()) offset.y = toMax.y > 0 ? toMax.y : std::min(toMin.y, 0.0f);
    return offset;
}

}
