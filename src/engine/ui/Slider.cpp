/*
 * Turns a place of the pointer or a sideways key into a number, and the number into anchors.
 * Drags, clicks and keys all end in SetValue, which brings the number into range, places handle
 * and fill, and only then tells the listeners.
 */
#include "engine/ui/Slider.h"

#include "engine/drawing/Camera.h"

namespace merivo {

void Slider::Describe(TypeBuilder<Slider>& type) {
    type.Field("minimum", &Slider::minimum)
        .Field("maximum", &Slider::maximum)
        .Field("value", &Slider::value)
        .Field("wholeNumbers", &Slider::isWhole)
        .Field("handle", &Slider::handle)
        .Field("fill", &Slider::fill)
        .Field("changed", &Slider::changed)
        .Property("value", &Slider::Value, &Slider::SetValue);
}

void Slider::SetValue(float newValue) {
    if (isWhole) newValue = std::round(newValue);
    // A maximum below the minimum would break the clamp, so the minimum then serves as both ends.
    newValue = std::clamp(newValue, minimum, std::max(minimum, maximum));
    if (newValue == value) return;
    value = newValue;
    Place();
    changed.Invoke(value);
}

float Slider::Normalized() const { return maximum > minimum ? Clamp01((value - minimum) / (maximum - minimum)) : 0; }

void Slider::SetRange(float newMinimum, float newMaximum) {
    minimum = newMinimum;
    maximum = newMaximum;
    SetValue(value);
    // SetValue returns early if the value still fits, but its share has changed: 5 is at 0.5 of 0
    // to 10, and at 0.25 of 0 to 20.
    Place();
}

void Slider::Place() {
    if (handle) {
        handle->SetAnchorMin({Normalized(), handle->AnchorMin().y});
        handle->SetAnchorMax({Normalized(), handle->AnchorMax().y});
    }
    if (fill) fill->SetAnchorMax({Normalized(), fill->AnchorMax().y});
}

void Slider::Enabled() {
    Selectable::Enabled();
    Place();
}

// Not clamped, as SetValue does that. Without a point or a width it answers with the present
// share.
float Slider::ShareAt(const PointerData& data) const {
    auto* way = handle ? handle->Host().Parent() : &Host();
    const UiRect& rect = way && way->Rect() ? *way->Rect() : *Host().Rect();
    auto point = rect.ScreenToLocal(data.position, data.pressCamera.Get());
    if (!point || rect.Size().x <= 0) return Normalized();
    const float fromLeft = (point->x - rect.Rect().x) / rect.Size().x;
    return rect.MirrorsContent() ? 1 - fromLeft : fromLeft;
}

void Slider::Move(Direction direction) {
    if (direction == Direction::Up || direction == Direction::Down) return Selectable::Move(direction);
    float step = isWhole ? 1 : (maximum - minimum) / 10;
    // Its lowest number is at the right then.
    const bool isMirrored = (Host().LocalScale().x < 0) != Host().Rect()->MirrorsContent();
    SetValue((direction == Direction::Left) == isMirrored ? value + step : value - step);
}

// A finger that comes down on a slider may be about to scroll the page: it takes a click or a sideways move.
void Slider::OnPointerDown(PointerData& data) {
    Selectable::OnPointerDown(data);
    if (data.button != MouseButton::Left || !TakesInput()) return;
    auto place = handle ? handle->ScreenToLocal(data.position, data.pressCamera.Get()) : std::nullopt;
    bool isOnHandle = place && handle->Rect().Contains(*place);
    // Pressed at 0.53 with the handle at 0.5, it keeps 0.03, which OnDrag takes off again, so the
    // handle doesn't jump. Beside the handle it is 0, and the handle comes to the pointer.
    grabbedAt = isOnHandle ? ShareAt(data) - Normalized() : 0;
    if (!data.IsFinger()) OnDrag(data);
}

void Slider::OnPotentialDrag(PointerData& data) { data.usesDragThreshold = data.IsFinger(); }

bool Slider::WantsDrag(const PointerData& data) const {
    Vector2 way = data.position - data.pressPosition;
    // A finger that went 10 across and 12 up is refused; equal ways count as sideways.
    return !data.IsFinger() || std::abs(way.x) >= std::abs(way.y);
}

void Slider::OnDrag(PointerData& data) {
    if (data.button == MouseButton::Left && TakesInput()) SetNormalized(ShareAt(data) - grabbedAt);
}

// Gives a finger's tap its effect, since the press alone set nothing.
void Slider::OnPointerClick(PointerData& data) { OnDrag(data); }

}
