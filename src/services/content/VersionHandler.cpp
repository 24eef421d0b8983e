/*
 * Keeps two lists of content versions, the server's and the device's, and settles from them which
 * file a resource has and whether it must be fetched. LoadVersions reads the device's list, waits
 * for the service check and asks for the server's manifest; OnVersionsLoaded lets the waiting
 * readers go on. Each manifest comes in through AskServer, and the edition rises when its text has
 * changed. A downloaded file must be on the disk before UpdateLocalVersion is called, since the
 * size is taken from there. The state sits in one per-run store.
 */
#include "services/content/VersionHandler.h"

#include <filesystem>
#include <ranges>

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/resources/Resources.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/ApiRequestDefinition.h"
#include "services/backend/Crypto.h"
#include "services/backend/DataStore.h"
#include "services/config/App.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionedResources.h"

namespace merivo {

namespace {

/// Until the server is asked for its manifest again.
constexpr double RetryDelay = 5;
/// How long a device that has all for the sign-in waits for the manifest. Where the network is weak, it can take
/// minutes to come.
constexpr double Patience = 10;

// Either list can be empty, so flags say what is known: `hasServerVersions` that a manifest was
// taken since loading began, `isLoaded` that readers were let go, perhaps with the device's list
// alone. A null `asked` means that no manifest request is under way.
struct VersionStore {
    Versions server, local;
    bool hasServerVersions = false, ignoresServer = false;
    std::string localDataPath; ///< empty while the app's own folder is meant
    std::string serverText;    ///< tells one manifest of the server from the next
    int edition = 0;
    bool isLoaded = false;
    std::array<Promise<>, 5> loaded; ///< by `VersionHandler::Kind`
    Promise<> asked{nullptr};
    double answeredAt = 0; ///< or given up
    Ref<IRoutineHandle> loading;
    std::vector<Ref<HttpRequest>> downloads;
    bool isUnread = false; ///< the device has a manifest that couldn't be read yet
};
PerRun<VersionStore> store;

// Put together anew on each call, as the content server and the local data path can change during
// a run. With "/d" as the path it is "/d/Company/Product" for learners; for testers the
// environment's folder comes before the company.
std::string ProductFolder() {
    const auto server = DataStore::Server();
    // What only testers may see yet stays apart: it can have the numbers of what learners get.
    const bool isForTesters = server == ContentServer::Test || server == ContentServer::Dev;
    auto& data = store->localDataPath.empty() ? Files::DataFolder() : store->localDataPath;
    return data + (isForTesters ? "/" + DataStore::ContentEnvironmentPathName() : "") + "/" +
           App::Info::DataCompanyName() + "/" + App::Info::ProductName();
}
std::string LocalVersionsFile() { return VersionHandler::GetLocalDataPath("Versions.xml"); }

// The cached list goes before the one packaged with the app. One that exists but can't be read is
// marked as unread, so that SaveVersions can bring its entries in before it overwrites the file.
std::optional<std::string> LoadLocalVersions() {
    switch (App::Config::GetContentSource()) {
        case ContentSource::Resources:
            return Resources::LoadText(VersionHandler::GetResourcePath("Versions"));
        case ContentSource::StreamingAssets: {
            auto versions = Files::Read(Files::PackagedFolder() + "/Versions.xml");
            Console::Log(std::string("Finished loading local versions. ") + (versions ? "" : "The file is missing"));
            return versions;
        }
        case ContentSource::Server:
            break;
    }
    auto cached = Files::Read(LocalVersionsFile());
    store->isUnread = !cached && Files::Exists(LocalVersionsFile());
    return cached ? cached : Resources::LoadText(App::Info::ProductName() + "/Versions");
}

/// None when the text is no manifest.
std::optional<Versions> Parse(const std::string& xml, const std::string& origin) {
    try {
        return Versions::Read(xml);
    } catch (const Exception& e) {
        Console::Error("VersionHandler: the manifest " + origin + " can't be read: " + e.Message());
        return {};
    }
}

/// Else all that lies on the device would be fetched again, and be missed without a network.
void ReadLate() {
    auto content = Files::Read(LocalVersionsFile());
    auto listed = content ? Parse(*content, "of this device") : std::nullopt;
    if (!listed) return;
    for (auto& version : listed->All()) {
        auto* known = store->local.FindCounterpart(version);
        if (!known || !known->checksum) store->local.Put(version); // one with a check sum has come since
    }
    store->isUnread = false;
}

/// What was known stays when there is no manifest.
void TakeServerVersions(const HttpRequest& request) {
    if (request.HasFailed()) return Console::Error("Failed to download 'versions' from server @ '" + request.Url());
    Console::Log("VersionHandler ~ 'Versions' downloaded from server, origin: " + request.Url());
    auto versions = Parse(request.Body(), request.Url());
    if (!versions) return;
    store->server = *std::move(versions);
    store->hasServerVersions = true;
    // `Store` drops answers of another edition when it is next asked for something. The same
    // manifest twice leaves the edition at, say, 3, and what was loaded stays; a changed one makes
    // it 4.
    if (std::exchange(store->serverText, request.Body()) != request.Body()) store->edition++;
}

bool IsContentFromServer() {
    return App::Config::GetContentSource() == ContentSource::Server && !App::Config::IsOfflineApp() &&
           !Settings::Get<DeveloperSettings>().DisableResourceDownloading();
}

/// The server gets some time, unless it has just come back, or the page of a hotel's network has just gone.
Wait NextChance() {
    // Both states are captured when the wait begins. If the content service was down then, the
    // wait ends as soon as it is available. If it was up and the backend too, more than 5 seconds
    // must pass, which keeps LoadVersions from asking again every frame.
    return Wait::Until([since = Clock::RealTime(), wasWell = ServiceMonitor::IsContentServiceAvailable(),
                        wasOffline = App::State::IsOffline()] {
        if (store->hasServerVersions) return true;
        bool isBack = !wasWell || (wasOffline && !App::State::IsOffline());
        return !store->ignoresServer && ServiceMonitor::IsContentServiceAvailable() &&
               (isBack || Clock::RealTime() - since > RetryDelay);
    });
}

}

DebugLevel VersionHandler::GetDebugLevel() { return App::GetDebugLevel(); }

void VersionHandler::Tell(const std::string& line) {
    if (Allow(GetDebugLevel(), DebugLevel::Verbose)) Console::Log(line);
}

void VersionHandler::SelfInit() {
    DataStore::BaseUrlChanged().AddListener(&OnBaseUrlChanged);
    // The handle is kept so that a change of address can stop this run of LoadVersions and start
    // another.
    store->loading = Execute::Routine(LoadVersions());
}

// A list that is missing, empty or unreadable ends as an empty one, which LoadVersions takes as
// having nothing on the device.
void VersionHandler::ReadLocalVersions() {
    auto text = LoadLocalVersions();
    auto read = text && !text->empty() ? Parse(*text, "of this device") : std::nullopt;
    if (read) Console::Log("VersionHandler: Local versions read. (" + std::to_string(read->All().size()) + ")");
    store->local = read ? *std::move(read) : Versions();
}

void VersionHandler::OnVersionsLoaded() {
    // LoadVersions can come here twice, with the device's list and again when the server's has
    // arrived; the second call does nothing.
    if (std::exchange(store->isLoaded, true)) return;
    Console::Log("VersionHandler ~ Versions read");
    // The loop goes over a copy, since a listener that changes the base URL would replace
    // `store->loaded` meanwhile. The promises are resolved in the order of their kinds' numbers.
    const auto waiting = store->loaded;
    for (auto& loaded : waiting) loaded.Resolve();
}

// Readers are let go at one of three points: early when the content doesn't come from the server,
// after the first attempt when the device has a list, or else once the server's manifest is there.
// After the second the routine goes on asking, so that the manifest can still arrive later.
Routine VersionHandler::LoadVersions() {
    store->hasServerVersions = false;
    ReadLocalVersions();
    if (App::Config::GetContentSource() == ContentSource::Server) co_await Wait::NextFrame();
    if (!IsContentFromServer()) {
        if (Settings::Get<DeveloperSettings>().DisableResourceDownloading()) store->server = {};
        OnVersionsLoaded();
        co_return;
    }
    const bool hasLocal = !store->local.IsEmpty();
    co_await Wait::Until(&ServiceMonitor::HasCheckedContentServiceAvailability);
    if (ServiceMonitor::IsContentServiceAvailable() && !store->ignoresServer) {
        const bool canDoWithout = hasLocal && ResourceProvider::IsOnDevice(AccessMoment::BeforeLogin);
        // Refresh is called once, as the wait is built, and its promise is then looked at on each
        // test. With the sign-in documents on the device the wait ends after about 10 seconds,
        // though the request goes on; otherwise it lasts until the request has ended, well or not.
        const Wait answer = Wait::Until([asked = Refresh(), canDoWithout, start = Clock::RealTime()] {
            return !asked.IsPending() || (canDoWithout && Clock::RealTime() - start > Patience);
        });
        co_await answer;
    } else if (hasLocal) {
        Console::Warning("VersionHandler ~ Operating with no 'server versions'.");
    } else {
        Console::Error("VersionHandler ~ Offline and no 'local versions'.");
    }
    // Another address had the ones that are still known.
    if (!store->hasServerVersions) store->server = {};
    // With nothing on the device there is no way on but to wait for the server.
    if (hasLocal) OnVersionsLoaded();
    // Refresh resolves after a failed request as well, so the loop goes by the flag. A request
    // that outlasted the patience is still in `asked`, and AskServer hands it out again instead of
    // starting a second one.
    while (!store->hasServerVersions) {
        co_await NextChance();
        co_await Refresh();
    }
    OnVersionsLoaded();
}

void VersionHandler::OnBaseUrlChanged() {
    Console::Warning("VersionHandler: content base-url was changed, re-downloading versions manifest.");
    if (int count = CurrentDownloadCount())
        Console::Warning("VersionHandler: " + std::to_string(count) +
                         " downloads in progress when content-base url was changed.");
    // Those who wait for the first manifests go on waiting, now for the new ones.
    if (std::exchange(store->isLoaded, false)) store->loaded = {};
    // Forgetting the request tells AskServer's listener that its answer belongs to the former
    // address, and lets the new LoadVersions make its own. So it has to happen before that routine
    // starts.
    store->asked = nullptr;
    if (store->loading) store->loading->Stop();
    store->loading = Execute::Routine(LoadVersions());
    // The moments are reset after `isLoaded` was cleared, so that documents asked for again go by
    // the new lists and not by the old ones.
    ResourceProvider::ResetMoment(AccessMoment::BeforeLogin);
    ResourceProvider::ResetMoment(AccessMoment::OnLoggedIn);
}

void VersionHandler::SaveVersions() {
    // The unread list is merged first because the write below replaces its file.
    if (store->isUnread) ReadLate();
    Files::Write(LocalVersionsFile(), store->local.Write(), Survives::Kills);
}

// True as soon as readers were let go, which can be before a manifest has come from the server;
// HasServerVersions tells that.
bool VersionHandler::HasFetchedVersions() { return store->isLoaded; }
bool VersionHandler::IgnoreServerVersions() { return store->ignoresServer; }
void VersionHandler::SetIgnoreServerVersions(bool value) { store->ignoresServer = value; }
void VersionHandler::SetLocalDataPath(std::string path) { store->localDataPath = std::move(path); }
std::string VersionHandler::GetLocalDataPath(const std::string& versionPath) {
    return ProductFolder() + "/" + versionPath;
}
std::string VersionHandler::GetBaseUrl() { return DataStore::ModuleContentUrl() + "/"; }
Promise<> VersionHandler::VersionsLoaded(Kind kind) { return store->loaded[static_cast<size_t>(kind)]; }
const Versions& VersionHandler::ServerVersions() { return store->server; }
bool VersionHandler::HasServerVersions() { return store->hasServerVersions; }
int VersionHandler::Edition() { return store->edition; }

// Callers share one request while it is under way. The promise resolves on failure too, and when
// there is no server to ask, so callers have to look at the store for what came.
static Promise<> AskServer() {
    if (!IsContentFromServer()) return Promise<>::Resolved();
    if (store->asked) return store->asked;
    Promise<> asked = store->asked = Promise<>();
    auto request = HttpRequestHelper::Get(VersionHandler::GetBaseUrl() + "Versions.xml");
    request->Completed().AddListener([asked](const Ref<HttpRequest>& ended) {
        // Another one is asked by now when the address has changed.
        if (asked == store->asked) {
            store->asked = nullptr;
            store->answeredAt = Clock::RealTime();
            TakeServerVersions(*ended);
        }
        // Resolved outside the test, or those who asked at the former address would wait forever.
        // A list that counts was taken before, so they find it in place.
        asked.Resolve();
    });
    request->Start();
    return asked;
}

// `Complete` is content with whatever manifest is known; `Incomplete` asks for another unless the
// last answer is younger than 5 seconds. With a manifest known and the last answer at 100, a call
// at 103 resolves at once and one at 106 asks the server. A failed answer counts as one here.
Promise<> VersionHandler::Refresh(Manifest known) {
    // What will never be there can be asked for again and again.
    const bool isNew = Clock::RealTime() - store->answeredAt < RetryDelay;
    const bool isKnown = HasServerVersions() && (known == Manifest::Complete || isNew);
    return isKnown || store->ignoresServer ? Promise<>::Resolved() : AskServer();
}

// A request under way may have been answered before the latest content was published, so its end
// is awaited and another is made. Callers who wait for the same one then share the next.
Promise<> VersionHandler::FetchServerVersions() { return store->asked ? store->asked.Then(&AskServer) : AskServer(); }

bool VersionHandler::HasResourceVersion(const std::string& name, const std::string& language) {
    return store->server.Find(name, language) || store->local.Find(name, language);
}

// Until the manifest has come, a name in neither list may still be on the server, so the answer is
// yes rather than a premature no.
bool VersionHandler::MayExist(const std::string& name) {
    return HasResourceVersion(name, App::State::Language()) || (IsContentFromServer() && !HasServerVersions());
}

// Numbers are compared for being different, not for being higher: with 7 on the device and 5 on
// the server the file is fetched, so a return to an older state reaches the device too. Without a
// counterpart the result is also true; the search by language serves just the log.
static bool IsNewer(const ResourceVersion& onServer, const std::string& language) {
    auto* local = store->local.FindCounterpart(onServer);
    if (local && local->versionNumber == onServer.versionNumber) return false;
    // Another language counts as an older version.
    if (local || store->local.Find(onServer.name, language))
        Console::Log("Should download '" + onServer.name + "' (" + language + ")");
    return true;
}

bool VersionHandler::ShouldDownload(const ResourceVersion& onServer) {
    return IsNewer(onServer, onServer.language.value_or(""));
}

// An empty language stands for the current one. A name that the server doesn't list gives false,
// as there would be nothing to fetch.
bool VersionHandler::ShouldDownloadResource(const std::string& name, const std::string& wantedLanguage) {
    auto& language = wantedLanguage.empty() ? App::State::Language() : wantedLanguage;
    auto* version = name.empty() ? nullptr : store->server.Find(name, language);
    return version && IsNewer(*version, language);
}

static AssetBundleBuildTarget TargetOf(const VersionedResource<>& resource) {
    const bool isBundle = dynamic_cast<const VersionedAssetBundle*>(&resource);
    return isBundle ? VersionHandler::BuildTarget : AssetBundleBuildTarget::None;
}

const ResourceVersion* VersionHandler::GetServerResourceVersion(const VersionedResource<>& resource) {
    return store->server.Find(resource.Name(), resource.Language(), TargetOf(resource));
}

const ResourceVersion* VersionHandler::GetLocalResourceVersion(const VersionedResource<>& resource) {
    return GetLocalResourceVersion(resource.Name(), resource.Language(), TargetOf(resource));
}

bool VersionHandler::ShouldDownloadResource(const VersionedResource<>& resource) {
    auto* version = GetServerResourceVersion(resource);
    return version && IsNewer(*version, resource.Language());
}

// The server's path goes before the device's, and a name in neither list is given back unchanged.
std::string VersionHandler::FileName(const std::string& name) {
    for (auto* versions : {&store->server, &store->local})
        if (auto* version = versions->Find(name, App::State::Language())) return version->path;
    return name;
}

std::string VersionHandler::GetUrl(const std::string& name, const std::string& language) {
    auto* version = store->server.Find(name, language);
    return version ? GetDownloadUrl(*version) : "";
}

/// The manifest names files as they are called, so that "%", "#" and "?" are letters like all others.
static std::string EscapedPath(std::string_view path) {
    std::string escaped;
    // Each folder is escaped on its own, so that the slashes between them stay separators: in
    // "a#b/c.txt" the "#" is replaced and the "/" is kept.
    for (auto folder : std::views::split(path, '/')) {
        if (!escaped.empty()) escaped += '/';
        escaped += UrlUtils::Escape(std::string_view(folder.begin(), folder.end()));
    }
    return escaped;
}

std::string VersionHandler::GetDownloadUrl(const ResourceVersion& version) {
    if (App::Config::GetContentSource() != ContentSource::Server) return Files::PackagedFolder() + "/" + version.path;
    const std::string url = GetBaseUrl() + EscapedPath(version.path);
    // The number makes the address differ from version to version, so that a cache doesn't answer
    // with the former file: version 12 ends in "?version=12".
    return App::Config::IsOfflineApp() ? url : url + "?version=" + std::to_string(version.versionNumber);
}

std::string VersionHandler::GetDownloadUrl(const VersionedResource<>& resource) {
    ResourceVersion version;
    version.path = resource.VersionPath();
    version.versionNumber = resource.VersionNumber();
    return GetDownloadUrl(version);
}

Ref<HttpRequest> VersionHandler::CreateRequest(const ResourceVersion& version) {
    auto request = HttpRequestHelper::Get(GetDownloadUrl(version));
    request->SetExpectedSize(version.size);
    return request;
}

std::optional<std::string> VersionHandler::CacheFile(const ResourceVersion& version) {
    return Files::Join(ProductFolder(), version.path);
}

// Two entries must not share a file, or one download would overwrite the content of the other. If
// "a.txt" belongs to another entry, "a.txt.2" is tried, then "a.txt.3". The entry that this one
// replaces doesn't count, so its path can be used again.
ResourceVersion VersionHandler::WithOwnPlace(ResourceVersion version) {
    auto* replaced = store->local.FindCounterpart(version);
    auto isTaken = [&] {
        return std::ranges::any_of(store->local.All(),
                                   [&](auto& other) { return &other != replaced && other.path == version.path; });
    };
    const std::string path = version.path;
    for (int number = 2; isTaken(); number++) version.path = path + "." + std::to_string(number);
    return version;
}

/// One of another size is fetched again. Without a server it is used: it may be newer than the list, which is written
/// after it.
static bool IsWhole(const std::string& file, const ResourceVersion& version) {
    std::error_code missing;
    // On failure file_size gives its highest value, which becomes -1 here, so a missing file
    // doesn't pass for an empty one.
    auto size = static_cast<int64_t>(std::filesystem::file_size(file, missing));
    if (size == 0) return !missing && version.checksum == Crypto::ComputeMD5Hash(""); // so it came
    // A size of 0 or less means that it isn't known, and then it is enough that the file exists.
    // One of 90 bytes listed with 100 is refused once the server's manifest is there, and used
    // before that.
    return !missing && (version.size <= 0 || size == version.size || !store->hasServerVersions);
}

/// None when it is no longer as it came.
static std::optional<std::string> ReadWhole(const std::string& file, const ResourceVersion& version) {
    // The size is tested first, as it costs no reading; the check sum needs the whole content. An
    // entry without a check sum is judged by its size alone.
    auto content = IsWhole(file, version) ? Files::Read(file) : std::nullopt;
    if (!content || !store->hasServerVersions) return content; // like `IsWhole`
    if (!version.checksum || *version.checksum == Crypto::ComputeMD5Hash(*content)) return content;
    Console::Warning("VersionHandler: " + file + " is damaged.");
    return {};
}

// The counterpart of what the server lists goes before a search by name and language, so that this
// gives the same entry that IsNewer compares with the server's.
const ResourceVersion* VersionHandler::GetLocalResourceVersion(const std::string& name, const std::string& language,
                                                               AssetBundleBuildTarget target) {
    auto* server = store->server.Find(name, language, target);
    auto* local = server ? store->local.FindCounterpart(*server) : nullptr;
    return local ? local : store->local.Find(name, language, target);
}

std::optional<std::string> VersionHandler::FindFile(const std::string& name, const std::string& language,
                                                    AssetBundleBuildTarget target) {
    auto source = App::Config::GetContentSource();
    // Packaged resources have no file of their own, so the answer for them is none. Downloads lie
    // in the product's folder, brought files in the packaged one.
    auto* local = source == ContentSource::Resources ? nullptr : GetLocalResourceVersion(name, language, target);
    if (!local) return {};
    auto file = source == ContentSource::Server ? CacheFile(*local) : Files::Join(Files::PackagedFolder(), local->path);
    return file && IsWhole(*file, *local) ? file : std::nullopt;
}

std::optional<std::string> VersionHandler::ReadFile(const std::string& name, const std::string& language,
                                                    AssetBundleBuildTarget target) {
    auto file = FindFile(name, language, target);
    // FindFile gives a file just when there is an entry, so the second lookup can't be null.
    return file ? ReadWhole(*file, *GetLocalResourceVersion(name, language, target)) : std::nullopt;
}

// Has to be asked before UpdateLocalVersion puts the new entry in, or it gives the new file
// instead of the one being replaced. `Store` keeps to this order.
std::optional<std::string> VersionHandler::CounterpartFile(const ResourceVersion& version) {
    auto* local = store->local.FindCounterpart(version);
    return local ? CacheFile(*local) : std::nullopt;
}

Promise<Ref<HttpRequest>> VersionHandler::Download(const Ref<HttpRequest>& request) {
    store->downloads.push_back(request);
    // A request leaves the list when it has ended, well or not, so the count and the percentage
    // speak of running ones.
    request->Completed().AddListener([](const Ref<HttpRequest>& ended) { std::erase(store->downloads, ended); });
    return WebRequestPromiseExtensions::Promise(request);
}

int VersionHandler::CurrentDownloadCount() { return static_cast<int>(store->downloads.size()); }

// A plain average over the running requests, whatever their sizes. One at 0.5 and one at 1.0 give
// 75; when the second ends and leaves the list, the value falls to 50. With none running it is
// 100, and nothing is divided by zero.
int VersionHandler::CurrentDownloadPercent() {
    int count = CurrentDownloadCount();
    if (count == 0) return 100;
    float sum = 0;
    for (auto& request : store->downloads) sum += request->Progress();
    return static_cast<int>(sum / static_cast<float>(count) * 100);
}

void VersionHandler::UpdateLocalVersion(ResourceVersion downloaded, std::optional<std::string_view> content) {
    downloaded.checksum = content ? std::optional(Crypto::ComputeMD5Hash(*content)) : std::nullopt;
    // The one that was announced can be wrong.
    std::error_code isMissing;
    // A file that can't be measured gets size 0, which IsWhole takes as unknown.
    auto size = std::filesystem::file_size(CacheFile(downloaded).value_or(""), isMissing);
    downloaded.size = isMissing ? 0 : static_cast<int64_t>(size);
    store->local.Put(std::move(downloaded));
    SaveVersions();
}

void VersionHandler::UpdateLocalVersion(const VersionedResource<>& downloadedResource) {
    auto* version = store->server.GetVersion(downloadedResource.Name(), downloadedResource.Language(), BuildTarget);
    if (version) UpdateLocalVersion(*version);
    else SaveVersions();
}

// Looks for another text to use in place of `text`: the file that is there now if it differs, then
// the former file, and the packaged text besides. True means that one was found, so the reader can
// ask again.
bool VersionHandler::TakeBack(const std::string& name, const std::string& text) {
    if (App::Config::GetContentSource() != ContentSource::Server) return false;
    const std::string packaged = VersionedText::Packaged(name);
    const bool hasPackaged = !packaged.empty() && packaged != text;
    auto* version = store->local.Find(name, App::State::Language());
    auto file = version ? CacheFile(*version) : std::nullopt;
    bool hasFormer = false;
    if (file) {
        // It can have been taken back for another reader, or there was no room for the new one.
        auto content = ReadWhole(*file, *version);
        hasFormer = content && *content != text;
        // Copied because the calls below change the list that `version` points into.
        ResourceVersion former = *version;
        if (!hasFormer && Files::Exists(FormerFile(*file)) && Files::Replace(*file, FormerFile(*file))) {
            // The former file now lies at the path of the refused one. Its entry gives up the
            // version number, so that it doesn't pass for the version that was just taken back.
            former.versionNumber = ResourceVersion::NoVersion;
            UpdateLocalVersion(former);
            hasFormer = true;
        } else if (!hasFormer) {
            // Without its entry the refused file is no longer found, and the next one who asks
            // gets the packaged text or a new download.
            store->local.Remove(former);
            SaveVersions();
        }
    }
    // Where there is no other one, it is fetched again when somebody asks: it may have been a bad moment.
    if (hasFormer || hasPackaged) store->server.Remove(name);
    return hasFormer || hasPackaged;
}

}
