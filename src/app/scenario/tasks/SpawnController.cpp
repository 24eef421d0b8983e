/*
 * Lets a spawner in a scene hold a task back while its place is in the main camera's picture, and
 * exposes the fields and methods that others may use by name.
 */
#include "app/scenario/tasks/SpawnController.h"

#include "engine/drawing/Camera.h"

namespace merivo {

void TaskSpawnControllerBase::Describe(TypeBuilder<TaskSpawnControllerBase>& type) {
    type.Field("spawnSettings", &TaskSpawnControllerBase::spawnSettings)
        .Field("canSpawnTasksInSight", &TaskSpawnControllerBase::canSpawnTasksInSight)
        .Method("StartActivity", &TaskSpawnControllerBase::StartActivity)
        .Method("EndActivity", &TaskSpawnControllerBase::EndActivity)
        .Method("ResetController", &TaskSpawnControllerBase::ResetController);
}

bool TaskSpawnControllerBase::MaySpawn(const ITask& task) const {
    auto camera = Camera::Main();
    auto object = task.GetSceneObject();
    if (canSpawnTasksInSight || !camera || !object) return true;
    // Both edges count as in sight: (0.5, 1, 3) is refused, while (1.2, 0.5, 3) lies beside the
    // picture and is allowed.
    auto point = camera->WorldToViewport(object->Position());
    return point.x < 0 || point.x > 1 || point.y < 0 || point.y > 1 || point.z < 0;
}

}
