#include "flow/engine/nodes/VariableSetterNodes.h"

namespace merivo {

VariableSetterFluxNode::VariableSetterFluxNode(const FlowNodeBase& prototype) : FluxNodeBase(prototype) {
    if (!GetPorts().AreBound()) GetPorts().Inputs().front()->SetHandler(&VariableSetterFluxNode::AssignInputValue);
}

void VariableSetterFluxNode::Activate(FluxContext& context) {
    context.OpenNodeContext(this);
    GetPorts().Inputs().front()->ResolveInputValue(context, this);
    SetVariable(context, GetPorts().Record<FlowVariableNode>().variableId, value);
    context.CloseNodeContext(this);
    const FluxTarget& target = GetPorts().Target(context.Resolver());
    if (target.kind == FluxTarget::Nowhere) return context.ExecutionCompleted(Id());
    if (std::ranges::count(context.Resolver().GetLinksFrom(Id()), FlowLinkType::Port, &FlowLink::type) > 0)
        context.StoreOutputValue(Id(), value);
    context.Continue(target);
}

void FlowVariableSetterFluxNode::SetVariable(FluxContext& context, const std::string& variableId, const Value& value) {
    context.Variables()->Set(variableId, value, ValueType());
}

void GameVariableSetterFluxNode::SetVariable(FluxContext&, const std::string& variableId, const Value& value) {
    ValueType().writeGameVariable(variableId, value);
}

}
