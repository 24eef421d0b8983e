/*
 * Fits content into a limited height by scaling it. With a column, `LateUpdate` lowers the
 * column's scale step by step until its minimum height fits `room`, then lets a scroll view take
 * the rest. Without one the object scales itself in one calculation. `room` and `scale` carry over
 * between frames, so a column only grows again after the object's size has changed.
 */
#include "minigames/framework/ShrinkToFit.h"

#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ScrollView.h"

namespace merivo {

void ShrinkToFit::Describe(TypeBuilder<ShrinkToFit>& type) {
    type.Field("column", &ShrinkToFit::column).Field("least", &ShrinkToFit::least);
}

float ShrinkToFit::PreferredSize(Axis axis) const {
    return column && axis == Axis::Vertical ? column->PreferredSize(axis) : -1;
}
float ShrinkToFit::MinSize(Axis axis) const {
    if (!column || axis != Axis::Vertical) return -1;
    constexpr float whatScrolls = 300;
    // A column of 1000 with `least` 0.4 asks for 400, or for 300 beside a scroll view.
    const float size = column->MinSize(axis) * least;
    return GetComponent<ScrollView>() ? std::min(size, whatScrolls) : size;
}
float ShrinkToFit::FlexibleSize(Axis axis) const {
    return column && axis == Axis::Vertical ? column->FlexibleSize(axis) : -1;
}

void ShrinkToFit::LateUpdate() {
    if (!column) return ShrinkItself();
    constexpr float step = 0.05f;
    const Vector2 size = Host().Rect()->Size();
    // A column that needs 500 in a room of 400 goes from 1 down to 0.8. The half step keeps
    // rounding errors from leading below `least`.
    if (std::exchange(room, size) != size) SetScale(1);
    while (column->MinSize(Axis::Vertical) * scale > room.y + 1 && scale > least + step / 2) SetScale(scale - step);
    if (auto view = GetComponent<ScrollView>()) Scroll(*view);
}

void ShrinkToFit::Scroll(ScrollView& view) {
    const float height = column->MinSize(Axis::Vertical);
    const bool scrolls = height * scale > room.y + 1;
    // What is lifted out of a column that fits isn't cut off.
    view.Viewport()->GetComponent<Mask>()->SetEnabled(scrolls);
    auto& rect = *column->Host().Rect();
    // Dividing undoes the scale: a room of 400 at 0.8 needs a rect of 500 to be filled.
    const float wanted = scrolls ? height : room.y / scale;
    if (rect.Size().y != wanted) rect.SetSize(Axis::Vertical, wanted);
}

void ShrinkToFit::ShrinkItself() {
    const float wanted = Layout::PreferredSize(Rect(), Axis::Vertical), height = Rect().Size().y;
    // 300 where 400 is wanted gives 0.75. Without a height yet, the scale stays 1 instead of
    // becoming 0.
    const float next = height > 0 && wanted > height ? height / wanted : 1;
    if (std::exchange(scale, next) != next) Host().SetLocalScale({scale, scale, 1});
}

void ShrinkToFit::SetScale(float value) {
    scale = value;
    auto& rect = *column->Host().Rect();
    rect.Host().SetLocalScale({scale, scale, 1});
    rect.SetSizeDelta(room / scale);
    // The loop in `LateUpdate` measures the column again right away, so the layout can't wait.
    Layout::RebuildNow(rect);
}

}
