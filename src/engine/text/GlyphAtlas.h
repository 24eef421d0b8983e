#pragma once

#include "engine/text/FontFace.h"
#include "engine/text/GlyphPage.h"
#include "engine/time/Clock.h"

namespace merivo {

struct GlyphPicture;

/// Draws glyphs into pages, each once for a size and a place between two pixels.
class GlyphAtlas {
public:
    static constexpr float LargestSize = 512; ///< above it, glyphs are drawn larger than they are stored

    struct Glyph {
        Rect place; ///< in pixels, from the pen; empty for blanks
        Rect texture;
        bool isColored;
    };

    static GlyphAtlas& Shared();

    /// Moves `x`, the pen's place in pixels, to the whole pixel that the glyph's place counts from.
    /// None when the page is full.
    const Glyph* Find(uint16_t face, uint32_t glyph, float size, float& x);
    /// Somewhere inside a white area.
    Vector2 White() const { return Vector2{1.5f, 1.5f} / static_cast<float>(page->Size()); }

    const std::shared_ptr<GlyphPage>& Page() const { return page; }
    /// Begins an empty page.
    void TurnPage(int size);
    /// In seconds.
    double PageAge() const { return Clock::UnscaledTime() - pageStart; }

private:
    struct Shelf {
        int y, height, end;
    };

    GlyphAtlas() { TurnPage(512); }
    std::optional<IntRect> Reserve(int width, int height);
    void Put(const GlyphPicture& picture, const IntRect& area);

    std::shared_ptr<GlyphPage> page;
    double pageStart = 0;
    std::vector<Shelf> shelves;
    std::unordered_map<uint64_t, Glyph> glyphs;
};

}
