#pragma once

#include "foundation/events/PromiseEvent.h"
#include "model/scenarios/Scenario.h"

namespace merivo {

struct ScenarioMilestone {
    std::string text;
    bool hasHint = false;
};

struct ScenarioStepEventData {
    Ref<ScenarioStep> scenarioStep;
    std::vector<ScenarioMilestone> milestones;
    int maxNumCorrect = 0;
};

/// Base of what is told about a scenario that runs.
class ScenarioEvent : public EventMessage {
    TYPE(ScenarioEvent, EventMessage)
};

class ScenarioStepEvent : public ScenarioEvent {
    TYPE(ScenarioStepEvent, ScenarioEvent)
public:
    explicit ScenarioStepEvent(ScenarioStepEventData data) : data(std::move(data)) {}
    const ScenarioStepEventData& Data() const { return data; }

private:
    ScenarioStepEventData data;
};

class ScenarioStepBuildEvent : public ScenarioStepEvent {
    TYPE(ScenarioStepBuildEvent, ScenarioStepEvent)
public:
    using ScenarioStepEvent::ScenarioStepEvent;
};

/// Asks for a scenario to be loaded.
class ScenarioLoadEvent : public PromiseEvent<> {
    TYPE(ScenarioLoadEvent, PromiseEvent<>)
public:
    explicit ScenarioLoadEvent(Ref<merivo::Scenario> scenario) : scenario(std::move(scenario)) {}
    const Ref<merivo::Scenario>& Scenario() const { return scenario; }

private:
    Ref<merivo::Scenario> scenario;
};

}
