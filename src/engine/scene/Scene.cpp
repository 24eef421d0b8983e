/*
 * Keeps the loaded scenes, the active one and a separate scene for objects that outlast the
 * others. Open lists a new scene, unloads the others if it is to be alone, lets its objects enter
 * and then tells the listeners. UnloadNow destroys the root objects while their scenes still count
 * as loaded, then takes the scenes off the list and sends the events. Hooks and listeners run in
 * between and may make objects or ask for scenes, so the order of these steps matters.
 */
#include "engine/scene/Scene.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "engine/time/AsyncOperation.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

struct State {
    std::vector<Ref<Scene>> loaded;
    // `kept` is not in `loaded`, so loading a scene alone passes it by.
    Ref<Scene> active, kept;
    Event<Ref<Scene>, LoadMode> sceneLoaded;
    Event<Ref<Scene>> sceneUnloaded;
    std::vector<Action<>> beforeFirst, afterFirst;
};
PerRun<State> state;

void RunOnce(std::vector<Action<>>& hooks) {
    // The list is emptied before the first call, so a hook that is added by another one waits for
    // the next Open.
    for (auto& hook : std::exchange(hooks, {})) Console::Guard(hook.Owner(), hook);
}

}

void Scene::Describe(TypeBuilder<Scene>& type) { type.Refers(&Scene::roots); }

// `Levels/Cave` answers to `levels/cave` and to `CAVE`. Without a slash, rfind gives npos, adding
// 1 wraps to 0, and the whole path is compared.
bool Scene::IsPathNamed(std::string_view path, std::string_view name) {
    return EqualsIgnoringCase(path, name) || EqualsIgnoringCase(path.substr(path.rfind('/') + 1), name);
}

const Ref<Scene>& Scenes::Active() {
    // An unload without a successor leaves no active scene. The first loaded one then takes over,
    // or a new empty one, so the caller gets a scene in either case.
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

Ref<Scene> Scenes::Find(std::string_view name) {
    auto found =
        std::ranges::find_if(state->loaded, [&](auto& scene) { return Scene::IsPathNamed(scene->path, name); });
    return found != state->loaded.end() ? *found : nullptr;
}

Ref<Scene> Scenes::Find(int buildIndex) {
    if (buildIndex < 0) return {}; // those that aren't in the list
    auto found = std::ranges::find(state->loaded, buildIndex, [](auto& scene) { return scene->buildIndex; });
    return found != state->loaded.end() ? *found : nullptr;
}

void Scenes::MoveTo(const Ref<Scene>& scene, SceneObject& root) {
    // Scenes hold roots, so a child is first cut from its parent and becomes a root itself.
    if (root.parent) root.SetParent(nullptr);
    if (root.scene == scene || !root.IsAlive()) return;
    root.Detach();
    root.Enter(scene);
}

void Scenes::KeepAcrossScenes(SceneObject& object) {
    if (!state->kept) {
        state->kept = New<Scene>();
        state->kept->SetName("Kept");
        // Awake but not marked as loaded, so SetActive refuses this scene.
        state->kept->isAwake = true;
    }
    // The whole tree goes along, not just the object that asked for it.
    MoveTo(state->kept, object.Root());
}

Event<Ref<Scene>, LoadMode>& Scenes::SceneLoaded() { return state->sceneLoaded; }
Event<Ref<Scene>>& Scenes::SceneUnloaded() { return state->sceneUnloaded; }
void Scenes::BeforeFirst(Action<> hook) { state->beforeFirst.push_back(std::move(hook)); }
void Scenes::AfterFirst(Action<> hook) { state->afterFirst.push_back(std::move(hook)); }

Ref<AsyncOperation> Scenes::Unload(const Ref<Scene>& scene) {
    return New<LaterCall>([scene] { UnloadNow({scene}); });
}

void Scenes::Open(const Ref<Scene>& scene, const std::vector<Ref<SceneObject>>& objects, LoadMode mode) {
    // Copied before the new scene joins the list, or it would be unloaded with the others.
    auto others = state->loaded;
    state->loaded.push_back(scene);
    scene->isAwake = true;
    if (mode == LoadMode::Alone) {
        UnloadNow(std::move(others), scene);
        Clock::BeginScene();
    }
    // The very first scene has no predecessor that could hand over to it in UnloadNow, so it
    // becomes active here.
    if (!state->active) state->active = scene;
    RunOnce(state->beforeFirst);
    SceneObject::EnterTogether(objects, scene);
    // Set after the objects have entered, so their created hooks still see IsLoaded as false,
    // while listeners to the event see true.
    scene->isLoaded = true;
    Console::Guard(scene, [&] { state->sceneLoaded.Invoke(scene, mode); });
    RunOnce(state->afterFirst);
}

void Scenes::UnloadNow(std::vector<Ref<Scene>> scenes, const Ref<Scene>& successor) {
    // Scenes that are gone already drop out here, so a second request to unload the same scene
    // does nothing.
    std::erase_if(scenes, [](auto& scene) { return !scene || !scene->isAwake; });
    // Hooks may make new objects in any of them; they go with the others.
    for (int count = 0;; count++) {
        // The search begins anew after each root, because a hook may have put an object into a
        // scene that was empty before.
        auto full = std::ranges::find_if(scenes, [](auto& scene) { return !scene->roots.empty(); });
        if (full == scenes.end()) break;
        Ref<SceneObject> next = (*full)->roots.front();
        // Counts the destroyed roots of all these scenes together, ordinary ones included; the
        // loop gives up after 1,000,001 of them.
        if (count > 1'000'000) {
            Console::Error("The end of " + next->Name() +
                           " brings new objects into a scene that is unloaded, without end.");
            break;
        }
        DestroyNow(next);
    }
    // All scenes are marked and delisted before the first event, so no listener finds one of them
    // still loaded, and a successor is already active if the old active scene was among them.
    for (auto& scene : scenes) {
        scene->isLoaded = scene->isAwake = false;
        std::erase(state->loaded, scene);
        if (state->active == scene) state->active = successor;
    }
    for (auto& scene : scenes) {
        Console::Guard(scene, [&] { state->sceneUnloaded.Invoke(scene); });
        // Comes after the scene's own event, so its listeners are handed a scene that this
        // function hasn't destroyed yet.
        DestroyNow(scene);
    }
}

void Scenes::UnloadAll() {
    UnloadNow(All());
    UnloadNow(All()); // listeners to the end of a scene may have asked for the active one
}

}
