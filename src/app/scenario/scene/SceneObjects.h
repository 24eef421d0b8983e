/*
 * Declares two components that change a scene without being called by a flow: one is driven by
 * trigger contacts, the other by module events. Both act on what they were configured with, the
 * first on a list of doors, the second on its own object.
 */
#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/scenario/scene/TwoStateObject.h"
#include "engine/physics/TriggerHandlers.h"

namespace merivo {

/// Opens doors for whoever comes near.
class DoorController final : public Component, public ITriggerEnter, public ITriggerExit {
    TYPE(DoorController, Component)
    static void Describe(TypeBuilder<DoorController>& type);

public:
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void OnTriggerExit(const Ref<Collider>& other) override;
    bool CanUseDoor(const Collider& other) const;

private:
    std::vector<Ref<TwoStateObject>> doors;
    bool allowPlayerToOpen = false;
    // How many of those that may use the doors are inside the trigger now; the doors go back only
    // when it reaches zero.
    int vicinityCount = 0;
};

enum class ScenarioSceneObjectEnablerBehaviour { Enable = 0, Disable = 1 };

/// Switches its object on or off for as long as a scenario runs.
class ScenarioSceneObjectEnabler final : public Component {
    TYPE(ScenarioSceneObjectEnabler, Component)
    static void Describe(TypeBuilder<ScenarioSceneObjectEnabler>& type);

protected:
    void Created() override;

private:
    void HandleStarted(const ModuleEvent::Started& message) { Switch(*message.Scenario(), true); }
    void HandleEnded(const ModuleEvent::Ended& message) { Switch(*message.Scenario(), false); }
    void Switch(const Scenario& scenario, bool isRunning);

    ScenarioSceneObjectEnablerBehaviour onModuleStart = ScenarioSceneObjectEnablerBehaviour::Enable;
    // While this is true, scenarioIds is not looked at.
    bool affectsAllScenarios = true;
    std::vector<int> scenarioIds;
};

}
