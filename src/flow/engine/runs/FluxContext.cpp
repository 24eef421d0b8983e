/*
 * Leads runs from node to node and fetches the values that the nodes ask for. Work is the loop: it
 * takes next, Visit makes and activates the node, and the node names its successor through
 * Continue. A node that doesn't end at once leaves its scope open, and the context waits in the
 * list of its run until it goes on, fails or is aborted. Branches share the table of values with
 * their parent, and a value that isn't stored is computed when an input pulls it. Counters shared
 * by all contexts limit the nesting and the time spent in a frame.
 */
#include "flow/engine/runs/FluxContext.h"

#include <chrono>

#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "flow/engine/nodes/FluxNodes.h"
#include "flow/engine/runs/FluxSwitches.h"
#include "foundation/execution/Execute.h"

namespace merivo {

namespace {

/// Documents can lead flows into themselves, deeper than the stack is.
class Nesting {
public:
    // Counts only after the check, because the destructor doesn't run when the constructor throws.
    // With a limit of 64, depth 63 still gets in and 64 throws.
    Nesting(int& depth, int limit, const NodePorts* at) : depth(depth) {
        if (depth >= limit) Throw(at);
        depth++;
    }
    ~Nesting() { depth--; }

private:
    [[noreturn]] static void Throw(const NodePorts* at) {
        throw FluxException("Too much lies inside each other" + (at ? " at " + at->ToText() : "") + ".");
    }
    int& depth;
};
int runDepth = 0, computeDepth = 0;
int steps = 0; ///< since flows began to work
int lateFrame = -1;
bool isLateRun = false; ///< the next work is what an earlier frame had no time for
constexpr int deepestRun = 64, deepestComputation = 400;

}

void FluxRun::Tell(LogType type, const std::string& problem) {
    if (IsNews(problem)) Console::Write({type, problem, this});
}

void FluxRun::Abort() {
    isAborted = true;
    // The list is emptied first and each place reset, so that End has nothing to take out of it
    // while the loop goes over it. As isAborted is already set, a Work loop that is still on the
    // stack stops before its next node.
    for (auto& context : std::exchange(waiting, {})) {
        context->waitingPlace = -1;
        context->End();
    }
}

// Makes a table with one place for each value of the document. As places points straight into it,
// the table must keep its size. The parameter resolver is moved from on the way, so the later
// lines have to use this->resolver.
FluxContext::FluxContext(Ref<FluxNodeBase> owner, Ref<FluxVariables> variables, Ref<FlowDataResolver> resolver,
                         Ref<FluxRun> run)
    : run(run.Get() ? std::move(run) : New<FluxRun>(resolver->FlowData())),
      owner(std::move(owner)),
      variables(std::move(variables)),
      resolver(std::move(resolver)),
      values(New<FluxValues>(this->resolver->PlaceCount())),
      places(values->places.data()) {}

// A branch works on the table of its parent: what it stores is seen there and by other branches.
FluxContext::FluxContext(Ref<FluxNodeBase> owner, const FluxContext& parent)
    : run(parent.run),
      owner(std::move(owner)),
      variables(parent.variables),
      resolver(parent.resolver),
      values(parent.values),
      places(parent.places),
      isBranch(true) {}

Ref<FluxContext> FluxContext::CreateSubContext(Ref<FluxNodeBase> owner) {
    return New<FluxContext>(std::move(owner), *this);
}

// Runs

void FluxContext::RunFrom(const FlowNodeBase* firstNode, Action<std::string> onCompleted,
                          const FlowExecPort* entryPort) {
    if (!firstNode) throw ArgumentNullException("firstExecNode");
    if (resolver->TryResolve(firstNode->resourceId) != firstNode)
        throw ArgumentOutOfRangeException("firstExecNode",
                                          "Node is not part of " + resolver->FlowData().Element().ToText());
    Begin(firstNode, std::move(onCompleted));
    linked = {};
    linked.kind = FluxTarget::Node;
    linked.port = entryPort;
    try {
        linked.node = &resolver->PortsOf(*firstNode);
    } catch (...) {
        Fail(firstNode->ToText() + " [" + firstNode->resourceId + "]");
    }
    next = &linked;
    isAtBeginning = true;
    Work({});
}

void FluxContext::Begin(const FlowNodeBase* firstNode, Action<std::string> onCompleted) {
    if (isRunning) throw InvalidOperationException("Already running");
    isRunning = true;
    this->onCompleted = std::move(onCompleted);
    if (debugLevel.isVerbose && firstNode) Console::Log("FluxContext.Run(" + firstNode->type + ")");
}

void FluxContext::RunFrom(const FluxTarget& first, Action<std::string> onCompleted) {
    Begin(first.node ? &first.node->Record() : nullptr, std::move(onCompleted));
    linked = first; // the run may begin in the next frame
    next = &linked;
    isAtBeginning = true;
    Work({});
}

void FluxContext::RunFrom(const Ref<FluxNodeBase>& first) {
    if (isRunning) throw InvalidOperationException("Already running");
    isRunning = true;
    Work([this, node = first.Get()] { Activate(node); });
}

bool FluxContext::RunAgainFrom(const FluxTarget& first) {
    if (!IsHeldOnce() || isWorking || currentExecutionNodeScope.IsOpen() || next) return false;
    // Only the address is kept, and a late run visits it in the next frame, so the target has to
    // outlive this call. The onCompleted of the first run stays.
    next = &first;
    isAtBeginning = true;
    Work({});
    return true;
}

void FluxContext::Work(MemberCall<void()> action) {
    Ref<FluxContext> kept(this);
    const FluxTarget* at = next;
    // Only the outermost call begins a new count, and not when it shares the frame with earlier
    // late work.
    if (runDepth == 0 && !std::exchange(isLateRun, false)) steps = 0;
    isWorking = true;
    try {
        Nesting nesting(runDepth, deepestRun, next ? next->node : nullptr);
        if (action) action();
        while (next && !run->IsAborted()) {
            // Asked before next is taken, so that GoOn still finds it.
            if (IsLate()) {
                WaitForNextFrame();
                break;
            }
            // Cleared before the visit: a node that doesn't call Continue ends the loop.
            at = std::exchange(next, nullptr);
            Visit(*at);
        }
    } catch (...) {
        isWorking = false;
        Fail(!at ? "" : at->node ? at->node->ToText() : at->port ? at->port->ToText() : at->problem);
    }
    isWorking = false;
    // An open scope means a node that hasn't ended yet. Listed as waiting, the context can be
    // found by an abort.
    if (run->IsAborted()) End();
    else if (currentExecutionNodeScope.IsOpen()) SetWaiting(true);
}

void FluxContext::Visit(const FluxTarget& target) {
    const bool isFirst = std::exchange(isAtBeginning, false);
    switch (target.kind) {
        case FluxTarget::EndOfFlow:
            // A run only comes to the end through its entry, but one that begins there has none.
            if (!isFirst) return run->Tell(LogType::Warning, "END OF FLOW");
            [[fallthrough]];
        case FluxTarget::Node: {
            // A branch that leads back into the node that runs it would make that node again
            // inside itself; it ends here instead.
            if (isBranch && target.port && owner.Get() && &owner->GetPorts() == target.node)
                return run->Tell(LogType::Error,
                                 "Next element is this context's owner but it does not implement INodeExitSelection");
            Ref<FluxNodeBase> node = target.node->Create();
            if (auto select = target.node->Class().selectEntry; select && target.port) select(*node, *target.port);
            return Activate(node);
        }
        case FluxTarget::OwnExit: {
            // What a node inside runs in a branch of its own can't leave.
            auto* macro = dynamic_cast<INodeExitSelection*>(owner.Get());
            if (!macro) throw InvalidOperationException("Port not found on this node..?");
            return macro->SelectExit(*target.port);
        }
        case FluxTarget::Itself:
            throw InvalidOperationException("MacroTemplateFluxNode must have selected entry");
        case FluxTarget::Ownerless:
            run->Tell(LogType::Warning, target.problem);
            throw ArgumentNullException("prototype");
        // Told, not thrown: the branch ends, but the flow doesn't count as failed, and the nodes
        // around it aren't ended.
        case FluxTarget::Broken:
            return run->Tell(LogType::Error, target.problem);
        default:
            return;
    }
}

void FluxContext::Activate(const Ref<FluxNodeBase>& node) {
    try {
        node->Activate(*this);
    } catch (...) {
        DestroyNow(node); // it may have ended before its exit turned out to lead nowhere
        throw;
    }
    // Whoever still refers to a node that has ended has nothing to tell it any more.
    if (!currentExecutionNodeScope.IsOwnedBy(node.Get()) && !node->IsHeldOnce()) DestroyNow(node);
}

void FluxContext::Continue(const FlowLink& link) {
    // Overwrites linked while Visit may still hold a reference to it, so Visit must not read its
    // target once the node has been activated.
    linked = resolver->TargetOf(&link);
    Continue(linked);
}

void FluxContext::Continue(const FluxTarget& target) {
    next = &target;
    // Inside Work the loop takes next up when the node returns, which keeps a long chain of nodes
    // flat on the stack. A node that ends later, from outside, starts the loop again.
    if (!isWorking) Work({});
}

void FluxContext::ExecutionCompleted(const std::string& elementId) {
    if (debugLevel.isMessage) Console::Log("ExecutionCompletedOnNode: " + elementId);
    onCompleted(elementId);
}

// Only for use in a catch block: the bare throw at the end passes on the exception being handled.
// The failed node is noted first, since End closes the scope that knows it.
void FluxContext::Fail(const std::string& at) {
    next = nullptr;
    run->hasFailed = true;
    Ref<FluxNodeBase> failed = currentExecutionNodeScope.contextOwner;
    End();
    EndOwner();
    run->Tell(LogType::Log, "Flow '" + run->Name() + "' has failed at " + (failed.Get() ? failed->ToText() : at) + ".");
    throw;
}

void FluxContext::End() {
    next = nullptr;
    SetWaiting(false);
    Ref<FluxNodeBase> node = currentExecutionNodeScope.contextOwner;
    currentExecutionNodeScope.Close();
    if (node) DestroyNow(node);
}

// Climbs outward: if this context belongs to node B, B is open in a waiting context that belongs
// to A, and A is open in another waiting one, both contexts are ended, the nearer first.
void FluxContext::EndOwner() {
    if (!owner.Get()) return;
    // One that is at work hears of the failure itself.
    auto around = std::ranges::find_if(run->waiting, [this](auto& each) {
        return !each->isWorking && each->currentExecutionNodeScope.IsOwnedBy(owner.Get());
    });
    if (around == run->waiting.end()) return;
    Ref<FluxContext> ended = *around;
    ended->End();
    ended->EndOwner();
}

void FluxContext::SetWaiting(bool value) {
    auto& waiting = run->waiting;
    if (value == (waitingPlace >= 0)) return;
    if (value) {
        waitingPlace = static_cast<int>(waiting.size());
        waiting.push_back(this);
    } else {
        Ref<FluxContext> kept(this);
        auto place = static_cast<size_t>(waitingPlace);
        // Taken out without moving the rest: removing b from a, b, c, d puts d in its place, tells
        // d that it is at 1, and drops the last. The -1 must come after that, for the last one
        // swaps with itself and would otherwise keep its place.
        std::swap(waiting[place], waiting.back());
        waiting[place]->waitingPlace = static_cast<int>(place);
        waitingPlace = -1;
        waiting.pop_back();
    }
}

// Too much for one frame

bool FluxContext::IsLate() {
    using Clock = std::chrono::steady_clock;
    static constexpr auto budget = std::chrono::milliseconds(10);
    static Clock::time_point start;
    // The clock is read at each 256th step and set at the first of these, so time begins to count
    // after 256 steps.
    if (++steps % 256) return false;
    if (steps == 256) start = Clock::now();
    if (Clock::now() - start <= budget) return false;
    // When it is late at 512, the count jumps to 752, and the next check comes at 768, 16 steps
    // on.
    steps += 240; // whoever comes next in this frame is asked again after a few steps
    return true;
}

// The context is passed by value, so the coroutine keeps it alive until the next frame. The first
// late work of a frame finds another number in lateFrame and begins a new count; the second finds
// the number of this frame and goes on counting.
static Routine RunInNextFrame(Ref<FluxContext> context, Action<> action) {
    co_await Wait::NextFrame();
    if (context->Run()->IsAborted()) co_return;
    // All that was late shares the time of one: a crowd would hold up the frame.
    isLateRun = std::exchange(lateFrame, Clock::FrameCount()) == Clock::FrameCount();
    action();
}

void FluxContext::WorkInNextFrame(const std::string& rest, Action<> action) {
    // Which node it is then differs from frame to frame.
    if (run->IsNews("late"))
        Console::Warning("Flow '" + run->Name() + "' does more than fits into a frame. It goes on with " + rest +
                         " in the next one.");
    Execute::Routine(RunInNextFrame(this, std::move(action)));
}

void FluxContext::WaitForNextFrame() {
    SetWaiting(true);
    WorkInNextFrame(next->node ? next->node->ToText() : "the rest", Bind<&FluxContext::GoOn>(this));
}

void FluxContext::GoOn() {
    SetWaiting(false);
    // Nothing is left to do when the context was ended in the meantime, as End clears next.
    if (next) Work({});
}

// The open node

const std::string& ExecutionNodeContext::ContextOwnerId() const { return contextOwner->Id(); }

// True when the node is new to this scope and the caller has to activate it. Otherwise it was
// already asked here, and it isn't activated a second time.
bool ExecutionNodeContext::Create(NodePorts& prototype, Ref<FluxNodeBase>& node) {
    auto existing = std::ranges::find(existingNodes, &prototype, [](auto& known) { return &known->GetPorts(); });
    if (existing != existingNodes.end()) {
        node = *existing;
        return false;
    }
    node = prototype.Common();
    if (!node || FluxSwitches::Verbose()) {
        node = prototype.Create();
        if (prototype.Class().keepsNothing) prototype.SetCommon(node);
    }
    existingNodes.push_back(node);
    return true;
}

void FluxContext::ThrowAlreadyOpened() const {
    throw InvalidOperationException("An ExecutionNodeContext is already opened by '" +
                                    currentExecutionNodeScope.ContextOwnerId() + "'");
}

void FluxContext::TellNotOpen() const {
    if (currentExecutionNodeScope.IsOpen()) Console::Error("Scope cannot be exited because it is not the current");
    else Console::Warning("No scope to exit...");
}

// Values

void FluxContext::ThrowNotFound(std::string_view outputId) {
    throw KeyNotFoundException("Output not found: " + std::string(outputId));
}

void FluxContext::Store(std::string_view outputId, Value value) {
    int place = resolver->PlaceOf(outputId);
    if (place >= 0) PlaceFor(place) = std::move(value);
    else values->others.insert_or_assign(std::string(outputId), std::move(value));
}

const Value& FluxContext::RetrieveOutputValue(std::string_view outputId) const {
    if (int place = resolver->PlaceOf(outputId); place >= 0) {
        // A place without a visit has no value yet, and asking for it is an error, not an empty
        // value.
        if (!places[place].visit) ThrowNotFound(outputId);
        return places[place].value;
    }
    auto other = values->others.find(std::string(outputId));
    if (other == values->others.end()) ThrowNotFound(outputId);
    return other->second;
}

const Value& FluxContext::PullFromAnywhere(FluxInputPort<>& input) {
    FluxSource& source = input.source;
    if (source.kind == FluxSource::Unknown) source = resolver->SourceOf(input);
    if (source.kind == FluxSource::Missing)
        run->Tell(LogType::Error, "Port '" + input.Name() + "' Failed to resolve object " + source.link->fromId +
                                      " referenced in input-link " + source.link->resourceId +
                                      ", input-value will be resolved using default value instead.");
    return source.element ? Read(source, *input.type, input.pulled) : input.defaultValue;
}

const Value& FluxContext::Read(const FluxSource& source, const FluxType& type, Value& pulled) {
    if (FluxSwitches::Verbose())
        Console::Log("Resolved connected element: " + source.element->GetType().Name() + " " +
                     source.element->resourceId);
    if (source.isUnusual)
        Console::Warning("Retrieving output from a '" + source.element->GetType().Name() + "' " +
                         source.element->ToText());
    switch (source.kind) {
        case FluxSource::Computed:
            currentExecutionNodeScope.EnsureResolved(*this, source);
            return places[source.place].value;
        case FluxSource::Variable:
            return variables->Get(static_cast<const FlowVariableNode*>(source.element)->variableId, type, source.place)
                .GetValue();
        case FluxSource::GameVariable:
            // Stored in the input's own pulled, as the result is a reference and needs something
            // that outlasts the call.
            pulled = type.readGameVariable(static_cast<const FlowVariableNode*>(source.element)->variableId);
            return pulled;
        default:
            return RetrieveOutputValue(source.element->resourceId);
    }
}

[[noreturn]] static void ThrowNobodyAsks(const NodePorts& node) {
    throw FluxException("Nobody is there for whom " + node.ToText() + " could compute something.");
}

void FluxContext::Compute(const FluxSource& source) {
    // The computing node is kept in the scope of the node that asks, so one has to be open.
    if (!currentExecutionNodeScope.IsOpen()) ThrowNobodyAsks(*source.node);
    Nesting nesting(computeDepth, deepestComputation, source.node);
    Ref<FluxNodeBase> node;
    if (currentExecutionNodeScope.Create(*source.node, node)) node->Activate(*this);
    // A node that needs what it computes finds nothing.
    else if (!places[source.place].visit) ThrowNotFound(source.element->resourceId);
}

}
