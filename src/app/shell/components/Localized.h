#pragma once

#include "binding/scene/Highlander.h"
#include "engine/drawing/Sprite.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/ui/Graphic.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// The textures of a scene that look different in some languages.
class LocalizedTextureProvider final : public Lowlander<LocalizedTextureProvider> {
    TYPE(LocalizedTextureProvider, Lowlander<LocalizedTextureProvider>)
    static void Describe(TypeBuilder<LocalizedTextureProvider>& type);

public:
    struct TextureSwap {
        struct Swap {
            static void Describe(TypeBuilder<Swap>& type);
            std::string languageToken;
            Ref<Texture> texture;
        };
        static void Describe(TypeBuilder<TextureSwap>& type);
        std::string id;
        Ref<Texture> defaultTexture;
        std::vector<Swap> languageTextures;
    };

    /// Whatever the case of both. None when there is no such id.
    static std::optional<Ref<Texture>> TryGetTexture(std::string_view id, std::string_view languageToken);

private:
    std::vector<TextureSwap> textureSwaps;
};

/// Gives the mesh beside it the textures of the learner's language.
class LocalizedRenderer final : public Component, public ILocalizable {
    TYPE(LocalizedRenderer, Component)
    static void Describe(TypeBuilder<LocalizedRenderer>& type);

public:
    struct MaterialTextureSwap {
        static void Describe(TypeBuilder<MaterialTextureSwap>& type);
        int materialIndex = 0;
        std::string textureReference;
    };

protected:
    void Created() override;

private:
    void Localize() override;
    std::vector<MaterialTextureSwap> swaps;
    Ref<MeshRenderer> rend;
};

/// Shows a downloaded picture in the learner's language, in the graphic beside it.
class LocalizedImage final : public Component, public ILocalizable {
    TYPE(LocalizedImage, Component)
    static void Describe(TypeBuilder<LocalizedImage>& type);

public:
    const std::string& VersionName() const { return versionName; }
    void SetVersionName(std::string value);
    void SetTexture(const Ref<Sprite>& sprite);

protected:
    void Created() override;

private:
    void Localize() override;
    std::string versionName;
    Ref<Graphic> graphic;
};

/// Is there in some languages only, or in all others.
class LocalizedSceneObject final : public Component, public ILocalizable {
    TYPE(LocalizedSceneObject, Component)
    static void Describe(TypeBuilder<LocalizedSceneObject>& type);

public:
    enum class Behaviour { Enable = 0, Disable = 1 };

protected:
    void Started() override;

private:
    void Localize() override;
    Behaviour behaviour = Behaviour::Enable;
    std::vector<std::string> languages;
};

}
