#pragma once

#include "engine/events/Event.h"
#include "engine/ui/Selectable.h"

namespace merivo {

/// Shows which part of its content a scroll view shows, and moves it.
class ScrollBar final : public Selectable, public IPotentialDrag, public IDrag {
    TYPE(ScrollBar, Selectable)
    static void Describe(TypeBuilder<ScrollBar>& type);

public:
    ScrollBar() { SetNavigationMode(NavigationMode::None); }

    /// The share of the content that is in view, at most 1.
    float Size() const { return size; }
    /// From 0 at the left or the bottom to 1.
    float Value() const { return value; }
    bool IsVertical() const { return isVertical; }
    void Show(float newValue, float newSize);

    /// By the pointer, with the new value.
    Event<float>& Moved() { return moved; }

    void OnPointerDown(PointerData& data) override;
    void OnPotentialDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;

protected:
    void Enabled() override;

private:
    void PlaceHandle();
    /// Where the pointer is along the bar, from 0 to 1.
    float PlaceOf(const PointerData& data) const;
    float HandleLength() const;

    Ref<UiRect> handle;
    bool isVertical = true;
    float value = 0, size = 1;
    float grabbedAt = 0; ///< from the start of the handle
    Event<float> moved;
};

}
