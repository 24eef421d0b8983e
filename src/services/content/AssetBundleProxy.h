#pragma once

#include "engine/promises/Promise.h"
#include "engine/resources/AssetBundle.h"
#include "engine/scene/Scene.h"

namespace merivo {

/// Makes scene objects out of a downloaded bundle, and unloads it when the last of them was destroyed.
class AssetBundleProxy : public Shared {
    TYPE(AssetBundleProxy, Shared)
public:
    /// Each loaded bundle has one.
    static Ref<AssetBundleProxy> GetOrCreate(const Ref<AssetBundle>& bundle);
    /// None while no bundle of that name is loaded.
    static Ref<AssetBundleProxy> Find(const std::string& bundleName);
    explicit AssetBundleProxy(Ref<AssetBundle> bundle) : assetBundle(std::move(bundle)) {}

    const std::string& BundleName() const { return assetBundle->Name(); }
    std::vector<std::string> GetAllAssetNames() const { return assetBundle->AssetNames(); }
    std::vector<std::string> GetScenesList() const { return assetBundle->ScenePaths(); }

    Promise<Ref<SceneObject>> InstantiateTemplateAsset(const std::string& name);
    Promise<> LoadScene(LoadMode sceneMode);

    void IncrementReferenceCount() { referenceCount++; }
    void DecrementReferenceCount();
    void Unload();

private:
    Ref<AssetBundle> assetBundle;
    int referenceCount = 0;
};

/// Sits on each object that was made from a bundle and keeps the bundle loaded.
class AssetBundleReferenceLifetime : public Component {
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
