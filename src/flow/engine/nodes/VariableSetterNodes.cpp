#include "flow/engine/nodes/VariableSetterNodes.h"

namespace merivo {

void VariableSetterFluxNode::Ports(NodePorts& ports) { ports.Input(0, &VariableSetterFluxNode::value); }

void VariableSetterFluxNode::Activate(FluxContext& context) {
    auto& ports = GetPorts();
    context.OpenNodeContext(this);
    value = context.Pull(ports.Inputs().front());
    SetVariable(context, ports.Record<FlowVariableNode>().variableId, value);
    context.CloseNodeContext(this);
    const FluxTarget& target = ports.TargetOf(ports.Exits().front());
    if (target.kind == FluxTarget::Nowhere) return context.ExecutionCompleted(Id());
    if (!context.Resolver().GetPortLinksFrom(Id()).empty()) context.StoreOutputValue(Id(), value);
    context.Continue(target);
}

void FlowVariableSetterFluxNode::SetVariable(FluxContext& context, const std::string& variableId, const Value& value) {
    context.Variables()->Set(variableId, value, ValueType());
}

void GameVariableSetterFluxNode::SetVariable(FluxContext&, const std::string& variableId, const Value& value) {
    ValueType().writeGameVariable(variableId, value);
}

}
