#pragma once

#include "engine/scene/Component.h"
#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// Makes the object that it sits on known to flows, by an id that no other has.
class FlowObject : public Component {
    TYPE(FlowObject, Component)
    static void Describe(TypeBuilder<FlowObject>& type);

public:
    static Ref<FlowObject> TryGet(const std::string& identifier);

    std::string UniqueID() const { return uniqueID.value_or(""); }
    const std::string& DataName() const { return useObjectName ? Component::Name() : dataName; }
    void SetDataName(std::string value) { dataName = std::move(value); }

protected:
    // Subclasses that are found in another way replace both.
    void Created() override;
    void Destroyed() override;

private:
    std::optional<std::string> uniqueID; ///< an empty one is an id like others
    std::string dataName;
    bool useObjectName = true;
};

/// Calls a method of a component in the scene: one that the component's own class has described with `Method`, and
/// whose parameters are named like the inputs ("Open Speed" is `openSpeed`).
class EngineMethodFluxNode : public ExecutionFluxNode {
    TYPE(EngineMethodFluxNode, ExecutionFluxNode)
public:
    using Factory = FluxNodeFactory<EngineMethodFlowNode, EngineMethodFluxNode>;
    explicit EngineMethodFluxNode(NodePorts& ports);

private:
    void BeginExecute() override;
    Value Call();
    std::vector<Value> arguments; // of the inputs, in their order
    Value methodCallResult;
};

}
