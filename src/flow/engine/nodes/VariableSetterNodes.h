#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// Sets a variable to the value of its one input. Links of both kinds leave the node itself; those for values bring the
/// value that was just set.
class VariableSetterFluxNode : public FluxNodeBase {
    TYPE(VariableSetterFluxNode, FluxNodeBase)
public:
    explicit VariableSetterFluxNode(const FlowNodeBase& prototype);
    void Activate(FluxContext& context) override;
    void AssignInputValue(const Value& newValue) { value = newValue; }

protected:
    virtual void SetVariable(FluxContext& context, const std::string& variableId, const Value& value) = 0;
    const FluxType& ValueType() const { return GetPorts().Inputs().front()->Type(); }

private:
    Value value;
};

class FlowVariableSetterFluxNode : public VariableSetterFluxNode {
    TYPE(FlowVariableSetterFluxNode, VariableSetterFluxNode)
public:
    using Factory = FluxNodeFactory<FlowVariableSetterNode, FlowVariableSetterFluxNode>;
    using VariableSetterFluxNode::VariableSetterFluxNode;

private:
    void SetVariable(FluxContext& context, const std::string& variableId, const Value& value) override;
};

class GameVariableSetterFluxNode : public VariableSetterFluxNode {
    TYPE(GameVariableSetterFluxNode, VariableSetterFluxNode)
public:
    using Factory = FluxNodeFactory<GameVariableSetterNode, GameVariableSetterFluxNode>;
    using VariableSetterFluxNode::VariableSetterFluxNode;

private:
    void SetVariable(FluxContext& context, const std::string& variableId, const Value& value) override;
};

}
