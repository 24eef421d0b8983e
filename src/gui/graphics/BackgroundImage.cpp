/*
 * Draws a texture into the rectangle of its component in one of five ways. BuildMesh empties the
 * mesh and hands it to the method for the current sizing, which works out corners and texture
 * coordinates and adds them through AddQuad. Setters don't draw; they mark the graphic as dirty.
 * The corners and the coordinates of a quad must keep the same order, or the picture would be
 * turned or mirrored.
 */
#include "gui/graphics/BackgroundImage.h"

#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

// The first is the limit for tiling: at four vertices each, up to 16250 tiles are drawn. The
// second keeps the sides of a centred picture from shrinking to nothing before they are fitted to
// the place.
static constexpr float mostVertices = 65000, smallest = 0.0002f;

void BackgroundImage::Describe(TypeBuilder<BackgroundImage>& type) {
    type.Field("texture", &BackgroundImage::texture)
        .Field("sizing", &BackgroundImage::sizing)
        .Field("overrideSprite", &BackgroundImage::overrideSprite)
        .Field("floor", &BackgroundImage::floor)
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
    // The sprite gives no more than its texture, and a later SetTexture replaces that without
    // touching the sprite.
    if (value) SetTexture(value->GetTexture());
}

void BackgroundImage::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    // Reset for each build, as only tiling sets it; otherwise it would outlast a change to another
    // sizing.
    isTextureTooSmallForTiling = false;
    const merivo::Rect place = PixelRect();
    switch (sizing) {
        case SizingType::Center:
            return DrawCenteredImage(mesh, place);
        case SizingType::Stretch:
            return DrawStretchedImage(mesh, place);
        case SizingType::BestFitNoClipping:
            return DrawBestFitNoClippingImage(mesh, place);
        case SizingType::BestFitClipping:
            return DrawBestFitClippingImage(mesh, place);
        case SizingType::Tile:
            return DrawTiledImage(mesh, place);
    }
    ThrowUnknown("sizing", sizing);
}

BackgroundImage::Quad BackgroundImage::GetCenteredVertexPositions(Vector2 center, Vector2 size) {
    return GetRectVertices(merivo::Rect::Between(center - size / 2, center + size / 2));
}

BackgroundImage::Quad BackgroundImage::GetUVs(float uvX, float uvY, float uvZ, float uvW) {
    return {{{uvX, uvY}, {uvX, uvW}, {uvZ, uvW}, {uvZ, uvY}}};
}

// A share of 0.5 shows 0.25 to 0.75. Shares above 1 are held at the full texture, so the
// coordinates never leave 0 to 1.
BackgroundImage::Quad BackgroundImage::GetCenteredUVs(float widthMod, float heightMod) {
    const float x = std::max(0.0f, (1 - widthMod) / 2), y = std::max(0.0f, (1 - heightMod) / 2);
    return GetUVs(x, y, 1 - x, 1 - y);
}

void BackgroundImage::AddQuad(MeshBuilder& mesh, const Quad& vertices, const Quad& uvs) const {
    mesh.AddQuad(GuiUtils::CreateUIVertexQuad(vertices, GetColor(), uvs));
}

// A picture 200 wide in a place 100 wide is cut to its middle half, not scaled down; a smaller one
// keeps its size and leaves a margin.
void BackgroundImage::DrawCenteredImage(MeshBuilder& mesh, const merivo::Rect& rect) const {
    const Vector2 picture = GetTexture()->Size();
    const Vector2 size{std::min(std::max(picture.x, smallest), rect.width),
                       std::min(std::max(picture.y, smallest), rect.height)};
    AddQuad(mesh, GetCenteredVertexPositions(rect.Center(), size),
            GetCenteredUVs(size.x / picture.x, size.y / picture.y));
}

void BackgroundImage::DrawStretchedImage(MeshBuilder& mesh, const merivo::Rect& rect) const {
    AddQuad(mesh, GetRectVertices(rect));
}

void BackgroundImage::DrawBestFitNoClippingImage(MeshBuilder& mesh, const merivo::Rect& rect) const {
    const Vector2 picture = GetTexture()->Size(), scale = rect.Size() / picture;
    // The smaller scale makes both sides fit: 200 by 100 in a square of 100 becomes 100 by 50.
    AddQuad(mesh, GetCenteredVertexPositions(rect.Center(), picture * std::min(scale.x, scale.y)));
}

void BackgroundImage::DrawBestFitClippingImage(MeshBuilder& mesh, const merivo::Rect& rect) const {
    // Dividing by the larger scale gives the share of each side that stays visible: 200 by 100 in
    // a square of 100 has scales 0.5 and 1, so the middle half of the width is shown at full
    // height.
    const Vector2 scale = rect.Size() / GetTexture()->Size(), share = scale / std::max(scale.x, scale.y);
    const Quad shown = GetCenteredUVs(share.x, share.y);
    AddQuad(mesh, GetRectVertices(rect), shown);
    if (floor <= 0) return;
    // The strip has the same scale as the picture: with a height of 400, a floor of 100 takes a
    // quarter of the visible range. Its lower edge gets the higher coordinate, which turns it
    // upside down so that it meets the picture at the seam.
    const float low = shown[0].y, reflected = (shown[2].y - low) * floor / rect.height;
    AddQuad(mesh, GetRectVertices({rect.x, rect.y - floor, rect.width, floor}),
            GetUVs(shown[0].x, low + reflected, shown[2].x, low));
}

void BackgroundImage::DrawTiledImage(MeshBuilder& mesh, const merivo::Rect& rect) {
    const Vector2 tile = GetTexture()->Size();
    const float columns = std::ceil(rect.width / tile.x), rows = std::ceil(rect.height / tile.y);
    // The counts stay floats until they have passed the limit, so a huge number of tiles is never
    // converted to int.
    isTextureTooSmallForTiling = columns * rows * 4 > mostVertices;
    if (isTextureTooSmallForTiling) return;
    for (int row = 0; row < static_cast<int>(rows); row++)
        for (int column = 0; column < static_cast<int>(columns); column++) {
            const Vector2 corner = rect.Min() + tile * Vector2(static_cast<float>(column), static_cast<float>(row));
            // Tiles at the right and upper edges are cut, not squeezed: a width of 250 with tiles
            // of 100 ends in one 50 wide that shows half of the texture.
            const Vector2 size{std::min(tile.x, rect.Max().x - corner.x), std::min(tile.y, rect.Max().y - corner.y)};
            AddQuad(mesh, GetRectVertices({corner.x, corner.y, size.x, size.y}),
                    GetUVs(0, 0, size.x / tile.x, size.y / tile.y));
        }
}

}
