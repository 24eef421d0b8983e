#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace merivo {

class GlyphPage;
struct Picture;

/// What is kept of a graphic's mesh to draw it.
struct BuiltMesh {
    struct Corner {
        Vector3 position;
        Vector2 uv;
        Color32 color;
    };
    std::vector<Corner> corners;
    std::vector<uint32_t> indices;
    Vector3 min, max;
    enum class Edges {
        Soft,    ///< they need no care
        Upright, ///< sharp as long as the object isn't turned
        Slanted
    } edges = Edges::Soft;
    uint8_t highestAlpha = 0; ///< of all corners
    unsigned version = 0;     ///< counts what changes how it looks

    /// Kept while it is shown, whoever destroys the texture that it came from.
    std::shared_ptr<Picture> picture;
    std::shared_ptr<GlyphPage> glyphs;
};

}
