#pragma once

#include "engine/ui/Graphic.h"

namespace merivo {

/// Shows a whole texture across its rectangle: what a camera or a video player draws, for example.
class RawImage final : public Graphic {
    TYPE(RawImage, Graphic)
    static void Describe(TypeBuilder<RawImage>& type);

public:
    Ref<Texture> GetTexture() const override { return texture.Get() ? texture : Texture::White(); }
    /// None shows the plain colour.
    void SetTexture(const Ref<Texture>& value);
    bool GetOutline(std::vector<Vector2>& corners) const override;

private:
    Ref<Texture> texture;
};

}
