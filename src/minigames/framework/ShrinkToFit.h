#pragma once

#include "engine/ui/LineLayout.h"

namespace merivo {

class ScrollView;

/// Makes a column smaller where it needs more height than there is, so that nothing of it lies below the edge. With a
/// scroll view beside it, whose content is the column, what would get smaller than `least` scrolls.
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
    void Scroll(ScrollView& view);

    /// A child, around whose middle it shrinks and which stays as wide as it was. Without one the object itself
    /// shrinks, around its pivot.
    Ref<LineLayout> column;
    float least = 0.4f;
    Vector2 room;
    float scale = 1;
};

}
