#pragma once

#include "engine/drawing/Texture.h"

namespace merivo {

/// A part of a texture with a size and a pivot in the world. One made at run time has no name.
class Sprite : public Object {
    TYPE(Sprite, Object)

public:
    static constexpr float DefaultPixelsPerUnit = 100;

    /// The whole texture.
    explicit Sprite(const Ref<Texture>& texture, Vector2 pivot = {0.5f, 0.5f},
                    float pixelsPerUnit = DefaultPixelsPerUnit);
    /// `rect` is in pixels, counted from the lower left corner.
    Sprite(const Ref<Texture>& texture, const Rect& rect, Vector2 pivot = {0.5f, 0.5f},
           float pixelsPerUnit = DefaultPixelsPerUnit);

    const Ref<Texture>& GetTexture() const { return texture; }
    const merivo::Rect& Rect() const { return rect; }
    /// The same from 0 to 1.
    merivo::Rect PartOfTexture() const;
    /// From 0 to 1 across the rectangle.
    Vector2 Pivot() const { return pivot; }
    float PixelsPerUnit() const { return pixelsPerUnit; }

    /// There even when somebody else has destroyed the texture.
    const std::shared_ptr<Picture>& Content() const { return picture; }

protected:
    void Free() override { picture = nullptr; }

private:
    Ref<Texture> texture;
    std::shared_ptr<Picture> picture;
    merivo::Rect rect;
    Vector2 pivot;
    float pixelsPerUnit;
};

}
