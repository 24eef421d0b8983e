#pragma once

#include "engine/ui/Graphic.h"
#include "foundation/logging/Log.h"

namespace merivo {

/// Points from a bubble to its own place: a triangle, or a band, whose base lies on a side of the bubble.
class TooltipStem final : public Graphic {
    TYPE(TooltipStem, Graphic)
    static void Describe(TypeBuilder<TooltipStem>& type);

public:
    enum class RectSide {
        AutoNearest, ///< the one that looks widest from here
        AutoNearestSecond,
        Top,
        Bottom,
        Left,
        Right
    };
    /// Where the far end lies, for sides that are found by themselves.
    enum class PointMode { Pivot, Edges };
    enum class BaseColorSource { StemSource, Self, Point };
    enum class PointColorSource { Self, Parent, Child, Base };

    const Ref<UiRect>& StemSource() const { return stemSource; }
    void SetStemSource(const Ref<UiRect>& value) { stemSource = value; }
    /// The nearest canvas when it was first asked for; the stem keeps to it.
    Ref<Canvas> RootCanvas() const;

    Color BaseColor() const;
    Color PointColor() const;

    void BuildMesh(MeshBuilder& mesh) override;
    // The steps of that, for the two kinds of canvases.
    void GenerateScreenspace(MeshBuilder& mesh) const;
    void GenerateWorldSpace(MeshBuilder& mesh) const;
    /// The base, then the far end.
    static std::array<UiVertex, 4> ConstructVBO(std::span<const Vector3> vertices, std::span<const Color> colors);

protected:
    void LateUpdate() override;

private:
    /// Four points in the space of the stem. Of its own, the base comes first, then the far end.
    using Shape = std::array<Vector3, 4>;
    /// Empty without a source that is to be seen.
    std::optional<Shape> FindShape() const;
    Shape FindScreenShape() const;
    Shape FindWorldShape() const;
    void AddShape(MeshBuilder& mesh, const Shape& shape) const;

    // Of the source, from the lower left with the clock.
    Shape SourceCorners() const;
    /// Of the upright rectangle that it fills on the screen, however it is turned.
    Shape ScreenCorners() const;
    /// A side of the source by the numbers of its ends; the nearest corner comes first.
    struct Side {
        int corner, other;
    };
    Side FindNearest(const Shape& corners, Vector3 source) const;

    Ref<UiRect> stemSource;
    RectSide sourceSideSelection = RectSide::AutoNearest;
    float sourceWidth = 1;        ///< of the base, as a share of its side
    float sourceCenterOffset = 0; ///< from -1 to 1 along the side
    PointMode pointMode = PointMode::Pivot;
    BaseColorSource baseColorSource = BaseColorSource::StemSource;
    PointColorSource pointColorSource = PointColorSource::Self;
    Color pointColor{0.5f, 0.5f, 0.5f, 0.5f};
    DebugLevel debugFilter = DebugLevel::Off;
    mutable Ref<Canvas> rootCanvas;
    // Of the last frame: when they differ, there is something to draw anew.
    std::optional<Shape> seenShape;
    std::array<Color, 2> seenColors; ///< of the base and the far end
};

}
