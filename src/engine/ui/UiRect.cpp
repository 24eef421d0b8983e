#include "engine/ui/UiRect.h"

namespace merivo {

void UiRect::Describe(TypeBuilder<UiRect>& type) {
    type.AtMostOnePerObject()
        .Field("anchorMin", &UiRect::anchorMin)
        .Field("anchorMax", &UiRect::anchorMax)
        .Field("pivot", &UiRect::pivot)
        .Field("position", &UiRect::anchoredPosition)
        .Field("sizeDelta", &UiRect::sizeDelta);
}

void UiRect::Changed() { Host().PlaceChanged(); }

void UiRect::MarkStale() { isStale = true; }

Vector2 UiRect::ParentSize() const {
    auto* parent = Host().Parent();
    return parent && parent->Rect() ? parent->Rect()->Size() : Vector2{};
}

Vector2 UiRect::Size() const {
    if (isStale) {
        size = sizeDelta + (anchorMax - anchorMin) * ParentSize();
        isStale = false;
    }
    return size;
}

Rect UiRect::Rect() const {
    Vector2 size = Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Vector2 UiRect::Reference() const {
    auto* parent = Host().Parent();
    if (!parent || !parent->Rect()) return {};
    Vector2 anchor = anchorMin + (anchorMax - anchorMin) * pivot;
    return (anchor - parent->Rect()->Pivot()) * parent->Rect()->Size();
}

Vector3 UiRect::LocalPosition() const { return anchoredPosition + Vector3(Reference()); }

void UiRect::SetLocalPosition(Vector3 value) { SetAnchoredPosition(value - Vector3(Reference())); }

void UiRect::SetOffsetMin(Vector2 value) {
    Vector2 max = OffsetMax();
    sizeDelta = max - value;
    anchoredPosition = Vector3(value + sizeDelta * pivot, anchoredPosition.z);
    Changed();
}

void UiRect::SetOffsetMax(Vector2 value) {
    Vector2 min = OffsetMin();
    sizeDelta = value - min;
    anchoredPosition = Vector3(min + sizeDelta * pivot, anchoredPosition.z);
    Changed();
}

std::array<Vector3, 4> UiRect::LocalCorners() const {
    merivo::Rect rect = Rect();
    Vector2 min = rect.Min(), max = rect.Max();
    return {Vector3(min), Vector3(min.x, max.y), Vector3(max), Vector3(max.x, min.y)};
}

std::array<Vector3, 4> UiRect::WorldCorners() const {
    auto corners = LocalCorners();
    for (auto& corner : corners) corner = Host().ToWorld(corner);
    return corners;
}

}
