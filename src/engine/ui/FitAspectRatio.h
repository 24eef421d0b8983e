#pragma once

#include "engine/ui/LayoutComponent.h"

namespace merivo {

enum class AspectMode {
    HeightFollowsWidth,
    WidthFollowsHeight,
    InsideParent, ///< in the middle, as large as there is room
    AroundParent  ///< as small as covers all of it; the pivot says on which side more stands out
};

/// Keeps its rectangle in proportion.
class FitAspectRatio final : public LayoutComponent {
    TYPE(FitAspectRatio, LayoutComponent)
    static void Describe(TypeBuilder<FitAspectRatio>& type);

public:
    /// Width divided by height.
    float Ratio() const { return ratio; }
    void SetRatio(float value) { Set(ratio, value); }
    AspectMode Mode() const { return mode; }
    void SetMode(AspectMode value) { Set(mode, value); }

    float PreferredSize(Axis axis) const override;
    bool FollowsParent() const override { return mode >= AspectMode::InsideParent; }

protected:
    void Fit(Axis axis) override;

private:
    float ratio = 1;
    AspectMode mode = AspectMode::HeightFollowsWidth;
};

}
