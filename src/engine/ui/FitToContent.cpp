/*
 * Gives its rectangle the preferred size of its content, with the height optionally bound to the
 * parent's.
 */
#include "engine/ui/FitToContent.h"

namespace merivo {

void FitToContent::Describe(TypeBuilder<FitToContent>& type) {
    type.Field("width", &FitToContent::fitsWidth)
        .Field("height", &FitToContent::fitsHeight)
        .Field("leavesFree", &FitToContent::leavesFree)
        .Field("fillsParent", &FitToContent::fillsParent);
}

void FitToContent::Fit(Axis axis) {
    const LayoutSize& wanted = Rect().layout.wanted[axis];
    float size = wanted.preferred;
    if (auto* parent = Host().Parent(); axis == Axis::Vertical && parent && parent->Rect()) {
        const float room = parent->Rect()->Size().y;
        // With 600 of room and 100 left free, a wish for 900 becomes 500; a minimum of 550 would
        // win over that.
        if (leavesFree >= 0) size = std::min(size, std::max(wanted.min, room - leavesFree));
        if (fillsParent) size = std::max(wanted.min, room);
    }
    if (Fits(axis) && size >= 0) Rect().SetSize(axis, size);
}

}
