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

/// Gives places their quizzes out of a container. Without an identifier it takes all places.
class ModuleMinigameTaskSettings final : public ModuleTaskSettings {
    TYPE(ModuleMinigameTaskSettings, ModuleTaskSettings)
public:
    std::vector<Ref<ITask>> FindTasks() override;
    void Spawn(const Ref<ITask>& task, TaskSpawner& spawner) override;

    std::string minigameContainer;
    int chainLength = 1; ///< how many a place gets
    bool randomizeOrder = true;
};

class MinigameSpawnController final : public TaskSpawnControllerBase {
    TYPE(MinigameSpawnController, TaskSpawnControllerBase)
    static void Describe(TypeBuilder<MinigameSpawnController>& type);

public:
    /// Only those for quizzes.
    void ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) override;
    /// How many the next places get.
    void SetChainLength(int length) { minigameSettings->chainLength = length; }

protected:
    void Created() override;

private:
    Ref<ModuleMinigameTaskSettings> minigameSettings;
    std::string minigameContainer;
    int minigameChainLength = 3;
    bool randomizeOrder = true;
};

}
