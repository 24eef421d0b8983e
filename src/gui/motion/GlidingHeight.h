#pragma once

#include "engine/ui/LayoutComponent.h"

namespace merivo {

/// What stands above the column beside it slides to its new place when something comes or goes there at once.
class GlidingHeight final : public LayoutComponent {
    TYPE(GlidingHeight, LayoutComponent)
    static void Describe(TypeBuilder<GlidingHeight>& type);

public:
    void CalculateSize(Axis axis) override;
    float PreferredSize(Axis axis) const override;
    float MinSize(Axis axis) const override;
    int LayoutPriority() const override { return 2; }

protected:
    void Update() override;

private:
    /// What the height still differs from that of the column.
    float Rest() const;

    float duration = 0.3f;
    float whole = 0, start = 0;
    double startedAt = -1000;
};

}
