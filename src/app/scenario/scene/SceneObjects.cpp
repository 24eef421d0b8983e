/*
 * Lets props react to who is near and to whether a scenario runs. A door controller counts those
 * in its trigger and passes their coming and going on to its two-state doors. The enabler
 * subscribes when it is created and sets its object active or inactive at each start and end.
 */
#include "app/scenario/scene/SceneObjects.h"

#include "foundation/events/EventBus.h"

namespace merivo {

void DoorController::Describe(TypeBuilder<DoorController>& type) {
    type.Implements<ITriggerEnter, ITriggerExit>()
        .Field("doors", &DoorController::doors)
        .Field("allowPlayerToOpen", &DoorController::allowPlayerToOpen);
}

bool DoorController::CanUseDoor(const Collider& other) const {
    auto& tag = other.Host().Tag();
    return tag == "Npc" || (allowPlayerToOpen && tag == "Player");
}

void DoorController::OnTriggerEnter(const Ref<Collider>& other) {
    if (!CanUseDoor(*other)) return;
    vicinityCount++;
    for (auto& door : doors)
        if (door) door->MoveToActiveState();
}

void DoorController::OnTriggerExit(const Ref<Collider>& other) {
    // Applies the same test as on entry, so the count stays balanced. With two Npcs inside, the
    // first to leave makes it 1 and the doors stay open; the second makes it 0 and they close.
    if (!CanUseDoor(*other) || --vicinityCount > 0) return;
    for (auto& door : doors)
        if (door) door->MoveToDefaultState();
}

void ScenarioSceneObjectEnabler::Describe(TypeBuilder<ScenarioSceneObjectEnabler>& type) {
    type.Field("onModuleStart", &ScenarioSceneObjectEnabler::onModuleStart)
        .Field("affectsAllScenarios", &ScenarioSceneObjectEnabler::affectsAllScenarios)
        .Field("scenarioIds", &ScenarioSceneObjectEnabler::scenarioIds);
}

void ScenarioSceneObjectEnabler::Created() {
    EventBus::Subscribe(Bind<&ScenarioSceneObjectEnabler::HandleStarted>(this));
    EventBus::Subscribe(Bind<&ScenarioSceneObjectEnabler::HandleEnded>(this));
}

void ScenarioSceneObjectEnabler::Switch(const Scenario& scenario, bool isRunning) {
    bool isMeant = affectsAllScenarios || std::ranges::find(scenarioIds, scenario.id) != scenarioIds.end();
    bool enables = onModuleStart == ScenarioSceneObjectEnablerBehaviour::Enable;
    Host().SetActive((isMeant == isRunning) == enables);
}

}
