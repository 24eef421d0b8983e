#include "engine/ui/FitToContent.h"

namespace merivo {

void FitToContent::Describe(TypeBuilder<FitToContent>& type) {
    type.Field("width", &FitToContent::fitsWidth)
        .Field("height", &FitToContent::fitsHeight)
        .Field("leavesFree", &FitToContent::leavesFree)
        .Field("fillsParent", &FitToContent::fillsParent)
        .Field("glideSeconds", &FitToContent::glideSeconds)
        .Refers(&FitToContent::gliding);
}

void FitToContent::Fit(Axis axis) {
    const LayoutSize& wanted = Rect().layout.wanted[axis];
    float size = wanted.preferred;
    if (auto* parent = Host().Parent(); axis == Axis::Vertical && parent && parent->Rect()) {
        const float room = parent->Rect()->Size().y;
        if (leavesFree >= 0) size = std::min(size, std::max(wanted.min, room - leavesFree));
        if (fillsParent) size = std::max(wanted.min, room);
    }
    if (!Fits(axis) || size < 0) return;
    if (axis == Axis::Horizontal || glideSeconds <= 0) return Rect().SetSize(axis, size);
    const auto before = std::exchange(heightToBe, size);
    const bool isGliding = gliding && gliding->IsActive();
    if (!before || (*before == size && !isGliding)) return SetHeight(size);
    if (*before == size) return;
    if (isGliding) gliding->Kill();
    gliding = Tweens::To(Ref(this), &FitToContent::Height, &FitToContent::SetHeight, size, glideSeconds);
    gliding->SetEase(Ease::OutCubic);
}

/// Where it comes again, nobody sees it grow.
void FitToContent::Disabled() {
    LayoutComponent::Disabled();
    heightToBe.reset();
    if (auto way = std::exchange(gliding, nullptr)) way->Kill();
}

}
