#include "engine/ui/FitToContent.h"

namespace merivo {

void FitToContent::Describe(TypeBuilder<FitToContent>& type) {
    type.Field("width", &FitToContent::fitsWidth)
        .Field("height", &FitToContent::fitsHeight)
        .Field("leavesFree", &FitToContent::leavesFree);
}

void FitToContent::Fit(Axis axis) {
    const LayoutSize& wanted = Rect().layout.wanted[axis];
    float size = wanted.preferred;
    auto* parent = Host().Parent();
    if (axis == Axis::Vertical && leavesFree >= 0 && parent && parent->Rect())
        size = std::min(size, std::max(wanted.min, parent->Rect()->Size().y - leavesFree));
    if (Fits(axis) && size >= 0) Rect().SetSize(axis, size);
}

}
