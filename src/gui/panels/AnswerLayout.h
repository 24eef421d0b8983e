#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo {

/// The buttons of a dialog, the main one first: below each other, but side by side where there is more room than on a
/// phone and their labels are short. Then the main one stands at the right.
class AnswerLayout final : public LayoutGroup {
    TYPE(AnswerLayout, LayoutGroup)
    static void Describe(TypeBuilder<AnswerLayout>& type);

public:
    void CalculateSize(Axis axis) override;

protected:
    void ArrangeChildren(Axis axis) override;

private:
    float spacing = 12;
    bool isRow = false;
};

}
