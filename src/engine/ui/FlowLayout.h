#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo {

/// Sets its children like the words of a text: side by side, and into the next line where there is no more room.
class FlowLayout final : public LayoutGroup {
    TYPE(FlowLayout, LayoutGroup)
    static void Describe(TypeBuilder<FlowLayout>& type);

public:
    /// Between neighbours and between lines.
    Vector2 Spacing() const { return spacing; }
    void SetSpacing(Vector2 value) { Set(spacing, value); }

    /// Lines begin at the right, as in Arabic.
    bool IsRightToLeft() const { return isRightToLeft; }
    void SetRightToLeft(bool value) { Set(isRightToLeft, value); }

    void CalculateSize(Axis axis) override;

protected:
    void ArrangeChildren(Axis axis) override;

private:
    struct Line {
        size_t end;
        float width, height;
    };
    /// The line that begins with a child.
    Line LineFrom(std::span<UiRect* const> members, size_t first) const;

    Vector2 spacing;
    bool isRightToLeft = false;
};

}
