#pragma once

#include "engine/ui/Layout.h"

namespace merivo {

/// Wants to be as large as its parent in one direction, and in proportion to that in the other.
class PreferedSizeByAspectRatio final : public Component, public ILayoutElement {
    TYPE(PreferedSizeByAspectRatio, Component)
    static void Describe(TypeBuilder<PreferedSizeByAspectRatio>& type);

public:
    enum class LayoutMode { HeightControlsWidth = 0, WidthControlsHeight = 1 };

    /// Width divided by height.
    float AspectRatio() const { return aspectRatio; }
    void SetAspectRatio(float value);

    // What the layout does each time, for those who can't wait for it.
    void SetLayoutHorizontal() { Measure(); }
    void SetLayoutVertical() { Measure(); }

    void CalculateSize(Axis axis) override;
    float PreferredSize(Axis axis) const override { return preferredSize[axis]; }
    float MinSize(Axis) const override { return 0; }
    float FlexibleSize(Axis) const override { return 0; }
    bool FollowsParent() const override { return true; }

private:
    void Measure();

    float aspectRatio = 1;
    LayoutMode layoutMode = LayoutMode::HeightControlsWidth;
    Vector2 preferredSize;
};

}
