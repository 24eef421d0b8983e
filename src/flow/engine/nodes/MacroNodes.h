#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// What goes wrong inside a macro.
class MacroTemplateException : public FluxException {
    using FluxException::FluxException;
};

/// The graph inside a macro, as all visits of the node use it.
struct MacroGraph : Shared {
    MacroGraph(IFlowContainer& container, Ref<FlowElement> kept);

    Ref<FlowElement> kept; ///< a template lives on while a flow uses it
    IFlowContainer& container;
    Ref<FlowDataResolver> resolver;
    std::vector<int> inputs;            ///< where inner nodes find the values of the macro's inputs
    std::vector<FluxInputPort> outputs; ///< what inner links bring to the macro's outputs
    std::vector<std::string_view> exits;

    void AddOutput(const FlowIoPortBase& output);
};

/// Runs a graph of its own, in which the inputs of the node are known and from which its outputs come.
/// `ExecutionMacroFluxNode` is entered and left by a run; `IoMacroFluxNode` only computes values.
template <class Base>
class MacroNodeOf : public Base {
    TYPE(MacroNodeOf, Base)
public:
    /// Those of the node and those of its graph, tied together.
    static void Ports(NodePorts& ports);

protected:
    MacroGraph& Graph() const { return static_cast<MacroGraph&>(*this->GetPorts().shared); }
    void OpenInside(FluxContext& context);
    void TellInputs();
    /// What the outputs are to give.
    void CollectOutputs();
    void Free() override;

    Ref<FluxContext> innerContext;

private:
    // For those who follow each step.
    void TellInput(size_t index, const Value& value);
    void TellOutput(const FluxInputPort& output);
    std::vector<Value> results;
};

class IoMacroFluxNode : public MacroNodeOf<IoFluxNode> {
    TYPE(IoMacroFluxNode, MacroNodeOf<IoFluxNode>)
public:
    void Activate(FluxContext& context) override;
};

class ExecutionMacroFluxNode : public MacroNodeOf<ExecutionFluxNode> {
    TYPE(ExecutionMacroFluxNode, MacroNodeOf<ExecutionFluxNode>)
public:
    void Activate(FluxContext& context) override;
    void LeaveThrough(const FlowExecPort& exit, FluxContext& from) override;

private:
    void BeginExecute() override;
    void TellStep(const char*) const override {} // it has lines of its own
    void OnLeafReached();
};

/// The graphs that flows share.
class Templates {
public:
    /// In place of those that were there. All of the document or, when something is wrong with it, none: then it
    /// throws.
    static void Load(const std::string& macrosJson);
    /// Throws when there is none.
    static Ref<FlowMacroTemplate> Get(const std::string& resourceId);
    /// In the log, once for each node of a run.
    static void TellUse(const std::string& resourceId);
};

void AddMacroNodes();

}
