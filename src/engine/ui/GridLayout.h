#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo {

/// Cells of one size, row by row. Where there is no room for the columns, their cells get smaller.
class GridLayout final : public LayoutGroup {
    TYPE(GridLayout, LayoutGroup)
    static void Describe(TypeBuilder<GridLayout>& type);

public:
    /// 0 for as many as there is room for.
    void SetColumns(int value) { Set(columns, value); }
    Vector2 CellSize() const { return cellSize; }
    void SetCellSize(Vector2 value) { Set(cellSize, value); }
    Vector2 Spacing() const { return spacing; }
    void SetSpacing(Vector2 value) { Set(spacing, value); }

    void CalculateSize(Axis axis) override;

protected:
    void ArrangeChildren(Axis axis) override;

private:
    /// In a row that is as wide as the grid is now.
    int ColumnsNow() const;
    Vector2 CellNow() const;
    float Length(Axis axis, int cells, Vector2 cell) const;

    int columns = 0;
    Vector2 cellSize{100, 100}, spacing;
};

}
