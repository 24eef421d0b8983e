#pragma once

#include "engine/ui/Graphic.h"

namespace merivo {

/// A stroke through points, given from the pivot of its rectangle.
class Polyline final : public Graphic {
    TYPE(Polyline, Graphic)
    static void Describe(TypeBuilder<Polyline>& type);

public:
    const std::vector<Vector2>& Points() const { return points; }
    /// Fewer than two draw nothing.
    void SetPoints(std::vector<Vector2> value);
    float Thickness() const { return thickness; }
    void SetThickness(float value);

    /// The pointer meets the stroke alone, not what lies between its ends.
    bool HitTest(Vector2 point, const Camera* camera) const override;
    void BuildMesh(MeshBuilder& mesh) override;

private:
    std::vector<Vector2> points;
    float thickness = 4;
};

}
