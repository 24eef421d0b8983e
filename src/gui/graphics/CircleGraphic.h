#pragma once

#include "engine/ui/Graphic.h"

namespace merivo {

/// A disc or a ring around the pivot, whole or in part, with hard or soft edges.
class CircleGraphic final : public Graphic {
    TYPE(CircleGraphic, Graphic)
    static void Describe(TypeBuilder<CircleGraphic>& type);

public:
    enum class FillDirection { CounterClockwise, Clockwise };
    enum class RadiusSource { Width, Height, LongestSide, ShortestSide };
    /// What counts as hit by the pointer.
    enum class RaycastFilterType { Rect, Shape, Border };

    Ref<merivo::Texture> GetTexture() const override { return texture.Get() ? texture : Texture::White(); }
    void SetTexture(const Ref<merivo::Texture>& value);
    float FillPercent() const { return fillPercent; }
    void SetFillPercent(float value);
    // These wait for the next change that shows.
    float FillStartDegrees() const { return fillStartDegrees; }
    void SetFillStartDegrees(float value) { fillStartDegrees = value; }
    bool Border() const { return border; }
    void SetBorder(bool value) { border = value; }
    float Thickness() const { return thickness; }
    void SetThickness(float value) { thickness = value; }
    void ForceUpdate() { SetDirty(Dirty::Vertices); }

    float GetRadius(RadiusSource source) const;
    /// No more than half of the side that the radius comes from.
    float GetRegulatedThickness() const;

    bool HitTest(Vector2 point, const Camera* camera) const override;
    void BuildMesh(MeshBuilder& mesh) override;

    // The steps of that. A direction of -1 goes with the clock, 1 against it.

    void BuildRing(MeshBuilder& mesh, int filledSegments, float degreesPerSegment, float direction, float outerRadius,
                   float innerRadius, Color outerColor, Color innerColor) const;
    static void BuildSegment(MeshBuilder& mesh, float startDegrees, float endDegrees, float direction,
                             float outerRadius, float innerRadius, Color outerColor, Color innerColor);
    /// Two vertices of the outer edge, then two of the inner one.
    static std::array<UiVertex, 4> SetVboEdge(std::span<const Vector2, 4> vertices, std::span<const Vector2, 4> uvs,
                                              Color outerColor, Color innerColor);
    std::array<UiVertex, 4> SetVbo(std::span<const Vector2> vertices, std::span<const Vector2> uvs) const;

private:
    /// Where the soft edge begins, and where it ends.
    std::pair<Color, Color> EdgeColors(Color blurColor) const;
    float ControllingSide() const;

    Ref<merivo::Texture> texture;
    RaycastFilterType raycastFilter = RaycastFilterType::Rect;
    RadiusSource radiusControlledBy = RadiusSource::ShortestSide;
    float fillPercent = 100;
    FillDirection fillDirection = FillDirection::Clockwise;
    float fillStartDegrees = 90;
    float blur = 0;
    bool border = false;
    float thickness = 5;
    float blurInnerOuterBias = 0; ///< from -1 to 1: which of the two soft edges is there
    float blurWidthSplit = 0;     ///< from -1 to 1: which of them is the wider one
    bool blurColorSameAsColor = true;
    Color outerBlurColor, innerBlurColor;
    float blurBleed = 1; ///< how much of the own colour is in the soft edges
    float blurOpacity = 1;
    int segments = 48;
    bool fractionalSegment = true; ///< an arc may end within one
};

}
