/*
 * Defines the kinds of steps a scenario can hold, as plain records that name their content by id
 * and do nothing with it. The common base ScenarioStep has no members, so whoever holds a
 * Ref<ScenarioStep>, as the step events do, must find out the actual kind before reading an id.
 * Ids are empty, or 0 for a dialog, until they are filled in.
 */
#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A piece of content that a scenario consists of.
class ScenarioStep : public Shared {
    // The second name in TYPE repeats the C++ base class, so the two have to be changed together.
    TYPE(ScenarioStep, Shared)
};

/// The flow that runs the scenario.
class ScenarioFlow : public ScenarioStep {
    TYPE(ScenarioFlow, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioFlow>& type);

public:
    std::string flowId;
};

// Steps that other systems play. They are read, and nothing more.

class ScenarioStepVideo : public ScenarioStep {
    TYPE(ScenarioStepVideo, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepVideo>& type);

public:
    std::string videoName;
};

class ScenarioStepMultipleChoice : public ScenarioStep {
    TYPE(ScenarioStepMultipleChoice, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepMultipleChoice>& type);

public:
    std::string resourceId;
};

// A sibling of ScenarioStepMultipleChoice, not derived from it, so code that handles one doesn't
// get the other.
class ScenarioStepMultipleChoiceBasket : public ScenarioStep {
    TYPE(ScenarioStepMultipleChoiceBasket, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepMultipleChoiceBasket>& type);

public:
    std::string resourceId;
};

class ScenarioStepMinigameElement : public ScenarioStep {
    TYPE(ScenarioStepMinigameElement, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepMinigameElement>& type);

public:
    std::string elementId;
};

class ScenarioStepMinigameContainer : public ScenarioStep {
    TYPE(ScenarioStepMinigameContainer, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepMinigameContainer>& type);

public:
    std::string containerId;
};

class ScenarioStepApplication : public ScenarioStep {
    TYPE(ScenarioStepApplication, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepApplication>& type);

public:
    std::string systemResourceId, processResourceId, stepResourceId;
};

class ScenarioStepDialog : public ScenarioStep {
    TYPE(ScenarioStepDialog, ScenarioStep)
    static void Describe(TypeBuilder<ScenarioStepDialog>& type);

public:
    // The only id here that is a number.
    int dialogId = 0;
};

}
