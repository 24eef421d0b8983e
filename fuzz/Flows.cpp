// Whatever a flow or a list of templates says, it can be started, and the app goes on.

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "flow/engine/FlowEngine.h"
#include "flow/engine/nodes/EventNodes.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/engine/runs/Flux.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"

using namespace merivo;

namespace {

class WaitNode : public ExecutionFluxNode {
    TYPE(WaitNode, ExecutionFluxNode)
public:
    static void Ports(NodePorts& ports) { ports.Input("Seconds", &WaitNode::seconds); }

private:
    void BeginExecute() override { Execute::Delayed(seconds, Bind<&WaitNode::EndExecute>(this)); }
    float seconds = 0;
};

class RepeatNode : public BranchingFluxNode {
    TYPE(RepeatNode, BranchingFluxNode)
public:
    static void Ports(NodePorts& ports) {
        ports.Input(0, &RepeatNode::rest);
        ports.Output(0, &RepeatNode::rest);
    }

private:
    void BeginExecute() override { BranchCompleted(); }
    void BranchCompleted() override {
        if (rest-- > 0) return RunBranch(0);
        SelectExit(1);
        EndExecute();
    }
    int rest = 0;
};

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    AddFlowEngine();
    NodeFactory::Add<WaitNode>("Wait");
    NodeFactory::Add<RepeatNode>("Repeat");
    NodeFactory::AddOperators({{"Less", [](int left, int right) { return left < right; }}});
    std::string text(reinterpret_cast<const char*>(data), size);
    try {
        if (text.starts_with('[')) Templates::Load(text);
        else if (auto flow = JsonConverter::Deserialize<Flow>(text)) New<Flux>(flow)->Activate();
    } catch (const Exception&) {
    }
    for (int i = 0; i < 2; i++) {
        engine.Step();
        try {
            EventBus::Publish(New<FlowEvent>("Hit")->WithParam("Score", 5));
        } catch (const Exception&) {
        }
    }
    for (auto& flux : std::vector(Flux::Instances())) flux->Abort();
    return 0;
}
