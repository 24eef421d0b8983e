/*
 * Loads scenes beside the present ones, unloads them, and records which are permanent and which
 * transient. The static calls work on the one instance from Self(): Load runs Bring, which fetches
 * a bundle if needed, loads the scene and records it, and then unloads the others if asked to. The
 * steps are promises run in sequence, while isLoading and currentLoadingOperation are shared by
 * all calls. SceneLoadingManager puts the unloading first instead.
 */
#include "world/scenes/SceneController.h"

#include "foundation/execution/PromiseAdapters.h"
#include "model/SceneIndex.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/VersionedResources.h"

namespace merivo {

bool SceneKey::IsFor(const Scene& scene) const {
    // A key with a name ignores its build index, which then is still -1.
    return name ? Scene::IsPathNamed(scene.Path(), *name) : scene.BuildIndex() == buildIndex;
}

Promise<> SceneKey::BringBundle() const {
    if (!name || Scenes::Has(*name)) return Promise<>::Resolved();
    auto bundle = SceneIndex::GetAssetBundleName(*name);
    // A name without a bundle is no failure here; Load is then tried with the name as it is.
    return bundle ? VersionedAssetBundle::Get(*bundle).Then([](auto&) {}) : Promise<>::Resolved();
}

Ref<SceneLoading> SceneKey::Load() const {
    return name ? Scenes::Load(*name, LoadMode::Additive) : Scenes::Load(buildIndex, LoadMode::Additive);
}

void SceneRecord::Add(const Ref<Scene>& scene, Kind kind) {
    // Keeps a scene in one list at most, so adding it again with another kind moves it.
    Remove(scene);
    (kind == Kind::Permanent ? permanent : transient).push_back(scene);
}

void SceneRecord::Remove(const Ref<Scene>& scene) {
    std::erase(permanent, scene);
    std::erase(transient, scene);
}

Ref<Scene> SceneRecord::Find(const SceneKey& key) const {
    for (auto& scene : All())
        if (key.IsFor(*scene)) return scene;
    return {};
}

std::vector<Ref<Scene>> SceneRecord::All() const {
    auto all = permanent;
    all.insert(all.end(), transient.begin(), transient.end());
    return all;
}

void SceneController::OnAwake() {
    // What was loaded before the controller counts as transient, and goes with the next replacing
    // load unless AddPermanent is called for it.
    for (auto& scene : Scenes::Loaded()) record.Add(scene, SceneRecord::Kind::Transient);
}

float SceneController::CurrentLoadingProgress() {
    auto& operation = Self()->currentLoadingOperation;
    return operation ? operation->Progress() : 0;
}

Promise<> SceneController::Bring(const SceneKey& key, SceneRecord::Kind kind) {
    // A scene that is recorded already keeps its kind, whichever one is asked for.
    if (record.Find(key)) return Promise<>::Resolved();
    return key.BringBundle()
        .Then(this,
              [=, this] {
                  currentLoadingOperation = key.Load();
                  return AsPromise(currentLoadingOperation);
              })
        .Then(this,
              [=, this](const Ref<SceneLoading>& done) {
                  // Rejects the promise instead of recording an empty reference, which Find would
                  // later dereference.
                  if (!done->GetScene())
                      throw InvalidOperationException("The scene " + key.ToText() + " did not come.");
                  record.Add(done->GetScene(), kind);
              })
        .Finally(this, [this] {
            // Another load may have put its own operation here meanwhile; one that still runs has
            // to stay for CurrentLoadingProgress.
            if (currentLoadingOperation && currentLoadingOperation->IsDone()) currentLoadingOperation = {};
        });
}

Promise<> SceneController::Load(const SceneKey& key, SceneRecord::Kind kind, bool replacesOthers) {
    auto self = Self();
    self->isLoading = true;
    // With A and B present and C asked for, the steps are: bring C, unload A, unload B. The list
    // is made before the first step runs, so scenes added during the load aren't unloaded by it.
    std::vector<std::function<Promise<>()>> steps{[=] { return self->Bring(key, kind); }};
    if (replacesOthers)
        for (auto& other : self->record.Transient())
            if (!key.IsFor(*other)) steps.push_back([=] { return self->Unload(other); });
    // Also after a step that failed: else the app would seem to load for the rest of the run.
    return Promises::Sequence(std::move(steps)).Finally(self, [self] { self->isLoading = false; });
}

Promise<> SceneController::Unload(const SceneKey& key) {
    auto scene = key.Find();
    if (!scene)
        return Promise<>::Rejected(
            InvalidOperationException("Tried to unload a scene that doesn't exist!" + key.ToText()));
    return Self()->Unload(scene);
}

Promise<> SceneController::Unload(const Ref<Scene>& scene) {
    // A scene that is loaded but not recorded is left alone, and the promise still resolves.
    auto all = record.All();
    if (std::ranges::find(all, scene) == all.end()) return Promise<>::Resolved();
    isLoading = true;
    return AsPromise(Scenes::Unload(scene)).Finally(this, [=, this] {
        // The lambda has its own copy of the reference; one into the list itself would change
        // while the list is being erased from.
        record.Remove(scene);
        isLoading = false;
    });
}

Promise<> SceneController::UnloadAllTransient() {
    auto self = Self();
    std::vector<std::function<Promise<>()>> steps;
    for (auto& scene : self->record.Transient()) steps.push_back([=] { return self->Unload(scene); });
    return Promises::Sequence(std::move(steps));
}

void SceneController::SetActive(const SceneKey& key) {
    if (auto scene = Self()->record.Find(key)) Scenes::SetActive(scene);
}

#pragma GCC diagnostic ignored "-Wdeprecated-declarations"

Promise<> SceneLoadingManager::LoadPermanent(const SceneKey& scene) {
    if (IsSceneLoaded(scene)) return Promise<>::Resolved();
    // The key is captured by value, because the caller's may be gone when the unloading ends.
    return SceneController::UnloadAllTransient().Then([scene] { return SceneController::LoadPermanent(scene); });
}

Promise<> SceneLoadingManager::LoadTransient(const SceneKey& scene) {
    if (IsSceneLoaded(scene)) return Promise<>::Resolved();
    return SceneController::UnloadAllTransient().Then([scene] { return SceneController::LoadTransient(scene, false); });
}

}
