#pragma once

#include <any>

#include "flow/engine/runs/FluxContext.h"

namespace merivo {

template <class TNodeIn, class TNodeOut>
class FluxNodeFactory;

/// What runs a node of a document, for one visit: the next one gets a new object. A node that still waits when its flow
/// ends is destroyed, and with it every timer, promise and subscription that belongs to it.
class FluxNodeBase : public Object, public FluxElement, public INode {
    TYPE(FluxNodeBase, Object)
public:
    explicit FluxNodeBase(NodePorts& ports) : FluxElement(ports.Id()), ports(&ports) {}
    const std::string& Id() const final { return ports->Id(); }
    /// "WaitNode (id)"
    std::string ToText() const override;
    /// Throws when a port of the document has no handler. Flows ask the first node of each record.
    virtual void Validate() const { ports->Validate(*this); }
    static void Validate(const FluxNodeBase& node) { node.Validate(); }
    void Activate(FluxContext& context) override = 0;
    NodePorts& GetPorts() const { return *ports; }
    /// A node that belongs to no flow, and has its ports for itself until somebody takes them.
    static Ref<FluxNodeBase> WithPorts(std::unique_ptr<NodePorts> ports);
    std::unique_ptr<NodePorts> TakePorts() { return std::move(ownPorts); }

    // Nodes come and go with every step: their memory is used again.
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

protected:
    // Ports serve all visits, but a function only knows the object that has registered it: each object keeps its own.
    template <class Signature>
    size_t Keep(std::function<Signature> function) {
        if (!functions) functions = std::make_unique<std::vector<std::any>>();
        functions->emplace_back(std::move(function));
        return functions->size() - 1;
    }
    template <class Signature>
    const std::function<Signature>& Kept(size_t place) const {
        return std::any_cast<const std::function<Signature>&>(functions->at(place));
    }

private:
    NodePorts* ports;                                 // lives as long as the flow
    std::unique_ptr<NodePorts> ownPorts;              ///< of a node that belongs to none
    std::unique_ptr<std::vector<std::any>> functions; // nearly no node has any
};

// What every step does stands here, so that it costs no calls.

template <class Function>
auto NodePorts::CreateWith(Function create) {
    turn = 0;
    auto* node = create(*this);
    Ref kept(node);
    node->Release();
    if (!areBound) Check(*node);
    return kept;
}

inline Ref<FluxNodeBase> NodePorts::Create() {
    if (!nodeClass.create || FluxSwitches::Verbose()) TellCreation();
    return CreateWith(nodeClass.create);
}

inline void FluxInputPort<>::ResolveInputValue(FluxContext& context, FluxNodeBase* node) {
    if (!inputHandler) ThrowMissingHandler();
    if (!node) source = {}; // a port that no node has can be asked in any graph
    inputHandler(node, context.Pull(*this));
}

inline void FluxOutputPort<>::SetOutputValue(FluxContext& context, FluxNodeBase* node) {
    if (isChecked || place < 0) context.StoreOutputValue(Id(), GetValue(node));
    else outputHandler(node, context.PlaceFor(place));
}

template <class T>
void FluxOutputPort<>::StoreValue(FluxContext& context, const T& value) {
    if (place < 0) context.StoreOutputValue(Id(), value);
    else SetFluxValue(context.PlaceFor(place), value);
}

inline void ExecutionNodeContext::Open(FluxNodeBase* owner) {
    contextOwner = owner;
    visit = ++lastVisit;
}

inline void ExecutionNodeContext::Close() {
    contextOwner = {};
    visit = 0;
    existingNodes.clear(); // keeps its memory for the next node
}

inline void FluxContext::OpenNodeContext(FluxNodeBase* node) {
    if (currentExecutionNodeScope.IsOpen()) ThrowAlreadyOpened();
    currentExecutionNodeScope.Open(node);
}

inline void FluxContext::CloseNodeContext(FluxNodeBase* node) {
    if (!currentExecutionNodeScope.IsOpen() || !currentExecutionNodeScope.IsOwnedBy(node)) return TellNotOpen();
    if (waitingPlace >= 0) SetWaiting(false);
    currentExecutionNodeScope.Close();
}

/// A node with outputs.
class OutputFluxNode : public FluxNodeBase, public IOutputResolver {
    TYPE(OutputFluxNode, FluxNodeBase)
public:
    using FluxNodeBase::FluxNodeBase;

    const std::vector<std::unique_ptr<FluxOutputPort<>>>& Outputs() const { return GetPorts().Outputs(); }
    /// For constructors: what has the value of the output at this place, or of the only one of this name. That is a
    /// field, a method, a lambda that gets the node, or any other function. Its type must be that of the port; a
    /// `Value` may hold any.
    template <class T = void, class Place, class Handler>
    void RegisterOutputHandler(Place place, Handler getter) {
        using Given = members::Given<Handler>;
        static_assert(std::is_void_v<T> || std::is_same_v<T, Given>, "The handler gives another type.");
        auto find = [&]() -> auto& { return FindOutput(place, &FluxValue<Given>::Fits, FluxValue<Given>::Name()); };
        if constexpr (std::is_void_v<members::Owner<Handler>>) {
            const size_t own = Keep(std::function<Given()>(std::move(getter)));
            GetPorts().Bind(place, own, [&] {
                find().SetHandler([own](OutputFluxNode& node) { return node.Kept<Given()>(own)(); });
            });
        } else {
            GetPorts().Bind(place, getter, [&] { find().SetHandler(getter); });
        }
    }

    void ResolveOutputs(FluxContext& context) final;
    void Activate(FluxContext& context) override { ResolveOutputs(context); }

protected:
    using Fits = bool (*)(const FluxType&);

private:
    FluxOutputPort<>& FindOutput(std::string_view name, Fits fits, const std::string& typeName);
    FluxOutputPort<>& FindOutput(int index, Fits fits, const std::string& typeName);
};

/// Base of nodes that only compute values. Their outputs are read when a node that does something needs them, once for
/// each of its visits.
///
///     class GetListCountNode : public IoFluxNode {
///         TYPE(GetListCountNode, IoFluxNode)
///     public:
///         explicit GetListCountNode(NodePorts& ports) : IoFluxNode(ports) {
///             RegisterInputHandler("List", &GetListCountNode::list);
///             RegisterOutputHandler("Count", &GetListCountNode::Count);
///         }
///
///     private:
///         int Count() const { return list ? list->Count() : 0; }
///         Ref<ObservableList<>> list;
///     };
class IoFluxNode : public OutputFluxNode, public IInputResolver {
    TYPE(IoFluxNode, OutputFluxNode)
public:
    using Factory = FluxNodeFactory<IoFlowNode, IoFluxNode>;
    using OutputFluxNode::OutputFluxNode;

    const std::vector<std::unique_ptr<FluxInputPort<>>>& Inputs() const { return GetPorts().Inputs(); }
    /// For constructors: what gets the value of the input at this place, or of the first one of this name and type.
    /// That is a field, a method (`void SetSeconds(float)`), a lambda that gets the node first, or any other function;
    /// a `Value` takes any type.
    template <class T = void, class Place, class Handler>
    void RegisterInputHandler(Place place, Handler handler) {
        using Taken = members::Taken<Handler>;
        static_assert(std::is_void_v<T> || std::is_same_v<T, Taken>, "The handler takes another type.");
        auto find = [&]() -> auto& { return FindInput(place, &FluxValue<Taken>::Fits, InputTypeName<Taken>()); };
        if constexpr (std::is_void_v<members::Owner<Handler>>) {
            const size_t own = Keep(std::function<void(const Taken&)>(std::move(handler)));
            GetPorts().Bind(place, own, [&] {
                find().SetHandler(
                    [own](IoFluxNode& node, const Taken& value) { node.Kept<void(const Taken&)>(own)(value); });
            });
        } else {
            GetPorts().Bind(place, handler, [&] { find().SetHandler(handler); });
        }
    }

    void ResolveInputs(FluxContext& context) final;
    void Activate(FluxContext& context) override;

protected:
    template <class T>
    static std::string InputTypeName() {
        return std::is_same_v<T, Value> ? "FluxInputPort" : "IInputPort<" + FluxValue<T>::Name() + ">";
    }

private:
    FluxInputPort<>& FindInput(std::string_view name, Fits fits, const std::string& typeName);
    FluxInputPort<>& FindInput(int index, Fits fits, const std::string& typeName);
};

/// Base of nodes that do something.
///
///     class WaitNode : public ExecutionFluxNode {
///         TYPE(WaitNode, ExecutionFluxNode)
///     public:
///         explicit WaitNode(NodePorts& ports) : ExecutionFluxNode(ports) {
///             RegisterInputHandler("Seconds", &WaitNode::seconds);
///         }
///
///     private:
///         void BeginExecute() override { Execute::Delayed(seconds, Bind<&WaitNode::EndExecute>(this)); }
///         float seconds = 0;
///     };
class ExecutionFluxNode : public IoFluxNode, public INodeEntrySelection {
    TYPE(ExecutionFluxNode, IoFluxNode)
public:
    using Factory = FluxNodeFactory<ExecutionFlowNode, ExecutionFluxNode>;
    using IoFluxNode::IoFluxNode;

    const std::vector<FluxExecPort>& Entries() const { return GetPorts().Entries(); }
    const std::vector<FluxExecPort>& Exits() const { return GetPorts().Exits(); }
    void Activate(FluxContext& context) override;
    /// The node's work is done. To be called once, by `BeginExecute` or later. The run goes on through the selected
    /// exit, or through the only one, when this call or the one to `BeginExecute` returns.
    void EndExecute();
    /// The same, for who has heard a message: what fails further on is logged, and others hear the message, too.
    void EndExecuteGuarded();

    /// Through which a run came; none when the link leads to the node itself.
    const FluxExecPort* SelectedEntry() const { return selectedEntry; }
    void SetSelectedEntry(const FluxExecPort* entry) { selectedEntry = entry; }
    void SelectEntry(const FlowExecPort& port) override;
    /// The link that leaves the exit, if there is one. Throws when there are several.
    const FlowLink* TryGetNextNodeLink(const FluxExecPort* exitPort) const;
    void SelectExit(int index);
    /// In any case.
    void SelectExit(std::string_view name);

protected:
    /// The inputs have arrived.
    virtual void BeginExecute() = 0;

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
    const FluxExecPort* selectedEntry = nullptr;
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
public:
    using ExecutionFluxNode::ExecutionFluxNode;

protected:
    /// The place of the exit with exactly this name; throws when there is none.
    int FindExit(std::string_view name) const;
    /// Whether a link leads from the exit to a node.
    bool HasBranch(int exit, FluxContext& context) const;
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
    using Factory = FluxNodeFactory<CustomFlowNode, CustomExecutionFluxNode>;
    using ExecutionFluxNode::ExecutionFluxNode;
};
class CustomIoFluxNode : public IoFluxNode {
    TYPE(CustomIoFluxNode, IoFluxNode)
public:
    using Factory = FluxNodeFactory<CustomFlowNode, CustomIoFluxNode>;
    using IoFluxNode::IoFluxNode;
};

}
