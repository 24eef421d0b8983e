#pragma once

#include "engine/ui/LineLayout.h"

namespace merivo::portrait {

/// Makes a column smaller where it needs more height than there is, so that nothing of it lies below the edge.
class ShrinkToFit final : public Component {
    TYPE(ShrinkToFit, Component)
    static void Describe(TypeBuilder<ShrinkToFit>& type);

protected:
    void LateUpdate() override;

private:
    void SetScale(float value);

    Ref<ColumnLayout> column; ///< a child, around whose middle it shrinks
    Vector2 room;
    float scale = 1;
};

}
