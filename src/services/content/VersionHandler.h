#pragma once

#include "engine/promises/Promise.h"
#include "services/content/Versions.h"

namespace merivo {

class HttpRequest;

/// Knows which versions of the content the server has, and which of them lie on this device. `VersionedText` and its
/// siblings bring the content itself.
class VersionHandler {
public:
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
    static void SetIgnoreServerVersions(bool value);
    /// In place of the folder for the app's data.
    static void SetLocalDataPath(std::string path);
    /// Where the product's files lie on this device. For names of its own; those of a manifest go through `CacheFile`.
    static std::string GetLocalDataPath(const std::string& versionPath);

    /// One more with each manifest of the server that isn't the one before.
    static int Edition();
    /// Asks the server what there is, unless that is known. Resolved when it has answered, or didn't.
    static Promise<> Refresh();
    /// Asks again in any case: for authors, while they write.
    static Promise<> RefreshAnew();

    /// Whether there is such a resource at all.
    static bool HasResourceVersion(const std::string& name, const std::string& language);
    /// The same in the learner's language, also as long as nobody knows what the server has.
    static bool MayExist(const std::string& name);
    /// Whether the server has a newer one than the device.
    static bool ShouldDownloadResource(const std::string& name);
    static bool ShouldDownloadResource(const std::string& name, const std::string& language);
    /// For the log: where it lies below the folder of the product, else its name.
    static std::string FileName(const std::string& name);
    /// Empty when the server has none.
    static std::string GetUrl(const std::string& name, const std::string& language);

    static int CurrentDownloadCount();
    /// Of all downloads together; 100 while there is none.
    static int CurrentDownloadPercent();

    // For those who bring the content.
    static bool ShouldDownload(const ResourceVersion& onServer);
    /// What the server would send decides between the languages, also when the device has several.
    static const ResourceVersion* GetLocalResourceVersion(const std::string& name, const std::string& language,
                                                          BuildTarget target = BuildTarget::Any);
    /// Of the version on this device, if there is one whose file exists.
    static std::optional<std::string> FindFile(const std::string& name, const std::string& language,
                                               BuildTarget target = BuildTarget::Any);
    /// What is in that file, unless it was damaged since it came.
    static std::optional<std::string> ReadFile(const std::string& name, const std::string& language,
                                               BuildTarget target = BuildTarget::Any);
    /// Where the file of a downloaded version belongs; none when the manifest gives it no place.
    static std::optional<std::string> CacheFile(const ResourceVersion& version);
    static std::string GetDownloadUrl(const ResourceVersion& version);
    /// For its file.
    static Ref<HttpRequest> CreateRequest(const ResourceVersion& version);
    /// A failure rejects with an `EngineWebException`.
    static Promise<Ref<HttpRequest>> Download(const Ref<HttpRequest>& request);
    /// Its file is in the cache now. Without the content nobody will know when it is damaged.
    static void UpdateLocalVersion(ResourceVersion downloaded, std::string_view content = {});
    /// The file of the version that this one replaces; none when the device has none.
    static std::optional<std::string> CounterpartFile(const ResourceVersion& version);
    /// Nobody can read this text of that name. True when another one will be given from now on: the one before it, or
    /// that of the package. The next run asks the server again.
    static bool TakeBack(const std::string& name, const std::string& text);
    /// Where a text lies on after a newer one took its place.
    static std::string FormerFile(const std::string& file) { return file + ".former"; }
};

}
