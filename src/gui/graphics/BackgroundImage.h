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
    void SetIsTextureTooSmallForTiling(bool value) { isTextureTooSmallForTiling = value; }

    void BuildMesh(MeshBuilder& mesh) override;

    // The steps of that, one for each way to fit.

    void DrawCenteredImage(MeshBuilder& mesh, const merivo::Rect& rect) const;
    void DrawStretchedImage(MeshBuilder& mesh, const merivo::Rect& rect) const;
    void DrawBestFitNoClippingImage(MeshBuilder& mesh, const merivo::Rect& rect) const;
    void DrawBestFitClippingImage(MeshBuilder& mesh, const merivo::Rect& rect) const;
    void DrawTiledImage(MeshBuilder& mesh, const merivo::Rect& rect);

    /// The corners of a quad, from the lower left with the clock.
    using Quad = std::array<Vector2, 4>;
    static Quad GetRectVertices(const merivo::Rect& rect) { return rect.Corners(); }
    static Quad GetCenteredVertexPositions(Vector2 center, Vector2 size);
    static Quad GetUVs(float uvX, float uvY, float uvZ, float uvW);
    /// The middle of the texture, where its place shows less than all of it.
    static Quad GetCenteredUVs(float widthMod, float heightMod);

private:
    void AddQuad(MeshBuilder& mesh, const Quad& vertices, const Quad& uvs = GetUVs(0, 0, 1, 1)) const;

    Ref<merivo::Texture> texture;
    SizingType sizing = SizingType::BestFitClipping;
    Ref<Sprite> overrideSprite;
    bool isTextureTooSmallForTiling = false;
    float floor = 0; ///< a picture that fills its place is reflected so far below it
};

}
