#pragma once

#include "engine/events/Event.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// A tree of objects that comes and goes as a whole.
class Scene : public Object {
    TYPE(Scene, Object)
    static void Describe(TypeBuilder<Scene>& type);

public:
    const std::string& Path() const { return path; }
    /// The name is the last part of the path. People write both in any case.
    static bool IsPathNamed(std::string_view path, std::string_view name);
    /// The place in the list of the package's scenes; -1 for others.
    int BuildIndex() const { return buildIndex; }
    /// Between the loaded and the unloaded event.
    bool IsLoaded() const { return isLoaded; }
    const std::vector<Ref<SceneObject>>& RootObjects() const { return roots; }

private:
    friend class SceneObject;
    friend class Scenes;
    friend class SceneLoading;

    std::string path;
    int buildIndex = -1;
    bool isLoaded = false, isAwake = false;
    std::vector<Ref<SceneObject>> roots;
};

class AsyncOperation;
class SceneLoading;

/// A scene loaded alone takes the place of all others, but for what is kept across scenes.
enum class LoadMode { Alone, Additive };

/// The scenes that are loaded. One of them is active: new objects without a parent join it.
class Scenes {
public:
    static const Ref<Scene>& Active();
    static void SetActive(const Ref<Scene>& scene);
    static const std::vector<Ref<Scene>>& Loaded();

    /// By name or path, in any case; none when it isn't loaded.
    static Ref<Scene> Find(std::string_view name);
    static Ref<Scene> Find(int buildIndex);

    /// Whether the package or a loaded bundle has one of that name.
    static bool Has(std::string_view name);
    /// One of those. It comes in step 1 of a later frame.
    static Ref<SceneLoading> Load(std::string_view name, LoadMode mode = LoadMode::Alone);
    static Ref<SceneLoading> Load(int buildIndex, LoadMode mode = LoadMode::Alone);
    /// In step 1 of the next frame.
    static Ref<AsyncOperation> Unload(const Ref<Scene>& scene);
    /// An empty one, loaded at once.
    static Ref<Scene> Create(std::string name);

    static void MoveTo(const Ref<Scene>& scene, SceneObject& root);
    /// The object's root belongs to no scene that is ever unloaded.
    static void KeepAcrossScenes(SceneObject& object);

    /// After all created hooks of the scene, and before any start hook.
    static Event<Ref<Scene>, LoadMode>& SceneLoaded();
    /// After the objects of the scene are gone.
    static Event<Ref<Scene>>& SceneUnloaded();

    // For what must run once, around the load of the first scene. Each call stands for itself: one that throws is
    // logged.
    /// The scene is there and active, but empty.
    static void BeforeFirst(Action<> hook);
    /// After its loaded event.
    static void AfterFirst(Action<> hook);

    /// Active objects of all loaded scenes.
    template <class T>
    static Ref<T> FindActive() {
        for (auto& scene : All())
            for (auto& root : scene->roots)
                if (auto found = root->FindBelow<T>()) return found;
        return {};
    }
    template <class T>
    static std::vector<Ref<T>> FindAllActive(Inactive inactive = Inactive::Skip) {
        std::vector<Ref<T>> found;
        for (auto& scene : All())
            for (auto& root : scene->roots) root->CollectBelow<T>(found, inactive);
        return found;
    }

    /// The engine's part: the end of everything.
    static void UnloadAll();

private:
    friend class SceneLoading;
    static void Open(const Ref<Scene>& scene, const std::vector<Ref<SceneObject>>& objects, LoadMode mode);
    static void UnloadNow(std::vector<Ref<Scene>> scenes, const Ref<Scene>& successor = {});
    /// The loaded ones and the one for what is kept.
    static std::vector<Ref<Scene>> All();
};

}
