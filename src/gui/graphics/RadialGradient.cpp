/*
 * Draws colour gradients that run outwards from a centre, as a full disc or as separate beams.
 * BuildMesh turns each gradient stop into a ring in Rays, adds the centre as vertex 0 and leaves
 * the rest to AddRays of the subclass. The subclass chooses the angles and joins the vertices by
 * index, so it relies on the order in which Rays::Add puts them.
 */
#include "gui/graphics/RadialGradient.h"

#include "foundation/extensions/Enums.h"
#include "gui/graphics/AlphaColor.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

class RadialGraphic::Rays {
public:
    struct Ring {
        float radius;
        Color32 color;
    };

    // The texture is spread over the square around the circle, not over the drawn rectangle.
    Rays(Vector2 center, float radius, const merivo::Rect& uv)
        : center(center), square{center.x - radius, center.y - radius, 2 * radius, 2 * radius}, uv(uv) {}

    /// From the inside; the first one is the middle itself.
    std::vector<Ring> rings;

    void AddCenter(MeshBuilder& mesh) const {
        mesh.AddVertex(GuiUtils::CreateVertex(center, rings[0].color, GuiUtils::UvAt(center, square, uv)));
    }
    /// On each ring one vertex for each angle.
    void Add(MeshBuilder& mesh, std::initializer_list<float> angles) const {
        // All angles of one ring come before the next ring. With one angle the vertices run
        // straight outwards, with two they form pairs; both AddRays count on that.
        for (auto& ring : std::span(rings).subspan(1))
            for (float angle : angles) {
                const Vector2 point = GuiUtils::OnCircle(center, ring.radius, angle);
                mesh.AddVertex(GuiUtils::CreateVertex(point, ring.color, GuiUtils::UvAt(point, square, uv)));
            }
    }

private:
    Vector2 center;
    merivo::Rect square, uv;
};

void RadialGraphic::Describe(TypeBuilder<RadialGraphic>& type) {
    type.Field("gradient", &RadialGraphic::gradient)
        .Field("reverseGradient", &RadialGraphic::reverseGradient)
        .Field("useOverrideColor", &RadialGraphic::useOverrideColor)
        .Field("overrideColor", &RadialGraphic::overrideColor);
}

void RadialGraphic::SetOverrideColor(Color value) {
    // Stored even while useOverrideColor is off, in which case BuildMesh keeps the gradient's own
    // colours.
    overrideColor = value;
    SetDirty(Dirty::Vertices);
    RebuildNow();
}

Gradient RadialGraphic::GetDefaultGradient() { return GradientBetween(Color::White(), Color::White().WithAlpha(0)); }

void RadialGraphic::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = PixelRect();
    const float radius = Diameter(place.Size()) / 2;
    if (!gradient) gradient = GetDefaultGradient();
    const auto stops = AlphaColor::CreateDictionaryFromGradient(
        *gradient, useOverrideColor ? std::optional(overrideColor) : std::nullopt);

    Rays rays(place.Center(), radius, PictureUv());
    for (auto& [position, stop] : stops) {
        // Positions are percent of the radius. Reversed, a stop at 20 lands at 80, so the rings
        // come out from the outside inwards and have to be turned round again: the first one must
        // be the centre.
        const int way = reverseGradient ? 100 - position : position;
        rays.rings.push_back({radius * static_cast<float>(way) * 0.01f, stop->GetColor()});
    }
    if (reverseGradient) std::ranges::reverse(rays.rings);
    rays.AddCenter(mesh);
    AddRays(mesh, rays);
}

static float AngleOf(int index, int count) {
    // Of 4 the angles are 90, 0, -90 and -180 degrees.
    return Pi / 2 - static_cast<float>(index) * 2 * Pi / static_cast<float>(count); // from the top, with the clock
}

void RadialGradient::Describe(TypeBuilder<RadialGradient>& type) {
    type.Field("sliceCount", &RadialGradient::sliceCount)
        .Field("fillMode", &RadialGradient::fillMode)
        .Property("overrideColor", &RadialGradient::OverrideColor, &RadialGradient::SetOverrideColor);
}

// A rectangle of 30 by 40 gives 30, 40 or 50, the last being its diagonal.
float RadialGradient::Diameter(Vector2 size) const {
    switch (fillMode) {
        case FillMode::Clamp:
            return std::min(size.x, size.y);
        case FillMode::Overflow:
            return std::max(size.x, size.y);
        case FillMode::Envelop:
            return size.Length();
    }
    ThrowUnknown("fillMode", fillMode);
}

void RadialGradient::AddRays(MeshBuilder& mesh, const Rays& rays) {
    const int levels = static_cast<int>(rays.rings.size()) - 1;
    for (int i = 0; i < sliceCount; i++) {
        rays.Add(mesh, {AngleOf(i, sliceCount)});
        // With 3 rings and 40 slices, slice 0 joins vertex 1 to 3 and the last joins 79 back to 1;
        // the remainder closes the disc. Until then the second index names vertices that the next
        // turn adds.
        const int from = 1 + i * levels, to = 1 + (i + 1) % sliceCount * levels;
        mesh.AddTriangle(0, from, to);
        for (int level = 0; level + 1 < levels; level++) {
            mesh.AddTriangle(from + level, from + level + 1, to + level + 1);
            mesh.AddTriangle(from + level, to + level + 1, to + level);
        }
    }
}

void RadialGradientBeams::Describe(TypeBuilder<RadialGradientBeams>& type) {
    type.Field("beamCount", &RadialGradientBeams::beamCount)
        .Field("beamWidth", &RadialGradientBeams::beamWidth)
        .Field("fillMode", &RadialGradientBeams::fillMode);
}

float RadialGradientBeams::Diameter(Vector2 size) const {
    switch (fillMode) {
        case FillMode::Clamp:
            return std::min(size.x, size.y);
        case FillMode::Overflow:
            return std::max(size.x, size.y);
    }
    ThrowUnknown("fillMode", fillMode);
}

void RadialGradientBeams::AddRays(MeshBuilder& mesh, const Rays& rays) {
    for (int i = 0; i < beamCount; i++) {
        // Each beam has a slot of a full turn over beamCount. With 10 beams and a width of 0.5 the
        // slot is 36 degrees and half is 9, so 18 are beam and 18 gap.
        const float half = beamWidth * Pi / static_cast<float>(beamCount), angle = AngleOf(i, beamCount);
        const int first = mesh.Count();
        rays.Add(mesh, {angle + half, angle - half});
        mesh.AddTriangle(0, first, first + 1);
        // Beams share only the centre. Each step joins a pair of vertices with the next pair
        // further out; with a single pair there is only the triangle at the centre.
        for (int inner = first; inner + 3 < mesh.Count(); inner += 2) {
            mesh.AddTriangle(inner, inner + 2, inner + 3);
            mesh.AddTriangle(inner, inner + 3, inner + 1);
        }
    }
}

}
