#pragma once

#include "gui/graphics/RoundedGraphic.h"

namespace merivo {

/// A band along the outline of a shape with round corners, as thick as a share of each corner's radius.
class RoundedBorder final : public RoundedGraphic {
    TYPE(RoundedBorder, RoundedGraphic)
    static void Describe(TypeBuilder<RoundedBorder>& type);

public:
    RoundedBorder() : RoundedGraphic(10) {}

    Vector2 ImageSize() const override;
    /// Highest half-way between 0 and 1.
    static float CubicLerp(float x) { return x - x * x; }

    bool GetOutline(std::vector<Vector2>&) const override { return false; }
    void BuildMesh(MeshBuilder& mesh) override;

private:
    float width = 0.5f; ///< below 0 the band lies outside
};

}
