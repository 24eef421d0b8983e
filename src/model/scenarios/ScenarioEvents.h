/*
 * Passes a step with its milestones, or a scenario to load, on to whoever handles the event.
 * ScenarioEvent gives the others their scope and nothing more: Step derives from EventMessage and
 * Load from PromiseEvent<>, not from ScenarioEvent, so neither converts to it.
 */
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

/// What is told about scenarios.
class ScenarioEvent : public EventMessage {
    TYPE(ScenarioEvent, EventMessage)
public:
    class Step;
    class Load;
};

class ScenarioEvent::Step : public EventMessage {
    TYPE(Step, EventMessage)
public:
    class Build;
    explicit Step(ScenarioStepEventData data) : data(std::move(data)) {}
    const ScenarioStepEventData& Data() const { return data; }

private:
    ScenarioStepEventData data;
};

// Is a Step too and takes over its constructor, so it can't be made without the step data either.
class ScenarioEvent::Step::Build : public Step {
    TYPE(Build, Step)
public:
    using Step::Step;
};

/// Asks for a scenario to be loaded.
class ScenarioEvent::Load : public PromiseEvent<> {
    TYPE(Load, PromiseEvent<>)
public:
    // The class is written merivo::Scenario because within Load the method Scenario() hides its
    // name.
    explicit Load(Ref<merivo::Scenario> scenario) : scenario(std::move(scenario)) {}
    const Ref<merivo::Scenario>& Scenario() const { return scenario; }

private:
    Ref<merivo::Scenario> scenario;
};

}
