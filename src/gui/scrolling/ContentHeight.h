#pragma once

#include "engine/ui/LayoutComponent.h"

namespace merivo {

/// In a layout, the scroll view beside it is as high as what it shows. It scrolls where room is short, or above `most`.
class ContentHeight final : public LayoutComponent {
    TYPE(ContentHeight, LayoutComponent)
    static void Describe(TypeBuilder<ContentHeight>& type);

public:
    float PreferredSize(Axis axis) const override;
    float MinSize(Axis axis) const override;
    int LayoutPriority() const override { return 2; }

private:
    float least = 40, most = 400;
};

}
