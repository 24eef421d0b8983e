/*
 * Keeps per run what the loaded scenes hold and answers lookups from it by name, class, identifier
 * or character type. Regions, tasks and scene objects are entered in lists of their own. Points
 * are not: a region gathers its points when it is created, and point lookups walk the current
 * regions. So a region must have been registered before its points can be found. Narrowing the
 * current regions hides the points of the others, but leaves tasks, objects, navigation nodes and
 * the search for regions as they were.
 */
#include "app/scenario/scene/SceneContent.h"

#include "app/scenario/scene/ScenarioCameras.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"

namespace merivo {

namespace {

// An empty currentRegions stands for no choice, not for no regions; CurrentRegions turns it into
// all of them.
struct State {
    std::vector<Ref<SceneRegion>> regions, currentRegions;
    std::vector<Ref<ITask>> tasks;
    std::vector<Ref<SceneObject>> sceneObjects;
};
PerRun<State> state;

template <class T>
void AddOnce(std::vector<Ref<T>>& all, const Ref<T>& item) {
    // RegisteredSceneObject registers from both Created and Initialize, so the same object can
    // come twice and must be kept once.
    if (std::ranges::find(all, item) == all.end()) all.push_back(item);
}

/// The first whose object has this name in any case.
template <class T>
Ref<T> FindNamed(const std::vector<Ref<T>>& all, std::string_view name) {
    // An entry can be empty by now, so it is tested before its name is read.
    for (auto& each : all)
        if (each && EqualsIgnoringCase(each->Name(), name)) return each;
    return {};
}

template <class T>
Ref<T> OneOf(const std::vector<Ref<T>>& all) {
    return all.empty() ? nullptr : RandomElement(all);
}

}

void SceneContent::RegisterRegion(const Ref<SceneRegion>& region) {
    // Enters only the list of all regions. Once a choice has been made, a region that comes later
    // is not part of it until SetCurrentRegions is called again.
    state->regions.push_back(region);
    Console::Log(Log::Class(TypeOf<SceneContent>(), "Registered " + region->Name() + " scene region."));
}

void SceneContent::UnregisterRegion(const Ref<SceneRegion>& region) {
    std::erase(state->regions, region);
    // Must leave the choice as well, or point lookups would still walk it. When the last chosen
    // region goes, lookups fall back to all that remain.
    std::erase(state->currentRegions, region);
    Console::Log(Log::Class(TypeOf<SceneContent>(), "Unregistered " + region->Name() + " scene region."));
}

void SceneContent::RegisterTask(const Ref<ITask>& task) { AddOnce(state->tasks, task); }
void SceneContent::UnregisterTask(const Ref<ITask>& task) { std::erase(state->tasks, task); }
void SceneContent::RegisterSceneObject(const Ref<SceneObject>& object) {
    // Those that were never shown don't take their leave.
    std::erase_if(state->sceneObjects, [](auto& each) { return !each; });
    AddOnce(state->sceneObjects, object);
}
void SceneContent::UnregisterSceneObject(const Ref<SceneObject>& object) { std::erase(state->sceneObjects, object); }

const std::vector<Ref<SceneRegion>>& SceneContent::CurrentRegions() {
    return state->currentRegions.empty() ? state->regions : state->currentRegions;
}

std::vector<Ref<ITask>> SceneContent::GetAllTasks(const std::vector<std::string>& identifiers) {
    std::vector<Ref<ITask>> found;
    // The result follows the order in which tasks were registered, not that of the identifiers.
    for (auto& task : state->tasks)
        if (identifiers.empty() || std::ranges::find(identifiers, task->Identifier()) != identifiers.end())
            found.push_back(task);
    return found;
}

Ref<SceneObject> SceneContent::TryGetSceneObject(std::string_view identifier) {
    return FindNamed(state->sceneObjects, identifier);
}
Ref<ScenePoint> SceneContent::GetScenePoint(std::string_view name) { return FindNamed(GetAll<ScenePoint>(), name); }
Ref<CameraScenePoint> SceneContent::TryGetCameraPoint(std::string_view name) {
    return FindNamed(GetAll<CameraScenePoint>(), name);
}
Ref<VirtualCamera> SceneContent::MapViewCamera() {
    auto point = TryGetCameraPoint("MapView");
    return point ? point->GetCamera() : nullptr;
}
Ref<SceneRegion> SceneContent::TryGetRegion(std::string_view name) { return FindNamed(state->regions, name); }

std::vector<Ref<SceneSpawnPoint>> SceneContent::GetSpawnPoints(CharacterType characterType) {
    auto points = GetAll<SceneSpawnPoint>();
    // GetAll returned a new list, so erasing here takes nothing away from the regions.
    std::erase_if(points, [&](auto& point) { return !point->HasNpcType(characterType); });
    return points;
}

Ref<SceneSpawnPoint> SceneContent::TryGetSpawnPoint(CharacterType characterType) {
    return OneOf(GetSpawnPoints(characterType));
}
Ref<NavigationNode> SceneContent::GetNavNode(std::string_view alias) { return OneOf(GetNavNodes(alias)); }
std::vector<Ref<NavigationNode>> SceneContent::GetNavNodes(std::string_view alias) {
    return NavigationNodes::FindNodesByAlias(alias);
}

void SceneContent::SetCurrentRegions(const std::vector<std::string>& names) {
    std::vector<Ref<SceneRegion>> wanted;
    for (auto& name : names) {
        // An unknown name costs a warning and is left out: for "Shop" and "Attic" with only "Shop"
        // registered, the choice is "Shop" alone.
        if (auto region = TryGetRegion(name)) wanted.push_back(region);
        else Console::Warning("Could not find region '" + name + "'");
    }
    state->currentRegions = names.empty() ? state->regions : wanted;
    for (auto& region : state->currentRegions) Console::Log("Current region set: " + region->Name());
}

void SceneRegion::Describe(TypeBuilder<SceneRegion>& type) { type.Refers(&SceneRegion::points); }

// Points are kept as components because GetAll of the region compares their exact type, which the
// bare interface does not offer.
void SceneRegion::Created() {
    SceneContent::RegisterRegion(this);
    for (auto& point : Host().FindAllBelow<IScenePoint>())
        if (auto component = As<Component>(point)) points.push_back(component);
}

void SceneSpawnPoint::Describe(TypeBuilder<SceneSpawnPoint>& type) {
    type.Implements<IScenePoint>().Field("characterTypes", &SceneSpawnPoint::characterTypes);
}

bool SceneSpawnPoint::HasNpcType(CharacterType characterType) const {
    return std::ranges::find(characterTypes, characterType) != characterTypes.end();
}

void CameraScenePoint::Describe(TypeBuilder<CameraScenePoint>& type) {
    type.Implements<IScenePoint>().Refers(&CameraScenePoint::vCam).Method("Activate", &CameraScenePoint::Activate);
}

void CameraScenePoint::Created() {
    // Uses the camera the object already has, or adds one, so that vCam is set before
    // CameraManager is told of it. Destroyed takes the same camera out again.
    vCam = Host().GetOrAddComponent<VirtualCamera>();
    CameraManager::AddCamera(vCam);
}
void CameraScenePoint::Destroyed() { CameraManager::RemoveCamera(vCam); }
void CameraScenePoint::Activate() { CameraManager::SwitchCamera(vCam->Name()); }

}
