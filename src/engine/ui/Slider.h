#pragma once

#include "engine/events/Event.h"
#include "engine/ui/Selectable.h"

namespace merivo {

/// Chooses a number by the place of its handle, from left to right.
class Slider final : public Selectable, public IPotentialDrag, public IDrag, public IPointerClick {
    TYPE(Slider, Selectable)
    static void Describe(TypeBuilder<Slider>& type);

public:
    float Value() const { return value; }
    void SetValue(float newValue);
    /// From 0 to 1, whatever the range.
    float Normalized() const;
    void SetNormalized(float share) { SetValue(minimum + (maximum - minimum) * share); }
    void SetRange(float newMinimum, float newMaximum);
    /// Also when code has changed it.
    Event<float>& Changed() { return changed; }

    void Move(Direction direction) override;
    void OnPointerDown(PointerData& data) override;
    void OnPotentialDrag(PointerData& data) override;
    bool WantsDrag(const PointerData& data) const override;
    void OnDrag(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;

protected:
    void Enabled() override;

private:
    void Place();
    /// Where the pointer is on the handle's way, from 0 to 1.
    float ShareAt(const PointerData& data) const;

    float minimum = 0, maximum = 1, value = 0;
    bool isWhole = false;
    Ref<UiRect> handle, fill; ///< both are placed by their anchors
    Event<float> changed;
    float grabbedAt = 0; ///< from the handle
};

}
