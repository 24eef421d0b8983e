/*
 * Gives spawners in scenes settings from their own fields, a pause switch apart from that of other
 * spawners, and a check that can keep tasks from appearing in view. The countdown of the base
 * class consults the switch and the check.
 */
#include "app/scenario/tasks/TaskSpawnControllerBase.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"

namespace merivo {

static PerRun<bool> areControllersPaused;

void TaskSpawnControllerBase::Describe(TypeBuilder<TaskSpawnControllerBase>& type) {
    type.Refers(&TaskSpawnControllerBase::mainCam)
        .Field("spawnSettings", &TaskSpawnControllerBase::spawnSettings)
        .Field("canSpawnTasksInSight", &TaskSpawnControllerBase::canSpawnTasksInSight)
        .Method("StartActivity", &TaskSpawnControllerBase::StartActivity)
        .Method("EndActivity", &TaskSpawnControllerBase::EndActivity)
        .Method("ResetController", &TaskSpawnControllerBase::ResetController)
        .Method("OnResetSimulation", &TaskSpawnControllerBase::OnResetSimulation);
}

bool TaskSpawnControllerBase::IsPaused() { return *areControllersPaused; }
void TaskSpawnControllerBase::SetIsPaused(bool value) { *areControllersPaused = value; }
// Returned by reference because `ResetController` clears it. The switch is shared, so resetting
// one controller resumes the others that use it too.
bool& TaskSpawnControllerBase::PauseSwitch() const { return *areControllersPaused; }

void TaskSpawnControllerBase::ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) {
    // `value` must not be null. This copy keeps the field in line with the settings that the base
    // class runs on.
    spawnSettings = value->spawnSettings;
    BaseClass::ApplyTaskSettings(value);
}

void TaskSpawnControllerBase::Created() {
    BaseClass::Created();
    auto settings = New<ModuleTaskSettings>();
    settings->spawnSettings = spawnSettings;
    // Names the base version explicitly, so an override in a subclass is not handed these plain
    // settings.
    BaseClass::ApplyTaskSettings(settings);
}

void TaskSpawnControllerBase::Started() { mainCam = Camera::Main(); }

void TaskSpawnControllerBase::RefuseSettings(const Ref<ModuleTaskSettings>& value) const {
    throw InvalidCastException(ToText() + " has no use for " + (value ? value->GetType().Name() : "no settings") + ".");
}

bool TaskSpawnControllerBase::MaySpawn(const ITask& task) const {
    auto object = task.GetSceneObject();
    // Without a camera or a place in the scene there is nothing to project, so the task may come.
    if (CanSpawnTasksInSight() || !mainCam || !object) return true;
    auto point = mainCam->WorldToViewport(object->Position());
    // A negative z lies behind the camera, so (0.5, 0.5, -2) is allowed although x and y are
    // within the picture.
    return point.x < 0 || point.x > 1 || point.y < 0 || point.y > 1 || point.z < 0;
}

}
