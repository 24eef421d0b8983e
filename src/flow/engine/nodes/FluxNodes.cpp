#include "flow/engine/nodes/FluxNodes.h"

#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "flow/engine/runs/FluxSwitches.h"
#include "foundation/execution/Execute.h"

namespace merivo {

void FluxNodeBase::LeaveThrough(const FlowExecPort&, FluxContext&) {
    throw InvalidOperationException("Port not found on this node..?");
}

void OutputFluxNode::ResolveOutputs(FluxContext& context) {
    for (auto& port : GetPorts().Outputs()) {
        Value value = port.getter(*this);
        if (port.isChecked && !port.type->Holds(value))
            throw InvalidCastException(port.ToText() + " can't give a value of type " +
                                       ReflectionUtility::GetReadableName(value.GetType()) + ".");
        context.Store(port.place, std::move(value));
    }
}

void IoFluxNode::ResolveInputs(FluxContext& context) {
    for (auto& port : GetPorts().Inputs()) port.handler(*this, context.Pull(port));
}

void IoFluxNode::Activate(FluxContext& context) {
    ResolveInputs(context);
    ResolveOutputs(context);
}

void ExecutionFluxNode::Activate(FluxContext& where) {
    context = &where;
    where.OpenNodeContext(this);
    ResolveInputs(where);
    if (FluxSwitches::IsVerbose()) Console::Log(GetType().Name() + " ~ BeginExecute()");
    BeginExecute();
}

void ExecutionFluxNode::SelectEntry(const FlowExecPort& port) {
    auto& record = GetPorts().Record();
    if (!port.Owner()) throw ArgumentException("Port '" + port.ToText() + "' has no owner.");
    if (port.Owner() != &record) throw ArgumentException("Port '" + port.ToText() + "' is not owned by this node.");
    selectedEntry = &port;
}

void ExecutionFluxNode::SelectExit(int index) {
    if (index < 0 || index >= static_cast<int>(GetPorts().Exits().size())) throw ArgumentOutOfRangeException("index");
    selectedExit = index;
}

void ExecutionFluxNode::SelectExit(std::string_view name) {
    auto& exits = GetPorts().Exits();
    for (size_t i = 0; i < exits.size(); i++)
        if (EqualsIgnoringCase(exits[i].name, name)) {
            selectedExit = static_cast<int>(i);
            return;
        }
    throw KeyNotFoundException(std::string(name));
}

void ExecutionFluxNode::ResolveInputsAgain() {
    context->ForgetComputed();
    ResolveInputs(*context);
}

void ExecutionFluxNode::EndExecute() {
    if (!IsAlive() || (context.Get() && context->Run()->IsAborted())) return Console::Log("Aborting Flow!");
    if (!context.Get()) return Console::Error(ToText() + " has ended before.", this);
    if (context->IsWorking()) Finish();
    else Ref(context)->Work([this] { Finish(); });
}

void ExecutionFluxNode::Finish() {
    if (FluxSwitches::IsVerbose()) Console::Log(GetType().Name() + " ~ EndExecute()");
    ResolveOutputs(*context);
    Ref<FluxContext> where = std::exchange(context, nullptr);
    Ref<FluxNodeBase> kept(this);
    where->CloseNodeContext(this);
    auto& exits = GetPorts().Exits();
    if (!exits.empty()) {
        if (selectedExit < 0 && exits.size() == 1) selectedExit = 0;
        if (selectedExit < 0)
            return Console::Error(ToText() + "[" + Id() + "] no Exit-path was selected before calling EndExecute()");
        const FluxTarget& target = GetPorts().TargetOf(exits[static_cast<size_t>(selectedExit)]);
        if (target.kind != FluxTarget::Nowhere) return where->Continue(target);
    }
    where->ExecutionCompleted(Id());
}

void ExecutionFluxNode::Free() { context = nullptr; }

// Branches

int BranchingFluxNode::FindExit(std::string_view name) const {
    auto& exits = GetPorts().Exits();
    for (size_t i = 0; i < exits.size(); i++)
        if (exits[i].name == name) return static_cast<int>(i);
    throw KeyNotFoundException(std::string(name));
}

bool BranchingFluxNode::HasBranch(int exit) const {
    return GetPorts().TargetOf(GetPorts().Exits().at(static_cast<size_t>(exit))).kind == FluxTarget::Node;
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
            Context()->WarnOfDelay(ToText());
            Execute::Delayed(0, Bind(this, [this] { Context()->Work([this] { RunBranches(); }); }))->MakeStatic();
            break;
        }
        const FluxTarget& target = GetPorts().TargetOf(GetPorts().Exits()[static_cast<size_t>(wanted)]);
        wanted = -1;
        ResolveOutputs(*Context());
        isCompleted = target.kind != FluxTarget::Node;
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
    Ref(Context())->Work([this] {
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
