/*
 * Fills the rectangle with copies of the picture, one quad per tile. `BuildMesh` goes through rows
 * and columns and asks `CalculateSize` for the length of each tile and the part of the picture it
 * shows. `CalculateSize` may raise the row or column count while the loops run, so they must read
 * it anew at each step.
 */
#include "gui/graphics/TiledImage.h"

#include "gui/graphics/GuiUtils.h"

namespace merivo {

void TiledImage::Describe(TypeBuilder<TiledImage>& type) {
    type.Field("tiling", &TiledImage::tiling)
        .Field("offset", &TiledImage::offset)
        .Property("tiling", &TiledImage::Tiling, &TiledImage::SetTiling)
        .Property("offset", &TiledImage::Offset, &TiledImage::SetOffset);
}

void TiledImage::SetTiling(Vector2 value) {
    tiling = value;
    SetDirty(Dirty::Vertices);
}

void TiledImage::SetOffset(Vector2 value) {
    offset = value;
    SetDirty(Dirty::Vertices);
}

static constexpr float tiny = 1e-4f;

TiledImage::Piece TiledImage::CalculateSize(float imageSize, float imageEdge, float defaultSize, float offsetMod,
                                            int& count, float currentPosition, int index) {
    if (index == 0 && std::abs(offsetMod) > tiny) {
        // A shift of -0.25 acts like 0.75. With size 100, tiles of 50 and a shift of 0.25, the
        // first piece is 12.5 long and shows 0.75 to 1; a full tile and one of 37.5 follow.
        const float rest = offsetMod > 0 ? offsetMod : offsetMod + 1, length = rest * defaultSize;
        // A single tile larger than the image is cut at both ends.
        if (length > imageSize && count <= 1) return {imageSize, 1 - rest, 1 - rest + imageSize / defaultSize};
        if (length < imageSize && count <= 1) count++;
        return {length, 1 - rest, 1};
    }
    if (index != count - 1) return {defaultSize, 0, 1};
    const float left = imageEdge - currentPosition;
    const bool isRoomLeft = left > defaultSize * (1 + tiny); // by more than rounding
    if (isRoomLeft) count++;
    const float length = isRoomLeft ? defaultSize : left;
    return {length, 0, length / defaultSize};
}

void TiledImage::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = PixelRect(), part = PictureUv();
    // Keeps the division below away from zero; the sign of the tiling has no effect.
    const Vector2 tiles{std::max(std::abs(tiling.x), tiny), std::max(std::abs(tiling.y), tiny)};
    if (place.width <= 0 || place.height <= 0) return;
    // Tested as floats, before a huge count is cast to int.
    if (std::ceil(tiles.x) * std::ceil(tiles.y) * 4 > 65000) return; // more than a mesh takes
    int columns = static_cast<int>(std::ceil(tiles.x)), rows = static_cast<int>(std::ceil(tiles.y));
    const Vector2 size = place.Size() / tiles, shift{std::fmod(offset.x, 1.0f), std::fmod(offset.y, 1.0f)};

    float y = place.y;
    for (int row = 0; row < rows; row++) {
        const Piece high = CalculateSize(place.height, place.Max().y, size.y, shift.y, rows, y, row);
        float x = place.x;
        for (int column = 0; column < columns; column++) {
            const Piece wide = CalculateSize(place.width, place.Max().x, size.x, shift.x, columns, x, column);
            GuiUtils::AddQuad(mesh, {x, y, wide.length, high.length}, GetColor(),
                              {part.x + wide.start * part.width, part.y + high.start * part.height,
                               (wide.end - wide.start) * part.width, (high.end - high.start) * part.height});
            x += wide.length;
        }
        y += high.length;
    }
}

}
