#pragma once

#include "engine/promises/Promise.h"

namespace merivo {

class AssetBundleProxy;
class AudioClip;
class Sprite;
class Texture;

// The content by name: in the learner's language, else in the fallback language, else in any. It comes from the server
// when that has a newer version, else from this device, else from the package. What is nowhere rejects with a
// MissingResourceException. `Cache` only sees to it that the device has the newest version.

class VersionedText {
public:
    static Promise<std::string> Get(const std::string& name);
    static void Cache(const std::string& name);
    /// The package's own copy; empty when it has none.
    static std::string Packaged(const std::string& name);
};

class VersionedTexture {
public:
    static Promise<Ref<Texture>> Get(const std::string& name);
    static void Cache(const std::string& name);
};

/// The whole texture of that name, with the pivot in its middle.
class VersionedSprite {
public:
    static Promise<Ref<Sprite>> Get(const std::string& name);
    static void Cache(const std::string& name) { VersionedTexture::Cache(name); }
};

class VersionedAudioClip {
public:
    static Promise<Ref<AudioClip>> Get(const std::string& name);
    static void Cache(const std::string& name);
};

class VersionedAssetBundle {
public:
    static Promise<Ref<AssetBundleProxy>> Get(const std::string& name);
    static void Cache(const std::string& name);
};

/// Videos are too large to wait for: what is given is where to play one from, a file or its address on the server.
class VersionedVideo {
public:
    static Promise<std::string> Get(const std::string& name);
    /// Rejects with an InvalidResourceException when the device has the newest version already.
    static Promise<> Cache(const std::string& name);
    static bool IsCached(const std::string& name);
};

}
