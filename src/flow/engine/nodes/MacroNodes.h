#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// What goes wrong inside a macro.
class MacroTemplateException : public FluxException {
    using FluxException::FluxException;
};

/// The graph inside a macro, as all visits of the node use it.
struct MacroGraph : Shared {
    explicit MacroGraph(IFlowContainer& container, Ref<FlowElement> kept = nullptr);

    Ref<FlowElement> kept; ///< a template lives on while a flow uses it
    IFlowContainer& container;
    Ref<FlowDataResolver> resolver;
    std::vector<int> inputs;              ///< where inner nodes find the values of the macro's inputs
    std::vector<FluxInputPort<>> outputs; ///< what inner links bring to the macro's outputs
    std::vector<std::string_view> exits;
    const int generation = FlowDataResolver::Generation();
};

/// A graph that is written in the node itself. Flows see no more of it than the ports of the node: its inputs are known
/// inside, and its outputs come from there.
class MacroFluxNode {
public:
    /// Where the node runs; none before it does.
    const Ref<FluxContext>& OuterContext() const { return outerContext; }
    /// What runs inside the node, once.
    const Ref<FluxContext>& InnerContext();
    /// Those inside.
    const Ref<FluxVariables>& Variables() { return InnerContext()->Variables(); }

protected:
    using Record = MacroFlowNode;
    static Ref<MacroGraph> MakeGraph(NodePorts& ports);
    static bool IsOutdated(const NodePorts&) { return false; }
    static std::vector<FlowLink*> LinksFrom(const FlowDataResolver& resolver, const FlowExecPort& entry);
    static constexpr const char* name = "ExecutionMacroFluxNode";
    // For those who follow each step.
    static void TellUse(const FluxContext&, const NodePorts&) {}
    static void TellInputs();
    static void TellOutputs();
    static std::string InputText(NodePorts& ports, size_t index);
    static std::string OutputText(NodePorts& ports, size_t index);

    Ref<FluxContext> MakeInside(Ref<FluxRun> run) const;

    Ref<MacroGraph> graph; ///< as it was when the visit began
    Ref<FluxContext> outerContext, innerContext;
};

/// One that many flows share.
class MacroTemplateFluxNode : public MacroFluxNode {
protected:
    using Record = MacroTemplateFlowNode;
    static Ref<MacroGraph> MakeGraph(NodePorts& ports);
    /// Templates can be loaded anew while a flow runs.
    static bool IsOutdated(const NodePorts& ports);
    static std::vector<FlowLink*> LinksFrom(const FlowDataResolver& resolver, const FlowExecPort& entry);
    static constexpr const char* name = "MacroTemplateFluxNode";
    static void TellUse(const FluxContext& context, const NodePorts& ports);
    static void TellInputs() {}
    static void TellOutputs() {}
    static std::string InputText(NodePorts& ports, size_t index);
    static std::string OutputText(NodePorts& ports, size_t index);
};

/// Runs either of them.
template <class Base, class Macro>
class MacroNodeOf : public Base, public Macro {
    TYPE(MacroNodeOf, Base)
public:
    /// Ties the ports of the node to those of its graph.
    explicit MacroNodeOf(NodePorts& ports);

    const typename Macro::Record& Prototype() const {
        return this->GetPorts().template Record<typename Macro::Record>();
    }
    const FlowMacroTemplate& Template() const
        requires std::same_as<Macro, MacroTemplateFluxNode>
    {
        return static_cast<const FlowMacroTemplate&>(*this->graph->kept);
    }
    /// The index of the graph.
    FlowDataResolver& DataResolver() const
        requires std::same_as<Macro, MacroFluxNode>
    {
        return *this->graph->resolver;
    }
    FlowDataResolver& TemplateResolver() const
        requires std::same_as<Macro, MacroTemplateFluxNode>
    {
        return *this->graph->resolver;
    }

protected:
    void OpenInside(FluxContext& context);
    /// What the outputs are to give.
    void CollectOutputs();
    void Free() override;

private:
    std::vector<Value> results;
};

/// Only computes values.
template <class Macro>
class IoMacroOf : public MacroNodeOf<IoFluxNode, Macro> {
    TYPE(IoMacroOf, MacroNodeOf<IoFluxNode, Macro>)
public:
    using MacroNodeOf<IoFluxNode, Macro>::MacroNodeOf;
    void Activate(FluxContext& context) override;
};
class IoMacroFluxNode : public IoMacroOf<MacroFluxNode> {
    TYPE(IoMacroFluxNode, IoMacroOf)
    using IoMacroOf::IoMacroOf;
};
class IoMacroTemplateFluxNode : public IoMacroOf<MacroTemplateFluxNode> {
    TYPE(IoMacroTemplateFluxNode, IoMacroOf)
    using IoMacroOf::IoMacroOf;
};

/// Is entered and left by a run.
template <class Macro>
class ExecutionMacroOf : public MacroNodeOf<ExecutionFluxNode, Macro>, public INodeExitSelection {
    TYPE(ExecutionMacroOf, MacroNodeOf<ExecutionFluxNode, Macro>)
public:
    using MacroNodeOf<ExecutionFluxNode, Macro>::MacroNodeOf;
    void Activate(FluxContext& context) override;
    void SelectEntry(const FlowExecPort& port) override;
    void SelectExit(const FlowExecPort& port) override;

private:
    void BeginExecute() override;
    void TellStep(const char*) const override {} // it has lines of its own
    void OnLeafReached();
};
class ExecutionMacroFluxNode : public ExecutionMacroOf<MacroFluxNode> {
    TYPE(ExecutionMacroFluxNode, ExecutionMacroOf)
    using ExecutionMacroOf::ExecutionMacroOf;
};
class ExecutionMacroTemplateFluxNode : public ExecutionMacroOf<MacroTemplateFluxNode> {
    TYPE(ExecutionMacroTemplateFluxNode, ExecutionMacroOf)
    using ExecutionMacroOf::ExecutionMacroOf;
};

/// The graphs that flows share.
class Templates {
public:
    /// In place of those that were there. All of the document or, when something is wrong with it, none: then it
    /// throws.
    static void Load(const std::string& macrosJson);
    /// Throws when there is none.
    static Ref<FlowMacroTemplate> Get(const std::string& resourceId);
    /// In the log, once for each node of a run: some are visited in each frame.
    static void TellUse(const std::string& resourceId);
};

void AddMacroNodes();

}
