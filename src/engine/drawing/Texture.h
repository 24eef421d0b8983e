#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "engine/core/Object.h"
#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace merivo {

/// What a texture is made of. It belongs to all who show it, and goes with the last of them.
struct Picture;
struct Bitmap;

/// A picture for graphics and materials. Destroying it gives up its share of the pixels: who shows them still does.
class Texture : public Object {
    TYPE(Texture, Object)

public:
    /// Clear, until something is drawn or decoded into it.
    explicit Texture(int width = 2, int height = 2);

    /// Plain white, 4 × 4 pixels. Nobody can destroy it.
    static const Ref<Texture>& White();

    int Width() const { return width; }
    int Height() const { return height; }
    Vector2 Size() const { return {static_cast<float>(width), static_cast<float>(height)}; }

    /// Takes the size and the pixels of a PNG or JPEG file. When it is broken or too large, that is logged, the texture
    /// stays as it was, and the answer is false.
    bool Decode(std::string_view file);
    /// The same for a file that was good when it came: only its beginning is checked, and the pixels are made when
    /// somebody needs them.
    bool DecodeLater(std::string file);
    /// Row by row, the lowest first; colours are not multiplied by alpha.
    virtual void SetPixels(int width, int height, std::span<const Color32> pixels);

    /// Empty once the readable copy was dropped. The next four need it.
    std::span<const Color32> Pixels() const;
    std::string EncodePng() const;
    std::string EncodeJpeg(int quality = 75) const;
    /// A texture of its own; none when the region doesn't lie inside.
    Ref<Texture> Cropped(const IntRect& region) const;
    /// Leaves the pixels to the graphics card alone.
    void DropReadableCopy();

    const std::shared_ptr<Picture>& Content() const { return picture; }

protected:
    Texture(int width, int height, std::shared_ptr<Picture> picture);
    void Free() override { picture = nullptr; }

    bool Take(std::string_view file, Bitmap (*decode)(std::string_view));
    void Take(Bitmap bitmap);
    const Bitmap& Readable() const;

    int width, height;
    std::shared_ptr<Picture> picture;
};

}
