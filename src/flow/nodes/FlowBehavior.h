#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class Flow;
class Flux;
class PromptPanel;

/// Runs a flow from a file, for those who are still drawing it. The file's folder can have the "macro_templates.json"
/// that it needs.
class FlowBehavior final : public Component {
    TYPE(FlowBehavior, Component)
    static void Describe(TypeBuilder<FlowBehavior>& type);

protected:
    void Created() override;
    void Started() override;
    void Update() override;
    void Destroyed() override;

private:
    void Load();
    void Activate();

    bool useDevFlows = false;
    std::string flowPath, flowDevPath;
    bool autoActivate = false, usePrompt = false;
    Ref<PromptPanel> promptPanel; ///< one of the scene

    Ref<Flow> flow;
    Ref<Flux> flux;
    bool isScheduled = false;
};

}
