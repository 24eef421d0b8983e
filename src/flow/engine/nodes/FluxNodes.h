#pragma once

#include "flow/engine/runs/FluxContext.h"

namespace merivo {

/// What runs a node of a document, for one visit: the next one gets a new object, with all its members as declared. A
/// node that still waits when its flow ends is destroyed, and with it every timer, promise and subscription that
/// belongs to it.
class FluxNodeBase : public Object {
    TYPE(FluxNodeBase, Object)
public:
    const std::string& Id() const { return ports->Id(); }
    NodePorts& GetPorts() const { return *ports; }
    /// "WaitNode (id)"
    std::string ToText() const override { return ports ? ports->ToText() : Object::ToText(); }
    /// A run has reached the node, or somebody needs its values.
    virtual void Activate(FluxContext& context) = 0;
    /// Before that, when the run comes through an entry.
    virtual void SelectEntry(const FlowExecPort&) {}
    /// What runs on behalf of the node has reached an exit of the graph that it runs in.
    virtual void LeaveThrough(const FlowExecPort& exit, FluxContext& from);

    // Nodes come and go with every step: their memory is used again.
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

private:
    friend class NodePorts;
    NodePorts* ports = nullptr; // lives as long as the flow
};

// What every step does stands here, so that it costs no calls.

inline Ref<FluxNodeBase> NodePorts::Create() {
    if (!nodeClass.create || FluxSwitches::Verbose()) TellCreation();
    FluxNodeBase* node = nodeClass.create();
    node->ports = this;
    Ref<FluxNodeBase> kept(node);
    node->Release();
    return kept;
}

inline void FluxContext::OpenNodeContext(FluxNodeBase* node) {
    if (openNode.Get()) ThrowAlreadyOpened();
    openNode = node;
    visit = ++lastVisit;
}

inline void FluxContext::CloseNodeContext(FluxNodeBase* node) {
    if (openNode.Get() != node) return TellNotOpen();
    if (waitingPlace >= 0) SetWaiting(false);
    openNode = nullptr;
    visit = 0;
}

/// A node with outputs.
class OutputFluxNode : public FluxNodeBase {
    TYPE(OutputFluxNode, FluxNodeBase)
public:
    /// Stores what the outputs have to say, for those who are linked to them.
    void ResolveOutputs(FluxContext& context);
    void Activate(FluxContext& context) override { ResolveOutputs(context); }
};

/// Base of nodes that only compute values. Their outputs are read when a node that does something needs them, once for
/// each of its visits.
///
///     class GetListCountNode : public IoFluxNode {
///         TYPE(GetListCountNode, IoFluxNode)
///     public:
///         static void Ports(NodePorts& ports) {
///             ports.Input("List", &GetListCountNode::list);
///             ports.Output("Count", &GetListCountNode::Count);
///         }
///
///     private:
///         int Count() const { return list ? list->Count() : 0; }
///         Ref<ObservableList<>> list;
///     };
class IoFluxNode : public OutputFluxNode {
    TYPE(IoFluxNode, OutputFluxNode)
public:
    static constexpr NodeFamily Family = NodeFamily::Io;
    /// Gives the members that the inputs are tied to their values.
    void ResolveInputs(FluxContext& context);
    void Activate(FluxContext& context) override;
};

/// Base of nodes that do something.
///
///     class WaitNode : public ExecutionFluxNode {
///         TYPE(WaitNode, ExecutionFluxNode)
///     public:
///         static void Ports(NodePorts& ports) { ports.Input("Seconds", &WaitNode::seconds); }
///
///     private:
///         void BeginExecute() override { Execute::Delayed(seconds, Bind<&WaitNode::EndExecute>(this)); }
///         float seconds = 0;
///     };
class ExecutionFluxNode : public IoFluxNode {
    TYPE(ExecutionFluxNode, IoFluxNode)
public:
    static constexpr NodeFamily Family = NodeFamily::Execution;
    void Activate(FluxContext& context) override;
    /// The node's work is done. To be called once, by `BeginExecute` or later. The run goes on through the selected
    /// exit, or through the only one, when this call or the one to `BeginExecute` returns.
    void EndExecute();

    /// Through which a run came; none when the link leads to the node itself.
    const FlowExecPort* SelectedEntry() const { return selectedEntry; }
    void SelectEntry(const FlowExecPort& port) override;

protected:
    /// The inputs have arrived.
    virtual void BeginExecute() = 0;

    void SelectExit(int index);
    /// In any case.
    void SelectExit(std::string_view name);

    /// Of this visit; none once it has ended.
    const Ref<FluxContext>& Context() const { return context; }
    /// Asks for all inputs anew, with what computes them.
    void ResolveInputsAgain();
    void Free() override;
    /// Stores the outputs and goes on, also while all flows are halted.
    void Leave();
    /// For those who follow each step.
    virtual void TellStep(const char* step) const;
    /// Goes on with its run from a later moment than its visit.
    void Work(MemberCall<void()> action);

private:
    void Finish();
    Ref<FluxContext> context;
    const FlowExecPort* selectedEntry = nullptr;
    int selectedExit = -1;
};

/// Base of nodes that run what one of their exits leads to, and go on when it has come to its end: loops and sequences.
///
///     void ForLoopNode::BeginExecute() { Next(first); }
///     void ForLoopNode::BranchCompleted() { Next(index + 1); }
///     void ForLoopNode::Next(int next) {
///         index = next;
///         if (index <= last) return RunBranch(body);
///         SelectExit("Completed");
///         EndExecute();
///     }
///
/// However often branches complete at once, the calls don't pile up; and when that takes too long, the rest follows in
/// the next frame.
class BranchingFluxNode : public ExecutionFluxNode {
    TYPE(BranchingFluxNode, ExecutionFluxNode)
protected:
    /// The place of the exit with exactly this name; throws when there is none.
    int FindExit(std::string_view name) const;
    /// Whether a link leads from the exit to a node.
    bool HasBranch(int exit) const;
    /// Stores the outputs, and begins when `BeginExecute` or `BranchCompleted` returns. An exit that leads nowhere
    /// completes at once.
    void RunBranch(int exit);
    virtual void BranchCompleted() = 0;
    void Free() override;

private:
    void RunBranches();
    void Begin(const FluxTarget& target);
    void OnCompleted();
    int wanted = -1;
    bool isRunning = false, isCompleted = false;
    Ref<FluxContext> branch;
};

/// Bases of the nodes that the app contributes, by the custom type that documents name.
class CustomExecutionFluxNode : public ExecutionFluxNode {
    TYPE(CustomExecutionFluxNode, ExecutionFluxNode)
public:
    static constexpr NodeFamily Family = NodeFamily::CustomExecution;
};
class CustomIoFluxNode : public IoFluxNode {
    TYPE(CustomIoFluxNode, IoFluxNode)
public:
    static constexpr NodeFamily Family = NodeFamily::CustomIo;
};

}
