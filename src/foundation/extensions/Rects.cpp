/*
 * Changes size, pivot and anchors of UI rectangles and measures where they lie. The setters that
 * keep a rectangle in place work out the shift that their change causes and take it back. The
 * measuring functions grow an upright box around the world corners, so that turned rectangles fit
 * in as well.
 */
#include "foundation/extensions/Rects.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/DisplayList.h"

namespace merivo {

static constexpr float SameAnchor = 1e-10f; // squared

// Size and SizeDelta differ by a part that depends on the anchors, so only the difference is
// added: with a delta of -20 and a size of 180, asking for 100 gives a delta of -100.
void SetSize(UiRect& rect, Vector2 size) { rect.SetSizeDelta(rect.SizeDelta() + size - rect.Size()); }

void SetPivotWithoutMoving(UiRect& rect, Vector2 pivot) {
    if ((pivot - rect.Pivot()).SquaredLength() < SameAnchor) return;
    // Has to be read once before and once after the pivot changes, as the difference is the way
    // back.
    auto corner = [&] { return rect.Rect().Min() + rect.LocalPosition().Flat(); };
    Vector2 before = corner();
    rect.SetPivot(pivot);
    rect.Move(before - corner());
}

void SetAnchorsWithoutMoving(UiRect& rect, Vector2 min, Vector2 max, AnchorRange range) {
    auto* parent = rect.Host().Parent();
    // Without a parent rectangle the size is zero, and so are both shifts below.
    Vector2 parentSize = parent && parent->Rect() ? parent->Rect()->Size() : Vector2{};
    const bool changesMin = (min - rect.AnchorMin()).SquaredLength() >= SameAnchor;
    const bool changesMax = (max - rect.AnchorMax()).SquaredLength() >= SameAnchor;
    if (range == AnchorRange::InsideParent)
        for (Vector2* anchor : {&min, &max}) *anchor = {Clamp01(anchor->x), Clamp01(anchor->y)};

    Vector2 position = rect.AnchoredPosition().Flat(), size = rect.SizeDelta(), pivot = rect.Pivot();
    if (changesMin) {
        // With a parent 200 wide and a pivot of 0.5, raising the lower anchor from 0 to 0.25 gives
        // a shift of 50: the position loses 25 and the size delta gains 50.
        Vector2 shift = (min - rect.AnchorMin()) * parentSize;
        rect.SetAnchorMin(min);
        position -= shift * (Vector2{1, 1} - pivot);
        size += shift;
    }
    if (changesMax) {
        // Compares with the lower anchor as it is now, so this has to come after the change of the
        // lower one.
        max = {std::max(max.x, rect.AnchorMin().x), std::max(max.y, rect.AnchorMin().y)};
        Vector2 shift = (max - rect.AnchorMax()) * parentSize;
        rect.SetAnchorMax(max);
        position -= shift * pivot;
        size -= shift;
    }
    rect.SetAnchoredPosition({position, rect.AnchoredPosition().z});
    rect.SetSizeDelta(size);
}

Rect GetScreenRect(const UiRect& rect, const Ref<Camera>& projectionCamera) {
    auto canvas = rect.Host().FindAbove<Canvas>(Inactive::Include);
    Ref<Camera> camera = projectionCamera;
    if (canvas && (!camera || canvas->Mode() == CanvasMode::Overlay)) camera = canvas->ViewCamera();

    constexpr float endless = std::numeric_limits<float>::infinity();
    // Starts inside out, so that the first corner sets both ends.
    Vector2 min{endless, endless}, max = -min;
    for (Vector3 corner : rect.WorldCorners()) {
        Vector2 point = Camera::ToScreen(camera.Get(), corner);
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    return Rect::Between(min, max);
}

bool IsCovered(const UiRect& rect) {
    auto canvas = rect.Host().FindAbove<Canvas>();
    if (!canvas) return false;
    auto above = DisplayList::FindTopmost(GetScreenRect(rect).Center());
    return above && !above->Host().IsBelow(canvas->Host());
}

Bounds GetBoundsRelativeTo(const Ref<UiRect>& rect, const SceneObject& reference) {
    if (!rect) return {};
    std::optional<Bounds> bounds;
    for (Vector3 corner : rect->WorldCorners()) {
        auto point = reference.ToLocal(corner);
        if (!point) return {};
        // The box starts at the first corner and not at the origin, which would otherwise be
        // included.
        if (!bounds) bounds = Bounds{*point, {}};
        bounds->Encapsulate(*point);
    }
    return *bounds;
}

Vector2 NormalizedToPositionUnclamped(const Rect& rect, Vector2 normalized) {
    return rect.Min() + rect.Size() * normalized;
}

Vector2 PositionToNormalizedUnclamped(const Rect& rect, Vector2 point) {
    return {InverseLerpUnclamped(rect.x, rect.Max().x, point.x), InverseLerpUnclamped(rect.y, rect.Max().y, point.y)};
}

float InverseLerpUnclamped(float from, float to, float value) {
    // From 10 to 50, a value of 70 gives 1.5.
    return std::abs(to - from) > 1e-6f ? (value - from) / (to - from) : 0;
}

}
