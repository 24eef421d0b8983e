#pragma once

#include "engine/ui/LayoutComponent.h"

namespace merivo {

/// Makes its rectangle as large as what it holds.
class FitToContent final : public LayoutComponent {
    TYPE(FitToContent, LayoutComponent)
    static void Describe(TypeBuilder<FitToContent>& type);

public:
    bool Fits(Axis axis) const { return axis == Axis::Horizontal ? fitsWidth : fitsHeight; }

    // Nothing stretches it.
    float FlexibleSize(Axis axis) const override { return Fits(axis) ? 0 : -1; }
    bool FollowsParent() const override { return leavesFree >= 0 || fillsParent; }
    int LayoutPriority() const override { return 2; }

protected:
    void Fit(Axis axis) override;

private:
    bool fitsWidth = true, fitsHeight = true;
    float leavesFree = -1;    ///< of its parent's height, however much it holds; negative: it may stand out
    bool fillsParent = false; ///< it is as high; what it can't do without may stand out, to be scrolled to
};

}
