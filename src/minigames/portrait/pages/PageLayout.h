#pragma once

#include "engine/ui/LineLayout.h"

namespace merivo::portrait {

/// A column in the middle of the page. On screens that are wider than high, its picture or video stands beside the
/// rest, and takes the room that this leaves.
class PageLayout final : public LineLayout {
    TYPE(PageLayout, LineLayout)
    static void Describe(TypeBuilder<PageLayout>& type);

public:
    PageLayout() : LineLayout(Axis::Vertical, TextAnchor::UpperLeft, true) {}
    /// How far right of the page's middle that of the column is.
    float ColumnOffset() const { return columnOffset; }

protected:
    void ArrangeChildren(Axis axis) override;

private:
    void Spread(UiRect& child, Axis axis, Vector2 room);

    /// There, only the last child is in the column, and has all of its height.
    bool answersBeside = false;
    /// The one child has the column and what is beside it, and divides them itself.
    bool spreads = false;
    float columnOffset = 0;
};

/// Lies over a page, or over all of them, and stays below the column of the one that is seen.
class BelowColumn final : public Component {
    TYPE(BelowColumn, Component)
    static void Describe(TypeBuilder<BelowColumn>& type);

protected:
    void LateUpdate() override; // after the panel that fades it in, which has a place of its own
};

}
