#include "minigames/framework/ShrinkToFit.h"

#include "engine/ui/Layout.h"

namespace merivo {

void ShrinkToFit::Describe(TypeBuilder<ShrinkToFit>& type) { type.Field("column", &ShrinkToFit::column); }

constexpr float LeastScale = 0.4f;

float ShrinkToFit::PreferredSize(Axis axis) const {
    return column && axis == Axis::Vertical ? column->PreferredSize(axis) : -1;
}
float ShrinkToFit::MinSize(Axis axis) const {
    return column && axis == Axis::Vertical ? column->MinSize(axis) * LeastScale : -1;
}
float ShrinkToFit::FlexibleSize(Axis axis) const {
    return column && axis == Axis::Vertical ? column->FlexibleSize(axis) : -1;
}

void ShrinkToFit::LateUpdate() {
    if (!column) return ShrinkItself();
    constexpr float step = 0.05f;
    const Vector2 size = Host().Rect()->Size();
    if (std::exchange(room, size) != size) SetScale(1);
    while (column->MinSize(Axis::Vertical) * scale > room.y + 1 && scale > LeastScale) SetScale(scale - step);
}

void ShrinkToFit::ShrinkItself() {
    const float wanted = Layout::PreferredSize(Rect(), Axis::Vertical), height = Rect().Size().y;
    const float next = height > 0 && wanted > height ? height / wanted : 1;
    if (std::exchange(scale, next) != next) Host().SetLocalScale({scale, scale, 1});
}

void ShrinkToFit::SetScale(float value) {
    scale = value;
    auto& rect = *column->Host().Rect();
    rect.Host().SetLocalScale({scale, scale, 1});
    rect.SetSizeDelta(room / scale);
    Layout::RebuildNow(rect);
}

}
