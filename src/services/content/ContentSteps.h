#pragma once

#include "services/content/VersionedResources.h"

namespace merivo {

/// The app calls none of these: `VersionedText` and its siblings go the whole way by themselves. They are what
/// `VersionHandler` offers to others, by callback and step by step.
class ContentSteps {
public:
    // In the learner's language. Without a callback a sound or a bundle only goes into the cache.
    static Promise<std::string> GetText(const std::string& name) { return VersionedText::Get(name); }
    static void GetText(const std::string& name, VersionedText::Callback callback);
    static void GetText(const Ref<VersionedText>& resource);
    static Promise<Ref<Texture>> GetTexture(const std::string& name) { return VersionedTexture::Get(name); }
    static void GetTexture(const std::string& name, VersionedTexture::Callback callback);
    static void GetTexture(const Ref<VersionedTexture>& resource);
    static Promise<Ref<AudioClip>> GetAudioClip(const std::string& name) { return VersionedAudioClip::Get(name); }
    static void GetAudioClip(const std::string& audioName, VersionedAudioClip::Callback callback);
    static void GetAudioClip(const Ref<VersionedAudioClip>& resource);
    static Promise<Ref<AssetBundleProxy>> GetAssetBundle(const std::string& name) {
        return VersionedAssetBundle::Get(name);
    }
    static void GetAssetBundle(const std::string& name, VersionedAssetBundle::Callback callback);
    static void GetAssetBundle(const Ref<VersionedAssetBundle>& resource);

    // Single steps, once the manifests are there. What isn't found answers with none, but for the package, where the
    // result says so.
    static void GetTextFromServer(const Ref<VersionedText>& resource);
    static void GetTextFromDisk(const Ref<VersionedText>& resource, bool fallbackToWeb);
    static bool GetTextFromResources(const Ref<VersionedText>& resource);
    static void GetTextFromStreamingAssets(const Ref<VersionedText>& resource);
    static void DownloadText(const Ref<VersionedText>& resource);
    static void GetTextureFromServer(const Ref<VersionedTexture>& resource);
    static void GetTextureFromDisk(const Ref<VersionedTexture>& resource, bool fallbackToWeb);
    static bool GetTextureFromResources(const Ref<VersionedTexture>& resource);
    static void GetTextureFromStreamingAssets(const Ref<VersionedTexture>& resource);
    static void DownloadTexture(const Ref<VersionedTexture>& resource);
    static void GetAudioClipFromServer(const Ref<VersionedAudioClip>& resource);
    static void GetAudioFromDisk(const Ref<VersionedAudioClip>& resource, bool fallbackToWeb);
    static bool GetAudioClipFromResources(const Ref<VersionedAudioClip>& resource);
    static void GetAudioClipFromStreamingAssets(const Ref<VersionedAudioClip>& resource);
    static void DownloadAudioClip(const Ref<VersionedAudioClip>& resource);
    static void DownloadAudioClipFromDisk(const Ref<VersionedAudioClip>& resource, const std::string& file);
    static void DownloadAssetBundle(const Ref<VersionedAssetBundle>& resource);
    static void DownloadAssetBundleFromDisk(const Ref<VersionedAssetBundle>& resource, bool fallbackToWeb);
    /// Who waits for it is told at once where to play it from.
    static Promise<> DownloadVideo(const Ref<VersionedVideo>& resource);
};

}
