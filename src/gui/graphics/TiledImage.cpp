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

namespace {

/// What a tile covers along one axis: as a share of the whole, and of the picture.
struct Piece {
    float start, length, uvStart, uvLength;
};

std::vector<Piece> Cut(float tiling, float offset) {
    constexpr float tiny = 1e-4f, most = 1e4f;
    const float count = std::clamp(std::abs(tiling), tiny, most);
    std::vector<Piece> pieces;
    // In tiles: the pattern may begin within one.
    for (float place = 0, phase = std::ceil(offset) - offset; place < count - tiny;) {
        const float from = phase - std::floor(phase), length = std::min(1 - from, count - place);
        if (length > tiny) pieces.push_back({place / count, length / count, from, length});
        place += length;
        phase = 0;
    }
    return pieces;
}

}

void TiledImage::BuildMesh(MeshBuilder& mesh) {
    const merivo::Rect place = PixelRect(), part = PictureUv();
    const auto columns = Cut(tiling.x, offset.x), rows = Cut(tiling.y, offset.y);
    if (columns.size() * rows.size() * 4 > 65000) return; // more than a mesh takes
    for (auto& row : rows)
        for (auto& column : columns)
            GuiUtils::AddQuad(mesh,
                              {place.x + column.start * place.width, place.y + row.start * place.height,
                               column.length * place.width, row.length * place.height},
                              GetColor(),
                              {part.x + column.uvStart * part.width, part.y + row.uvStart * part.height,
                               column.uvLength * part.width, row.uvLength * part.height});
}

}
