/*
 * Gives each kind of scenario step the name it goes by in data and the names of its fields. The
 * type names are set by hand and differ from the class names, so renaming a class here leaves them
 * as they are, while changing a string changes what the data must say.
 */
#include "model/scenarios/ScenarioSteps.h"

namespace merivo {

// Breaks the pattern of the others, whose names end in Step.
void ScenarioFlow::Describe(TypeBuilder<ScenarioFlow>& type) {
    type.Named("ScenarioStepFlow").Field("FlowId", &ScenarioFlow::flowId);
}

void ScenarioStepVideo::Describe(TypeBuilder<ScenarioStepVideo>& type) {
    type.Named("VideoStep").Field("VideoName", &ScenarioStepVideo::videoName);
}

void ScenarioStepMultipleChoice::Describe(TypeBuilder<ScenarioStepMultipleChoice>& type) {
    type.Named("MultipleChoiceStep").Field("ResourceId", &ScenarioStepMultipleChoice::resourceId);
}

// Has the same field as MultipleChoiceStep, so only the type name tells the two apart.
void ScenarioStepMultipleChoiceBasket::Describe(TypeBuilder<ScenarioStepMultipleChoiceBasket>& type) {
    type.Named("MultipleChoiceBasketStep").Field("ResourceId", &ScenarioStepMultipleChoiceBasket::resourceId);
}

void ScenarioStepMinigameElement::Describe(TypeBuilder<ScenarioStepMinigameElement>& type) {
    type.Named("MinigameElementStep").Field("ElementId", &ScenarioStepMinigameElement::elementId);
}

void ScenarioStepMinigameContainer::Describe(TypeBuilder<ScenarioStepMinigameContainer>& type) {
    type.Named("MinigameContainerStep").Field("ContainerId", &ScenarioStepMinigameContainer::containerId);
}

// The one step here with more than one id; all three are plain strings, and nothing checks that
// they belong together.
void ScenarioStepApplication::Describe(TypeBuilder<ScenarioStepApplication>& type) {
    type.Named("ApplicationStep")
        .Field("SystemResourceId", &ScenarioStepApplication::systemResourceId)
        .Field("ProcessResourceId", &ScenarioStepApplication::processResourceId)
        .Field("StepResourceId", &ScenarioStepApplication::stepResourceId);
}

void ScenarioStepDialog::Describe(TypeBuilder<ScenarioStepDialog>& type) {
    type.Named("DialogStep").Field("DialogId", &ScenarioStepDialog::dialogId);
}

}
