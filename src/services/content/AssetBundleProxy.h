#pragma once

#include "engine/promises/Promise.h"
#include "engine/resources/AssetBundle.h"
#include "engine/scene/Scene.h"

namespace merivo {

/// Makes scene objects out of a downloaded bundle, and unloads it when the last of them was destroyed.
class AssetBundleProxy : public Shared {
    TYPE(AssetBundleProxy, Shared)
public:
    class AssetBundleReferenceLifetime;

    /// Each loaded bundle has one.
    static Ref<AssetBundleProxy> GetOrCreate(const Ref<AssetBundle>& bundle);
    /// None while no bundle of that name is loaded.
    static Ref<AssetBundleProxy> Find(const std::string& bundleName);
    explicit AssetBundleProxy(Ref<AssetBundle> bundle) : bundleName(bundle->Name()), assetBundle(std::move(bundle)) {}

    const std::string& BundleName() const { return bundleName; }
    // These throw once the bundle was unloaded.
    std::vector<std::string> GetAllAssetNames() const { return Bundle().AssetNames(); }
    std::vector<std::string> GetScenesList() const { return Bundle().ScenePaths(); }

    Promise<Ref<SceneObject>> InstantiateTemplateAsset(const std::string& name);
    Promise<> LoadScene(LoadMode sceneMode);

    void IncrementReferenceCount() {
        referenceCount++;
        wasUsed = true;
    }
    void DecrementReferenceCount();
    void Unload();

private:
    AssetBundle& Bundle() const;
    /// None when it can be used so.
    std::exception_ptr WhyNot(const char* use, bool isForScenes) const;
    void UnloadIfOver();

    std::string bundleName;
    Ref<AssetBundle> assetBundle;
    int referenceCount = 0, loads = 0;
    bool wasUsed = false; ///< one that nothing was made from yet stays
};

/// Sits on each object that was made from a bundle and keeps the bundle loaded.
class AssetBundleProxy::AssetBundleReferenceLifetime : public Component {
    TYPE(AssetBundleReferenceLifetime, Component)
    static void Describe(TypeBuilder<AssetBundleReferenceLifetime>& type);

public:
    void Configure(const Ref<AssetBundleProxy>& proxy);

private:
    void Created() override;
    void Destroyed() override;

    std::string assetBundleName; ///< copies of the object find the bundle by it
    Ref<AssetBundleProxy> assetBundleProxy;
};

}
