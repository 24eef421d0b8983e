#include "engine/scene/Scene.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

namespace {

struct State {
    std::vector<Ref<Scene>> loaded, leaving;
    Ref<Scene> active, kept;
    Event<Ref<Scene>> unloaded;
};
PerRun<State> state;

}

void Scene::Describe(TypeBuilder<Scene>& type) { type.Refers(&Scene::roots); }

const Ref<Scene>& Scenes::Active() {
    if (!state->active) {
        if (state->loaded.empty()) Create("Main");
        state->active = state->loaded.front();
    }
    return state->active;
}

void Scenes::SetActive(const Ref<Scene>& scene) {
    if (!scene || !scene->IsLoaded()) throw ArgumentException("The scene is not loaded.", "scene");
    state->active = scene;
}

const std::vector<Ref<Scene>>& Scenes::Loaded() { return state->loaded; }

std::vector<Ref<Scene>> Scenes::All() {
    std::vector<Ref<Scene>> all = state->loaded;
    if (state->kept) all.push_back(state->kept);
    return all;
}

Ref<Scene> Scenes::Create(std::string name) {
    auto scene = New<Scene>();
    scene->path = name;
    scene->SetName(std::move(name));
    scene->isLoaded = scene->isAwake = true;
    state->loaded.push_back(scene);
    return scene;
}

void Scenes::Unload(const Ref<Scene>& scene) { state->leaving.push_back(scene); }

void Scenes::MoveTo(const Ref<Scene>& scene, SceneObject& root) {
    if (root.parent) root.SetParent(nullptr);
    if (root.scene == scene) return;
    root.Detach();
    root.Enter(scene);
}

void Scenes::KeepAcrossScenes(SceneObject& object) {
    if (!state->kept) {
        state->kept = New<Scene>();
        state->kept->SetName("Kept");
        state->kept->isAwake = true;
    }
    MoveTo(state->kept, object.Root());
}

Event<Ref<Scene>>& Scenes::Unloaded() { return state->unloaded; }

void Scenes::UnloadNow(const Ref<Scene>& scene) {
    if (!scene || !scene->isAwake) return;
    // Hooks may make new objects; they go with the others.
    while (!scene->roots.empty()) DestroyNow(Ref<SceneObject>(scene->roots.front()));
    scene->isLoaded = scene->isAwake = false;
    std::erase(state->loaded, scene);
    if (state->active == scene) state->active = nullptr;
    try {
        state->unloaded.Invoke(scene);
    } catch (...) {
        Console::Exception(std::current_exception(), scene);
    }
    DestroyNow(scene);
}

void Scenes::Step() {
    for (auto& scene : std::exchange(state->leaving, {})) UnloadNow(scene);
}

void Scenes::UnloadAll() {
    while (!state->loaded.empty()) UnloadNow(Ref<Scene>(state->loaded.back()));
    UnloadNow(state->kept);
}

}
