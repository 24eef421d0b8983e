#pragma once

#include "engine/ui/MeshEffect.h"

namespace merivo {

/// Tints the graphic beside it from one colour to another, at an angle: 0 goes up, 90 to the right.
class UIGradient final : public MeshEffect {
    TYPE(UIGradient, MeshEffect)
    static void Describe(TypeBuilder<UIGradient>& type);

public:
    void SetColors(Color end, Color start);
    Color EndColor() const { return color1; }
    Color StartColor() const { return color2; }

    void Modify(MeshBuilder& mesh) override;

private:
    Color color1 = Color::White(), color2 = Color::White();
    float angle = 0;
    bool ignoreRatio = true; ///< else the angle is what one sees, whatever the proportions
};

}
