#pragma once

#include "engine/math/Curve.h"
#include "engine/ui/Image.h"

namespace merivo {

/// What gradients have in common that run outwards from the middle.
class RadialGraphic : public Image {
    TYPE(RadialGraphic, Image)
    static void Describe(TypeBuilder<RadialGraphic>& type);

public:
    /// White that fades.
    static Gradient GetDefaultGradient();

    bool GetOutline(std::vector<Vector2>&) const override { return false; }
    void BuildMesh(MeshBuilder& mesh) override;

protected:
    class Rays;
    /// The middle is there already.
    virtual void AddRays(MeshBuilder& mesh, const Rays& rays) = 0;
    virtual float Diameter(Vector2 size) const = 0;

    Color OverrideColor() const { return overrideColor; }
    /// Shows inside the call.
    void SetOverrideColor(Color value);

private:
    std::optional<Gradient> gradient; ///< from the middle
    bool reverseGradient = false;
    bool useOverrideColor = false;
    Color overrideColor{1, 0, 1, 1};
};

/// A disc.
class RadialGradient final : public RadialGraphic {
    TYPE(RadialGradient, RadialGraphic)
    static void Describe(TypeBuilder<RadialGradient>& type);

public:
    /// How large the circle is: inside the rectangle, as large as its longer side, or around all of it.
    enum class FillMode { Clamp, Overflow, Envelop };

    using RadialGraphic::OverrideColor, RadialGraphic::SetOverrideColor;

protected:
    void AddRays(MeshBuilder& mesh, const Rays& rays) override;
    float Diameter(Vector2 size) const override;

private:
    FillMode fillMode = FillMode::Clamp;
    int sliceCount = 40;
};

/// Beams with gaps between them.
class RadialGradientBeams final : public RadialGraphic {
    TYPE(RadialGradientBeams, RadialGraphic)
    static void Describe(TypeBuilder<RadialGradientBeams>& type);

public:
    /// How long the beams are: up to the nearer sides, or to the farther ones.
    enum class FillMode { Clamp, Overflow };

protected:
    void AddRays(MeshBuilder& mesh, const Rays& rays) override;
    float Diameter(Vector2 size) const override;

private:
    FillMode fillMode = FillMode::Clamp;
    int beamCount = 10;
    float beamWidth = 0.5f; ///< the share that isn't gap
};

}
