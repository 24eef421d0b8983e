#include "services/content/VersionHandler.h"

#include <filesystem>

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/resources/Resources.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/backend/DataStore.h"
#include "services/config/App.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"

namespace merivo {

namespace {

struct Store {
    Versions server, local;
    Promise<> loaded;
    Ref<RoutineRun> loading;
    std::vector<Ref<HttpRequest>> downloads;
    bool isSaveDue = false;
};
PerRun<Store> store;

std::string ProductFolder() {
    return Files::DataFolder() + "/" + App::Info::DataCompanyName() + "/" + App::Info::ProductName();
}
std::string LocalVersionsFile() { return ProductFolder() + "/Versions.xml"; }

std::optional<std::string> LoadLocalVersions() {
    switch (App::Config::GetContentSource()) {
        case ContentSource::Resources:
            return Resources::LoadText("Versioned/Versions");
        case ContentSource::StreamingAssets:
            return Files::Read(Files::PackagedFolder() + "/Versions.xml");
        case ContentSource::Server:
            break;
    }
    auto cached = Files::Read(LocalVersionsFile());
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

void ReadLocalVersions() {
    store->local = Parse(LoadLocalVersions().value_or(""), "of this device").value_or(Versions());
    Console::Log("VersionHandler: Local versions read. (" + std::to_string(store->local.Count()) + ")");
}

bool TakeServerVersions(const HttpRequest& request) {
    if (request.HasFailed()) {
        Console::Error("Failed to download 'versions' from server @ '" + request.Url());
        return false;
    }
    Console::Log("VersionHandler ~ 'Versions' downloaded from server, origin: " + request.Url());
    auto versions = Parse(request.Body(), request.Url());
    store->server = versions.value_or(Versions());
    return versions.has_value();
}

bool IsContentFromServer() {
    return App::Config::GetContentSource() == ContentSource::Server && !App::Config::IsOfflineApp() &&
           !Settings::Get<DeveloperSettings>().disableResourceDownloading;
}

Routine LoadVersions() {
    ReadLocalVersions();
    store->server = {};
    while (IsContentFromServer()) {
        // With nothing on the device there is no way on but to wait for the server.
        bool hasLocal = !store->local.IsEmpty();
        co_await Wait::Until(&ServiceMonitor::HasCheckedContentServiceAvailability);
        if (!ServiceMonitor::IsContentServiceAvailable()) {
            if (hasLocal) {
                Console::Warning("VersionHandler ~ Operating with no 'server versions'.");
                break;
            }
            Console::Error("VersionHandler ~ Offline and no 'local versions'.");
            co_await Wait::Until(&ServiceMonitor::IsContentServiceAvailable);
        }
        auto request = HttpRequestHelper::Get(DataStore::ModuleContentUrl() + "/Versions.xml");
        request->Start();
        Wait answer = Wait::Until([request] { return request->IsDone(); });
        co_await answer;
        if (TakeServerVersions(*request) || hasLocal) break;
        co_await Wait::UnscaledSeconds(15);
    }
    Console::Log("VersionHandler ~ Versions read");
    store->loaded.Resolve();
}

void OnBaseUrlChanged() {
    Console::Warning("VersionHandler: content base-url was changed, re-downloading versions manifest.");
    if (int count = VersionHandler::CurrentDownloadCount())
        Console::Warning("VersionHandler: " + std::to_string(count) +
                         " downloads in progress when content-base url was changed.");
    // Those who wait for the first manifests go on waiting, now for the new ones.
    if (!store->loaded.IsPending()) store->loaded = Promise<>();
    if (store->loading) store->loading->Stop();
    store->loading = Execute::Routine(LoadVersions());
    ResourceProvider::ResetMoment(AccessMoment::BeforeLogin);
    ResourceProvider::ResetMoment(AccessMoment::OnLoggedIn);
}

void SaveVersions() {
    store->isSaveDue = false;
    Files::Write(LocalVersionsFile(), store->local.Write());
}

/// Many downloads can end in one frame.
void SaveSoon() {
    if (!std::exchange(store->isSaveDue, true)) Execute::OnEndOfFrame(&SaveVersions);
}

}

void VersionHandler::SelfInit() {
    DataStore::BaseUrlChanged().AddListener(&OnBaseUrlChanged);
    store->loading = Execute::Routine(LoadVersions());
}

bool VersionHandler::HasFetchedVersions() { return store->loaded.IsResolved(); }
Promise<> VersionHandler::VersionsLoaded() { return store->loaded; }
const Versions& VersionHandler::ServerVersions() { return store->server; }

bool VersionHandler::HasResourceVersion(const std::string& name, const std::string& language) {
    return store->server.Find(name, language) || store->local.Find(name, language);
}

bool VersionHandler::ShouldDownload(const ResourceVersion& onServer) {
    auto* local = store->local.FindCounterpart(onServer);
    if (local && local->versionNumber == onServer.versionNumber) return false;
    if (local) Console::Log("Should download '" + onServer.name + "' (" + onServer.language.value_or("") + ")");
    return true;
}

bool VersionHandler::ShouldDownloadResource(const std::string& name) {
    return ShouldDownloadResource(name, App::State::Language());
}

bool VersionHandler::ShouldDownloadResource(const std::string& name, const std::string& language) {
    auto* version = store->server.Find(name, language);
    return version && ShouldDownload(*version);
}

std::string VersionHandler::GetUrl(const std::string& name, const std::string& language) {
    auto* version = store->server.Find(name, language);
    return version ? GetDownloadUrl(*version) : "";
}

std::string VersionHandler::GetDownloadUrl(const ResourceVersion& version) {
    return DataStore::ModuleContentUrl() + "/" + version.path + "?version=" + version.versionNumber;
}

std::optional<std::string> VersionHandler::CacheFile(const ResourceVersion& version) {
    return Files::Join(ProductFolder(), version.path);
}

std::optional<std::string> VersionHandler::FindFile(const std::string& name, const std::string& language,
                                                    BuildTarget target) {
    auto source = App::Config::GetContentSource();
    if (source == ContentSource::Resources) return {};
    // What the server would send decides between the languages, also when the device has several.
    auto* server = store->server.Find(name, language, target);
    auto* local = server ? store->local.FindCounterpart(*server) : nullptr;
    if (!local) local = store->local.Find(name, language, target);
    if (!local) return {};
    auto file = source == ContentSource::Server ? CacheFile(*local) : Files::Join(Files::PackagedFolder(), local->path);
    std::error_code missing;
    if (!file || std::filesystem::file_size(*file, missing) == 0 || missing) return {};
    return file;
}

Promise<Ref<HttpRequest>> VersionHandler::Download(const Ref<HttpRequest>& request) {
    store->downloads.push_back(request);
    return WebRequestPromiseExtensions::Promise(request);
}

int VersionHandler::CurrentDownloadCount() {
    std::erase_if(store->downloads, [](auto& request) { return request->IsDone(); });
    return static_cast<int>(store->downloads.size());
}

int VersionHandler::CurrentDownloadPercent() {
    int count = CurrentDownloadCount();
    if (count == 0) return 100;
    float sum = 0;
    for (auto& request : store->downloads) sum += request->Progress();
    return static_cast<int>(sum / static_cast<float>(count) * 100);
}

void VersionHandler::UpdateLocalVersion(const ResourceVersion& downloaded) {
    store->local.Put(downloaded);
    SaveSoon();
}

bool VersionHandler::TakeBack(const std::string& name) {
    auto* version = store->local.Find(name, App::State::Language());
    if (!version || App::Config::GetContentSource() != ContentSource::Server) return false;
    ResourceVersion broken = *version;
    broken.versionNumber = "broken";
    UpdateLocalVersion(broken);
    auto file = CacheFile(broken);
    if (!file || !Files::Exists(FormerFile(*file)) || !Files::Replace(*file, FormerFile(*file))) return false;
    store->server.Remove(name);
    return true;
}

}
