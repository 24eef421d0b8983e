/*
 * Connects a flow stored as a file to the life of a scene component. Created loads it when
 * autoActivate is set, and Started either activates it or asks first through the panel. Activation
 * only sets isScheduled once the resources are complete; the next Update then starts the flux, and
 * Destroyed aborts it.
 */
#include "flow/nodes/FlowBehavior.h"

#include "engine/files/Files.h"
#include "engine/records/JsonConverter.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "flow/engine/runs/Flux.h"
#include "flow/nodes/PromptPanel.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void FlowBehavior::Describe(TypeBuilder<FlowBehavior>& type) {
    type.Field("useDevFlows", &FlowBehavior::useDevFlows)
        .Field("flowPath", &FlowBehavior::flowPath)
        .Field("flowDevPath", &FlowBehavior::flowDevPath)
        .Field("autoActivate", &FlowBehavior::autoActivate)
        .Field("usePrompt", &FlowBehavior::usePrompt)
        .Field("promptPanel", &FlowBehavior::promptPanel)
        .Refers(&FlowBehavior::flow)
        .Refers(&FlowBehavior::flux);
}

void FlowBehavior::Created() {
    if (autoActivate) Load();
}

void FlowBehavior::Load() {
    const std::string& path = useDevFlows ? flowDevPath : flowPath;
    auto text = Files::Read(path);
    if (!text) throw ArgumentException("There is no flow in '" + path + "'.", "flowPath");
    flow = JsonConverter::Deserialize<Flow>(*text);
    if (!flow) throw ArgumentException("The flow in '" + path + "' is empty.", "flowPath");
    flux = New<Flux>(flow);
    // The templates are looked for beside the flow: "flows/a.json" leads to
    // "flows/macro_templates.json", and a path without a slash to "macro_templates.json".
    size_t slash = path.rfind('/');
    std::string templates = (slash == path.npos ? "" : path.substr(0, slash + 1)) + "macro_templates.json";
    if (Files::Exists(templates)) Templates::Load(Files::Read(templates).value_or("[]"));
}

void FlowBehavior::Started() {
    if (!usePrompt) {
        if (autoActivate) Activate();
        return;
    }
    // With autoActivate the flow was already loaded in Created, so it is read here only when that
    // didn't happen. The question below needs its name.
    if (!flux) Load();
    if (!promptPanel) throw InvalidOperationException("'" + Name() + "' has no panel to ask with.");
    promptPanel->Configure("Flow", "The flow '" + flow->name + "' will be activated.")
        .WithOption("Yes")
        .DoPrompt()
        .Then(this, [this] { Activate(); });
}

void FlowBehavior::Activate() {
    // Flows refer to texts and characters.
    ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin).Then(this, [this] { isScheduled = true; });
}

void FlowBehavior::Update() {
    // The exchange clears the flag before flux is looked at, so one scheduling starts the flux at
    // most once.
    if (std::exchange(isScheduled, false) && flux) flux->Activate();
}

void FlowBehavior::Destroyed() {
    if (flux) flux->Abort();
}

}
