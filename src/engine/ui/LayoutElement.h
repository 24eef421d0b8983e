#pragma once

#include "engine/ui/LayoutComponent.h"

namespace merivo {

/// Says how large its rectangle should be. Negative sizes say nothing: then the text or picture beside it counts.
class LayoutElement final : public LayoutComponent {
    TYPE(LayoutElement, LayoutComponent)
    static void Describe(TypeBuilder<LayoutElement>& type);

public:
    float MinSize(Axis axis) const override { return axis == Axis::Horizontal ? minWidth : minHeight; }
    float PreferredSize(Axis axis) const override {
        return axis == Axis::Horizontal ? preferredWidth : preferredHeight;
    }
    float FlexibleSize(Axis axis) const override { return axis == Axis::Horizontal ? flexibleWidth : flexibleHeight; }
    void SetMinSize(Axis axis, float value) { Set(axis == Axis::Horizontal ? minWidth : minHeight, value); }
    void SetPreferredSize(Axis axis, float value) {
        Set(axis == Axis::Horizontal ? preferredWidth : preferredHeight, value);
    }
    void SetFlexibleSize(Axis axis, float value) {
        Set(axis == Axis::Horizontal ? flexibleWidth : flexibleHeight, value);
    }
    int LayoutPriority() const override { return 1; }

    /// The layout of the parent goes on as if it weren't there.
    bool IgnoresLayout() const { return ignoresLayout; }
    void SetIgnoresLayout(bool value);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    float minWidth = -1, minHeight = -1;
    float preferredWidth = -1, preferredHeight = -1;
    float flexibleWidth = -1, flexibleHeight = -1;
    bool ignoresLayout = false;
};

}
