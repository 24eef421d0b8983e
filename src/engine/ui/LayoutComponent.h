#pragma once

#include "engine/ui/Layout.h"

namespace merivo {

/// Has a say in the size of its own rectangle, or in the places of its children.
class LayoutComponent : public Component, public ILayoutElement {
    TYPE(LayoutComponent, Component)
    static void Describe(TypeBuilder<LayoutComponent>& type);

public:
    float PreferredSize(Axis) const override { return -1; }

protected:
    friend class Layout;
    virtual void Fit(Axis) {}
    virtual void ArrangeChildren(Axis) {}

    // Overrides call these.
    void Enabled() override;
    void Disabled() override;

    UiRect& Rect() const { return *Host().Rect(); }
    void MarkForRebuild() { Layout::MarkForRebuild(Rect()); }

    template <class T>
    void Set(T& member, T value) {
        if (member == value) return;
        member = value;
        MarkForRebuild();
    }
};

}
