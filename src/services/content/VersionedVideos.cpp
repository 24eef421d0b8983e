/*
 * Finds the place a video plays from, a file on the device or the server's URL, and fetches videos
 * into the device's cache. GetVideo waits for the manifests, then branches by content source; on
 * the server path a video that has to be downloaded plays from its URL while FetchVideo brings the
 * file. FetchVideo, KeepVideo and the map of running downloads serve playing, caching ahead and
 * the download step alike. An empty resource string stands for no video.
 */
#include <filesystem>
#include <fstream>

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/http/HttpRequest.h"
#include "engine/log/Console.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "services/config/App.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"

namespace merivo {

// Holds running downloads: FetchVideo enters them and its Finally step takes them out, so that a
// second request for the same file joins the first instead of writing to the same place.
static PerRun<std::map<std::string, Promise<>>> videoDownloads; ///< by their files

/// Throws unless it is a video, and whole.
static void KeepVideo(const ResourceVersion& version, const std::string& file, const std::string& fetched,
                      const std::string& url) {
    std::string start(1024, '\0');
    std::ifstream(fetched).read(start.data(), std::ssize(start));
    std::error_code isMissing;
    const auto size = std::filesystem::file_size(fetched, isMissing);
    // A server can answer with an HTML page, which must not be kept as a video. A listed size of 0
    // lets any length pass; with 5000 listed, a file of 4096 bytes is deleted and the download
    // fails, while one of 6000 is kept.
    if (HttpRequestHelper::IsWebPage(start) || isMissing || static_cast<int64_t>(size) < version.size) {
        Files::Delete(fetched);
        throw InvalidResourceException(url + " is no video");
    }
    if (!Files::Replace(file, fetched, Survives::Kills)) throw InvalidResourceException("There is no room for " + file);
    // Recorded only once the file is in place, so that the local list doesn't name a version that
    // failed to arrive.
    VersionHandler::UpdateLocalVersion(version);
    Console::Log("Updated local version of video: " + file);
}

static Promise<> FetchVideo(const ResourceVersion& listed) {
    // The cache path and the local record use the version with its own place, while the request is
    // made from the entry as listed.
    const ResourceVersion version = VersionHandler::WithOwnPlace(listed);
    const auto file = VersionHandler::CacheFile(version);
    if (!file) return Promise<>::Rejected(MissingResourceException(version.name));
    if (auto running = videoDownloads->find(*file); running != videoDownloads->end()) return running->second;
    auto request = VersionHandler::CreateRequest(listed);
    // Written beside the final file, so that an older copy stays untouched until KeepVideo has
    // checked the new one.
    const std::string fetched = *file + ".fetched";
    request->SetFile(fetched);
    return (*videoDownloads)[*file] =
               VersionHandler::Download(request)
                   .Then([version, file, fetched, url = request->Url()] { KeepVideo(version, *file, fetched, url); })
                   .Finally([file] { videoDownloads->erase(*file); });
}

/// It is played from the server while it comes.
static void PlayFromServer(const Ref<VersionedVideo>& resource, const ResourceVersion& version) {
    FetchVideo(version).Catch([name = resource->Name()](const std::exception_ptr& failure) {
        Console::Warning("The video " + name + " isn't kept on the device: " + MessageOf(failure));
    });
    resource->SetResource(VersionHandler::GetDownloadUrl(version));
}

void VersionHandler::GetVideo(const Ref<VersionedVideo>& resource) {
    VersionsLoaded(Kind::Video).Then([resource] {
        const bool isBrought = App::Config::GetContentSource() == ContentSource::StreamingAssets;
        return isBrought ? GetVideoFromStreamingAssets(resource) : GetVideoFromServer(resource);
    });
}

void VersionHandler::GetVideoFromServer(const Ref<VersionedVideo>& resource) {
    auto* listed = GetServerResourceVersion(*resource);
    // A video that needs no download, or that the server doesn't list, is looked for on the disk.
    // A listed one whose file is gone still plays from the server.
    if (!listed || !ShouldDownload(*listed)) return GetVideoFromDisk(resource, true);
    resource->SetVersion(*listed);
    PlayFromServer(resource, *listed);
}

void VersionHandler::GetVideoFromDisk(const Ref<VersionedVideo>& resource, bool fallbackToWeb) {
    auto *listed = GetServerResourceVersion(*resource), *local = GetLocalResourceVersion(*resource);
    const auto file = FindFile(resource->Name(), resource->Language());
    if (listed) resource->SetVersion(*listed);
    if (file) return resource->SetResource(*file);
    std::error_code isMissing;
    // file_size runs first and sets the error code when there is no file, so the warning is for
    // files that exist with 0 bytes, not for absent ones.
    if (local && std::filesystem::file_size(CacheFile(*local).value_or(""), isMissing) == 0 && !isMissing)
        Console::Warning("File existed, but it seems to be empty. I will have to download from the web.");
    if (listed && fallbackToWeb) PlayFromServer(resource, *listed);
    else resource->SetResource("");
}

void VersionHandler::GetVideoFromStreamingAssets(const Ref<VersionedVideo>& resource) {
    auto* brought = GetLocalResourceVersion(*resource);
    if (brought) resource->SetVersionPath(brought->path);
    resource->SetResource(brought ? GetDownloadUrl(*brought) : "");
}

void VersionHandler::GetVideo(const std::string& name, VersionedVideo::Callback callback) {
    GetVideo(New<VersionedVideo>(name, App::State::Language(), std::move(callback)));
}

Promise<std::string> VersionedVideo::Get(const std::string& name) {
    // The lambda holds its own copy of the promise, since GetVideo may answer after this function
    // has returned.
    Promise<std::string> found;
    VersionHandler::GetVideo(name, [=](const std::string& place) {
        if (place.empty()) found.Reject(MissingResourceException(name));
        else found.Resolve(place);
    });
    return found;
}

Promise<> VersionedVideo::Cache(const std::string& name) {
    return VersionHandler::CacheVideo(name, App::State::Language());
}

bool VersionedVideo::IsCached(const std::string& name,
                              const std::function<void(const std::string&, bool)>& onComplete) {
    return VersionHandler::IsVideoCached(name, App::State::Language(), onComplete);
}

static MissingResourceException NoSuchVideo() {
    return MissingResourceException("No server resource for: Core.Utilities.VersionedVideo");
}

Promise<> ContentSteps::DownloadVideo(const Ref<VersionedVideo>& resource) {
    if (App::Config::GetContentSource() != ContentSource::Server) {
        resource->SetResource(VersionHandler::GetDownloadUrl(*resource)); // it lies there already
        return Promise<>::Resolved();
    }
    auto* version = VersionHandler::GetServerResourceVersion(*resource);
    if (!version) {
        resource->SetResource("");
        return Promise<>::Rejected(NoSuchVideo());
    }
    // The resource gets the server's URL without waiting; the returned promise tells when the file
    // is on the device, or why it isn't.
    Promise<> download = FetchVideo(*version);
    resource->SetVersion(*version);
    resource->SetResource(VersionHandler::GetDownloadUrl(*version));
    return download;
}

Promise<> VersionHandler::CacheVideo(const std::string& name, const std::string& language) {
    auto* version = ServerVersions().Find(name, language);
    if (!version) return Promise<>::Rejected(NoSuchVideo());
    // Refused only when both hold: no download is due and a file can be found. If the file was
    // lost, it is fetched again although its version is up to date.
    if (!ShouldDownload(*version) && FindFile(name, language))
        return Promise<>::Rejected(InvalidResourceException("This resource is not a downloaded resource"));
    return FetchVideo(*version);
}

bool VersionHandler::IsVideoCached(const std::string& name, const std::string& language,
                                   const std::function<void(const std::string&, bool)>& onComplete) {
    auto* version = ServerVersions().Find(name, language);
    // The same path that FetchVideo writes to. For an unlisted video the callback gets the local
    // data path instead, together with false.
    const std::string file = version ? CacheFile(WithOwnPlace(*version)).value_or("") : GetLocalDataPath("");
    Tell("Checking cache for Video: " + file);
    const bool isCached = version && Files::Exists(file);
    Tell(isCached ? "Cache found" : "No cache found");
    if (onComplete) onComplete(file, isCached);
    return isCached;
}

}
