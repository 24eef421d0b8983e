#pragma once

#include <set>

#include "engine/log/Console.h"
#include "flow/engine/runs/FlowDataResolver.h"
#include "flow/engine/runs/FluxSwitches.h"
#include "flow/engine/values/FluxVariables.h"

namespace merivo {

/// One start of a flow, with all that runs in it.
class FluxRun : public Object {
    TYPE(FluxRun, Object)
public:
    explicit FluxRun(IFlowContainer& flow) : flow(&flow.Element()), name(flow.name) {}

    const std::string& Name() const override { return name; }
    /// Log lines about it end with that.
    std::string Whereabouts() const override { return "Flow '" + name + "'"; }
    /// From now on no node of it goes on, and those that wait are destroyed.
    void Abort();
    bool IsAborted() const { return isAborted; }
    bool HasFailed() const { return hasFailed; }
    int WaitingCount() const { return static_cast<int>(waiting.size()); }
    /// False from the second time on: what is wrong with a flow can come up in every frame.
    bool IsNews(const std::string& problem) { return told.insert(problem).second; }
    /// Writes a line with the name of the flow, once.
    void Tell(LogType type, const std::string& problem);

private:
    friend class FluxContext;
    std::set<std::string> told;
    Ref<FlowElement> flow; // the document must outlive what runs
    std::string name;
    bool isAborted = false, hasFailed = false;
    std::vector<Ref<FluxContext>> waiting;
};

/// The values that outputs have given, for all that runs in one flow or macro.
struct FluxValues : Shared {
    struct Place {
        Value value;
        uint64_t visit = 0; ///< for which it was computed; 0 while there is none
    };
    explicit FluxValues(int count) : places(static_cast<size_t>(count)) {}
    std::vector<Place> places;
    std::unordered_map<std::string, Value> others; ///< under ids that no element with a value has
};

/// What a context writes down of itself.
struct FluxDebugLevels {
    bool isVerbose = false; ///< the beginning of the run
    bool isMessage = false; ///< its end
    bool isWarning = false, isError = false;
};

/// The node that is open in a context. What others have computed for it stands until it is closed.
class ExecutionNodeContext {
public:
    void Open(FluxNodeBase* owner);
    void Close();

    bool IsOpen() const { return contextOwner.Get(); }
    bool IsOwnedBy(const FluxNodeBase* candidate) const { return contextOwner.Get() == candidate; }
    const std::string& ContextOwnerId() const;
    /// Gives the node that computes something for the open one; true when it is new.
    bool Create(NodePorts& prototype, Ref<FluxNodeBase>& node);
    /// Computes the value of an output, unless that was done for this node.
    void EnsureResolved(FluxContext& context, const FluxSource& sourceOutput) const;

private:
    friend class FluxContext;
    Ref<FluxNodeBase> contextOwner;
    std::vector<Ref<FluxNodeBase>> existingNodes;
    uint64_t visit = 0; ///< marks what was computed
    static inline uint64_t lastVisit = 1;
};

/// Where one run takes place: it goes from node to node until one of them waits, or no link leads further. Each event,
/// tick and branch has a context of its own; those of one flow share its variables and values.
class FluxContext : public Object {
    TYPE(FluxContext, Object)
public:
    /// For a whole flow, or the inside of a macro, which belongs to the run around it. The owner is the node on whose
    /// behalf it runs, or none.
    FluxContext(Ref<FluxNodeBase> owner, Ref<FluxVariables> variables, Ref<FlowDataResolver> resolver,
                Ref<FluxRun> run = nullptr);
    /// One that shares the variables and values of its parent.
    FluxContext(Ref<FluxNodeBase> owner, const FluxContext& parent);
    Ref<FluxContext> CreateSubContext(Ref<FluxNodeBase> owner);
    // The inside of a macro can be there before a run comes to it, and after that has left.
    void SetRun(Ref<FluxRun> value) { run = std::move(value); }
    void SetOwner(Ref<FluxNodeBase> value) { owner = std::move(value); }
    /// The two would keep each other for ever.
    void LetGoOfOwner() {
        owner = nullptr;
        onCompleted = {};
    }

    const Ref<FluxVariables>& Variables() const { return variables; }
    FlowDataResolver& Resolver() const { return *resolver; }
    const Ref<FluxRun>& Run() const { return run; }
    FluxDebugLevels& DebugLevel() { return debugLevel; }

    /// Begins a run, once for each context. The callback gets the id of the node at which it has come to its end.
    void RunFrom(const FlowNodeBase* firstNode, Action<std::string> onCompleted = {},
                 const FlowExecPort* entryPort = nullptr);
    void RunFrom(const FluxTarget& first, Action<std::string> onCompleted = {});
    /// With a node made for the occasion.
    void RunFrom(const Ref<FluxNodeBase>& first);
    /// For another branch of the same node; false while somebody else still needs this one.
    bool RunAgainFrom(const FluxTarget& first);

    /// Where the run goes when the present node has returned.
    void Continue(const FlowLink& link);
    void Continue(const FluxTarget& target);
    void ExecutionCompleted(const std::string& elementId);

    /// While a node is open here, no other can be; what it needs from nodes that only compute is computed once.
    void OpenNodeContext(FluxNodeBase* node);
    void CloseNodeContext(FluxNodeBase* node);

    template <class T>
    void StoreOutputValue(std::string_view outputId, const T& value) {
        Store(outputId, ToFluxValue(value));
    }
    /// Throws when there is none.
    const Value& RetrieveOutputValue(std::string_view outputId) const;
    /// Also when it is of another type.
    template <class T>
    T RetrieveOutputValue(std::string_view outputId) const {
        return FluxValue<T>::Read(RetrieveOutputValue(outputId));
    }
    /// The value of an output, or of another element that has one. What nobody has computed yet is computed. False when
    /// there is no such element.
    template <class T>
    bool ResolveOutputValue(std::string_view sourceId, T& value) {
        const FluxType& type = FluxTypes::Of<T>();
        const FluxSource source = resolver->SourceOf(sourceId, type);
        if (source.kind == FluxSource::Missing) return false;
        Value pulled;
        value = FluxValue<T>::Read(Read(source, type, pulled));
        return true;
    }
    template <class T>
    T ResolveOutputValue(const FlowOutput& output) {
        T value{};
        if (!ResolveOutputValue(output.resourceId, value)) ThrowNotFound(output.resourceId);
        return value;
    }
    /// Where an output writes its value.
    Value& PlaceFor(int place) {
        auto& known = places[place];
        known.visit = currentExecutionNodeScope.visit ? currentExecutionNodeScope.visit : 1;
        return known.value;
    }
    /// The value of an input, from wherever it comes. It stands until the next call.
    const Value& Pull(FluxInputPort<>& input) {
        const FluxSource& source = input.source;
        if (!source.isPlain || FluxSwitches::Verbose()) return PullFromAnywhere(input);
        if (source.kind == FluxSource::Default) return input.defaultValue;
        if (source.kind == FluxSource::Computed) currentExecutionNodeScope.EnsureResolved(*this, source);
        else if (!places[source.place].visit) ThrowNotFound(source.element->resourceId);
        return places[source.place].value;
    }

    /// Does something that the run may go on from. What it throws ends the run and comes out; the log names the node.
    void Work(MemberCall<void()> action);
    bool IsWorking() const { return isWorking; }
    /// For a node, or for the next frame.
    bool IsWaiting() const { return waitingPlace >= 0; }
    /// Flows have worked for so long that the rest should wait for the next frame.
    static bool IsLate();
    /// Does something in the next frame, unless the flow has ended by then. Tells so, once for each flow.
    void WorkInNextFrame(const std::string& rest, Action<> action);

private:
    friend class FluxRun;
    friend class ExecutionNodeContext;
    void Begin(const FlowNodeBase* firstNode, Action<std::string> onCompleted);
    void Visit(const FluxTarget& target);
    void Activate(const Ref<FluxNodeBase>& node);
    void Store(std::string_view outputId, Value value);
    const Value& PullFromAnywhere(FluxInputPort<>& input);
    const Value& Read(const FluxSource& source, const FluxType& type, Value& pulled);
    void Compute(const FluxSource& source);
    [[noreturn]] static void ThrowNotFound(std::string_view outputId);
    /// Throws what is being handled again.
    [[noreturn]] void Fail(const std::string& at);
    void WaitForNextFrame();
    void GoOn();
    void End();
    /// The node that has begun this branch would wait for it for ever.
    void EndOwner();
    void SetWaiting(bool value);
    [[noreturn]] void ThrowAlreadyOpened() const;
    void TellNotOpen() const;

    // Kept: nobody destroys a context, it goes with the last who waits for it.
    Ref<FluxRun> run;
    Ref<FluxNodeBase> owner;
    Ref<FluxVariables> variables;
    Ref<FlowDataResolver> resolver;
    Ref<FluxValues> values;
    FluxValues::Place* places; // the same, for those in a hurry
    Action<std::string> onCompleted;
    ExecutionNodeContext currentExecutionNodeScope;

    FluxDebugLevels debugLevel;
    const FluxTarget* next = nullptr;
    FluxTarget linked; // the target of a link that belongs to no exit
    int waitingPlace = -1;
    const bool isBranch = false; ///< of its owner, in the same graph
    bool isRunning = false, isWorking = false, isAtBeginning = false;
};

inline void ExecutionNodeContext::EnsureResolved(FluxContext& context, const FluxSource& sourceOutput) const {
    if (!visit || context.places[sourceOutput.place].visit != visit) context.Compute(sourceOutput);
}

}
