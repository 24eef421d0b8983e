#pragma once

#include "app/scenario/tasks/TaskSpawner.h"

namespace merivo {

class Camera;

/// A spawner that belongs to a scene, which says what it spawns. It waits for `StartActivity`.
class TaskSpawnControllerBase : public TaskSpawner {
    TYPE(TaskSpawnControllerBase, TaskSpawner)
    static void Describe(TypeBuilder<TaskSpawnControllerBase>& type);

public:
    /// Otherwise tasks come where the learner doesn't look.
    virtual bool CanSpawnTasksInSight() const { return canSpawnTasksInSight; }
    void SetCanSpawnTasksInSight(bool value) { canSpawnTasksInSight = value; }
    void ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) override;
    void EndActivity() { StopActivity(); }
    void OnResetSimulation() { ResetController(); }

    static bool IsPaused();
    static void SetIsPaused(bool value);

protected:
    void Created() override;
    void Started() override;
    bool MaySpawn(const ITask& task) const override;
    bool& PauseSwitch() const override;
    [[noreturn]] void RefuseSettings(const Ref<ModuleTaskSettings>& value) const;

    TaskSpawnSettings spawnSettings;

private:
    bool canSpawnTasksInSight = true;
    Ref<Camera> mainCam;
};

}
