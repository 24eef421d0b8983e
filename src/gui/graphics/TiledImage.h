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

private:
    Vector2 tiling{1, 1}, offset;
};

}
