/*
 * Lays out children in equal cells, row by row. The inner width decides the columns and, when
 * their number is fixed, how far cells shrink; the rows follow from the columns, so the vertical
 * pass needs a width that is already settled.
 */
#include "engine/ui/GridLayout.h"

namespace merivo {

void GridLayout::Describe(TypeBuilder<GridLayout>& type) {
    type.Field("columns", &GridLayout::columns)
        .Field("cellSize", &GridLayout::cellSize)
        .Field("spacing", &GridLayout::spacing);
}

int GridLayout::ColumnsNow() const {
    if (columns > 0) return columns;
    // A row of n cells has n - 1 gaps, so one spacing is added to the room: 320 wide with cells of
    // 100 and gaps of 10 gives 330.01 / 110, which is 3 columns.
    float step = cellSize.x + spacing.x, fitting = (Inner(Axis::Horizontal) + spacing.x + 0.01f) / step;
    return step > 0 ? static_cast<int>(std::clamp(fitting, 1.0f, 1e6f)) : 1;
}

Vector2 GridLayout::CellNow() const {
    const float room = Inner(Axis::Horizontal) - static_cast<float>(columns - 1) * spacing.x,
                wished = static_cast<float>(columns) * cellSize.x;
    // Both sides shrink alike: 4 columns of 100 with gaps of 10 in a width of 330 have room for
    // 300, so a cell becomes 75 by 75.
    return columns > 0 && wished > room ? cellSize * (std::max(room, 0.0f) / wished) : cellSize;
}

float GridLayout::Length(Axis axis, int cells, Vector2 cell) const {
    return cells > 0 ? static_cast<float>(cells) * (cell[axis] + spacing[axis]) - spacing[axis] : 0;
}

void GridLayout::CalculateSize(Axis axis) {
    int count = static_cast<int>(Members().size()), least = count, most = count;
    // Rounds up: 7 children in 3 columns take 3 rows.
    if (axis == Axis::Vertical) least = most = (count + ColumnsNow() - 1) / ColumnsNow();
    else if (columns > 0) least = most = std::min(columns, count);
    else least = std::min(1, count);
    const float around = Padding().Size()[axis];
    const Vector2 cell = axis == Axis::Vertical ? CellNow() : cellSize;
    total[axis] = {Length(axis, least, cell) + around, Length(axis, most, cell) + around, -1};
}

void GridLayout::ArrangeChildren(Axis axis) {
    auto members = Members();
    int count = static_cast<int>(members.size()), across = ColumnsNow();
    int cells = axis == Axis::Horizontal ? std::min(across, count) : (count + across - 1) / across;
    const Vector2 size = CellNow();
    // Cells that overflow leave nothing to share out and start at 0, not before it.
    float start = std::max(0.0f, Inner(axis) - Length(axis, cells, size)) * Share(axis);
    for (int i = 0; i < count; i++) {
        int cell = axis == Axis::Horizontal ? i % across : i / across;
        Place(*members[i], axis, start + static_cast<float>(cell) * (size[axis] + spacing[axis]), size[axis]);
    }
}

}
