/*
 * Keeps pictures and glyph pages on the graphics card. An Upload, held by the picture or page
 * itself, remembers where the pixels went: an area of the shared texture array, or a texture of
 * their own. Find sends pixels when the picture's version or the page's changes call for it; Send
 * chooses size and place for a picture, and the levels are then written by SendLevels. Places in
 * the shared texture count for its largest size, so they outlast its growth, while its name and
 * scale have to be asked for again through Shared.
 */
#include "engine/drawing/PictureStore.h"

#include <GLES3/gl3.h>

#include "engine/core/Exceptions.h"
#include "engine/drawing/AtlasArea.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureLevels.h"
#include "engine/drawing/ScreenArea.h"
#include "engine/text/GlyphPage.h"

namespace merivo {

namespace {

constexpr int FirstSharedSide = 768, SharedSide = 2048;
constexpr int SharedLevels = 4;
/// Pixels at one level stand for so many whole ones at the smallest: places in the shared texture are multiples of it,
/// so that neighbours never mix.
constexpr int Grid = 1 << (SharedLevels - 1);
// At the smallest level this is half a pixel, which is as far as linear filtering reaches beyond
// the edge of a place.
constexpr int Border = Grid / 2;
/// Larger pictures get a texture of their own.
constexpr int LargestShared = SharedSide / 4 - 2 * Border;
constexpr int Whole = 8; ///< eighths

int OnGrid(int size) { return (size + Grid - 1) / Grid * Grid; }

void SetFilter(GLenum smaller) {
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(smaller));
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// Leaves the new texture bound, which Grow relies on when it copies into it. The storage has a
// fixed size, so growing means making another texture.
unsigned MakeTexture(int levels, int width, int height, int layers, GLenum smaller) {
    GraphicsContext::Require();
    unsigned texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, GL_RGBA8, width, height, layers);
    SetFilter(smaller);
    return texture;
}

/// The texture for everything small. It begins small, since many screens need no more, and then grows by layers.
class SharedLayers {
public:
    // Never destroyed, so an Upload that is released while the program ends can still give its
    // area back.
    static SharedLayers& Get() {
        static auto& shared = *new SharedLayers;
        return shared;
    }

    unsigned Texture() {
        if (layers == 0) Grow();
        return texture;
    }
    // A pixel at 96 is stored as 96 / 2048; while the side is 768, the scale of 2048 / 768 turns
    // that into 96 / 768.
    float Scale() const { return static_cast<float>(SharedSide) / static_cast<float>(side); }

    // Tries all rooms and grows until one has space. Neither size may exceed SharedSide, since no
    // growth would ever make such an area fit.
    std::pair<int, IntRect> Take(int width, int height) {
        for (;; Grow())
            for (auto& [layer, place, area] : rooms)
                if (auto taken = area.Take(width, height)) return {layer, *taken};
    }
    // Layer 0 can consist of several rooms, so the layer alone doesn't tell which one the area
    // came from: it is the one that contains it entirely.
    void Give(int layer, const IntRect& taken) {
        for (auto& room : rooms)
            if (room.layer == layer && Overlap(room.place, taken) == taken) return room.area.Give(taken);
    }

private:
    void Grow() {
        // The sides go 0, 768, 1536, 2048 with one layer; after that the layers double. This line
        // has to see the old side, so it comes before the side is changed.
        const int layersBefore = std::exchange(layers, side < SharedSide ? 1 : layers * 2);
        const int sideBefore =
            std::exchange(side, layersBefore == 0 ? FirstSharedSide : std::min(2 * side, SharedSide));
        unsigned larger = MakeTexture(SharedLevels, side, side, layers, GL_LINEAR_MIPMAP_LINEAR);
        if (layersBefore > 0) {
            // Copying reads from the framebuffer bound for reading, so the caller's binding is put
            // back afterwards.
            GLint bound;
            unsigned reader;
            glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &bound);
            glGenFramebuffers(1, &reader);
            glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
            for (int layer = 0; layer < layersBefore; layer++)
                for (int level = 0; level < SharedLevels; level++) {
                    // `texture` is still the old one here; the copy goes into the larger one,
                    // which MakeTexture has left bound.
                    glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level, layer);
                    glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, 0, 0, sideBefore >> level,
                                        sideBefore >> level);
                }
            glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(bound));
            glDeleteFramebuffers(1, &reader);
            glDeleteTextures(1, &texture);
        }
        texture = larger;

        // The old square keeps its rooms, and the new space around it becomes two more. From 768
        // to 1536 these are 768 × 1536 on the right and 768 × 768 above the old square.
        if (side > sideBefore && layersBefore > 0) {
            AddRoom(0, {sideBefore, 0, side - sideBefore, side});
            AddRoom(0, {0, sideBefore, sideBefore, side - sideBefore});
        }
        for (int layer = layersBefore; layer < layers; layer++) AddRoom(layer, {0, 0, side, side});
    }
    void AddRoom(int layer, const IntRect& place) { rooms.push_back({layer, place, AtlasArea(place)}); }

    struct Room {
        int layer;
        IntRect place;
        AtlasArea area;
    };
    unsigned texture = 0;
    int layers = 0, side = 0;
    std::vector<Room> rooms;
};

/// What `Picture` and `GlyphPage` keep alive.
struct Upload {
    StoredPicture stored;
    int version = 0;
    int eighths = 0;         ///< of the picture's own size
    bool isOutgrown = false; ///< somebody shows it larger
    int width = 0, height = 0;
    IntRect area; ///< taken from the shared texture, borders included

    ~Upload() { Release(); }
    // A texture of its own is deleted, a shared area is given back. Both records are then cleared,
    // so a second call does nothing.
    void Release() {
        if (stored.texture) glDeleteTextures(1, &stored.texture);
        else if (area.width > 0) SharedLayers::Get().Give(static_cast<int>(stored.layer), area);
        stored = {};
        area = {};
    }
    // Needs width and height to be set. The area includes borders and rounding, the place only the
    // picture: 30 pixels with borders of 4 take OnGrid(38) = 40, but the place is 30 / 2048 wide.
    void Share(int border) {
        auto& shared = SharedLayers::Get();
        auto [layer, taken] = shared.Take(OnGrid(width + 2 * border), OnGrid(height + 2 * border));
        area = taken;
        stored.layer = static_cast<float>(layer);
        constexpr float unit = 1.0f / SharedSide;
        stored.place = {(area.x + border) * unit, (area.y + border) * unit, width * unit, height * unit};
    }
};

/// `colorAt` gives a pixel of the area, whose place and size lie on the grid where it is shared.
template <class ColorAt>
void Fill(const StoredPicture& stored, const IntRect& area, int levels, ColorAt colorAt) {
    std::vector<Color32> pixels(static_cast<size_t>(area.width) * area.height);
    Color32* to = pixels.data(); // videos come through here in each frame
    for (int y = 0; y < area.height; y++)
        for (int x = 0; x < area.width; x++) *to++ = Multiplied(colorAt(x, y));
    // The shared texture is looked up at this moment, because taking an area may just have
    // replaced it.
    glBindTexture(GL_TEXTURE_2D_ARRAY, stored.texture ? stored.texture : SharedLayers::Get().Texture());
    SendLevels(std::move(pixels), area, static_cast<int>(stored.layer), levels);
}

// The pointer to void still remembers how to destroy an Upload, so its release runs when the last
// owner goes. The cast requires that nothing else is ever put in there.
Upload& UploadOf(std::shared_ptr<void>& kept) {
    if (!kept) kept = std::make_shared<Upload>();
    return *static_cast<Upload*>(kept.get());
}

/// None when it takes the whole picture, or to tell what is wrong with it.
Bitmap DecodeSmaller(const Picture& picture, int eighths) {
    if (eighths >= Whole || picture.file.empty() || !picture.bitmap.colors.empty()) return {};
    try {
        return picture.DecodeFile(eighths);
    } catch (const FormatException&) {
        return {};
    }
}

void Send(Picture& picture, Upload& upload, int eighths) {
    const int wholeSide = std::max(picture.bitmap.width, picture.bitmap.height);
    Bitmap smaller = wholeSide > LargestShared ? DecodeSmaller(picture, eighths) : Bitmap();
    const Bitmap& bitmap = smaller.colors.empty() ? picture.Read() : smaller;
    upload.eighths = smaller.colors.empty() ? Whole : eighths;
    auto& stored = upload.stored;
    int halvings = 0; // only some files can be read in a smaller size
    // Halves as long as the longer side stays at least as large as asked. With 4000 pixels and 2
    // eighths, 1000 are wanted: a file decoded at 4000 is halved twice, one decoded at 1000 not at
    // all.
    if (!smaller.colors.empty())
        while (std::max(bitmap.width, bitmap.height) >> (halvings + 1) >= wholeSide * eighths / Whole) halvings++;
    const int width = std::max(1, bitmap.width >> halvings), height = std::max(1, bitmap.height >> halvings);
    // At an unchanged size the place or texture is used again, and only its pixels are replaced.
    bool fits = upload.width == width && upload.height == height;
    if (!fits) {
        upload.Release();
        upload.width = width;
        upload.height = height;
    }
    // Set after Release, which resets everything in `stored`.
    stored.isOpaque =
        !picture.isTarget && std::ranges::all_of(bitmap.colors, [](Color32 color) { return color.a == 255; });

    auto colorAt = [&](int x, int y) { return bitmap.colors[static_cast<size_t>(y) * bitmap.width + x]; };
    if (!picture.isTarget && wholeSide <= LargestShared) {
        if (!fits) upload.Share(Border);
        return Fill(stored, upload.area, SharedLevels, [&](int x, int y) {
            // The border, and what rounding to the grid has added, repeat the nearest edge pixel,
            // so that filtering mixes in no foreign colour.
            return colorAt(std::clamp(x - Border, 0, bitmap.width - 1), std::clamp(y - Border, 0, bitmap.height - 1));
        });
    }

    const int levels = picture.isTarget ? 1 : AllLevels(width, height);
    if (!stored.texture) {
        stored.texture = MakeTexture(levels, width, height, 1, picture.isTarget ? GL_LINEAR : GL_LINEAR_MIPMAP_LINEAR);
        stored.place = {0, 0, 1, 1};
    }
    if (bitmap.colors.empty()) return; // a camera will fill it
    std::vector<Color32> pixels = smaller.colors.empty() ? bitmap.colors : std::move(smaller.colors);
    // Before halving, so that transparent pixels add no colour to the means.
    if (!stored.isOpaque) std::ranges::transform(pixels, pixels.begin(), Multiplied);
    // Halving step by step rounds down just as the shift above did, so the result has the size of
    // the upload.
    for (int w = bitmap.width, h = bitmap.height; halvings > 0; halvings--) Halve(pixels, w, h);
    glBindTexture(GL_TEXTURE_2D_ARRAY, stored.texture);
    SendLevels(std::move(pixels), {0, 0, upload.width, upload.height}, 0, levels);
}

}

const StoredPicture& PictureStore::Find(Picture& picture, float share) {
    Upload& upload = UploadOf(picture.uploaded);
    // The 0.05 forgives a slight excess: a share of 0.255 is 2.04 eighths and still gives 2, not
    // 3.
    const int eighths = std::clamp(static_cast<int>(std::ceil(share * Whole - 0.05f)), 1, Whole);
    if (upload.version != picture.version) {
        Send(picture, upload, upload.isOutgrown ? Whole : eighths);
        upload.version = picture.version;
    } else if (eighths > upload.eighths && !std::exchange(upload.isOutgrown, true)) {
        // Raises the version, so the next call sends the whole picture; this one still returns the
        // smaller. The flag lets this happen only once for an upload.
        picture.Changed();
    }
    if (!picture.isTarget && (!picture.isReadable || !picture.file.empty())) picture.bitmap.ForgetColors();
    return upload.stored;
}

const StoredPicture& PictureStore::Find(GlyphPage& page) {
    Upload& upload = UploadOf(page.texture);
    auto& stored = upload.stored;
    const int size = page.Size();
    IntRect changes = page.TakeChanges();
    if (upload.width == 0) {
        upload.width = upload.height = size;
        changes = {0, 0, size, size}; // over what was there before
        if (size <= SharedSide) {
            upload.Share(0);
        } else { // of a text that needs so many glyphs, or such large ones, that no shared layer holds them
            stored.texture = MakeTexture(SharedLevels, size, size, 1, GL_LINEAR_MIPMAP_LINEAR);
            stored.place = {0, 0, 1, 1};
        }
    }
    if (changes.width > 0) {
        // Widened to the grid, so that every level gets whole pixels: a change from 13 to 18
        // becomes 8 to 24. The page's size has to be a multiple of Grid as well, or the right and
        // top could pass its end.
        int left = changes.x / Grid * Grid, bottom = changes.y / Grid * Grid;
        int right = OnGrid(changes.x + changes.width), top = OnGrid(changes.y + changes.height);
        Fill(stored, {upload.area.x + left, upload.area.y + bottom, right - left, top - bottom}, SharedLevels,
             [&](int x, int y) { return page.Pixels()[static_cast<size_t>(bottom + y) * size + left + x]; });
    }
    return stored;
}

PictureStore::SharedTexture PictureStore::Shared() {
    auto& shared = SharedLayers::Get();
    // The order matters: Texture makes the first layer if there is none, and before that Scale
    // would divide by a side of 0.
    return {shared.Texture(), shared.Scale()};
}

StoredPicture PictureStore::FindAlone(Picture& picture) {
    // A copy, since the stored place must stay in units of the largest size. The scaled one holds
    // only until the shared texture grows.
    StoredPicture found = Find(picture);
    if (found.texture) return found;
    auto [texture, scale] = Shared();
    found.texture = texture;
    found.place = {found.place.x * scale, found.place.y * scale, found.place.width * scale, found.place.height * scale};
    return found;
}

// Not 0 for a target, because Send never puts one into the shared texture.
unsigned PictureStore::TargetTexture(Picture& picture) { return Find(picture).texture; }

}
