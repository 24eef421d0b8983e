#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// Sets a variable to the value of its one input. Links of both kinds leave the node itself; those for values bring the
/// value that was just set.
class VariableSetterFluxNode : public FluxNodeBase {
    TYPE(VariableSetterFluxNode, FluxNodeBase)
public:
    static void Ports(NodePorts& ports);
    void Activate(FluxContext& context) override;

protected:
    virtual void SetVariable(FluxContext& context, const std::string& variableId, const Value& value) = 0;
    const FluxType& ValueType() const { return *GetPorts().Inputs().front().type; }

private:
    Value value;
};

class FlowVariableSetterFluxNode : public VariableSetterFluxNode {
    TYPE(FlowVariableSetterFluxNode, VariableSetterFluxNode)
public:
    static constexpr NodeFamily Family = NodeFamily::VariableSetter;

private:
    void SetVariable(FluxContext& context, const std::string& variableId, const Value& value) override;
};

class GameVariableSetterFluxNode : public VariableSetterFluxNode {
    TYPE(GameVariableSetterFluxNode, VariableSetterFluxNode)
public:
    static constexpr NodeFamily Family = NodeFamily::GameVariableSetter;

private:
    void SetVariable(FluxContext& context, const std::string& variableId, const Value& value) override;
};

}
