#pragma once

#include <functional>

#include "engine/promises/Promise.h"
#include "engine/time/Routine.h"

namespace merivo {

class AssetBundleProxy;
class MinigameElementBase;

namespace portrait {

enum class BigAssetStatus { NotStarted = 0, Preparing = 1, Finished = 2 };

/// The bundle of one actor. It stays loaded for as long as somebody has this.
class CachedBigAsset final : public Shared {
    TYPE(CachedBigAsset, Shared)
public:
    CachedBigAsset(std::string name, Ref<AssetBundleProxy> bundle);
    ~CachedBigAsset() override;
    const std::string& Name() const { return name; }
    const Ref<AssetBundleProxy>& Bundle() const { return bundle; }
    std::string ToText() const override { return name; }

private:
    std::string name;
    Ref<AssetBundleProxy> bundle;
};

using BigAssets = std::vector<Ref<CachedBigAsset>>;

/// A page that can't start without large downloads, such as the people of a dialogue.
class IBigAssetConsumer {
    INTERFACE(IBigAssetConsumer)
    /// Of the text that is shown while it waits.
    virtual std::string LoadingMessageToken() const = 0;
    virtual std::vector<std::string> GetAssetNames() const = 0;
    /// Settled when it has started. Without those that can't be had it gets none.
    virtual Promise<> PromiseStartWithAssets(const BigAssets& cachedAssets) = 0;
    /// Its own clean-up, before its bundles go.
    virtual Routine UnloadAssetsRoutine(std::vector<std::string> upcomingDependencies) = 0;
    /// Which bundles are worth keeping.
    virtual std::function<bool(const CachedBigAsset&)> GetUnloadKeeperSelector(
        const std::vector<std::string>& upcomingDependencies) const = 0;

    // Written by the facilitator.
    BigAssets preparedAssets;
    BigAssetStatus loadingStatus = BigAssetStatus::NotStarted;
};

/// Brings such pages what they need, one after the other, and keeps it for those that follow.
class BigAssetFacilitator {
public:
    /// The bundles of those who talk in an element; none for other kinds.
    static std::vector<std::string> GetBigAssetsFor(const Ref<MinigameElementBase>& element);
    /// The first that needs some from an element on, this one included.
    static Ref<MinigameElementBase> FindNextBigAssetMinigame(const std::vector<Ref<MinigameElementBase>>& games,
                                                             const Ref<MinigameElementBase>& startingWith);

    /// Ahead of its time. Who asks again waits for the first answer.
    static Promise<BigAssets> Prepare(const Ref<IBigAssetConsumer>& consumer);
    /// Behind the loading window, once the page before is gone. Whatever goes wrong, the screen is open again when it
    /// settles.
    static Promise<> PrepareAndStart(const Ref<IBigAssetConsumer>& consumer, const Promise<>& unloading);
    static Promise<> CleanUp(const Ref<IBigAssetConsumer>& consumer, std::vector<std::string> upcomingDependencies);

    /// Those with these names, in the order of their coming.
    static Promise<BigAssets> CacheAssets(std::vector<std::string> names);
    static Routine UnloadBigAssets(std::function<bool(const CachedBigAsset&)> keeper);
    static const BigAssets& CachedAssets();
};

}

}
