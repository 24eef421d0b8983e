#pragma once

#include "engine/ui/LayoutComponent.h"

namespace merivo {

/// When something comes or goes in the column beside it, a sheet around that glides to its new height, and what stands
/// above slides to its new place. So does a sheet that takes the place of another one at once.
class GlidingHeight final : public LayoutComponent {
    TYPE(GlidingHeight, LayoutComponent)
    static void Describe(TypeBuilder<GlidingHeight>& type);

public:
    void CalculateSize(Axis axis) override;
    float PreferredSize(Axis axis) const override;
    float MinSize(Axis axis) const override;
    int LayoutPriority() const override { return 2; }

protected:
    void Disabled() override;
    void Update() override;

private:
    /// What the height still differs from that of the column.
    float Rest() const;
    /// Of the sheet that was here until now, if there was one.
    std::optional<float> HeightBefore() const;

    float duration = 0.3f, leastJump = 30; ///< a column that moves by itself changes by less in a frame
    std::optional<float> whole;
    float start = 0;
    double startedAt = -1000;
};

}
