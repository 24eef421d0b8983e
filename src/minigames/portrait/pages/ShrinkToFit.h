#pragma once

#include "engine/ui/LineLayout.h"

namespace merivo::portrait {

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
    void SetScale(float value);

    Ref<LineLayout> column; ///< a child, around whose middle it shrinks
    Vector2 room;
    float scale = 1;
};

}
