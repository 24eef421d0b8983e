/*
 * Draws a gradient as a strip of coloured bands across the rectangle. BuildMesh turns the gradient
 * into stops keyed by position in percent, and the method for the chosen orientation adds two
 * vertices per stop, one on each opposite edge. AddTriangles then joins neighbouring pairs, so the
 * colours between stops come from interpolation over the triangles. It relies on that order of
 * vertices and on a mesh that was empty before.
 */
#include "gui/graphics/GradientGraphic.h"

#include "foundation/extensions/Enums.h"

namespace merivo {

void GradientGraphic::Describe(TypeBuilder<GradientGraphic>& type) {
    type.Field("gradient", &GradientGraphic::gradient)
        .Field("orientation", &GradientGraphic::orientation)
        .Field("flipDirection", &GradientGraphic::flipDirection)
        .Field("useOverrideColor", &GradientGraphic::useOverrideColor)
        .Field("overrideColor", &GradientGraphic::overrideColor)
        .Property("useOverrideColor", &GradientGraphic::UseOverrideColor, &GradientGraphic::SetUseOverrideColor)
        .Property("overrideColor", &GradientGraphic::OverrideColor, &GradientGraphic::SetOverrideColor);
}

Gradient GradientGraphic::GetDefaultGradient() { return GradientBetween(Color::White(), Color::Black()); }

void GradientGraphic::SetUseOverrideColor(bool value) {
    useOverrideColor = value;
    SetDirty(Dirty::Vertices);
}

// The colour is stored even while the override is off, and BuildMesh passes it on only once that
// is turned on.
void GradientGraphic::SetOverrideColor(Color value) {
    overrideColor = value;
    SetDirty(Dirty::Vertices);
}

void GradientGraphic::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = PixelRect();
    const Vector4 frame{place.x, place.y, place.Max().x, place.Max().y};
    // The default is kept in the member, so later meshes use it too.
    if (!gradient) gradient = GetDefaultGradient();
    const auto stops = AlphaColor::CreateDictionaryFromGradient(
        *gradient, useOverrideColor ? std::optional(overrideColor) : std::nullopt);
    switch (orientation) {
        case Orientation::Vertical:
            return DrawVerticalGradent(place, frame, stops, mesh);
        case Orientation::Horizontal:
            return DrawHorizontalGradent(place, frame, stops, mesh);
    }
    ThrowUnknown("orientation", orientation);
}

void GradientGraphic::DrawVerticalGradent(const merivo::Rect& rect, const Vector4& frame,
                                          const AlphaColor::Stops& alphaColorDictionary, MeshBuilder& mesh) const {
    for (auto& [position, stop] : alphaColorDictionary) {
        const float share = static_cast<float>(position) * 0.01f;
        // Position 0 is at the top unless flipped. For a bottom of 10 and a height of 200,
        // position 25 lies at 210 - 50 = 160, or at 10 + 50 = 60 when flipped. The texture
        // coordinate follows the stop, not the place, so it flips along.
        const float y = flipDirection ? frame.y + share * rect.height : frame.w - share * rect.height;
        mesh.AddVertex({frame.x, y}, stop->GetColor(), {0, share});
        mesh.AddVertex({frame.z, y}, stop->GetColor(), {1, share});
    }
    AddTriangles(mesh, alphaColorDictionary);
}

void GradientGraphic::DrawHorizontalGradent(const merivo::Rect& rect, const Vector4& frame,
                                            const AlphaColor::Stops& alphaColorDictionary, MeshBuilder& mesh) const {
    for (auto& [position, stop] : alphaColorDictionary) {
        const float share = static_cast<float>(position) * 0.01f;
        // Here position 0 is at the left unless flipped: with x from 0 to 200, position 25 lies at
        // 50, or at 150 when flipped.
        const float x = flipDirection ? frame.z - share * rect.width : frame.x + share * rect.width;
        mesh.AddVertex({x, frame.y}, stop->GetColor(), {share, 0});
        mesh.AddVertex({x, frame.w}, stop->GetColor(), {share, 1});
    }
    AddTriangles(mesh, alphaColorDictionary);
}

std::vector<int> GradientGraphic::CreateIndicesList(int alphaColorCount) {
    std::vector<int> indices;
    // Each triangle shares two vertices with the one before it. Three stops have six vertices and
    // give 0 1 2, 1 2 3, 2 3 4 and 3 4 5; with one stop or none, the list is empty.
    for (int i = 0; i < 2 * alphaColorCount - 2; i++) indices.insert(indices.end(), {i, i + 1, i + 2});
    return indices;
}

void GradientGraphic::AddTriangles(MeshBuilder& mesh, const AlphaColor::Stops& stops) {
    const auto indices = CreateIndicesList(static_cast<int>(stops.size()));
    for (size_t i = 0; i < indices.size(); i += 3) mesh.AddTriangle(indices[i], indices[i + 1], indices[i + 2]);
}

}
