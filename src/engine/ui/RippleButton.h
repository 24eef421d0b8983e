#pragma once

#include "engine/ui/Button.h"

namespace merivo {

/// When a ripple button is lit up.
enum class RippleHighlight { Never, Pressed, Hovered };

/// A button from which a wave spreads where it was pressed.
class RippleButton final : public Button {
    TYPE(RippleButton, Button)
    static void Describe(TypeBuilder<RippleButton>& type);

public:
    /// What is pressed; the waves stay inside of its shape.
    Ref<Graphic> Background() const { return Target(); }

    void OnPointerDown(PointerData& data) override;

protected:
    Color StateTint() const override;

private:
    RippleHighlight highlight = RippleHighlight::Hovered;
    Paint rippleColor;
    float startAlpha = 0.3f, endAlpha = 0, seconds = 0.4f;
};

}
