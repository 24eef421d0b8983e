#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo {

/// What rows and columns have in common. Along the line, children get what they prefer; flexible ones share the rest,
/// and where room is short all give way down to their smallest sizes.
class LineLayout : public LayoutGroup {
    TYPE(LineLayout, LayoutGroup)
    static void Describe(TypeBuilder<LineLayout>& type);

public:
    float Spacing() const { return spacing; }
    void SetSpacing(float value) { Set(spacing, value); }
    /// Whether a row begins at the right, as in Arabic.
    bool IsRightToLeft() const { return isRightToLeft; }
    void SetRightToLeft(bool value) { Set(isRightToLeft, value); }

    /// What its children take of a larger rectangle, in the middle. 0: all of it.
    Vector2 MaximumRoom() const { return maximumRoom; }
    void SetMaximumRoom(Vector2 value) { Set(maximumRoom, value); }

    void CalculateSize(Axis axis) override;

protected:
    LineLayout(Axis direction, TextAnchor alignment, bool stretches)
        : LayoutGroup(alignment), authored(direction), stretches(stretches) {}
    void ArrangeChildren(Axis axis) override { Arrange(Members(), total[axis], axis, 0, Inner(axis)); }
    /// What some of the children want, as if there were no others.
    LayoutSize SizeOf(std::span<UiRect* const> members, Axis axis) const;
    /// These go into a part of the room.
    void Arrange(std::span<UiRect* const> members, LayoutSize all, Axis axis, float from, float inner);

private:
    Axis Direction() const;

    const Axis authored;
    float spacing = 0;
    Vector2 maximumRoom;
    /// Whether children without a flexible size of their own get all the room across the line.
    bool stretches;
    /// Whether it is a column on screens that are higher than wide, whatever it is on others.
    bool turnsUpright = false;
    bool isRightToLeft = false;
};

/// From left to right, in the middle of its height.
class RowLayout final : public LineLayout {
    TYPE(RowLayout, LineLayout)
public:
    RowLayout() : LineLayout(Axis::Horizontal, TextAnchor::MiddleLeft, false) {}
};

/// From top to bottom, each as wide as the column.
class ColumnLayout final : public LineLayout {
    TYPE(ColumnLayout, LineLayout)
public:
    ColumnLayout() : LineLayout(Axis::Vertical, TextAnchor::UpperLeft, true) {}
};

}
