#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/ui/Graphic.h"

namespace merivo {

/// Shows a whole picture behind things, however large its place is.
class BackgroundImage final : public Graphic {
    TYPE(BackgroundImage, Graphic)
    static void Describe(TypeBuilder<BackgroundImage>& type);

public:
    enum class SizingType {
        Center,            ///< a unit for each pixel, from the middle
        Stretch,           ///< without regard to its proportions
        BestFitNoClipping, ///< all of it
        BestFitClipping,   ///< over the whole place
        Tile               ///< again and again, from the lower left
    };

    Ref<merivo::Texture> GetTexture() const override { return texture.Get() ? texture : Texture::White(); }
    void SetTexture(const Ref<merivo::Texture>& value);
    SizingType Sizing() const { return sizing; }
    void SetSizing(SizingType value);
    /// Brings its texture; none leaves what is there.
    const Ref<Sprite>& OverrideSprite() const { return overrideSprite; }
    void SetOverrideSprite(const Ref<Sprite>& value);
    /// There would be so many tiles that none is drawn.
    bool IsTextureTooSmallForTiling() const { return isTextureTooSmallForTiling; }

    void BuildMesh(MeshBuilder& mesh) override;

private:
    void AddTiles(MeshBuilder& mesh, const merivo::Rect& place, Vector2 tile);

    Ref<merivo::Texture> texture;
    SizingType sizing = SizingType::BestFitClipping;
    Ref<Sprite> overrideSprite;
    bool isTextureTooSmallForTiling = false;
};

}
