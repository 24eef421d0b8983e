#pragma once

#include "engine/ui/Image.h"

namespace merivo {

/// An image whose four corners have radii of their own.
class RoundedGraphic : public Image {
    TYPE(RoundedGraphic, Image)
    static void Describe(TypeBuilder<RoundedGraphic>& type);

public:
    enum class Corner { TopLeft, TopRight, BottomRight, BottomLeft };

    float Rounding(Corner corner) const;
    /// At most `MaxRounding`. Neighbours that no longer have room beside it get smaller.
    void SetRounding(Corner corner, float value);
    float TopLeftRounding() const { return topLeftRounding; }
    void SetTopLeftRounding(float value) { SetRounding(Corner::TopLeft, value); }
    float TopRightRounding() const { return topRightRounding; }
    void SetTopRightRounding(float value) { SetRounding(Corner::TopRight, value); }
    float BottomRightRounding() const { return bottomRightRounding; }
    void SetBottomRightRounding(float value) { SetRounding(Corner::BottomRight, value); }
    float BottomLeftRounding() const { return bottomLeftRounding; }
    void SetBottomLeftRounding(float value) { SetRounding(Corner::BottomLeft, value); }
    /// At most half of `MaxRounding`. Does nothing when the lower left corner has this radius already.
    void SetUniformRounding(float rounding);

    /// Of the part of the rectangle that is drawn.
    virtual Vector2 ImageSize() const = 0;
    float ImageWidth() const { return ImageSize().x; }
    float ImageHeight() const { return ImageSize().y; }
    virtual float MaxRounding() const { return std::min(ImageSize().x, ImageSize().y); }

    /// New radii for corners that others leave no room.
    using Adjustments = std::map<Corner, float>;
    void DoSecondaryAdjustments(const Adjustments& adjustments);
    void ForceUpdate() { SetDirty(Dirty::Vertices); }

    /// How many indices a mesh of so many vertices has.
    virtual int GetIndexCount(int vertexCount) const { return 3 * vertexCount; }
    /// Where a corner begins in the mesh.
    int GetCornerVertexIndex(int cornerIndex) const;

protected:
    /// Single corners stay as authored then.
    virtual bool IsLocked() const { return false; }
    explicit RoundedGraphic(float rounding)
        : topLeftRounding(rounding),
          topRightRounding(rounding),
          bottomRightRounding(rounding),
          bottomLeftRounding(rounding) {}

    static constexpr std::array allCorners{Corner::TopLeft, Corner::TopRight, Corner::BottomRight, Corner::BottomLeft};
    // As it is drawn: a shape that has become too small for its corners has smaller ones.
    float ArcRadius(const merivo::Rect& place, Corner corner) const;
    Vector2 ArcCenter(const merivo::Rect& place, Corner corner) const;
    /// Corners are drawn with the clock, each from its first angle on.
    static float ArcAngle(Corner corner, int step, int steps);
    /// The scale at which the texture fits into the size, or covers it.
    float ScaleToFit(Vector2 size) const;
    float ScaleToCover(Vector2 size) const;
    Vector2 TextureSize() const;

    std::array<int, 4> cornerVerts{}; ///< how many vertices each corner has in the mesh

private:
    static float RoundedGraphic::* Member(Corner corner);

    float topLeftRounding, topRightRounding, bottomRightRounding, bottomLeftRounding;
};

}
