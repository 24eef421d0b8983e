#pragma once

#include "engine/math/Curve.h"
#include "engine/ui/Graphic.h"

namespace merivo {

/// Fills its rectangle with a gradient, from the top or from the left.
class GradientGraphic final : public Graphic {
    TYPE(GradientGraphic, Graphic)
    static void Describe(TypeBuilder<GradientGraphic>& type);

public:
    enum class Orientation { Vertical, Horizontal };

    /// From white to black.
    static Gradient GetDefaultGradient();

    /// One colour for all of it; the alphas stay.
    bool UseOverrideColor() const { return useOverrideColor; }
    void SetUseOverrideColor(bool value);
    Color OverrideColor() const { return overrideColor; }
    void SetOverrideColor(Color value);

    void BuildMesh(MeshBuilder& mesh) override;

private:
    std::optional<Gradient> gradient;
    Orientation orientation = Orientation::Vertical;
    bool flipDirection = false;
    bool useOverrideColor = false;
    Color overrideColor = Color::Black();
};

}
