/*
 * Fits textures, sprites and whole scene objects to the app's language. The components register
 * with the Localizer and do their work in Localize, which reads the current language anew each
 * time. LocalizedRenderer gets its textures from the table in LocalizedTextureProvider, while
 * LocalizedImage requests a versioned sprite that may arrive later.
 */
#include "app/shell/components/Localized.h"

#include "engine/ui/Image.h"
#include "foundation/extensions/Strings.h"
#include "gui/graphics/BackgroundImage.h"
#include "services/config/App.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"

namespace merivo {

void LocalizedTextureProvider::Describe(TypeBuilder<LocalizedTextureProvider>& type) {
    type.Field("textureSwaps", &LocalizedTextureProvider::textureSwaps);
}
void LocalizedTextureProvider::TextureSwap::Describe(TypeBuilder<TextureSwap>& type) {
    type.Field("id", &TextureSwap::id)
        .Field("defaultTexture", &TextureSwap::defaultTexture)
        .Field("languageTextures", &TextureSwap::languageTextures);
}
void LocalizedTextureProvider::TextureSwap::Swap::Describe(TypeBuilder<Swap>& type) {
    type.Field("languageToken", &Swap::languageToken).Field("texture", &Swap::texture);
}

// The first entry with the id decides. It gives the texture of the language or, if there is none,
// its default, so an empty result means that the id is unknown. Neither comparison regards case.
std::optional<Ref<Texture>> LocalizedTextureProvider::TryGetTexture(std::string_view id,
                                                                    std::string_view languageToken) {
    for (auto& known : Self()->textureSwaps) {
        if (!EqualsIgnoringCase(known.id, id)) continue;
        for (auto& swap : known.languageTextures)
            if (EqualsIgnoringCase(swap.languageToken, languageToken)) return swap.texture;
        return known.defaultTexture;
    }
    return {};
}

void LocalizedRenderer::Describe(TypeBuilder<LocalizedRenderer>& type) {
    type.Field("swaps", &LocalizedRenderer::swaps).Refers(&LocalizedRenderer::rend);
}
void LocalizedRenderer::MaterialTextureSwap::Describe(TypeBuilder<MaterialTextureSwap>& type) {
    type.Field("MaterialIndex", &MaterialTextureSwap::materialIndex)
        .Field("TextureReference", &MaterialTextureSwap::textureReference);
}

void LocalizedRenderer::Created() {
    // Fetched before registering, because Localize dereferences it.
    rend = GetComponent<MeshRenderer>();
    Localizer::Register(*this);
}

// A blank reference is skipped and an unknown one only logged, so the other swaps still happen. A
// wrong material index throws, and the swaps after it are left undone.
void LocalizedRenderer::Localize() {
    for (auto& swap : swaps) {
        if (IsNullOrWhiteSpace(swap.textureReference)) continue;
        auto texture = LocalizedTextureProvider::TryGetTexture(swap.textureReference, App::State::Language());
        if (!texture) {
            Console::Warning(Log::Message(this, "Could not swap texture '" + swap.textureReference + "'"), this);
            continue;
        }
        auto& materials = rend->Materials();
        // With two materials only 0 and 1 pass. The sign is tested first, since the cast would
        // turn -1 into a huge number.
        if (swap.materialIndex < 0 || static_cast<size_t>(swap.materialIndex) >= materials.size())
            throw IndexOutOfRangeException("There is no material " + std::to_string(swap.materialIndex) + ".");
        materials[static_cast<size_t>(swap.materialIndex)]->SetMainTexture(*texture);
    }
}

void LocalizedImage::Describe(TypeBuilder<LocalizedImage>& type) {
    type.Field("versionName", &LocalizedImage::versionName)
        .Refers(&LocalizedImage::graphic)
        .Property("VersionName", &LocalizedImage::VersionName, &LocalizedImage::SetVersionName);
}

void LocalizedImage::Created() { Localizer::Register(*this); }

void LocalizedImage::SetVersionName(std::string value) {
    versionName = std::move(value);
    Localize();
}

void LocalizedImage::Localize() {
    // If the language has no version of its own, the present picture stays.
    if (versionName.empty() || !VersionHandler::HasResourceVersion(versionName, App::State::Language())) return;
    // The name may change before the sprite arrives. If A is requested and then B, a late A no
    // longer matches versionName and is dropped instead of covering B.
    VersionedSprite::GetEventually(versionName).Then(this, [this, name = versionName](const Ref<Sprite>& sprite) {
        if (name == versionName) SetTexture(sprite);
    });
}

void LocalizedImage::SetTexture(const Ref<Sprite>& sprite) {
    // It may never have been active.
    if (!graphic) graphic = GetComponent<Graphic>();
    // An Image has its sprite replaced, a BackgroundImage gets an override, and other graphics
    // stay as they are.
    if (auto image = As<Image>(graphic)) image->SetSprite(sprite);
    else if (auto background = As<BackgroundImage>(graphic)) background->SetOverrideSprite(sprite);
}

void LocalizedSceneObject::Describe(TypeBuilder<LocalizedSceneObject>& type) {
    type.Field("behaviour", &LocalizedSceneObject::behaviour).Field("languages", &LocalizedSceneObject::languages);
}

void LocalizedSceneObject::Started() { Localizer::Register(*this); }

void LocalizedSceneObject::Localize() {
    auto& current = App::State::Language();
    bool isListed =
        std::ranges::any_of(languages, [&](auto& language) { return EqualsIgnoringCase(language, current); });
    // With Enable the object is active exactly in the listed languages, otherwise exactly in those
    // not listed. For the list "nl", "de" and the language "DE", isListed is true, so Enable shows
    // the object.
    Host().SetActive(isListed == (behaviour == Behaviour::Enable));
}

}
