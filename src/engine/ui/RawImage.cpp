/*
 * Keeps a texture for a rectangle, asks for a new material only when that texture changes, and
 * offers the rectangle's corners as its outline.
 */
#include "engine/ui/RawImage.h"

namespace merivo {

void RawImage::Describe(TypeBuilder<RawImage>& type) {
    type.Field("texture", &RawImage::texture).Property("texture", &RawImage::GetTexture, &RawImage::SetTexture);
}

void RawImage::SetTexture(const Ref<Texture>& value) {
    if (texture == value) return;
    texture = value;
    SetDirty(Dirty::Material);
}

bool RawImage::GetOutline(std::vector<Vector2>& corners) const {
    std::ranges::copy(PixelRect().Corners(), std::back_inserter(corners));
    return true;
}

}
