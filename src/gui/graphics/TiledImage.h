#pragma once

#include "engine/ui/Image.h"

namespace merivo {

/// Repeats its picture a given number of times, parts of it included.
class TiledImage final : public Image {
    TYPE(TiledImage, Image)
    static void Describe(TypeBuilder<TiledImage>& type);

public:
    /// Repetitions to the right and up.
    Vector2 Tiling() const { return tiling; }
    void SetTiling(Vector2 value);
    /// Shifts the pattern, counted in tiles.
    Vector2 Offset() const { return offset; }
    void SetOffset(Vector2 value);

    void BuildMesh(MeshBuilder& mesh) override;

    /// What a tile covers along one axis, and where that begins and ends in the picture.
    struct Piece {
        float length, start, end;
    };
    using Image::CalculateSize; // that of layouts
    /// The first tile of a shifted pattern is cut short, which can leave room for one more than `count`.
    static Piece CalculateSize(float imageSize, float imageEdge, float defaultSize, float offsetMod, int& count,
                               float currentPosition, int index);

private:
    Vector2 tiling{1, 1}, offset;
};

}
