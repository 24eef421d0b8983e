#pragma once

#include <memory>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace merivo {

/// The picture that texts are drawn from: white glyphs whose shape is the alpha, and emoji in their colours.
/// When it is full, later texts get a new page; a text that was built before keeps its own.
class GlyphPage {
public:
    explicit GlyphPage(int size);

    int Size() const { return size; }
    /// `Size()` × `Size()`, the lowest row first, colours not multiplied by alpha.
    const Color32* Pixels() const { return pixels.get(); }
    /// The part that was drawn to since the last call: what has to be uploaded.
    IntRect TakeChanges();
    /// How many pages were begun since. A mesh that is built again moves to the newest; without meshes a page is freed.
    int Successors() const;

    /// For whoever draws: what was made from the pixels. It goes when the page goes.
    std::shared_ptr<void> texture;

private:
    friend class GlyphAtlas;

    int size, number;
    std::unique_ptr<Color32[]> pixels;
    IntRect changes;
};

struct GlyphQuad {
    Rect place;
    Rect texture; ///< from 0 to 1; its lower left corner belongs to that of `place`
    Color32 color;
};

/// A text ready to be drawn, underlines included.
struct TextMesh {
    std::vector<GlyphQuad> quads;
    std::shared_ptr<GlyphPage> page; ///< none when there is nothing to draw
};

}
