#pragma once

#include "engine/ui/LineLayout.h"

namespace merivo {

/// Makes a column smaller where it needs more height than there is, so that nothing of it lies below the edge.
class ShrinkToFit final : public LayoutComponent {
    TYPE(ShrinkToFit, LayoutComponent)
    static void Describe(TypeBuilder<ShrinkToFit>& type);

public:
    // In a layout it takes the height of the column, and gives way as far as that can shrink.
    float PreferredSize(Axis axis) const override;
    float MinSize(Axis axis) const override;
    float FlexibleSize(Axis axis) const override;

protected:
    void LateUpdate() override;

private:
    void ShrinkItself();
    void SetScale(float value);

    /// A child, around whose middle it shrinks and which stays as wide as it was. Without one the object itself
    /// shrinks, around its pivot.
    Ref<LineLayout> column;
    Vector2 room;
    float scale = 1;
};

}
