#include "flow/engine/nodes/FluxNodes.h"

#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "flow/engine/runs/Flux.h"

namespace merivo {

namespace {

/// The memory of nodes that are gone, by size in steps of 32 bytes.
struct Spare {
    struct Piece {
        Piece* next;
    };
    static constexpr size_t step = 32, largest = 512, most = 64;
    struct Stack {
        Piece* top = nullptr;
        size_t count = 0;
    };
    std::array<Stack, largest / step> stacks;

    Stack* For(size_t size) { return size <= largest ? &stacks[(size - 1) / step] : nullptr; }
    ~Spare() {
        for (auto& stack : stacks)
            while (stack.top) ::operator delete(std::exchange(stack.top, stack.top->next));
    }
};
Spare spare;

#ifdef __clang__
constexpr bool keepsMemory = !__has_feature(address_sanitizer); // which must see who uses it too late
#else
constexpr bool keepsMemory = true;
#endif

}

void* FluxNodeBase::operator new(size_t size) {
    auto* stack = spare.For(size);
    if (!stack) return ::operator new(size);
    if (!stack->top) return ::operator new((size + Spare::step - 1) / Spare::step * Spare::step);
    stack->count--;
    return std::exchange(stack->top, stack->top->next);
}

void FluxNodeBase::operator delete(void* memory, size_t size) {
    auto* stack = spare.For(size);
    if (!keepsMemory || !stack || stack->count == Spare::most) return ::operator delete(memory);
    stack->count++;
    stack->top = new (memory) Spare::Piece{stack->top};
}

Ref<FluxNodeBase> FluxNodeBase::WithPorts(std::unique_ptr<NodePorts> ports) {
    Ref<FluxNodeBase> node = ports->CreateWith(ports->Class().create);
    node->ownPorts = std::move(ports);
    return node;
}

std::string FluxNodeBase::ToText() const {
    return ports->Class().create ? ports->ToText() : ReflectionUtility::GetReadableName(GetType()) + " (" + Id() + ")";
}

// Outputs and inputs

FluxOutputPort<>& OutputFluxNode::FindOutput(std::string_view name, Fits fits, const std::string& typeName) {
    FluxOutputPort<>* found = nullptr;
    for (auto& port : Outputs()) {
        if (port->Name() != name) continue;
        if (found) throw InvalidOperationException(ToText() + " has more than one output '" + std::string(name) + "'.");
        found = port.get();
    }
    if (!found) {
        const bool takesAny = typeName == FluxValue<Value>::Name();
        throw FluxPortNotFoundException(*this, name, takesAny ? "FluxOutputPort" : "IOutputPort<" + typeName + ">");
    }
    if (!fits(found->Type()))
        throw ArgumentException(
            "Tried to assign incompatible handler Func<" + typeName + "> to output-port " + found->ToText(),
            "outputHandler");
    return *found;
}

FluxOutputPort<>& OutputFluxNode::FindOutput(int index, Fits fits, const std::string& typeName) {
    const int count = static_cast<int>(Outputs().size());
    if (index < 0 || index >= count)
        throw ArgumentOutOfRangeException("outputIndex", "Valid range is 0 to " + std::to_string(count - 1));
    FluxOutputPort<>& port = *Outputs()[static_cast<size_t>(index)];
    if (!fits(port.Type())) throw FluxPortNotFoundException(*this, index, "IOutputPort<" + typeName + ">");
    return port;
}

void OutputFluxNode::ResolveOutputs(FluxContext& context) {
    for (auto& port : Outputs()) port->SetOutputValue(context, this);
}

FluxInputPort<>& IoFluxNode::FindInput(std::string_view name, Fits fits, const std::string& typeName) {
    for (auto& port : Inputs())
        if (port->Name() == name && fits(port->Type())) return *port;
    throw FluxPortNotFoundException(*this, name, typeName);
}

FluxInputPort<>& IoFluxNode::FindInput(int index, Fits fits, const std::string& typeName) {
    if (index < 0 || index >= static_cast<int>(Inputs().size())) throw ArgumentOutOfRangeException("index");
    FluxInputPort<>& port = *Inputs()[static_cast<size_t>(index)];
    if (!fits(port.Type())) throw FluxPortNotFoundException(*this, index, typeName);
    return port;
}

void IoFluxNode::ResolveInputs(FluxContext& context) {
    for (auto& port : Inputs()) port->ResolveInputValue(context, this);
}

void IoFluxNode::Activate(FluxContext& context) {
    ResolveInputs(context);
    ResolveOutputs(context);
}

// Nodes that do something

void ExecutionFluxNode::Activate(FluxContext& where) {
    context = &where;
    where.OpenNodeContext(this);
    ResolveInputs(where);
    if (FluxSwitches::Verbose()) TellStep("BeginExecute");
    BeginExecute();
}

void ExecutionFluxNode::SelectEntry(const FlowExecPort& port) {
    auto& entries = GetPorts().Entries();
    auto entry = std::ranges::find(entries, port.resourceId, &FluxExecPort::Id);
    const char* problem = !port.Owner()                      ? "has no owner."
                          : port.Owner()->resourceId != Id() ? "is not owned by this node."
                          : entry == entries.end()           ? "is not an entry."
                                                             : nullptr;
    if (problem) throw ArgumentException("Port '" + port.ToText() + "' " + problem);
    SetSelectedEntry(&*entry);
}

const FlowLink* ExecutionFluxNode::TryGetNextNodeLink(const FluxExecPort* exitPort) const {
    return exitPort && context.Get() ? context->Resolver().GetLinkFrom(exitPort->Prototype()) : nullptr;
}

void ExecutionFluxNode::SelectExit(int index) {
    if (index < 0 || index >= static_cast<int>(GetPorts().Exits().size())) throw ArgumentOutOfRangeException("index");
    selectedExit = index;
}

void ExecutionFluxNode::SelectExit(std::string_view name) {
    auto& exits = GetPorts().Exits();
    for (size_t i = 0; i < exits.size(); i++)
        if (EqualsIgnoringCase(exits[i].Name(), name)) {
            selectedExit = static_cast<int>(i);
            return;
        }
    throw KeyNotFoundException(std::string(name));
}

void ExecutionFluxNode::ResolveInputsAgain() {
    context->CloseNodeContext(this);
    context->OpenNodeContext(this);
    ResolveInputs(*context);
}

void ExecutionFluxNode::EndExecute() {
    if (!IsAlive() || (context.Get() && context->Run()->IsAborted()) || Flux::Aborted())
        return Console::Log("Aborting Flow!");
    Leave();
}

void ExecutionFluxNode::EndExecuteGuarded() {
    Console::Guard(this, [this] { EndExecute(); });
}

void ExecutionFluxNode::Leave() {
    if (!context.Get()) return Console::Error(ToText() + " has ended before.", this);
    if (context->IsWorking()) return Finish();
    Work([this] { Finish(); });
}

void ExecutionFluxNode::TellStep(const char* step) const {
    Console::Log(ReflectionUtility::GetReadableName(GetType()) + " ~ " + step + "()");
}

void ExecutionFluxNode::Work(MemberCall<void()> action) {
    Ref<FluxNodeBase> kept(this);
    try {
        Ref(context)->Work(action);
    } catch (...) {
        DestroyNow(kept); // also when it had ended before something after it failed
        throw;
    }
    // Whoever still refers to a node that has ended has nothing to tell it any more.
    if (!context.Get()) DestroyNow(kept);
}

void ExecutionFluxNode::Finish() {
    if (FluxSwitches::Verbose()) TellStep("EndExecute");
    ResolveOutputs(*context);
    Ref<FluxContext> where = std::exchange(context, nullptr); // our callers hold this node
    where->CloseNodeContext(this);
    auto& exits = GetPorts().Exits();
    if (!exits.empty()) {
        if (selectedExit < 0 && exits.size() == 1) selectedExit = 0;
        if (selectedExit < 0)
            return Console::Error(ToText() + "[" + Id() + "] no Exit-path was selected before calling EndExecute()");
        const FluxTarget& target = exits[static_cast<size_t>(selectedExit)].Target(where->Resolver());
        if (target.kind != FluxTarget::Nowhere) return where->Continue(target);
    }
    where->ExecutionCompleted(Id());
}

void ExecutionFluxNode::Free() { context = nullptr; }

// Branches

int BranchingFluxNode::FindExit(std::string_view name) const {
    auto& exits = GetPorts().Exits();
    for (size_t i = 0; i < exits.size(); i++)
        if (exits[i].Name() == name) return static_cast<int>(i);
    throw KeyNotFoundException(std::string(name));
}

static bool IsNode(const FluxTarget& target) {
    return target.kind == FluxTarget::Node || target.kind == FluxTarget::EndOfFlow || target.kind == FluxTarget::Itself;
}

bool BranchingFluxNode::HasBranch(int exit, FluxContext& context) const {
    return IsNode(Exits().at(static_cast<size_t>(exit)).Target(context.Resolver()));
}

void BranchingFluxNode::RunBranch(int exit) {
    if (exit < 0 || exit >= static_cast<int>(GetPorts().Exits().size())) throw ArgumentOutOfRangeException("exit");
    wanted = exit;
    if (!isRunning) RunBranches();
}

void BranchingFluxNode::RunBranches() {
    Ref<FluxNodeBase> kept(this);
    isRunning = true;
    while (wanted >= 0) {
        if (FluxContext::IsLate()) {
            Context()->WorkInNextFrame(ToText(), Bind(this, [this] { Context()->Work([this] { RunBranches(); }); }));
            break;
        }
        const FluxTarget& target = Exits()[static_cast<size_t>(wanted)].Target(Context()->Resolver());
        wanted = -1;
        ResolveOutputs(*Context());
        isCompleted = !IsNode(target) && target.kind != FluxTarget::OwnExit;
        if (isCompleted && !target.problem.empty()) Console::Error(target.problem, this);
        if (!isCompleted) Begin(target);
        if (!isCompleted) break;
        BranchCompleted();
    }
    isRunning = false;
    if (!Context().Get()) branch = nullptr;
}

void BranchingFluxNode::Begin(const FluxTarget& target) {
    if (branch.Get() && branch->RunAgainFrom(target)) return;
    branch = Context()->CreateSubContext(this);
    Ref(branch)->RunFrom(target, Bind<&BranchingFluxNode::OnCompleted>(this));
}

void BranchingFluxNode::OnCompleted() {
    isCompleted = true;
    if (isRunning || !Context().Get()) return;
    Work([this] {
        isRunning = true;
        BranchCompleted();
        RunBranches();
    });
}

void BranchingFluxNode::Free() {
    branch = nullptr;
    ExecutionFluxNode::Free();
}

}
