#pragma once

#include "gui/graphics/BoxShadow.h"

namespace merivo {

/// The shadow of something round.
class CircleShadow final : public SoftShadow {
    TYPE(CircleShadow, SoftShadow)
    static void Describe(TypeBuilder<CircleShadow>& type);

public:
    int Segments() const { return segments; }
    void SetSegments(int value) { Set(segments, std::clamp(value, 3, 359)); }

    void BuildMesh(MeshBuilder& mesh) override;

    // The steps of that. What they make is kept for the next mesh.

    enum class Mode { MaxBlur, FillNoBlur, FillWithBlur, NoFillWithBlur };
    Mode DetermineMode(float actualSize, bool isBlurZero) const;
    void ValidateArraySizes();
    /// A disc with a hard edge, a soft one, and a soft ring. The angle is in radians.
    void PrepareSimpleCircle(const merivo::Rect& place, float angleStep);
    void PrepareBlurredCircle(const merivo::Rect& place, float angleStep);
    void PrepareHollowCircle(const merivo::Rect& place, float angleStep);
    /// Between the middle and the first ring, whose vertices lie so many places apart.
    void PrepareInnerIndices(int count, int indexStep);
    /// Between two rings whose vertices take turns, up to the last index.
    void PrepareOuterIndices(int firstVertex, int firstIndex);

private:
    /// From the top, with the clock.
    void PrepareRing(const merivo::Rect& ring, const merivo::Rect& uv, float angleStep, Color color, int firstVertex,
                     int vertexStep);

    int segments = 20;
    std::vector<UiVertex> vertices;
    std::vector<int> indices;
    Mode mode = Mode::MaxBlur;
};

}
