/*
 * Ties the life of a loaded bundle to the scene objects made from it. A per-run map finds the
 * proxy by bundle name; instantiating a template puts a component on the new object that counts
 * it, and the component counts down when the object is destroyed. Loads under way are counted
 * apart, and the bundle is unloaded once both counts are down and it has been used.
 */
#include "services/content/AssetBundleProxy.h"

#include "engine/core/PerRun.h"
#include "engine/scene/SceneLoading.h"
#include "foundation/execution/PromiseAdapters.h"
#include "foundation/logging/Log.h"

namespace merivo {

static PerRun<std::map<std::string, Ref<AssetBundleProxy>>> proxies;

Ref<AssetBundleProxy> AssetBundleProxy::GetOrCreate(const Ref<AssetBundle>& bundle) {
    // A name that is already registered gets its existing proxy, which keeps the bundle it was
    // made with.
    auto& proxy = (*proxies)[bundle->Name()];
    if (!proxy) proxy = New<AssetBundleProxy>(bundle);
    return proxy;
}

Ref<AssetBundleProxy> AssetBundleProxy::Find(const std::string& bundleName) {
    auto known = proxies->find(bundleName);
    return known == proxies->end() ? nullptr : known->second;
}

AssetBundle& AssetBundleProxy::Bundle() const {
    if (!assetBundle) throw InvalidOperationException("AssetBundle '" + bundleName + "' was unloaded.");
    return *assetBundle;
}

// The problem is returned rather than thrown, so that callers can hand it on as a rejected
// promise. The unloaded case has to be tested first, because the other one asks the bundle itself.
std::exception_ptr AssetBundleProxy::WhyNot(const char* use, bool isForScenes) const {
    std::string problem;
    if (!assetBundle) problem = "was unloaded.";
    else if (assetBundle->IsSceneBundle() != isForScenes) problem = use;
    return problem.empty() ? nullptr
                           : Failure(InvalidOperationException("AssetBundle '" + bundleName + "' " + problem));
}

Promise<Ref<SceneObject>> AssetBundleProxy::InstantiateTemplateAsset(const std::string& name) {
    if (auto problem = WhyNot("is a stream-able, scene-asset bundle and cannot be instantiated.", false))
        return Promise<Ref<SceneObject>>::Rejected(problem);
    loads++; // the bundle stays until the object is there
    return AsPromise(assetBundle->LoadAsset<SceneObject>(name))
        .Then([self = Ref(this), name](const Ref<Loading<SceneObject>>& loading) {
            if (!loading->Result()) throw InvalidCastException("'" + name + "' is no template of the bundle.");
            auto object = Instantiate(loading->Result());
            object->AddComponent<AssetBundleReferenceLifetime>()->Configure(self);
            return object;
        })
        .Finally([self = Ref(this)] {
            // This runs after a failure too, so a failed load gives up its hold. If nothing was
            // ever made from the bundle, wasUsed is still false and the bundle stays.
            self->loads--;
            self->UnloadIfOver();
        });
}

Promise<> AssetBundleProxy::LoadScene(LoadMode sceneMode) {
    if (auto problem = WhyNot("is not a stream-able, scene-asset bundle.", true)) return Promise<>::Rejected(problem);
    const auto scenes = assetBundle->ScenePaths();
    if (scenes.size() != 1)
        return Promise<>::Rejected(InvalidOperationException("AssetBundle '" + bundleName + "' has several scenes."));
    return AsPromise(Ref<AsyncOperation>(Scenes::Load(scenes.front(), sceneMode)));
}

void AssetBundleProxy::DecrementReferenceCount() {
    referenceCount--;
    wasUsed = true;
    UnloadIfOver();
}

void AssetBundleProxy::UnloadIfOver() {
    // With one object alive and one load under way, destroying the object takes referenceCount to
    // 0, but loads is 1 and the bundle stays. The new object then raises referenceCount to 1
    // before loads drops to 0.
    if (assetBundle && wasUsed && referenceCount <= 0 && loads == 0) Unload();
}

void AssetBundleProxy::Unload() {
    if (!assetBundle) return; // another proxy can have its name by now
    Console::Log(Log::Method(this, "Unload").Message("Unloading AssetBundle '" + bundleName + "'"));
    // The map gives up its reference here while members are still used below, so the caller must
    // hold one, as Destroyed and the end of a load do.
    proxies->erase(bundleName);
    // The member is cleared before the bundle unloads, so a call back into this proxy meanwhile
    // finds it already gone.
    std::exchange(assetBundle, nullptr)->Unload(AssetBundle::Objects::Destroy);
}

void AssetBundleProxy::AssetBundleReferenceLifetime::Describe(TypeBuilder<AssetBundleReferenceLifetime>& type) {
    type.Field("assetBundleName", &AssetBundleReferenceLifetime::assetBundleName)
        .Refers(&AssetBundleReferenceLifetime::assetBundleProxy);
}

void AssetBundleProxy::AssetBundleReferenceLifetime::Configure(const Ref<AssetBundleProxy>& proxy) {
    assetBundleProxy = proxy;
    assetBundleName = proxy->BundleName();
    proxy->IncrementReferenceCount();
}

void AssetBundleProxy::AssetBundleReferenceLifetime::Created() {
    // An empty name means that Configure hasn't run yet and there is nothing to count. A copy of a
    // configured object brings the name along and counts itself here.
    if (assetBundleName.empty()) return;
    auto proxy = AssetBundleProxy::Find(assetBundleName);
    if (!proxy) throw KeyNotFoundException("The bundle '" + assetBundleName + "' of " + Name() + " isn't loaded.");
    Configure(proxy);
}

void AssetBundleProxy::AssetBundleReferenceLifetime::Destroyed() {
    // Taking the reference out makes sure that one component counts down once at most.
    if (auto proxy = std::exchange(assetBundleProxy, nullptr)) proxy->DecrementReferenceCount();
}

}
