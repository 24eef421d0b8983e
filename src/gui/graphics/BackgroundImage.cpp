#include "gui/graphics/BackgroundImage.h"

#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

static constexpr float mostVertices = 65000;

void BackgroundImage::Describe(TypeBuilder<BackgroundImage>& type) {
    type.Field("texture", &BackgroundImage::texture)
        .Field("sizing", &BackgroundImage::sizing)
        .Field("overrideSprite", &BackgroundImage::overrideSprite)
        .Property("Texture", &BackgroundImage::GetTexture, &BackgroundImage::SetTexture)
        .Property("Sizing", &BackgroundImage::Sizing, &BackgroundImage::SetSizing)
        .Property("OverrideSprite", &BackgroundImage::OverrideSprite, &BackgroundImage::SetOverrideSprite);
}

void BackgroundImage::SetTexture(const Ref<merivo::Texture>& value) {
    if (texture == value) return;
    texture = value;
    SetDirty();
}

void BackgroundImage::SetSizing(SizingType value) {
    sizing = value;
    SetDirty();
}

void BackgroundImage::SetOverrideSprite(const Ref<Sprite>& value) {
    overrideSprite = value;
    if (value) SetTexture(value->GetTexture());
}

/// The middle of the texture, where its place shows less than all of it.
static Rect CenteredUv(Vector2 share) {
    const Vector2 size{std::min(share.x, 1.0f), std::min(share.y, 1.0f)};
    return {(1 - size.x) / 2, (1 - size.y) / 2, size.x, size.y};
}

void BackgroundImage::BuildMesh(MeshBuilder& mesh) {
    isTextureTooSmallForTiling = false;
    const merivo::Rect place = PixelRect();
    const Vector2 picture = GetTexture()->Size(), scale = place.Size() / picture;
    auto add = [&](Vector2 size, const merivo::Rect& uv = {0, 0, 1, 1}) {
        const Vector2 corner = place.Center() - size / 2;
        GuiUtils::AddQuad(mesh, {corner.x, corner.y, size.x, size.y}, GetColor(), uv);
    };
    switch (sizing) {
        case SizingType::Center: {
            const Vector2 size{std::min(picture.x, place.width), std::min(picture.y, place.height)};
            return add(size, CenteredUv(size / picture));
        }
        case SizingType::Stretch:
            return add(place.Size());
        case SizingType::BestFitNoClipping:
            return add(picture * std::min(scale.x, scale.y));
        case SizingType::BestFitClipping:
            return add(place.Size(), CenteredUv(scale / std::max(scale.x, scale.y)));
        case SizingType::Tile:
            return AddTiles(mesh, place, picture);
    }
    ThrowUnknown("sizing", sizing);
}

void BackgroundImage::AddTiles(MeshBuilder& mesh, const merivo::Rect& place, Vector2 tile) {
    const float columns = std::ceil(place.width / tile.x), rows = std::ceil(place.height / tile.y);
    isTextureTooSmallForTiling = columns * rows * 4 > mostVertices;
    if (isTextureTooSmallForTiling) return;
    for (int row = 0; row < static_cast<int>(rows); row++)
        for (int column = 0; column < static_cast<int>(columns); column++) {
            const float x = place.x + static_cast<float>(column) * tile.x,
                        y = place.y + static_cast<float>(row) * tile.y;
            const Vector2 size{std::min(tile.x, place.Max().x - x), std::min(tile.y, place.Max().y - y)};
            GuiUtils::AddQuad(mesh, {x, y, size.x, size.y}, GetColor(), {0, 0, size.x / tile.x, size.y / tile.y});
        }
}

}
