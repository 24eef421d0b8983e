#pragma once

#include <array>

#include "engine/ui/Image.h"

namespace merivo {

/// An image with round corners and an edge as soft as one likes: cards, pills, rings, glows.
class CornerImage final : public Image {
    TYPE(CornerImage, Image)
    static void Describe(TypeBuilder<CornerImage>& type);

public:
    enum class Corners {
        Full,    ///< as round as the shorter side allows
        Uniform, ///< the same radius for all
        Edge     ///< only the two at one side
    };
    enum class Side { Top, Bottom, Left, Right };

    Corners GetCorners() const { return corners; }
    Side RoundedSide() const { return side; }
    float Radius() const { return radius; }
    void SetFull() { Set(Corners::Full, radius, side); }
    void SetUniform(float radius) { Set(Corners::Uniform, radius, side); }
    void SetEdge(Side side, float radius) { Set(Corners::Edge, radius, side); }

    /// The width of the soft edge, half of it outside of the rectangle. Below a pixel it is a clean edge.
    void SetFalloff(float value);
    /// Draws only a ring of this width; 0 fills the shape.
    void SetBorderWidth(float value);

    bool GetOutline(std::vector<Vector2>& corners) const override;
    void BuildMesh(MeshBuilder& mesh) override;

private:
    void Set(Corners newCorners, float newRadius, Side newSide);
    /// Upper right, lower right, lower left, upper left.
    std::array<float, 4> Radii(Vector2 size) const;

    Corners corners = Corners::Full;
    Side side = Side::Top;
    float radius = 0;
    float falloff = 0;
    float borderWidth = 0;
};

}
