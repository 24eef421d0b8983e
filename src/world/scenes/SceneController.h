#pragma once

#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"
#include "engine/scene/SceneLoading.h"

namespace merivo {

/// A scene as callers name it: by its build index, or by its name in any case.
class SceneKey {
public:
    SceneKey(int buildIndex) : buildIndex(buildIndex) {}
    SceneKey(std::string name) : name(std::move(name)) {}
    SceneKey(const char* name) : name(name) {}

    bool IsFor(const Scene& scene) const;
    Ref<Scene> Find() const { return name ? Scenes::Find(*name) : Scenes::Find(buildIndex); }
    /// Of a scene that comes with the content, unless it is there already.
    Promise<> BringBundle() const;
    Ref<SceneLoading> Load() const;
    std::string ToText() const { return name ? *name : std::to_string(buildIndex); }

private:
    int buildIndex = -1;
    std::optional<std::string> name; ///< an empty one is that of no scene
};

/// Which of the loaded scenes stay for the whole run, and which give way to others.
class SceneRecord {
public:
    enum class Kind { Permanent, Transient };

    void Add(const Ref<Scene>& scene, Kind kind);
    void Remove(const Ref<Scene>& scene);
    Ref<Scene> Find(const SceneKey& key) const;
    const std::vector<Ref<Scene>>& Transient() const { return transient; }
    /// The permanent ones first.
    std::vector<Ref<Scene>> All() const;

private:
    std::vector<Ref<Scene>> permanent, transient;
};

/// Loads scenes beside those that are there, and unloads them.
class SceneController final : public Lowlander<SceneController> {
    TYPE(SceneController, Lowlander<SceneController>)
public:
    bool IsTransient() const override { return false; }

    // One that is recorded already isn't loaded again.
    static Promise<> LoadPermanent(const SceneKey& scene) { return Load(scene, SceneRecord::Kind::Permanent, false); }
    /// The other transient scenes go when it is there, if asked for.
    static Promise<> LoadTransient(const SceneKey& scene, bool replaceAllTransientScenes) {
        return Load(scene, SceneRecord::Kind::Transient, replaceAllTransientScenes);
    }
    static Promise<> Unload(const SceneKey& scene);
    static Promise<> UnloadAllTransient();

    /// Only for recorded ones.
    static void SetActive(const SceneKey& scene);
    static bool IsSceneLoaded(const SceneKey& scene) { return Self()->record.Find(scene) != nullptr; }
    static void AddPermanent(const Ref<Scene>& scene) { Self()->record.Add(scene, SceneRecord::Kind::Permanent); }
    static void AddTransient(const Ref<Scene>& scene) { Self()->record.Add(scene, SceneRecord::Kind::Transient); }
    static std::vector<Ref<Scene>> GetLoadedScenes() { return Self()->record.All(); }

    static bool IsLoading() { return Self()->isLoading; }
    /// From 0 to 1, of the load that began last; 0 when none runs.
    static float CurrentLoadingProgress();

protected:
    void OnAwake() override;

private:
    static Promise<> Load(const SceneKey& scene, SceneRecord::Kind kind, bool replacesOthers);
    Promise<> Bring(const SceneKey& scene, SceneRecord::Kind kind);
    Promise<> Unload(const Ref<Scene>& scene);

    SceneRecord record;
    Ref<SceneLoading> currentLoadingOperation;
    bool isLoading = false;
};

/// The older form: it unloads the other transient scenes first.
class [[deprecated("SceneLoadingManager is deprecated. Use SceneController in core_loading.")]] SceneLoadingManager {
public:
    static Promise<> LoadPermanent(const SceneKey& scene);
    static Promise<> LoadTransient(const SceneKey& scene);
    static Promise<> Unload(const SceneKey& scene) { return SceneController::Unload(scene); }
    static void MakeScenePermanent(const Ref<Scene>& scene) { SceneController::AddPermanent(scene); }
    static void MakeSceneTransient(const Ref<Scene>& scene) { SceneController::AddTransient(scene); }
    static bool IsSceneLoaded(const SceneKey& scene) { return SceneController::IsSceneLoaded(scene); }
    static void SetActive(const SceneKey& scene) { SceneController::SetActive(scene); }
};

}
