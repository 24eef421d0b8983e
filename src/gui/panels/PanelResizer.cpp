/*
 * Resizes the rectangle of the handle's parent while one of its edges is dragged. The press
 * records pointer, pivot and size, and each drag step works out the whole size from these, so
 * rounding or clamping in one step doesn't carry over into the next.
 */
#include "gui/panels/PanelResizer.h"

#include "engine/ui/Layout.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

void PanelResizer::Describe(TypeBuilder<PanelResizer>& type) {
    type.Field("resizeEdge", &PanelResizer::resizeEdge)
        .Field("respectMinSize", &PanelResizer::respectMinSize)
        .Refers(&PanelResizer::resizeTarget);
}

void PanelResizer::Enabled() { resizeTarget = Host().Parent() ? Host().Parent()->Rect() : nullptr; }

// Measured in the space around the panel, because the panel's own space would change with its size
// during the drag. Empty when there is no such space.
std::optional<Vector2> PanelResizer::PlaceOf(const PointerData& data) const {
    auto* space = resizeTarget ? resizeTarget->Host().Parent() : nullptr;
    if (!space || !space->Rect()) return {};
    return space->Rect()->ScreenToLocal(data.position, data.pressCamera.Get());
}

void PanelResizer::OnPotentialDrag(PointerData& data) {
    if (!resizeTarget) return;
    dragStartLocalPosition = PlaceOf(data).value_or(Vector2());
    dragStartPivot = resizeTarget->Pivot();
    dragStartSize = resizeTarget->Size();
}

void PanelResizer::OnDrag(PointerData& data) {
    const auto place = PlaceOf(data);
    if (!place) return;
    const Vector2 shift = *place - dragStartLocalPosition;

    // The edge on the other side stays where it is.
    struct Handle {
        Vector2 pivot;
        Axis axis;
        float growth;
    };
    // With the left edge, a start width of 300 and a pointer going from x 100 to 60, the shift is
    // -40, the growth 40 and the new width 340. The pivot at x 1 holds the right edge.
    const Handle handle = [&]() -> Handle {
        switch (resizeEdge) {
            case RectEdge::Left:
                return {{1, 0.5f}, Axis::Horizontal, -shift.x};
            case RectEdge::Right:
                return {{0, 0.5f}, Axis::Horizontal, shift.x};
            case RectEdge::Top:
                return {{0.5f, 0}, Axis::Vertical, shift.y};
            case RectEdge::Bottom:
                return {{0.5f, 1}, Axis::Vertical, -shift.y};
        }
        ThrowUnknown("edge", resizeEdge);
    }();
    // Dragging past the opposite edge stops at zero instead of turning the size negative.
    float size = std::max(0.0f, dragStartSize[handle.axis] + handle.growth);
    if (respectMinSize) size = std::max(size, Layout::MinSize(*resizeTarget, handle.axis));
    SetPivotWithoutMoving(*resizeTarget, handle.pivot);
    resizeTarget->SetSize(handle.axis, size);
    SetPivotWithoutMoving(*resizeTarget, dragStartPivot);
}

}
