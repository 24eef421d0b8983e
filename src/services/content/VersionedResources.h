#pragma once

#include "engine/promises/Promise.h"
#include "services/content/VersionedResource.h"

namespace merivo {

class AssetBundleProxy;
class AudioClip;
class Sprite;
class Texture;

// The content by name: in the learner's language, else in the fallback language, else in any. It comes from the server
// when that has a newer version, else from this device, else from the package. What is nowhere rejects with a
// MissingResourceException. `Cache` only sees to it that the device has the newest version.

class VersionedText : public VersionedResource<std::string> {
public:
    using VersionedResource<std::string>::VersionedResource;
    static Promise<std::string> Get(const std::string& name);
    static void Cache(const std::string& name);
    /// Hands it to a reader, which gives a promise. Where that can't make anything of it, the text before it is tried,
    /// and last that of the package. Nobody could play with an emptied flow or quiz: whoever wants to be rid of it
    /// takes it from the list of those there are.
    template <class Reader>
    static std::invoke_result_t<const Reader&, std::string> Read(const std::string& name, const Reader& reader) {
        return Get(name).Then([=](const std::string& text) {
            return Promise<>::Resolved()
                .Then([=] { return reader(text); })
                .Catch([=](const std::exception_ptr& failure) {
                    GiveWay(name, text, failure);
                    return Read(name, reader);
                });
        });
    }
    /// Nobody can read this text of that name. Throws the failure again when there is no other.
    static void GiveWay(const std::string& name, const std::string& text, const std::exception_ptr& failure);
    /// The package's own copy; empty when it has none.
    static std::string Packaged(const std::string& name);
};

class VersionedTexture : public VersionedResource<Ref<Texture>> {
public:
    using VersionedResource<Ref<Texture>>::VersionedResource;
    static Promise<Ref<Texture>> Get(const std::string& name);
    static void Cache(const std::string& name);
};

/// The whole texture of that name, with the pivot in its middle.
class VersionedSprite : public VersionedResource<Ref<Sprite>> {
public:
    using VersionedResource<Ref<Sprite>>::VersionedResource;
    static Promise<Ref<Sprite>> Get(const std::string& name);
    /// For pages that stay open: what the server has comes when the network is back, `pause` seconds later at first.
    static Promise<Ref<Sprite>> GetEventually(const std::string& name, double pause = 5);
    static void Cache(const std::string& name) { VersionedTexture::Cache(name); }
};

class VersionedAudioClip : public VersionedResource<Ref<AudioClip>> {
public:
    using VersionedResource<Ref<AudioClip>>::VersionedResource;
    static Promise<Ref<AudioClip>> Get(const std::string& name);
    static void Cache(const std::string& name);
};

class VersionedAssetBundle : public VersionedResource<Ref<AssetBundleProxy>> {
public:
    /// They have no language.
    explicit VersionedAssetBundle(std::string name, Callback callback = {})
        : VersionedResource<Ref<AssetBundleProxy>>(std::move(name), "", std::move(callback)) {}
    static Promise<Ref<AssetBundleProxy>> Get(const std::string& name);
    static void Cache(const std::string& name);
};

/// Videos are too large to wait for: what is given is where to play one from, a file or its address on the server.
class VersionedVideo : public VersionedResource<std::string> {
public:
    using VersionedResource<std::string>::VersionedResource;
    static Promise<std::string> Get(const std::string& name);
    /// Rejects with an InvalidResourceException when the device has the newest version already.
    static Promise<> Cache(const std::string& name);
    /// The listener also gets the file that was looked for.
    static bool IsCached(const std::string& name,
                         const std::function<void(const std::string& file, bool isCached)>& onComplete = {});
};

}
