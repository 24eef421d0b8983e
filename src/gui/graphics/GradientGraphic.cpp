#include "gui/graphics/GradientGraphic.h"

#include "foundation/extensions/Enums.h"
#include "gui/graphics/AlphaColor.h"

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

void GradientGraphic::SetOverrideColor(Color value) {
    overrideColor = value;
    SetDirty(Dirty::Vertices);
}

void GradientGraphic::BuildMesh(MeshBuilder& mesh) {
    if (!gradient) gradient = GetDefaultGradient();
    if (orientation != Orientation::Vertical && orientation != Orientation::Horizontal)
        ThrowUnknown("orientation", orientation);
    const bool isVertical = orientation == Orientation::Vertical;
    const merivo::Rect place = PixelRect();
    const auto stops = AlphaColor::CreateDictionaryFromGradient(
        *gradient, useOverrideColor ? std::optional(overrideColor) : std::nullopt);
    for (auto& [position, stop] : stops) {
        const float share = static_cast<float>(position) * 0.01f;
        const float way = isVertical == flipDirection ? share : 1 - share; // from the lower left
        for (float across : {0.0f, 1.0f}) {
            const Vector2 point = isVertical ? Vector2{across, way} : Vector2{way, across};
            mesh.AddVertex(place.Min() + point * place.Size(), stop->GetColor(),
                           isVertical ? Vector2{across, share} : Vector2{share, across});
        }
    }
    for (int i = 0; i + 2 < mesh.Count(); i++) mesh.AddTriangle(i, i + 1, i + 2);
}

}
