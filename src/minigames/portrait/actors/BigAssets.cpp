/*
 * Loads the large bundles that a page needs and starts the page when they are there.
 * PrepareAndStart shows the loading window and runs StartConsumer, which waits for earlier
 * unloading, gets the assets through Prepare and CacheAssets, and starts the consumer behind a
 * fade. Loaded bundles sit in a shared cache, and each entry holds a reference to its bundle while
 * it lives. CleanUp lets the consumer unload first, then drops the entries it doesn't want kept.
 * loadingStatus and isCaching make overlapping requests wait for one another.
 */
#include "minigames/portrait/actors/BigAssets.h"

#include "dialogue/model/Dialogs.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Palette.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/Fader.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "minigames/portrait/actors/CharacterIndex.h"
#include "minigames/portrait/actors/LoadingWindow.h"
#include "minigames/portrait/pages/QuestionPanel.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"

namespace merivo::portrait {

namespace {

struct BigAssetCache {
    BigAssets assets;
    // Lets one CacheAssets work at a time, so that two requests don't both find the same bundle
    // missing and load it twice.
    bool isCaching = false;
    int starts = 0; ///< counts the pages that the loading window was shown for
};
PerRun<BigAssetCache> bigAssetCache;

Ref<CachedBigAsset> FindBigAsset(const BigAssets& assets, const std::string& name) {
    for (auto& asset : assets)
        if (asset->Name() == name) return asset;
    return {};
}

// A page can start only while its panel is active, any other consumer whenever it isn't null.
bool CanStart(const Ref<IBigAssetConsumer>& consumer) {
    auto page = As<QuestionPanel>(consumer);
    return consumer && (!page || page->IsPanelActive());
}

/// Who leaves the page doesn't wait for a slow server.
template <class T>
Routine AnswerOrLeave(Promise<T> promise, Ref<IBigAssetConsumer> consumer) {
    // If the page is left first, nobody awaits the promise any more, and a later failure would go
    // unhandled.
    promise.MarkHandled();
    // Coming back from here doesn't mean that there is an answer. Callers must ask IsPending()
    // before they await the promise itself.
    Wait end = Wait::Until([=] { return !promise.IsPending() || !CanStart(consumer); });
    if (promise.IsPending()) co_await end;
}

Routine StartConsumer(Ref<IBigAssetConsumer> consumer, Promise<> unloading, int start) {
    // Stays empty if unloading or preparing fails. The failure is logged and the page is started
    // all the same.
    BigAssets assets;
    try {
        co_await unloading;
        const auto prepared = BigAssetFacilitator::Prepare(consumer);
        co_await AnswerOrLeave(prepared, consumer);
        if (!prepared.IsPending()) assets = co_await prepared;
    } catch (...) {
        Console::Exception(std::current_exception());
    }
    if (!CanStart(consumer)) {
        // The window may belong to a later page by now: if start is 1 and starts is already 2,
        // hiding it would uncover the second page while it still loads.
        const bool isForAnother = start != bigAssetCache->starts;
        if (!isForAnother && LoadingWindow::Exists()) LoadingWindow::Instance()->Hide();
        co_return;
    }
    // Like the page, which is still empty. Black would look like a fault.
    const Color empty = Palette::Find("paper").value_or(Fader::Defaults::FadeOutColor);
    try {
        // Another fade may take over, as at the end of the dialogue before.
        co_await Fader::FadeOut(0.1f, {}, empty, empty).Catch<FadeCancelledException>([](auto& cancelled) {
            Console::Exception(std::make_exception_ptr(cancelled));
        });
        LoadingWindow::Instance()->Hide();
        // Asked again, as the player may have left during the fade.
        if (CanStart(consumer)) {
            const auto started = consumer->PromiseStartWithAssets(assets);
            co_await AnswerOrLeave(started, consumer);
            if (!started.IsPending()) co_await started;
        }
    } catch (...) {
        Console::Exception(std::current_exception());
        LoadingWindow::Instance()->Hide();
    }
    // Reached after a failed or abandoned start as well, or the screen would stay covered.
    co_await Wait::Seconds(0.1);
    co_await Fader::FadeIn(0.3f, empty);
    // Black as it was, or the next fade would come out of that colour, and the summary's would take all taps meanwhile.
    if (!Fader::IsInProgress()) Fader::FadeIn(0).MarkHandled();
}

}

CachedBigAsset::CachedBigAsset(std::string name, Ref<AssetBundleProxy> bundle)
    : name(std::move(name)), bundle(std::move(bundle)) {
    // Without this-> the name would mean the parameter, which has just been moved from.
    this->bundle->IncrementReferenceCount();
}

CachedBigAsset::~CachedBigAsset() {
    // At the end of the app it may be gone already.
    if (AssetBundleProxy::Find(bundle->BundleName()) == bundle) bundle->DecrementReferenceCount();
}

const BigAssets& BigAssetFacilitator::CachedAssets() { return bigAssetCache->assets; }

// Gives no names for anything but a dialogue that can be found.
std::vector<std::string> BigAssetFacilitator::GetBigAssetsFor(const Ref<MinigameElementBase>& element) {
    std::vector<std::string> names;
    auto dialogue = As<DialogueMinigameElement>(element);
    auto dialog = dialogue ? Dialogs::GetDialog(dialogue->dialogueId) : nullptr;
    if (!dialog) return names;
    for (auto& npc : dialog->npcs) {
        auto actor = CharacterIndex::GetCharacterActorByNpcName(npc.name);
        // Two characters may share an actor, whose bundle is then listed once.
        if (!actor.empty() && std::ranges::find(names, actor) == names.end()) names.push_back(std::move(actor));
    }
    return names;
}

Ref<MinigameElementBase> BigAssetFacilitator::FindNextBigAssetMinigame(
    const std::vector<Ref<MinigameElementBase>>& games, const Ref<MinigameElementBase>& startingWith) {
    if (!startingWith) return {};
    // Begins with startingWith itself, so a dialogue finds itself. If it isn't in the list, the
    // result is null.
    for (auto game = std::ranges::find(games, startingWith); game != games.end(); ++game)
        if (As<DialogueMinigameElement>(*game)) return *game;
    return {};
}

Promise<BigAssets> BigAssetFacilitator::Prepare(const Ref<IBigAssetConsumer>& consumer) {
    // A call during another's preparation waits for that one. It then shares the finished assets,
    // or tries again if the first attempt failed.
    auto isFree = [consumer] { return consumer->loadingStatus != BigAssetStatus::Preparing; };
    return Execute::Promise::OnCondition(isFree).Then([consumer] {
        if (consumer->loadingStatus == BigAssetStatus::Finished)
            return Promise<BigAssets>::Resolved(consumer->preparedAssets);
        consumer->loadingStatus = BigAssetStatus::Preparing;
        // Asking for the names inside the chain matters: if GetAssetNames throws, the handler
        // below resets the status. Otherwise it would stay at Preparing and block later calls for
        // good.
        return Promise<>::Resolved()
            .Then([consumer] { return CacheAssets(consumer->GetAssetNames()); })
            .Then(
                [consumer](const BigAssets& assets) {
                    consumer->loadingStatus = BigAssetStatus::Finished;
                    return consumer->preparedAssets = assets;
                },
                [consumer](const std::exception_ptr& failure) {
                    Console::Exception(failure);
                    consumer->loadingStatus = BigAssetStatus::NotStarted;
                    // Callers learn only of the cancellation; the cause is in the log.
                    throw CancelledException("Could not prepare big assets");
                });
    });
}

Promise<BigAssets> BigAssetFacilitator::CacheAssets(std::vector<std::string> names) {
    return Execute::Promise::OnCondition([] { return !bigAssetCache->isCaching; }).Then([names] {
        bigAssetCache->isCaching = true;
        // Held here, they outlive whoever cleans up meanwhile.
        BigAssets found;
        std::vector<std::string> missing;
        for (auto& asset : CachedAssets())
            if (std::ranges::find(names, asset->Name()) != names.end()) found.push_back(asset);
        for (auto& name : names)
            if (!FindBigAsset(found, name)) missing.push_back(name);
        std::vector<Promise<Ref<AssetBundleProxy>>> requests;
        for (auto& name : missing) requests.push_back(VersionedAssetBundle::Get(name));
        // Bundles enter the cache only once all requests have succeeded. Names and bundles are
        // paired by index below, which relies on the results coming in the order of the requests.
        return Promises::All(requests)
            .Then([missing, found](const std::vector<Ref<AssetBundleProxy>>& bundles) {
                // A copy, since what a lambda captures by value is const unless it is mutable.
                auto all = found;
                for (size_t i = 0; i < bundles.size(); i++) {
                    all.push_back(New<CachedBigAsset>(missing[i], bundles[i]));
                    bigAssetCache->assets.push_back(all.back());
                    Console::Log("Loaded big asset: " + missing[i]);
                }
                std::vector<std::string> cached;
                for (auto& asset : CachedAssets()) cached.push_back(asset->Name());
                Console::Log("Currently, these big assets are cached: " + Join(", ", cached));
                return all;
            })
            .Finally([] { bigAssetCache->isCaching = false; });
    });
}

Promise<> BigAssetFacilitator::PrepareAndStart(const Ref<IBigAssetConsumer>& consumer, const Promise<>& unloading) {
    Console::Log("Preparing and starting a big asset consumer");
    LoadingWindow::Instance()->Show(Texts::Get(consumer->LoadingMessageToken()), 0);
    // Counting up here makes any earlier run of StartConsumer leave the window alone.
    return Execute::RoutineAsPromise(StartConsumer(consumer, unloading, ++bigAssetCache->starts));
}

Promise<> BigAssetFacilitator::CleanUp(const Ref<IBigAssetConsumer>& consumer,
                                       std::vector<std::string> upcomingDependencies) {
    auto unloading = consumer->UnloadAssetsRoutine(upcomingDependencies);
    return Execute::RoutineAsPromise(std::move(unloading))
        .Then([consumer, upcomingDependencies = std::move(upcomingDependencies)] {
            // The selector is asked for only after the consumer's own unloading is done.
            return Execute::RoutineAsPromise(UnloadBigAssets(consumer->GetUnloadKeeperSelector(upcomingDependencies)));
        });
}

Routine BigAssetFacilitator::UnloadBigAssets(std::function<bool(const CachedBigAsset&)> keeper) {
    // A copy, because the erasing below, and loads that finish during the waits, change the cache
    // itself.
    const BigAssets snapshot = CachedAssets();
    for (auto& asset : snapshot) {
        if (keeper(*asset)) continue;
        Console::Log("Unloading big asset: " + asset->Name());
        // This gives up only the cache's hold. An asset that is still in a consumer's
        // preparedAssets lives on, and its bundle is released with the last holder.
        std::erase(bigAssetCache->assets, asset);
        co_await Wait::Seconds(0.1); // so that no frame gets all of it
    }
}

}
