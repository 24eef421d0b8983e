#include "engine/drawing/PictureStore.h"

#include <GLES3/gl3.h>

#include <bit>

#include "engine/drawing/AtlasArea.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/ScreenArea.h"
#include "engine/text/GlyphPage.h"

namespace merivo {

namespace {

constexpr int FirstSharedSide = 1024, SharedSide = 2048;
constexpr int SharedLevels = 4;
/// Pixels at one level stand for so many whole ones at the smallest: places in the shared texture are multiples of it,
/// so that neighbours never mix.
constexpr int Grid = 1 << (SharedLevels - 1);
constexpr int Border = Grid / 2;
/// Larger pictures get a texture of their own.
constexpr int LargestShared = FirstSharedSide / 2 - 2 * Border;

int OnGrid(int size) { return (size + Grid - 1) / Grid * Grid; }

Color32 Multiplied(Color32 color) {
    auto part = [&](int value) { return static_cast<uint8_t>((value * color.a + 127) / 255); };
    return color.a == 255 ? color : Color32(part(color.r), part(color.g), part(color.b), color.a);
}

void SetFilter(GLenum smaller) {
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(smaller));
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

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
    static SharedLayers& Get() {
        static auto& shared = *new SharedLayers;
        return shared;
    }

    unsigned Texture() {
        if (layers == 0) Grow();
        return texture;
    }
    float Scale() const { return static_cast<float>(SharedSide) / static_cast<float>(side); }

    std::pair<int, IntRect> Take(int width, int height) {
        for (;; Grow())
            for (auto& [layer, place, area] : rooms)
                if (auto taken = area.Take(width, height)) return {layer, *taken};
    }
    void Give(int layer, const IntRect& taken) {
        for (auto& room : rooms)
            if (room.layer == layer && Overlap(room.place, taken).width > 0) return room.area.Give(taken);
    }

    /// `colorAt` gives the finished colours of the area, whose place and size lie on the grid.
    template <class ColorAt>
    void Fill(int layer, const IntRect& area, ColorAt colorAt) {
        std::vector<Color32> pixels;
        pixels.reserve(static_cast<size_t>(area.width) * area.height);
        for (int y = 0; y < area.height; y++)
            for (int x = 0; x < area.width; x++) pixels.push_back(colorAt(x, y));
        glBindTexture(GL_TEXTURE_2D_ARRAY, Texture());
        for (int level = 0;; level++) {
            int width = area.width >> level, height = area.height >> level;
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, area.x >> level, area.y >> level, layer, width, height, 1,
                            GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
            if (level + 1 == SharedLevels) return;
            Halve(pixels, width, height);
        }
    }

private:
    /// In place: what is written has been read.
    static void Halve(std::vector<Color32>& pixels, int width, int height) {
        Color32* to = pixels.data();
        for (int y = 0; y < height; y += 2)
            for (int x = 0; x < width; x += 2) {
                const Color32 *low = &pixels[static_cast<size_t>(y) * width + x], *high = low + width;
                auto mean = [&](uint8_t Color32::* part) {
                    return static_cast<uint8_t>((low[0].*part + low[1].*part + high[0].*part + high[1].*part + 2) / 4);
                };
                *to++ = Color32(mean(&Color32::r), mean(&Color32::g), mean(&Color32::b), mean(&Color32::a));
            }
    }

    void Grow() {
        const int layersBefore = std::exchange(layers, side < SharedSide ? 1 : layers * 2);
        const int sideBefore = std::exchange(side, layersBefore == 0 ? FirstSharedSide : SharedSide);
        unsigned larger = MakeTexture(SharedLevels, side, side, layers, GL_LINEAR_MIPMAP_LINEAR);
        if (layersBefore > 0) {
            GLint bound;
            unsigned reader;
            glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &bound);
            glGenFramebuffers(1, &reader);
            glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
            for (int layer = 0; layer < layersBefore; layer++)
                for (int level = 0; level < SharedLevels; level++) {
                    glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level, layer);
                    glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, 0, 0, sideBefore >> level,
                                        sideBefore >> level);
                }
            glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(bound));
            glDeleteFramebuffers(1, &reader);
            glDeleteTextures(1, &texture);
        }
        texture = larger;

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
    int width = 0, height = 0;
    IntRect area; ///< taken from the shared texture, borders included

    ~Upload() { Release(); }
    void Release() {
        if (stored.texture) glDeleteTextures(1, &stored.texture);
        else if (area.width > 0) SharedLayers::Get().Give(static_cast<int>(stored.layer), area);
        stored = {};
        area = {};
    }
    void Share(int border) {
        auto& shared = SharedLayers::Get();
        auto [layer, taken] = shared.Take(OnGrid(width + 2 * border), OnGrid(height + 2 * border));
        area = taken;
        stored.layer = static_cast<float>(layer);
        constexpr float unit = 1.0f / SharedSide;
        stored.place = {(area.x + border) * unit, (area.y + border) * unit, width * unit, height * unit};
    }
};

Upload& UploadOf(std::shared_ptr<void>& kept) {
    if (!kept) kept = std::make_shared<Upload>();
    return *static_cast<Upload*>(kept.get());
}

void Send(Picture& picture, Upload& upload) {
    const Bitmap& bitmap = picture.Read();
    auto& stored = upload.stored;
    bool fits = upload.width == bitmap.width && upload.height == bitmap.height;
    if (!fits) {
        upload.Release();
        upload.width = bitmap.width;
        upload.height = bitmap.height;
    }
    stored.isOpaque =
        !picture.isTarget && std::ranges::all_of(bitmap.colors, [](Color32 color) { return color.a == 255; });

    if (!picture.isTarget && std::max(bitmap.width, bitmap.height) <= LargestShared) {
        if (!fits) upload.Share(Border);
        SharedLayers::Get().Fill(static_cast<int>(stored.layer), upload.area, [&](int x, int y) {
            x = std::clamp(x - Border, 0, bitmap.width - 1);
            y = std::clamp(y - Border, 0, bitmap.height - 1);
            return Multiplied(bitmap.colors[static_cast<size_t>(y) * bitmap.width + x]);
        });
        return;
    }

    if (!stored.texture) {
        int levels =
            picture.isTarget ? 1 : std::bit_width(static_cast<unsigned>(std::max(bitmap.width, bitmap.height)));
        stored.texture =
            MakeTexture(levels, bitmap.width, bitmap.height, 1, picture.isTarget ? GL_LINEAR : GL_LINEAR_MIPMAP_LINEAR);
        stored.place = {0, 0, 1, 1};
    }
    if (bitmap.colors.empty()) return; // a camera will fill it
    std::vector<Color32> multiplied(bitmap.colors.size());
    std::ranges::transform(bitmap.colors, multiplied.begin(), Multiplied);
    glBindTexture(GL_TEXTURE_2D_ARRAY, stored.texture);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, 0, bitmap.width, bitmap.height, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                    multiplied.data());
    if (!picture.isTarget) glGenerateMipmap(GL_TEXTURE_2D_ARRAY);
}

}

const StoredPicture& PictureStore::Find(Picture& picture) {
    Upload& upload = UploadOf(picture.uploaded);
    if (upload.version != picture.version) {
        Send(picture, upload);
        upload.version = picture.version;
    }
    if (!picture.isTarget && (!picture.isReadable || !picture.file.empty())) picture.bitmap.ForgetColors();
    return upload.stored;
}

/// For a text that needs so many glyphs, or such large ones, that no shared layer holds its page.
static void SendAlone(const GlyphPage& page, Upload& upload, const IntRect& changes) {
    auto& stored = upload.stored;
    if (!stored.texture) {
        stored.texture = MakeTexture(SharedLevels, page.Size(), page.Size(), 1, GL_LINEAR_MIPMAP_LINEAR);
        stored.place = {0, 0, 1, 1};
    }
    if (changes.width == 0) return;
    std::vector<Color32> pixels;
    pixels.reserve(static_cast<size_t>(changes.width) * changes.height);
    for (int y = changes.y; y < changes.y + changes.height; y++)
        for (int x = changes.x; x < changes.x + changes.width; x++)
            pixels.push_back(Multiplied(page.Pixels()[static_cast<size_t>(y) * page.Size() + x]));
    glBindTexture(GL_TEXTURE_2D_ARRAY, stored.texture);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, changes.x, changes.y, 0, changes.width, changes.height, 1, GL_RGBA,
                    GL_UNSIGNED_BYTE, pixels.data());
    glGenerateMipmap(GL_TEXTURE_2D_ARRAY);
}

const StoredPicture& PictureStore::Find(GlyphPage& page) {
    Upload& upload = UploadOf(page.texture);
    IntRect changes = page.TakeChanges();
    const bool isNew = upload.width == 0;
    if (isNew) {
        upload.width = upload.height = page.Size();
        changes = {0, 0, page.Size(), page.Size()}; // over what was there before
    }
    if (page.Size() > SharedSide) {
        SendAlone(page, upload, changes);
        return upload.stored;
    }
    if (isNew) upload.Share(0);
    if (changes.width > 0) {
        int left = changes.x / Grid * Grid, bottom = changes.y / Grid * Grid;
        int right = OnGrid(changes.x + changes.width), top = OnGrid(changes.y + changes.height);
        SharedLayers::Get().Fill(
            static_cast<int>(upload.stored.layer),
            {upload.area.x + left, upload.area.y + bottom, right - left, top - bottom}, [&](int x, int y) {
                return Multiplied(page.Pixels()[static_cast<size_t>(bottom + y) * page.Size() + left + x]);
            });
    }
    return upload.stored;
}

PictureStore::SharedTexture PictureStore::Shared() {
    auto& shared = SharedLayers::Get();
    return {shared.Texture(), shared.Scale()};
}

StoredPicture PictureStore::FindAlone(Picture& picture) {
    StoredPicture found = Find(picture);
    if (found.texture) return found;
    auto [texture, scale] = Shared();
    found.texture = texture;
    found.place = {found.place.x * scale, found.place.y * scale, found.place.width * scale, found.place.height * scale};
    return found;
}

unsigned PictureStore::TargetTexture(Picture& picture) { return Find(picture).texture; }

}
