#pragma once

#include "app/scenario/minigames/MinigameManager.h"
#include "app/scenario/tasks/TaskNode.h"
#include "app/scenario/tasks/TaskSpawnControllerBase.h"

namespace merivo {

/// A place where the learner plays quizzes.
class MinigameNode final : public TaskNode {
    TYPE(MinigameNode, TaskNode)
    static void Describe(TypeBuilder<MinigameNode>& type);

public:
    /// The pin shows what kind the first one is.
    void SetMinigameList(MinigameManager::Elements elements);
    /// In the `SpriteCatalog`.
    static std::string GetNameForMinigameIcon(const Ref<MinigameElementBase>& element);

protected:
    void OnTaskStarted() override;

private:
    MinigameManager::Elements minigames;
};

/// Gives places their quizzes out of a container.
class ModuleMinigameTaskSettings final : public ModuleTaskSettings {
    TYPE(ModuleMinigameTaskSettings, ModuleTaskSettings)
    static void Describe(TypeBuilder<ModuleMinigameTaskSettings>& type);

public:
    std::vector<Ref<ITask>> FindTasks(const std::vector<std::string>& names) override;
    std::vector<std::string> Identifiers() const override {
        return takesAllPlaces ? std::vector<std::string>() : ModuleTaskSettings::Identifiers();
    }
    void Spawn(const Ref<ITask>& task, TaskSpawner& spawner) override;

    std::vector<std::string> identifiers; ///< for others that read this; `spawnSettings` names the places
    std::string minigameContainer;
    int chainLength = 1; ///< how many a place gets
    bool randomizeOrder = true;
    bool useMinigameGUIButton = false; ///< for others that read this
    bool takesAllPlaces = false;       ///< for flows, which can't name them
};

class MinigameSpawnController final : public TaskSpawnControllerBase {
    TYPE(MinigameSpawnController, TaskSpawnControllerBase)
    static void Describe(TypeBuilder<MinigameSpawnController>& type);

public:
    /// Only those for quizzes.
    void ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) override;
    /// How many the next places get.
    void SetChainLength(int length);

protected:
    void Created() override;

private:
    int minigameChainLength = 3; ///< in place of the one in the settings
    Ref<ModuleMinigameTaskSettings> minigameSettings;
};

}
