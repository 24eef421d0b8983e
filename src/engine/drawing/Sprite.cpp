/*
 * Ties a rectangle of a texture to a pivot and a scale, and shares the texture's picture.
 */
#include "engine/drawing/Sprite.h"

#include "engine/core/Exceptions.h"

namespace merivo {

Sprite::Sprite(const Ref<Texture>& texture, Vector2 pivot, float pixelsPerUnit)
    : Sprite(texture, merivo::Rect{0, 0, texture->Size().x, texture->Size().y}, pivot, pixelsPerUnit) {}

Sprite::Sprite(const Ref<Texture>& texture, const merivo::Rect& rect, Vector2 pivot, float pixelsPerUnit)
    : texture(texture), picture(texture->Content()), rect(rect), pivot(pivot), pixelsPerUnit(pixelsPerUnit) {
    // Touching the edge is fine: 64 pixels from 64 on fit into 128.
    if (rect.x < 0 || rect.y < 0 || rect.x + rect.width > texture->Size().x || rect.y + rect.height > texture->Size().y)
        throw ArgumentException("The rectangle lies outside of the texture.", "rect");
}

// Divides by the texture's present size: 32 of 128 pixels are 0.25.
merivo::Rect Sprite::PartOfTexture() const {
    Vector2 whole = texture->Size();
    return {rect.x / whole.x, rect.y / whole.y, rect.width / whole.x, rect.height / whole.y};
}

}
