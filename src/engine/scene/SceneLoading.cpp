/*
 * Brings a scene in over several frames. A name or build index is turned into a place, an
 * operation reads the document there in slices of 8 ms, and the finished trees then enter a new
 * scene in a single step. Each call of the work opens, reads or waits, and the last one hands over
 * the roots and lets the reader go. One flag, shared by all loadings, notes that a large scene has
 * woken.
 */
#include "engine/scene/SceneLoading.h"

#include "engine/log/Console.h"
#include "engine/resources/AssetBundle.h"
#include "engine/resources/Resources.h"
#include "engine/time/Clock.h"

namespace merivo {

/// What a frame can spare, so that a loading screen keeps moving.
constexpr double secondsPerFrame = 0.008;
/// To wake so many components takes as long again.
constexpr size_t many = 200;
static bool hasWokenMany = false;

void SceneList::Describe(TypeBuilder<SceneList>& type) { type.Field("scenes", &SceneList::scenes); }

SceneLoading::SceneLoading(Place place, LoadMode mode) : place(std::move(place)), mode(mode) {
    // The parameter has been moved from, so the member is meant. It is declared before the reader
    // and keeps the bundle alive as long as the reader points to its assets.
    auto& [path, index, bundle] = this->place;
    reader.emplace(path, bundle ? &bundle->Assets() : nullptr);
    Start();
}

bool SceneLoading::Work() {
    const double end = Clock::RealTime() + secondsPerFrame;
    if (!std::exchange(isOpen, true)) Open();
    if (!isRead) {
        // Opening has already used part of the frame, so only the rest is passed on.
        isRead = !reader->Continue(end - Clock::RealTime());
        progress = 0.9f * reader->Progress();
        isLarge = isRead && reader->CountComponents() > many;
        if (isLarge) return false; // waking has a frame of its own
    }
    if (!isRead || isHeld) return false;

    scene = New<Scene>();
    scene->path = place.path;
    scene->buildIndex = place.buildIndex;
    // "Levels/Cave" gives "Cave"; without a slash, npos + 1 wraps to 0 and the whole path is the
    // name.
    scene->SetName(place.path.substr(place.path.rfind('/') + 1));
    Scenes::Open(scene, reader->TakeRoots(), mode);
    hasWokenMany |= isLarge;
    // The roots have been taken by now; else the reader would destroy them as it goes.
    reader.reset();
    Resources::UnloadUnused();
    return true;
}

bool SceneLoading::HasTakenTheFrame() { return std::exchange(hasWokenMany, false); }

/// Else nobody would hear of a slip before somebody wants that scene.
static void ReportMissingScenes() {
    if (auto list = Resources::Load<SceneList>("Config/Scenes"))
        for (auto& path : list->scenes)
            if (!Resources::HasText(path))
                Console::Error("Config/Scenes names the scene " + path + ", which is missing.");
}

void SceneLoading::Open() {
    if (Scenes::Loaded().empty()) ReportMissingScenes();
    auto json = place.bundle ? place.bundle->SceneText() : Resources::LoadText(place.path);
    if (json) reader->Begin(*json);
    else Console::Error("The scene " + place.path + " is missing.");
}

static std::optional<SceneLoading::Place> FindPlace(std::string_view name) {
    auto isMeant = [&](auto& path) { return Scene::IsPathNamed(path, name); };
    if (auto list = Resources::Load<SceneList>("Config/Scenes")) {
        auto found = std::ranges::find_if(list->scenes, isMeant);
        if (found != list->scenes.end())
            return SceneLoading::Place{*found, static_cast<int>(found - list->scenes.begin()), {}};
    }
    // The package was asked first, so its scene wins over one of the same name in a bundle.
    for (auto& bundle : AssetBundle::Loaded())
        for (auto& path : bundle->ScenePaths())
            if (isMeant(path)) return SceneLoading::Place{path, -1, bundle};
    return {};
}

bool Scenes::Has(std::string_view name) { return FindPlace(name).has_value(); }

Ref<SceneLoading> Scenes::Load(int buildIndex, LoadMode mode) {
    auto list = Resources::Load<SceneList>("Config/Scenes");
    if (!list || buildIndex < 0 || buildIndex >= std::ssize(list->scenes))
        throw ArgumentOutOfRangeException("buildIndex", "There is no scene " + std::to_string(buildIndex) + ".");
    return New<SceneLoading>(SceneLoading::Place{list->scenes[buildIndex], buildIndex, {}}, mode);
}

Ref<SceneLoading> Scenes::Load(std::string_view name, LoadMode mode) {
    if (auto place = FindPlace(name)) return New<SceneLoading>(*std::move(place), mode);
    throw ArgumentException("There is no scene \"" + std::string(name) + "\" in the package or a loaded bundle.",
                            "name");
}

}
