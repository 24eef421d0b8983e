#pragma once

#include "engine/drawing/Texture.h"

namespace merivo {

/// What the surface of something solid is like. Several renderers may share one until one of them asks for its own.
class Material final : public Object {
    TYPE(Material, Object)
    static void Describe(TypeBuilder<Material>& type);

public:
    // By the names that authors of characters and props know: "_Color", "_BaseColor" and "_HairTint" are its colour,
    // "_MainTex" is its texture. Other names do nothing.
    void SetColor(std::string_view name, Color value);
    void SetTexture(std::string_view name, const Ref<Texture>& value);

    /// As screens show it. Its alpha counts for see-through ones.
    const Color& GetColor() const { return surface.color; }
    void SetColor(Color value);
    const Ref<Texture>& MainTexture() const { return texture; }
    /// None shows the plain colour. Who destroys the texture doesn't take the picture from here.
    void SetMainTexture(const Ref<Texture>& value);
    const std::shared_ptr<Picture>& Content() const { return picture; }

    struct Surface {
        Color color = Color::White();
        Color glow = Color::Black(); ///< light of its own
        float gloss = 0.1f;          ///< 0 is chalk, 1 is glass
        float softness = 0.22f;      ///< how far light reaches round a shape; skin has twice as much
        bool isSeeThrough = false;
        bool isLit = true; ///< else it keeps its colours in any light, as photographs and screens should
        bool operator==(const Surface&) const = default;
        static void Describe(TypeBuilder<Surface>& type);
    };
    const Surface& GetSurface() const { return surface; }
    void SetSurface(const Surface& value);

    Ref<Material> Copy() const;
    /// Counts the changes, for whoever keeps something made from it.
    int Version() const { return version; }

private:
    Surface surface;
    Ref<Texture> texture;
    std::shared_ptr<Picture> picture;
    int version = 1;
};

}
