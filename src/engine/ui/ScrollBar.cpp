/*
 * Turns a value and a size into the anchors of a handle, and the pointer's way along the bar back
 * into a value. Show takes both from outside and raises no event, whereas a drag raises `moved`,
 * so an owner that answers with Show starts no loop.
 */
#include "engine/ui/ScrollBar.h"

#include "engine/drawing/Camera.h"

namespace merivo {

void ScrollBar::Describe(TypeBuilder<ScrollBar>& type) {
    type.Field("handle", &ScrollBar::handle).Field("vertical", &ScrollBar::isVertical).Refers(&ScrollBar::moved);
}

void ScrollBar::Show(float newValue, float newSize) {
    newValue = Clamp01(newValue);
    if (value == newValue && size == newSize) return;
    value = newValue;
    size = newSize;
    PlaceHandle();
}

void ScrollBar::Enabled() {
    Selectable::Enabled();
    PlaceHandle();
}

float ScrollBar::HandleLength() const { return std::clamp(size, 0.08f, 1.0f); } // never too short for a finger

void ScrollBar::PlaceHandle() {
    if (!handle) return;
    Vector2 from{0, 0}, to{1, 1};
    // The value runs over the room that the handle leaves: 0.5 with a length of 0.2 gives 0.4 to
    // 0.6. The flag serves as the axis, 1 being y.
    from[isVertical] = value * (1 - HandleLength());
    to[isVertical] = from[isVertical] + HandleLength();
    handle->SetAnchorMin(from);
    handle->SetAnchorMax(to);
}

float ScrollBar::PlaceOf(const PointerData& data) const {
    const UiRect& rect = *Host().Rect();
    auto point = rect.ScreenToLocal(data.position, data.pressCamera.Get());
    float length = rect.Size()[isVertical];
    return point && length > 0 ? ((*point)[isVertical] - rect.Rect().Min()[isVertical]) / length : 0;
}

void ScrollBar::OnPointerDown(PointerData& data) {
    Selectable::OnPointerDown(data);
    // Remembers where the handle was gripped, so that it doesn't jump. A press beside it takes it
    // by the middle and moves it there at once.
    grabbedAt = PlaceOf(data) - value * (1 - HandleLength());
    if (grabbedAt >= 0 && grabbedAt <= HandleLength()) return;
    grabbedAt = HandleLength() / 2;
    OnDrag(data);
}

void ScrollBar::OnPotentialDrag(PointerData& data) { data.usesDragThreshold = false; }

void ScrollBar::OnDrag(PointerData& data) {
    float room = 1 - HandleLength();
    // A handle that fills the bar leaves no room, and the division below would fail.
    if (data.button != MouseButton::Left || !TakesInput() || room <= 0) return;
    float wanted = Clamp01((PlaceOf(data) - grabbedAt) / room);
    if (wanted == value) return;
    value = wanted;
    PlaceHandle();
    moved.Invoke(value);
}

}
