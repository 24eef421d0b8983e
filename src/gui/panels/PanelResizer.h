#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/ui/UiRect.h"

namespace merivo {

enum class RectEdge { Left, Right, Top, Bottom };

/// A handle that makes the panel around it wider or higher.
class PanelResizer final : public Component, public IPotentialDrag, public IDrag {
    TYPE(PanelResizer, Component)
    static void Describe(TypeBuilder<PanelResizer>& type);

public:
    void OnPotentialDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;

protected:
    void Enabled() override;

private:
    /// Where the pointer is in the space around the panel.
    std::optional<Vector2> PlaceOf(const PointerData& data) const;

    RectEdge resizeEdge = RectEdge::Left;
    bool respectMinSize = false;
    Ref<UiRect> resizeTarget;
    Vector2 dragStartLocalPosition, dragStartPivot, dragStartSize;
};

}
