/*
 * Finds out which content the device lacks, offers to download it, and leads on to the next scene.
 * Started calls BeginCaching, which fills allResources with what is missing and assetBundles with
 * the bundles of the scenes, then either finishes or shows ConfirmPanel and waits for a button. A
 * download runs as the coroutine DownloadRoutine, which moves the bar through UpdateStatus and
 * FillTo. Skipping, cancelling and completing all lead to Finish, which acts once: it loads the
 * scene bundles, collects their scene names in cachedScenes and opens the next scene.
 */
#include "startup/content/VersionedResourceCache.h"

#include <ranges>

#include "engine/core/PerRun.h"
#include "engine/device/Device.h"
#include "engine/drawing/Screen.h"
#include "engine/math/Numbers.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/time/Tween.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/panels/PanelSupervisor.h"
#include "model/SceneIndex.h"
#include "services/config/App.h"
#include "services/config/Settings.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"
#include "startup/AwaitedServers.h"
#include "world/scenes/NextScene.h"

namespace merivo {

// Shared by all instances. Finish empties it and fills it again when the bundles are loaded, so
// the reference that CachedScenes gives out shows an empty list in between.
static PerRun<std::vector<std::string>> cachedScenes;

void VersionedResourceCache::Describe(TypeBuilder<VersionedResourceCache>& type) {
    type.Property("RecommendationsText", &VersionedResourceCache::recommendationsText)
        .Property("StatusText", &VersionedResourceCache::statusText)
        .Property("FillAmount", &VersionedResourceCache::fillAmount)
        .Property("DownloadTotal", &VersionedResourceCache::downloadTotal)
        .Method("OnDownloadButtonClick", &VersionedResourceCache::OnDownloadButtonClick)
        .Method("OnNoDownloadButtonClicked", &VersionedResourceCache::OnNoDownloadButtonClicked)
        .Method("OnCancelClicked", &VersionedResourceCache::OnCancelClicked)
        .Refers(&VersionedResourceCache::downloadCompleteCallback)
        .Refers(&VersionedResourceCache::downloadRoutine)
        .Refers(&VersionedResourceCache::fillTweener);
}

const std::vector<std::string>& VersionedResourceCache::CachedScenes() { return *cachedScenes; }

void VersionedResourceCache::Started() {
    // With the setting off, assetBundles is still empty, so Finish has no bundles to load and goes
    // on without them.
    if (!Settings::GetValueOr("DoResourceCache", true)) return Finish();
    try {
        BeginCaching();
    } catch (const Exception& failure) {
        // The app works without: what is needed comes when it is needed.
        Console::Warning("Nobody knows what there is to fetch: " + failure.Message(), this);
        Finish();
    }
}

// What there is to fetch

static bool IsMissing(const VersionedResourceDependency& resource) {
    return VersionHandler::ShouldDownloadResource(resource.VersionName());
}

/// What the names of scene bundles end with.
static std::string PlatformPostfix() {
    Platform platform = Device::GetPlatform();
    Console::Log("Current platform: " + Value(platform).ToText());
    switch (platform) {
        case Platform::Android:
            return "_android";
        case Platform::Ios:
            return "_ios";
        case Platform::Mac:
            return "_osx";
        case Platform::WebGL:
            return "_webgl";
        case Platform::Windows:
            // The size of a pointer tells the bitness of this build, not of the system: a 32-bit
            // build on 64-bit Windows gets _x86.
            return sizeof(void*) == 8 ? "_x64" : "_x86";
        default:
            throw InvalidOperationException("Couldn't resolve assetbundle type! Unknown platform!");
    }
}

std::vector<VersionedResourceDependency> VersionedResourceCache::FindSceneResources() const {
    std::vector<VersionedResourceDependency> scenes;
    if (auto& index = SceneIndex::Scenes())
        for (auto& scene : *index)
            if (!IsNullOrWhiteSpace(scene.assetBundleName))
                scenes.emplace_back(scene.assetBundleName, VersionType::AssetBundle);

    size_t ofIndex = scenes.size();
    std::string bundles = Settings::GetValueOr("Bundles", std::string());
    // On Android "harbor, mine," gives harbor_android and mine_android: blanks around a name are
    // trimmed and an empty part is skipped. Names from the index get no postfix, so an unknown
    // platform throws only when the setting names a bundle.
    for (auto part : std::views::split(bundles, ',')) {
        std::string name(Trim(std::string_view(part.begin(), part.end())));
        if (name.empty()) continue;
        scenes.emplace_back(name + PlatformPostfix(), VersionType::AssetBundle);
    }
    if (scenes.size() > ofIndex)
        Console::Warning("Using Scene Bundle binaries is deprecated, please use the Scene tool in wrenfold.");
    return scenes;
}

void VersionedResourceCache::BeginCaching() {
    auto wanted = VersionedResourceDependency::GetResourcesList();
    auto& manifest = VersionHandler::ServerVersions().All();
    for (auto& version : manifest)
        if (version.path.find("Videos/") != version.path.npos) wanted.emplace_back(version.name, VersionType::Video);
    for (auto& scene : FindSceneResources()) {
        // Noted before the test for missing ones, since Finish has to load the bundles that are
        // already on the device as well.
        assetBundles.push_back(scene.VersionName());
        wanted.push_back(scene);
    }

    std::map<VersionType, int> counts;
    for (auto& resource : wanted) {
        if (!IsMissing(resource)) continue;
        allResources.push_back(resource);
        counts[resource.Type()]++;
    }
    for (auto [name, type] : {std::pair("Videos", VersionType::Video),
                              {"Audio", VersionType::Sound},
                              {"Textures", VersionType::Image},
                              {"Asset bundles", VersionType::AssetBundle}})
        Console::Log(std::string(name) + " to cache " + std::to_string(counts[type]), this);

    MeasureDownload();
    if (App::State::IsOffline() || allResources.empty()) Finish();
    else PanelSupervisor::ShowPanel("ConfirmPanel");
}

void VersionedResourceCache::MeasureDownload() {
    auto& manifest = VersionHandler::ServerVersions().All();
    int64_t bytes = 0;
    for (auto& resource : allResources) {
        auto version = std::ranges::find(manifest, resource.VersionName(), &ResourceVersion::name);
        if (version != manifest.end()) bytes += version->size;
    }
    // Rounded to hundredths before the fraction is cut off: 150.99 shows as 150, but 150.996
    // becomes 151. Less than about one megabyte shows as 0.
    double megabytes = static_cast<double>(bytes) / 1024 / 1024;
    downloadTotal.Set(this, Truncated(static_cast<float>(std::round(megabytes * 100) / 100)), "DownloadTotal");
}

// Fetching it

void VersionedResourceCache::OnDownloadButtonClick() {
    PanelSupervisor::HidePanel("ConfirmPanel");
    if (allResources.empty()) Finish();
    else DownloadAllData();
}

void VersionedResourceCache::DownloadAllData(Action<> onDownloadComplete) {
    Console::Log("Show downloading panel...", this);
    PanelSupervisor::ShowPanel("ProgressPanel");
    if (onDownloadComplete) downloadCompleteCallback = std::move(onDownloadComplete);
    if (std::exchange(isInProgress, true)) return;
    if (!allResources.empty()) {
        downloadRoutine = StartRoutine(DownloadRoutine());
        return;
    }
    if (downloadCompleteCallback) downloadCompleteCallback();
    isInProgress = false;
}

static void Fetch(const VersionedResourceDependency& resource) {
    const std::string& name = resource.VersionName();
    switch (resource.Type()) {
        case VersionType::Image:
            return VersionedTexture::Cache(name);
        case VersionType::Sound:
            return VersionedAudioClip::Cache(name);
        case VersionType::Video:
            // Nobody awaits this promise. A video that didn't come is found by the count of
            // missing files at the end of DownloadRoutine.
            VersionedVideo::Cache(name).MarkHandled();
            return;
        case VersionType::AssetBundle:
            return; // they come last
        default:
            throw ArgumentOutOfRangeException("resource"); // the bar stays where it is until the learner skips the rest
    }
}

// Works in two passes: images, sounds and videos first, each started only while fewer than six
// downloads run, then the bundles. It looks at the number of running downloads instead of waiting
// for each result, and asks only at the end which files are still missing.
Routine VersionedResourceCache::DownloadRoutine() {
    constexpr int mostAtOnce = 6;
    const AwakeScreen whileItRuns;
    Console::Log("Do downloads...", this);
    numberItemsDownloaded = 0;
    for (auto& resource : allResources) {
        while (VersionHandler::CurrentDownloadCount() >= mostAtOnce) co_await Wait::UnscaledSeconds(0.5);
        Fetch(resource);
        Resources::UnloadUnused();
        // Counts what was handed out, not what has arrived; bundles count here too, though Fetch
        // leaves them for later.
        numberItemsDownloaded++;
        UpdateStatus(false);
    }
    // The first pass has to drain before the bundles start, because the percentage UpdateStatus
    // adds for them is that of whatever downloads are running.
    while (VersionHandler::CurrentDownloadCount() > 0) {
        UpdateStatus(false);
        co_await Wait::UnscaledSeconds(0.1);
    }
    for (auto& resource : allResources)
        if (resource.Type() == VersionType::AssetBundle) VersionedAssetBundle::Cache(resource.VersionName());
    while (VersionHandler::CurrentDownloadCount() > 0) {
        UpdateStatus(true);
        co_await Wait::UnscaledSeconds(0.1);
    }
    if (size_t missing = std::ranges::count_if(allResources, &IsMissing)) {
        Console::Warning(
            std::to_string(missing) + " of " + std::to_string(allResources.size()) + " files couldn't be fetched.",
            this);
        // A few come when they are needed. Who lacks most of them would take the device offline in vain.
        if (missing * 2 >= allResources.size()) {
            // Half is the limit: of 10 files, 5 missing bring the question back, 4 don't. Only the
            // missing ones stay in the list, which MeasureDownload then sums up and a new attempt
            // goes through.
            std::erase_if(allResources, [](auto& resource) { return !IsMissing(resource); });
            // Else DownloadAllData would take the routine for still running and start no other.
            isInProgress = false;
            PanelSupervisor::HidePanel("ProgressPanel");
            MeasureDownload();
            recommendationsText.Set(this, Texts::Get("txt_download_failed"), "RecommendationsText");
            PanelSupervisor::ShowPanel("ConfirmPanel");
            co_return;
        }
    }
    statusText.Set(this, "100%", "StatusText");
    FillTo(100, 0.375f);
    // Hung on the tween that FillTo has just made, so Finish waits until the bar is full.
    fillTweener->OnComplete(Bind<&VersionedResourceCache::Finish>(this));
}

void VersionedResourceCache::UpdateStatus(bool withBundles) {
    // Handing out the items fills the first half, the bundles the second. With 8 items, 6 handed
    // out give 37.5, shown as 37%; all 8 with the bundles at 40 give 50 + 20 = 70. The list isn't
    // empty here, as DownloadAllData starts the routine only with something in it.
    float percent = 50.0f * static_cast<float>(numberItemsDownloaded) / static_cast<float>(allResources.size());
    if (withBundles) percent += 0.5f * static_cast<float>(VersionHandler::CurrentDownloadPercent());
    FillTo(percent, 0.5f);
    statusText.Set(this, std::to_string(static_cast<int>(percent)) + "%", "StatusText");
}

void VersionedResourceCache::FillTo(float percent, float seconds) {
    // Two tweens at once would both write fillAmount, so the old one goes first.
    if (auto running = std::exchange(fillTweener, nullptr)) running->Kill();
    fillTweener =
        Tweens::To(Ref(this), &VersionedResourceCache::FillAmount, &VersionedResourceCache::SetFill, percent, seconds);
}

void VersionedResourceCache::OnCancelClicked() {
    if (downloadRoutine) downloadRoutine->Stop();
    Finish();
}

// And on

void VersionedResourceCache::Finish() {
    // Skipped twice, or cancelled at its very end, it would jump over a scene.
    if (std::exchange(isFinished, true)) return;
    isInProgress = false;
    PanelSupervisor::ShowPanel("StartSimPanel");
    cachedScenes->clear();

    auto bundles = std::make_shared<std::vector<Ref<AssetBundleProxy>>>();
    std::vector<Promise<>> loads;
    for (auto& name : assetBundles) { // also for who wanted no download: nobody can play without a place
        // Each bundle writes to its own slot, so the scenes keep the order of assetBundles
        // whichever arrives first. The index is captured rather than a reference, which
        // emplace_back could leave dangling.
        const size_t place = bundles->size();
        bundles->emplace_back();
        loads.push_back(VersionedAssetBundle::Get(name)
                            .Then([bundles, place](const Ref<AssetBundleProxy>& bundle) { (*bundles)[place] = bundle; })
                            .Catch([name](const std::exception_ptr& failure) {
                                Console::Warning("The scenes of " + name + " aren't there: " + MessageOf(failure));
                            }));
    }
    // A failed bundle was turned into a warning and an empty slot above, so one failure doesn't
    // stop the others or the way to the next scene.
    Promise<> loaded = Promises::All(loads);
    AwaitedServers::TellOfSilence(loaded);
    loaded.Then(this, [this, bundles] {
        for (auto& bundle : *bundles)
            if (bundle)
                for (auto& scene : bundle->GetScenesList()) cachedScenes->push_back(scene);
        Execute::OnCondition(Bind(this, [this] { return !fillTweener || !fillTweener->IsPlaying(); }),
                             Bind<&VersionedResourceCache::OpenNextScene>(this));
    });
}

void VersionedResourceCache::OpenNextScene() {
    PanelSupervisor::ShowPanel("StartSimPanel", Bind(this, [] { LoadNextScene(); }));
}

// The namespace is needed: without it the method would call itself.
void VersionedResourceCache::LoadNextScene() { merivo::LoadNextScene(); }

}
