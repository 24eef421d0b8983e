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
    /// The place in the list of the app's scenes; -1 for others.
    int BuildIndex() const { return buildIndex; }
    /// Between the loaded and the unloaded event.
    bool IsLoaded() const { return isLoaded; }
    const std::vector<Ref<SceneObject>>& RootObjects() const { return roots; }

private:
    friend class SceneObject;
    friend class Scenes;

    std::string path;
    int buildIndex = -1;
    bool isLoaded = false, isAwake = false;
    std::vector<Ref<SceneObject>> roots;
};

/// The scenes that are loaded. One of them is active: new objects without a parent join it.
class Scenes {
public:
    static const Ref<Scene>& Active();
    static void SetActive(const Ref<Scene>& scene);
    static const std::vector<Ref<Scene>>& Loaded();

    /// An empty one, loaded at once.
    static Ref<Scene> Create(std::string name);
    /// In step 1 of the next frame.
    static void Unload(const Ref<Scene>& scene);

    static void MoveTo(const Ref<Scene>& scene, SceneObject& root);
    /// The object's root belongs to no scene that is ever unloaded.
    static void KeepAcrossScenes(SceneObject& object);

    /// After the objects of the scene are gone.
    static Event<Ref<Scene>>& Unloaded();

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

    /// The engine's part: step 1, and the end of everything.
    static void Step();
    static void UnloadAll();

private:
    static void UnloadNow(const Ref<Scene>& scene);
    /// The loaded ones and the one for what is kept.
    static std::vector<Ref<Scene>> All();
};

}
