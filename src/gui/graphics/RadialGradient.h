#pragma once

#include "engine/math/Curve.h"
#include "engine/ui/Image.h"

namespace merivo {

/// What gradients have in common that run outwards from the middle.
class RadialGraphic : public Image {
    TYPE(RadialGraphic, Image)
    static void Describe(TypeBuilder<RadialGraphic>& type);

public:
    /// How large the circle is: inside the rectangle, as large as its longer side, or around all of it.
    enum class FillMode { Clamp, Overflow, Envelop };

    Color OverrideColor() const { return overrideColor; }
    void SetOverrideColor(Color value);

    bool GetOutline(std::vector<Vector2>&) const override { return false; }
    void BuildMesh(MeshBuilder& mesh) override;

protected:
    /// Adds one vertex for each ring at this angle, from the inside, and answers the first one.
    class Rays;
    virtual void AddRays(MeshBuilder& mesh, const Rays& rays) = 0;

private:
    float Diameter(Vector2 size) const;

    std::optional<Gradient> gradient; ///< from the middle; else white that fades
    bool reverseGradient = false;
    FillMode fillMode = FillMode::Clamp;
    bool useOverrideColor = false;
    Color overrideColor{1, 0, 1, 1};
};

/// A disc.
class RadialGradient final : public RadialGraphic {
    TYPE(RadialGradient, RadialGraphic)
    static void Describe(TypeBuilder<RadialGradient>& type);

protected:
    void AddRays(MeshBuilder& mesh, const Rays& rays) override;

private:
    int sliceCount = 40;
};

/// Beams with gaps between them.
class RadialGradientBeams final : public RadialGraphic {
    TYPE(RadialGradientBeams, RadialGraphic)
    static void Describe(TypeBuilder<RadialGradientBeams>& type);

protected:
    void AddRays(MeshBuilder& mesh, const Rays& rays) override;

private:
    int beamCount = 10;
    float beamWidth = 0.5f; ///< the share that isn't gap
};

}
