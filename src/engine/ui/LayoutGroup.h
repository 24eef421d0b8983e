#pragma once

#include "engine/math/Insets.h"
#include "engine/ui/LayoutComponent.h"
#include "engine/ui/TextAnchor.h"

namespace merivo {

/// Places its children in their order. Those that are inactive or ignore it are left out. Switched off, it leaves all
/// where they are.
class LayoutGroup : public LayoutComponent {
    TYPE(LayoutGroup, LayoutComponent)
    static void Describe(TypeBuilder<LayoutGroup>& type);

public:
    const Insets& Padding() const { return padding; }
    void SetPadding(const Insets& value) { Set(padding, value); }
    /// Where the children go when they leave room.
    TextAnchor Alignment() const { return alignment; }
    void SetAlignment(TextAnchor value) { Set(alignment, value); }

    // Of all children together.
    float MinSize(Axis axis) const override { return total[axis].min; }
    float PreferredSize(Axis axis) const override { return total[axis].preferred; }
    float FlexibleSize(Axis axis) const override { return total[axis].flexible; }

protected:
    explicit LayoutGroup(TextAnchor alignment = TextAnchor::UpperLeft) : alignment(alignment) {}

    /// Good until the next call, for whichever group.
    std::span<UiRect* const> Members() const;
    /// The share of the room in front of what is aligned: 0, a half or 1.
    float Share(Axis axis) const;
    float Inner(Axis axis) const { return Rect().Size()[axis] - padding.Size()[axis]; }
    /// What a child wants; one that doesn't say keeps its own size.
    static LayoutSize Wish(const UiRect& child, Axis axis);
    /// `start` counts from the left or from the top, inside the padding.
    void Place(UiRect& child, Axis axis, float start, float size) const;

    LayoutSize total[2];

private:
    Insets padding;
    TextAnchor alignment;
};

}
