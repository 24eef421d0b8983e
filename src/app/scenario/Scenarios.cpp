#include "app/scenario/Scenarios.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/nodes/ScenarioNodes.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "app/scenario/scene/SceneObjects.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/FindTaskManager.h"

namespace merivo {

void AddScenarios() {
    AddScenarioNodes();

    Types::Add<AdvanceNavNode>();
    Types::Add<CameraEffects>();
    Types::Add<CameraScenePoint>();
    Types::Add<CharacterManager>();
    Types::Add<Disorder>();
    Types::Add<DoorController>();
    Types::Add<FindTaskManager>();
    Types::Add<ModuleManager>();
    Types::Add<PerfectDialogueStreakBonusCatcher>();
    Types::Add<RegisteredSceneObject>();
    Types::Add<ScenarioSceneObjectEnabler>();
    Types::Add<ScenePoint>();
    Types::Add<SceneRegion>();
    Types::Add<SceneSpawnPoint>();
    Types::Add<ScoreManager>();
    Types::Add<TaskNpc>();
    Types::Add<TwoStateObject>();
    Types::Add<VirtualCharacterManager>();
}

}
