/*
 * Draws glyphs with FreeType and packs them into a square page that texts take their quads from.
 * Find() rounds the size and pen position to a few steps and looks them up; on a miss it draws the
 * glyph, reserves room on a shelf and copies the pixels there. When there is no room it returns
 * null, and TurnPage() begins a new page with an empty cache, while the old page lives on with its
 * other owners. Changed areas gather in the page until TakeChanges() hands them over.
 */
#include "engine/text/GlyphAtlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace merivo {

// A width of zero stands for nothing to store: a blank, or a glyph that couldn't be drawn.
struct GlyphPicture {
    int width = 0, height = 0;
    std::vector<Color32> pixels = {}; ///< the highest row first
    float left = 0, top = 0;          ///< from the pen, in pixels of the screen
    float scale = 1;                  ///< pixels of the screen for each of its own
    bool isColored = false;
};

/// With a clear border, so that its edges stay soft when it is turned or scaled.
static GlyphPicture DrawOutline(FontFace& face, uint32_t glyph, float size, float shift) {
    FT_Face drawer = face.Drawer();
    // FreeType takes 64ths of a point, and at 72 dots per inch a point is a pixel.
    FT_Set_Char_Size(drawer, 0, static_cast<FT_F26Dot6>(size * 64), 72, 72);
    if (FT_Load_Glyph(drawer, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0) return {};
    FT_GlyphSlot slot = drawer->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    // Thickens by a 24th of the size: at size 48 that is 128 units, or 2 pixels. The shaper isn't
    // told, so advances stay those of the regular face.
    if (face.MadeFrom().emboldened) FT_Outline_Embolden(&slot->outline, static_cast<FT_Pos>(size * 64 / 24));
    if (face.MadeFrom().slanted) {
        FT_Matrix slant{0x10000, static_cast<FT_Fixed>(FontFace::Slant * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &slant);
    }
    FT_Outline_Translate(&slot->outline, static_cast<FT_Pos>(shift * 64), 0);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || slot->bitmap.width == 0) return {};

    const FT_Bitmap& bitmap = slot->bitmap;
    // One clear pixel on each side, which is why left and top move outwards by one as well.
    GlyphPicture picture{static_cast<int>(bitmap.width) + 2, static_cast<int>(bitmap.rows) + 2};
    picture.left = static_cast<float>(slot->bitmap_left - 1);
    picture.top = static_cast<float>(slot->bitmap_top + 1);
    // The clear pixels are white too, so that blending neighbours at an edge doesn't darken it.
    picture.pixels.assign(static_cast<size_t>(picture.width) * picture.height, Color32(255, 255, 255, 0));
    for (unsigned row = 0; row < bitmap.rows; row++)
        for (unsigned column = 0; column < bitmap.width; column++)
            picture.pixels[(row + 1) * picture.width + column + 1].a = bitmap.buffer[row * bitmap.pitch + column];
    return picture;
}

/// Emoji are pictures of a few fixed sizes: the next larger one, made smaller.
static GlyphPicture DrawEmoji(FontFace& face, uint32_t glyph, float size) {
    FT_Face drawer = face.Drawer();
    int strike = 0;
    while (strike + 1 < drawer->num_fixed_sizes && drawer->available_sizes[strike].y_ppem < size * 64) strike++;
    if (FT_Select_Size(drawer, strike) != 0 || FT_Load_Glyph(drawer, glyph, FT_LOAD_COLOR) != 0) return {};
    const FT_Bitmap& bitmap = drawer->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0) return {};

    // At size 32 a strike of 128 is shrunk to a quarter and drawn at scale 1. At size 200 it is
    // stored as it is and drawn at scale 1.5625, so enlarging costs no room on the page.
    float scale = size * 64 / static_cast<float>(drawer->available_sizes[strike].y_ppem);
    float shrinking = std::min(scale, 1.0f);
    GlyphPicture picture{std::max(1, static_cast<int>(bitmap.width * shrinking)),
                         std::max(1, static_cast<int>(bitmap.rows * shrinking))};
    picture.isColored = true;
    picture.scale = scale / shrinking;
    picture.left = std::round(static_cast<float>(drawer->glyph->bitmap_left) * scale);
    picture.top = std::round(static_cast<float>(drawer->glyph->bitmap_top) * scale);
    picture.pixels.reserve(static_cast<size_t>(picture.width) * picture.height);
    for (int row = 0; row < picture.height; row++) {
        // Each pixel is the average of a box of the bitmap, for example 4 rows when 136 become 34.
        // The picture is never larger than the bitmap, so a box spans at least one pixel.
        unsigned top = row * bitmap.rows / picture.height, bottom = (row + 1) * bitmap.rows / picture.height;
        for (int column = 0; column < picture.width; column++) {
            unsigned left = column * bitmap.width / picture.width, right = (column + 1) * bitmap.width / picture.width;
            unsigned sums[4] = {};
            for (unsigned y = top; y < bottom; y++)
                for (unsigned x = left; x < right; x++)
                    for (int part = 0; part < 4; part++) sums[part] += bitmap.buffer[y * bitmap.pitch + x * 4 + part];
            // FreeType's colours are already multiplied by alpha, so dividing their sum by that of
            // alpha restores them: red 128 at alpha 128 becomes 255. The minimum of 1 avoids a
            // division by zero in clear boxes.
            unsigned alpha = std::max(1u, sums[3]);
            picture.pixels.emplace_back(sums[2] * 255 / alpha, sums[1] * 255 / alpha, sums[0] * 255 / alpha,
                                        sums[3] / ((bottom - top) * (right - left)));
        }
    }
    return picture;
}

static GlyphPicture Draw(FontFace& face, uint32_t glyph, float size, float shift) {
    if (!face.Drawer()) return {};
    return FT_IS_SCALABLE(face.Drawer()) ? DrawOutline(face, glyph, size, shift) : DrawEmoji(face, glyph, size);
}

// Numbers pages from 1, so with three pages begun, the first has two successors.
static int pageCount = 0;

GlyphPage::GlyphPage(int size)
    : size(size), number(++pageCount), pixels(std::make_unique<Color32[]>(static_cast<size_t>(size) * size)) {}

int GlyphPage::Successors() const { return pageCount - number; }

IntRect GlyphPage::TakeChanges() { return std::exchange(changes, {}); }

GlyphAtlas& GlyphAtlas::Shared() {
    static auto& atlas = *new GlyphAtlas;
    return atlas;
}

void GlyphAtlas::TurnPage(int size) {
    page = std::make_shared<GlyphPage>(size);
    pageStart = Clock::UnscaledTime();
    glyphs.clear();
    shelves.clear();
    // On the empty page this lands in the lower left corner, and White() points at its middle. The
    // shelves must be cleared before, and the page must measure at least 4, as the result is used
    // unchecked.
    Put({3, 3, std::vector<Color32>(9, Color32(255, 255, 255))}, *Reserve(3, 3));
}

const GlyphAtlas::Glyph* GlyphAtlas::Find(uint16_t face, uint32_t glyph, float size, float& x) {
    // Steps that the eye doesn't see keep a text whose size is animated from filling the page.
    float step = size < 32 ? 0.125f : size < 64 ? 0.25f : size < 128 ? 0.5f : 1;
    float drawnSize = std::max(1.0f, std::round(size / step) * step);
    int phases = size < 24 ? 4 : size < 48 ? 2 : 1;
    // At size 16 there are 4 phases: x = 10.6 gives column 42, so x becomes 10 and phase 2, a
    // glyph drawn half a pixel to the right. For x = 10.9 the column is 44, which is pixel 11 and
    // phase 0.
    float column = std::floor(x * static_cast<float>(phases) + 0.5f);
    x = std::floor(column / static_cast<float>(phases));
    int phase = static_cast<int>(column - x * static_cast<float>(phases));

    // From the top: 16 bits of face, 32 of glyph, 14 of size and 2 of phase. The finest step is an
    // eighth, so size times 8 is whole, and it fits below size 2048.
    uint64_t key = static_cast<uint64_t>(face) << 48 | static_cast<uint64_t>(glyph) << 16 |
                   static_cast<uint64_t>(drawnSize * 8) << 2 | static_cast<uint64_t>(phase);
    auto known = glyphs.find(key);
    if (known != glyphs.end()) return &known->second;

    GlyphPicture picture =
        Draw(FontFace::WithId(face), glyph, drawnSize, static_cast<float>(phase) / static_cast<float>(phases));
    Glyph made{{}, {}, picture.isColored};
    if (picture.width > 0) {
        auto area = Reserve(picture.width, picture.height);
        // Nothing is stored in this case, so the same glyph can be asked for again on the next
        // page. Blanks do get stored, with empty rectangles.
        if (!area) return nullptr;
        Put(picture, *area);
        float unit = 1.0f / static_cast<float>(page->Size());
        made.texture = {area->x * unit, area->y * unit, area->width * unit, area->height * unit};
        float height = picture.height * picture.scale;
        made.place = {picture.left, picture.top - height, picture.width * picture.scale, height};
    }
    // The map's entries don't move when others are added, so the pointer holds until TurnPage()
    // clears them.
    return &glyphs.emplace(key, made).first->second;
}

std::optional<IntRect> GlyphAtlas::Reserve(int width, int height) {
    Shelf* best = nullptr;
    int bottom = 0;
    for (Shelf& shelf : shelves) {
        bottom = shelf.y + shelf.height;
        // The lowest shelf that is high enough and has room at its end wastes the least.
        if (shelf.height >= height && shelf.end + width <= page->size && (!best || shelf.height < best->height))
            best = &shelf;
    }
    int shelfHeight = (height + 3) & ~3;
    bool hasRoom = bottom + shelfHeight <= page->size && width <= page->size;
    // A height of 21 rounds up to 24, and a shelf above 30 is passed over for a new one. Once the
    // page has no room for another shelf, the higher one is used after all.
    if (hasRoom && (!best || best->height > shelfHeight + shelfHeight / 4)) {
        shelves.push_back({bottom, shelfHeight, 0});
        best = &shelves.back();
    }
    if (!best) return {};
    IntRect area{best->end, best->y, width, height};
    best->end += width;
    return area;
}

void GlyphAtlas::Put(const GlyphPicture& picture, const IntRect& area) {
    // The picture begins with its highest row and the page with its lowest, so rows are copied in
    // reverse.
    for (int row = 0; row < area.height; row++)
        std::copy_n(picture.pixels.data() + static_cast<size_t>(area.height - 1 - row) * area.width, area.width,
                    page->pixels.get() + static_cast<size_t>(area.y + row) * page->size + area.x);

    IntRect& changes = page->changes;
    // A width of zero means no changes since the last TakeChanges(). Otherwise the area grows to
    // one rectangle around both.
    if (changes.width == 0) {
        changes = area;
        return;
    }
    int right = std::max(changes.x + changes.width, area.x + area.width);
    int top = std::max(changes.y + changes.height, area.y + area.height);
    changes.x = std::min(changes.x, area.x);
    changes.y = std::min(changes.y, area.y);
    changes.width = right - changes.x;
    changes.height = top - changes.y;
}

}
