#pragma once

#include "app/scenario/tasks/Task.h"
#include "foundation/logging/Log.h"

namespace merivo {

enum class TaskSpawnLogic { OnCooldown = 0, AtIntervals = 1, AllAtStart = 2, OnlyOnCommand = 3, Override = 4 };

/// When tasks come into play.
struct TaskSpawnSettings {
    static void Describe(TypeBuilder<TaskSpawnSettings>& type);
    std::string taskIdentifier;
    TaskSpawnLogic spawnLogic = TaskSpawnLogic::OnCooldown;
    // In seconds.
    int spawnCooldown = 20, firstSpawnDelay = 5;
    std::vector<int> spawnIntervals; ///< since the start of the activity, ascending
    int maxTaskCount = 6;            ///< at once; 0: as many as there are
};

class TaskSpawner;

/// What a spawner brings into play, and how.
class ModuleTaskSettings : public Shared {
    TYPE(ModuleTaskSettings, Shared)
public:
    /// Those that the scenes have under these names; without any, all that such settings are for.
    virtual std::vector<Ref<ITask>> FindTasks(const std::vector<std::string>& names);
    /// Of those that a spawner finds by itself.
    virtual std::vector<std::string> Identifiers() const { return {spawnSettings.taskIdentifier}; }
    virtual void Spawn(const Ref<ITask>& task, TaskSpawner& spawner);
    /// See `TaskSpawner`.
    virtual std::vector<TaskState> RefillTaskStates() const { return {TaskState::Finished, TaskState::Inactive}; }

    TaskSpawnSettings spawnSettings;
    std::string onClickedScoreDefinition; ///< given to every task, unless empty
};

/// Brings the tasks of a kind into play, in shuffled order, and again once they were done.
class TaskSpawner : public Component {
    TYPE(TaskSpawner, Component)
    static void Describe(TypeBuilder<TaskSpawner>& type);

public:
    /// Stops the countdowns of all. Controllers in scenes have a switch of their own.
    static bool IsPaused();
    static void SetIsPaused(bool value);

    virtual void ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) { settings = value; }
    /// Adds what the settings find. Without any tasks it does so at the start.
    virtual void SetTasks(const std::vector<std::string>& identifiers) {
        SetTaskList(settings->FindTasks(identifiers));
    }
    void SetTaskList(const std::vector<Ref<ITask>>& tasks) {
        allTasks.insert(allTasks.end(), tasks.begin(), tasks.end());
    }
    void StartActivity();
    /// What is in play stays there.
    void StopActivity() { isActive = false; }
    /// What is in play goes.
    void ResetController();

    virtual void SpawnTask(const Ref<ITask>& task);
    bool CanSpawn() const;
    DebugLevel DebugFilter() const { return debugFilter; }
    std::vector<Ref<ITask>> GetActiveTasks() const;
    /// In which tasks may have their next turn.
    virtual std::vector<TaskState> RefillTaskStates() const;

protected:
    void Created() override;
    void Update() override;
    /// Whether this is the moment for it.
    virtual bool MaySpawn(const ITask&) const { return true; }
    virtual bool& PauseSwitch() const;

private:
    void Write(const std::string& text) const;
    void Refuse(const std::string& reason) const;
    Ref<ITask> FindNext() const;
    void Refill();
    /// Until the next one; none after the last.
    std::optional<float> NextCountdown() const;

    DebugLevel debugFilter = DebugLevel::Info;
    Ref<ModuleTaskSettings> settings;
    std::vector<Ref<ITask>> allTasks, taskQueue;
    float currentSpawnCountdown = 0;
    int intervalStep = 0;
    bool isActive = false;
};

}
