/*
 * Gives places in the scene a chain of minigames and plays it when the learner starts the task
 * there. The settings find the nodes and, for each one spawned, draw a chain from the container
 * and hand it over before the node's own Spawn. The node plays that chain and finishes its task
 * with the result. The controller works on its own copy of the settings, so that its chain length
 * can change without touching anybody else's.
 */
#include "app/scenario/tasks/MinigameNode.h"

#include "app/scenario/scene/SceneContent.h"
#include "engine/log/Console.h"
#include "gui/SpriteCatalog.h"
#include "minigames/framework/Minigame.h"

namespace merivo {

void MinigameNode::Describe(TypeBuilder<MinigameNode>& type) { type.Refers(&MinigameNode::minigames); }

// An element whose IconName is "Quiz" gives "Minigame_Quiz"; null gives "Minigame_Generic".
std::string MinigameNode::GetNameForMinigameIcon(const Ref<MinigameElementBase>& element) {
    return "Minigame_" + (element ? element->IconName() : "Generic");
}

void MinigameNode::SetMinigameList(MinigameManager::Elements elements) {
    minigames = std::move(elements);
    // An empty list does replace the old one, but the icon stays as it was, as there is no first
    // element to take it from.
    if (minigames.empty()) return;
    SetTaskIcon(SpriteCatalog::GetSprite(GetNameForMinigameIcon(minigames.front())));
    if (Pin()) Pin()->SetIcon(TaskIcon());
}

void MinigameNode::OnTaskStarted() {
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log(Log::Class(GetType(), "Playing minigames."));
    MinigameManager::Play(minigames).Then(this, [this](bool isAllRight) {
        if (CurrentState() == TaskState::Playing) FinishTask(isAllRight); // else the run was left meanwhile
    });
}

void ModuleMinigameTaskSettings::Describe(TypeBuilder<ModuleMinigameTaskSettings>& type) {
    type.Field("identifiers", &ModuleMinigameTaskSettings::identifiers)
        .Field("minigameContainer", &ModuleMinigameTaskSettings::minigameContainer)
        .Field("chainLength", &ModuleMinigameTaskSettings::chainLength)
        .Field("randomizeOrder", &ModuleMinigameTaskSettings::randomizeOrder)
        .Field("useMinigameGUIButton", &ModuleMinigameTaskSettings::useMinigameGUIButton);
}

std::vector<Ref<ITask>> ModuleMinigameTaskSettings::FindTasks(const std::vector<std::string>& names) {
    auto container = Minigame::GetContainer(minigameContainer);
    // One selectable element is enough, even for a longer chain. With none, or without the
    // container, no tasks are returned and the error names the container.
    if (!container || std::ranges::none_of(container->elements, [](auto& each) {
            return MinigameContainerExtensions::IsSelectable(*each);
        })) {
        Console::Error("There are no minigames to play in '" + minigameContainer + "'.");
        return {};
    }
    auto nodes = SceneContent::GetAllTasks<MinigameNode>(names);
    // Copied one by one, because a vector of node references doesn't convert to a vector of ITask
    // references.
    return {nodes.begin(), nodes.end()};
}

void ModuleMinigameTaskSettings::Spawn(const Ref<ITask>& task, TaskSpawner&) {
    auto node = As<MinigameNode>(task);
    if (!node) return;
    MinigameManager::Elements chain;
    // With a chainLength of 3, GetNext is asked three times. With 0 or less the chain is empty,
    // and the node is spawned all the same.
    for (int i = 0; i < chainLength; i++)
        chain.push_back(randomizeOrder ? Minigame::Selector::Random(minigameContainer)->GetNext()
                                       : Minigame::Selector::Sequential(minigameContainer)->GetNext());
    node->SetMinigameList(std::move(chain));
    node->Spawn();
}

void MinigameSpawnController::Describe(TypeBuilder<MinigameSpawnController>& type) {
    type.Field("minigameChainLength", &MinigameSpawnController::minigameChainLength)
        .Field("minigameSettings", &MinigameSpawnController::minigameSettings)
        .Method("SetChainLength", &MinigameSpawnController::SetChainLength, {"length"});
}

void MinigameSpawnController::ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) {
    auto given = As<ModuleMinigameTaskSettings>(value);
    // The lines below read `given`, so they rely on RefuseSettings not returning.
    if (!given) RefuseSettings(value);
    minigameSettings = New<ModuleMinigameTaskSettings>(*given); // others may have the same
    minigameChainLength = given->chainLength;
    // The base class gets the copy, not `value`: SetChainLength later changes the very object that
    // was passed on.
    BaseClass::ApplyTaskSettings(minigameSettings);
}

// Places spawned before keep their chain, as its length is read when Spawn draws it. Before there
// are settings the number is just kept, and Created puts it into them.
void MinigameSpawnController::SetChainLength(int length) {
    minigameChainLength = length;
    if (minigameSettings) minigameSettings->chainLength = length;
}

void MinigameSpawnController::Created() {
    TaskSpawnControllerBase::Created();
    auto settings = minigameSettings ? minigameSettings : New<ModuleMinigameTaskSettings>();
    settings->spawnSettings = spawnSettings;
    // Has to come before ApplyTaskSettings, which reads the length back from the settings. With 3
    // here and 1 in the settings, the places get 3; the other way round, the 1 would overwrite the
    // 3.
    settings->chainLength = minigameChainLength;
    ApplyTaskSettings(settings);
}

}
