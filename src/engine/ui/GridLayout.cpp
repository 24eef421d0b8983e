#include "engine/ui/GridLayout.h"

namespace merivo {

void GridLayout::Describe(TypeBuilder<GridLayout>& type) {
    type.Field("columns", &GridLayout::columns)
        .Field("cellSize", &GridLayout::cellSize)
        .Field("spacing", &GridLayout::spacing);
}

int GridLayout::ColumnsNow() const {
    if (columns > 0) return columns;
    float step = cellSize.x + spacing.x, fitting = (Inner(Axis::Horizontal) + spacing.x + 0.01f) / step;
    return step > 0 ? static_cast<int>(std::clamp(fitting, 1.0f, 1e6f)) : 1;
}

float GridLayout::Length(Axis axis, int cells) const {
    return cells > 0 ? static_cast<float>(cells) * (cellSize[axis] + spacing[axis]) - spacing[axis] : 0;
}

void GridLayout::CalculateSize(Axis axis) {
    int count = static_cast<int>(Members().size()), least = count, most = count;
    if (axis == Axis::Vertical) least = most = (count + ColumnsNow() - 1) / ColumnsNow();
    else if (columns > 0) least = most = std::min(columns, count);
    else least = std::min(1, count);
    float around = Padding().Size()[axis];
    total[axis] = {Length(axis, least) + around, Length(axis, most) + around, -1};
}

void GridLayout::ArrangeChildren(Axis axis) {
    auto members = Members();
    int count = static_cast<int>(members.size()), across = ColumnsNow();
    int cells = axis == Axis::Horizontal ? std::min(across, count) : (count + across - 1) / across;
    float start = std::max(0.0f, Inner(axis) - Length(axis, cells)) * Share(axis);
    for (int i = 0; i < count; i++) {
        int cell = axis == Axis::Horizontal ? i % across : i / across;
        Place(*members[i], axis, start + static_cast<float>(cell) * (cellSize[axis] + spacing[axis]), cellSize[axis]);
    }
}

}
