#pragma once

#include "engine/ui/Graphic.h"
#include "gui/graphics/AlphaColor.h"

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

    // The steps of that. The frame has the left, lower, right and upper edge.

    void DrawVerticalGradent(const merivo::Rect& rect, const Vector4& frame,
                             const AlphaColor::Stops& alphaColorDictionary, MeshBuilder& mesh) const;
    void DrawHorizontalGradent(const merivo::Rect& rect, const Vector4& frame,
                               const AlphaColor::Stops& alphaColorDictionary, MeshBuilder& mesh) const;
    /// Triangles between stops that have two vertices each.
    static std::vector<int> CreateIndicesList(int alphaColorCount);

private:
    static void AddTriangles(MeshBuilder& mesh, const AlphaColor::Stops& stops);

    std::optional<Gradient> gradient;
    Orientation orientation = Orientation::Vertical;
    bool flipDirection = false;
    bool useOverrideColor = false;
    Color overrideColor = Color::Black();
};

}
