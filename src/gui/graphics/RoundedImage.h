#pragma once

#include "gui/graphics/RoundedGraphic.h"

namespace merivo {

/// A picture with round corners.
class RoundedImage final : public RoundedGraphic {
    TYPE(RoundedImage, RoundedGraphic)
    static void Describe(TypeBuilder<RoundedImage>& type);

public:
    /// How the picture keeps its proportions: not at all, by being smaller than its place, or by losing its edges.
    enum class PreserveAspectMode { Stretch, NoClipping, Clipping };

    RoundedImage() : RoundedGraphic(6) {}

    Vector2 ImageSize() const override;
    float MaxRounding() const override;
    int GetIndexCount(int vertexCount) const override { return 3 * vertexCount + (FillsCenter() ? 6 : 0); }

    bool GetOutline(std::vector<Vector2>& corners) const override;
    void BuildMesh(MeshBuilder& mesh) override;

protected:
    bool IsLocked() const override { return lockRounding; }

private:
    /// About the middle of a place, or moved towards the pivot.
    merivo::Rect Fitted(const merivo::Rect& place, Vector2 size) const;
    merivo::Rect DrawnRect() const;
    /// Where the whole picture would lie, of which the place shows a part.
    merivo::Rect PictureRect(const merivo::Rect& place) const;
    int StepsOf(Corner corner) const;

    PreserveAspectMode preserveAspectMode = PreserveAspectMode::Stretch;
    bool usePivotOffset = true;
    bool lockRounding = false; ///< radii stay as authored, however large
};

}
