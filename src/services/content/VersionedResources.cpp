/*
 * Turns requests by name into orders at the store for that kind of content, either to use it or
 * just to have it cached. Sprites have no store of their own and are built from the texture. Two
 * paths go further: a text that its reader can't use gives way to another one, and a sprite that
 * is missing can be asked for again until it comes.
 */
#include "services/content/VersionedResources.h"

#include "engine/drawing/Sprite.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/Store.h"

namespace merivo {

// Keeps the path with forward slashes, so "a\b.png" becomes "a/b.png".
void VersionedResource<>::SetVersionPath(std::string path) {
    versionPath = std::move(path);
    std::ranges::replace(versionPath, '\\', '/');
}

void VersionedResource<>::SetVersion(const ResourceVersion& version) {
    SetVersionPath(version.path);
    // Replaces the wanted language, with an empty one if the version has none.
    language = version.language.value_or("");
    versionNumber = version.versionNumber;
}

Promise<std::string> VersionedText::Get(const std::string& name) {
    return content::TextStore::Get(name, content::Purpose::Use);
}
void VersionedText::Cache(const std::string& name) { content::TextStore::Get(name, content::Purpose::Cache); }

// Returning normally tells Read to ask again; throwing ends its attempts. The orders of that name
// are forgotten first, in whatever language, so that the next Get doesn't meet the old one.
void VersionedText::GiveWay(const std::string& name, const std::string& text, const std::exception_ptr& failure) {
    content::TextStore::Forget([&](auto& order) { return order.name == name; });
    std::string file = VersionHandler::FileName(name);
    bool isCancelled = HandleAs<CancelledException>(failure, [](auto&) {});
    // A cancelled reader says nothing about the text, so TakeBack isn't even called then.
    if (isCancelled || !VersionHandler::TakeBack(name, text)) std::rethrow_exception(failure);
    Console::Error(file + " can't be read, so the one before it is used: " + MessageOf(failure));
}

std::string VersionedText::Packaged(const std::string& name) {
    const std::string path = content::PackagedPath("Texts", name, {".xml", ".json"});
    VersionHandler::Tell("Loading resource " + name + " as text-asset from resources: " + path);
    return Resources::LoadText(path).value_or("");
}

Promise<Ref<Texture>> VersionedTexture::Get(const std::string& name) {
    return content::TextureStore::Get(name, content::Purpose::Use);
}
void VersionedTexture::Cache(const std::string& name) { content::TextureStore::Get(name, content::Purpose::Cache); }

Promise<Ref<Sprite>> VersionedSprite::Get(const std::string& name) {
    return VersionedTexture::Get(name).Then([](const Ref<Texture>& texture) { return New<Sprite>(texture); });
}

Promise<Ref<Sprite>> VersionedSprite::GetEventually(const std::string& name, double pause) {
    return Get(name)
        .Then([=, language = App::State::Language()](const Ref<Sprite>& sprite) {
            // A slow one must not come after that of the language which was chosen meanwhile.
            if (language == App::State::Language()) return Promise<Ref<Sprite>>::Resolved(sprite);
            // Nothing was missing here, so the pause stays as it was.
            return GetEventually(name, pause);
        })
        .Catch<MissingResourceException>([=](const MissingResourceException& missing) {
            // Waiting can't help when no such resource is known, so the failure goes to the
            // caller.
            if (!VersionHandler::MayExist(name)) throw missing;
            // Keeps its state between checks. Once the server was away, its return is enough;
            // otherwise the pause must pass first. Starting with 5 seconds, the next waits are 10
            // and 20.
            auto isWorthATry = [pause, since = Clock::RealTime(), wasAway = false]() mutable {
                bool isThere = ServiceMonitor::IsContentServiceAvailable() && VersionHandler::HasServerVersions();
                wasAway |= !isThere;
                return isThere && (wasAway || Clock::RealTime() - since > pause);
            };
            return Execute::Promise::OnCondition(isWorthATry).Then([=] { return GetEventually(name, 2 * pause); });
        });
}

Promise<Ref<AudioClip>> VersionedAudioClip::Get(const std::string& name) {
    return content::AudioStore::Get(name, content::Purpose::Use);
}
void VersionedAudioClip::Cache(const std::string& name) {
    // The promise is dropped here, so nobody else could deal with a failure.
    content::AudioStore::Get(name, content::Purpose::Cache).MarkHandled();
}

Promise<Ref<AssetBundleProxy>> VersionedAssetBundle::Get(const std::string& name) {
    return content::BundleStore::Get(name, content::Purpose::Use);
}
void VersionedAssetBundle::Cache(const std::string& name) {
    content::BundleStore::Get(name, content::Purpose::Cache).MarkHandled();
}

}
