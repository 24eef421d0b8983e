#pragma once

#include "services/content/ContentSteps.h"
#include "services/content/Versions.h"

namespace merivo {

class HttpRequest;
class Routine;
enum class DebugLevel;

/// Knows which versions of the content the server has, and which of them lie on this device. `VersionedText` and its
/// siblings bring the content itself.
class VersionHandler : public ContentSteps {
public:
    /// The one that this app takes its bundles for.
    static constexpr AssetBundleBuildTarget BuildTarget = AssetBundleBuildTarget::Android;

    /// Of all that is written about the content.
    static DebugLevel GetDebugLevel();

    /// After the first scene.
    static void SelfInit();
    static bool HasFetchedVersions();
    /// Those who wait for the manifests are served kind by kind, in this order.
    enum class Kind { Texture, Audio, Text, Video, Bundle };
    /// When the manifests are there. Nothing can be said about the content before that.
    static Promise<> VersionsLoaded(Kind kind);
    /// Empty until the server was reached, which is tried as long as the app runs.
    static const Versions& ServerVersions();
    static bool HasServerVersions();
    /// Without the server's manifest all content comes from the device and the package.
    static bool IgnoreServerVersions();
    static void SetIgnoreServerVersions(bool value);
    /// In place of the folder for the app's data.
    static void SetLocalDataPath(std::string path);
    /// Where the product's files lie on this device. For names of its own; those of a manifest go through `CacheFile`.
    static std::string GetLocalDataPath(const std::string& versionPath);
    /// Where it lies in the package.
    static std::string GetResourcePath(const std::string& versionPath) { return "Versioned/" + versionPath; }
    /// Where the product's files lie on the server.
    static std::string GetBaseUrl();

    // The steps of a start, which a new address of the server begins again.
    static Routine LoadVersions();
    static void ReadLocalVersions();
    /// Asks in any case: for authors, while they write.
    static Promise<> FetchServerVersions();
    static void OnVersionsLoaded();
    static void OnBaseUrlChanged();
    /// After each download. Hundreds can come in a row, so nobody waits for the disk.
    static void SaveVersions();

    /// One more with each manifest of the server that isn't the one before.
    static int Edition();
    /// What is thought of the server's manifest: one that lacks what somebody needs may have a successor.
    enum class Manifest { Complete, Incomplete };
    /// Asks the server what there is, unless that is known or ignored. Resolved when it has answered, or didn't.
    static Promise<> Refresh(Manifest known = Manifest::Complete);

    /// Whether there is such a resource at all.
    static bool HasResourceVersion(const std::string& name, const std::string& language);
    /// The same in the learner's language, also as long as nobody knows what the server has.
    static bool MayExist(const std::string& name);
    /// Whether the server has a newer one than the device. Without a language it is the learner's.
    static bool ShouldDownloadResource(const std::string& name, const std::string& language = {});
    static bool ShouldDownloadResource(const VersionedResource<>& resource);
    /// In that language, else in the fallback language, else in any. Bundles force the build target.
    static const ResourceVersion* GetResourceVersion(const Versions& versions, const std::string& resourceName,
                                                     const std::string& resourceLanguage,
                                                     bool forceBuildTarget = false) {
        return versions.Find(resourceName, resourceLanguage, ForcedTarget(forceBuildTarget));
    }
    static const ResourceVersion* GetServerResourceVersion(const VersionedResource<>& resource);
    static const ResourceVersion* GetLocalResourceVersion(const VersionedResource<>& resource);
    static bool IsVersion(const std::string& resourceName, const std::string& language, const ResourceVersion& version,
                          bool forceBuildTarget = false) {
        return version.IsOf(resourceName, language, ForcedTarget(forceBuildTarget));
    }
    /// For the log: where it lies below the folder of the product, else its name.
    static std::string FileName(const std::string& name);
    /// Empty when the server has none.
    static std::string GetUrl(const std::string& name, const std::string& language);

    // Videos, in the learner's language. What isn't found answers with an empty place.
    static Promise<std::string> GetVideo(const std::string& name) { return VersionedVideo::Get(name); }
    static void GetVideo(const std::string& name, VersionedVideo::Callback callback);
    static void GetVideo(const Ref<VersionedVideo>& resource);
    static void GetVideoFromServer(const Ref<VersionedVideo>& resource);
    static void GetVideoFromDisk(const Ref<VersionedVideo>& resource, bool fallbackToWeb);
    static void GetVideoFromStreamingAssets(const Ref<VersionedVideo>& resource);
    /// Rejects with an InvalidResourceException when the device has the newest version already.
    static Promise<> CacheVideo(const std::string& name, const std::string& language);
    /// The listener also gets the file that was looked for.
    static bool IsVideoCached(const std::string& name, const std::string& language,
                              const std::function<void(const std::string& file, bool isCached)>& onComplete = {});

    static int CurrentDownloadCount();
    /// Of all downloads together; 100 while there is none.
    static int CurrentDownloadPercent();

    // For those who bring the content.
    /// Only for the level Verbose.
    static void Tell(const std::string& line);
    static bool ShouldDownload(const ResourceVersion& onServer);
    /// What the server would send decides between the languages, also when the device has several.
    static const ResourceVersion* GetLocalResourceVersion(const std::string& name, const std::string& language,
                                                          AssetBundleBuildTarget target = AssetBundleBuildTarget::None);
    /// Of the version on this device, if there is one whose file exists.
    static std::optional<std::string> FindFile(const std::string& name, const std::string& language,
                                               AssetBundleBuildTarget target = AssetBundleBuildTarget::None);
    /// What is in that file, unless it was damaged since it came.
    static std::optional<std::string> ReadFile(const std::string& name, const std::string& language,
                                               AssetBundleBuildTarget target = AssetBundleBuildTarget::None);
    /// Where the file of a downloaded version belongs; none when the manifest gives it no place.
    static std::optional<std::string> CacheFile(const ResourceVersion& version);
    /// As this device keeps it: beside the file that it would replace, where that is another resource's.
    static ResourceVersion WithOwnPlace(ResourceVersion version);
    static std::string GetDownloadUrl(const ResourceVersion& version);
    static std::string GetDownloadUrl(const VersionedResource<>& resource);
    /// For its file.
    static Ref<HttpRequest> CreateRequest(const ResourceVersion& version);
    /// A failure rejects with an `EngineWebException`.
    static Promise<Ref<HttpRequest>> Download(const Ref<HttpRequest>& request);
    /// Its file is in the cache now. Without the content nobody will know when it is damaged.
    static void UpdateLocalVersion(ResourceVersion downloaded, std::optional<std::string_view> content = {});
    static void UpdateLocalVersion(const VersionedResource<>& downloadedResource);
    /// The file of the version that this one replaces; none when the device has none.
    static std::optional<std::string> CounterpartFile(const ResourceVersion& version);
    /// Nobody can read this text of that name. True when another one will be given from now on: the one before it, or
    /// that of the package. The next run asks the server again.
    static bool TakeBack(const std::string& name, const std::string& text);
    /// Where a text lies on after a newer one took its place.
    static std::string FormerFile(const std::string& file) { return file + ".former"; }

private:
    static constexpr AssetBundleBuildTarget ForcedTarget(bool isForced) {
        return isForced ? BuildTarget : AssetBundleBuildTarget::None;
    }
};

}
