// A loop in a flow beside the same loop in Lua, of which it may take ten times the time; and how long the flows of a
// large product take to read, beside the bare parser.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <nlohmann/json.hpp>

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "engine/time/Clock.h"
#include "flow/engine/FlowEngine.h"
#include "flow/engine/FlowResourceConsumer.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/engine/runs/Flux.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/execution/WorkBatcher.h"

#ifdef WITH_LUA
#include <lua.hpp>
#endif

using namespace merivo;

namespace {

// Has to agree with the default of "Last" in the flow and with the bound in the Lua text. It
// steers neither loop, and only turns passes of the benchmark into items.
constexpr int passes = 100'000;

// A loop as a node: Go runs the branch at exit 0, BranchCompleted counts on and calls Go again,
// until index is past last and the node ends through exit 1. "First" and "Index" share one field,
// so the input sets the start and the output shows the current value. From 1 to 100000 the body
// runs 100000 times and index ends at 100001; if First is greater than Last, it does not run at
// all.
class CountNode : public BranchingFluxNode {
    TYPE(CountNode, BranchingFluxNode)
public:
    explicit CountNode(NodePorts& ports) : BranchingFluxNode(ports) {
        RegisterInputHandler("First", &CountNode::index);
        RegisterInputHandler("Last", &CountNode::last);
        RegisterOutputHandler("Index", &CountNode::index);
    }

private:
    void BeginExecute() override { Go(); }
    void BranchCompleted() override {
        index++;
        Go();
    }
    void Go() {
        if (index <= last) return RunBranch(0);
        SelectExit(1);
        EndExecute();
    }
    int index = 0, last = 0;
};

// Exit 0 is "True" and exit 1 "False", in the order in which the flow lists them. Neither has a
// link in the flow below, so the branch is over after this node and the count goes on. Index 49998
// gives 49999 < 50000 and takes exit 0; from 49999 on it is exit 1.
class ChooseNode : public ExecutionFluxNode {
    TYPE(ChooseNode, ExecutionFluxNode)
public:
    explicit ChooseNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Condition", &ChooseNode::condition);
    }

private:
    void BeginExecute() override {
        SelectExit(condition ? 0 : 1);
        EndExecute();
    }
    bool condition = false;
};

// The names given here are those that the flow's nodes have as their "type", so this comes before
// a flow is read.
void AddNodes() {
    AddFlowEngine();
    NodeFactory::Add<CountNode>("Count");
    NodeFactory::Add<ChooseNode>("Choose");
    AddOperators();
}

/// for index = 1, 100000 do if index + 1 < 50000 then end end
const char* loop = R"({"resource_id": "loop", "name": "Loop", "nodes": [
    {"__type": "EventFlowNode", "resource_id": "start", "type": "StartEvent"},
    {"__type": "ExecutionFlowNode", "resource_id": "count", "type": "Count",
     "inputs": [{"__type": "FlowIntInput", "resource_id": "first", "name": "First", "type": "Int", "default_value": 1},
                {"__type": "FlowIntInput", "resource_id": "last", "name": "Last", "type": "Int", "default_value": 100000}],
     "outputs": [{"resource_id": "index", "name": "Index", "type": "Int"}],
     "entries": [{"resource_id": "count-in", "name": "In"}],
     "exits": [{"resource_id": "body", "name": "Loop Body"}, {"resource_id": "completed", "name": "Completed"}]},
    {"__type": "IoFlowNode", "resource_id": "add", "type": "IntegerPlusInteger",
     "inputs": [{"resource_id": "add-left", "name": "Left", "type": "Int"},
                {"__type": "FlowIntInput", "resource_id": "add-right", "name": "Right", "type": "Int", "default_value": 1}],
     "outputs": [{"resource_id": "sum", "name": "Sum", "type": "Int"}]},
    {"__type": "IoFlowNode", "resource_id": "less", "type": "IntegerIsLessThanInteger",
     "inputs": [{"resource_id": "less-left", "name": "Left", "type": "Int"},
                {"__type": "FlowIntInput", "resource_id": "less-right", "name": "Right", "type": "Int", "default_value": 50000}],
     "outputs": [{"resource_id": "is-less", "name": "Result", "type": "Boolean"}]},
    {"__type": "ExecutionFlowNode", "resource_id": "choose", "type": "Choose",
     "inputs": [{"resource_id": "condition", "name": "Condition", "type": "Boolean"}],
     "entries": [{"resource_id": "choose-in", "name": "In"}],
     "exits": [{"resource_id": "yes", "name": "True"}, {"resource_id": "no", "name": "False"}]}],
  "links": [
    {"resource_id": "l1", "type": "Execution", "from": "start", "to": "count-in"},
    {"resource_id": "l2", "type": "Execution", "from": "body", "to": "choose-in"},
    {"resource_id": "l3", "type": "Port", "from": "index", "to": "add-left"},
    {"resource_id": "l4", "type": "Port", "from": "sum", "to": "less-left"},
    {"resource_id": "l5", "type": "Port", "from": "is-less", "to": "condition"}]})";

void LoopInFlow(benchmark::State& state) {
    Engine engine;
    Console::SetSink([](const LogLine&) {});
    AddNodes();
    // Read once, outside the timing: only the running of the flow is measured here.
    auto flow = JsonConverter::Deserialize<Flow>(loop);
    for (auto _ : state) {
        // Each pass has a new Flux, and so starts the count afresh, over the same Flow.
        auto flux = New<Flux>(flow);
        bool isOver = false;
        // The listener refers to a local of this pass, which is why the pass waits for the event
        // before it leaves the scope.
        flux->EventCompleted().AddListener([&](const std::string&) { isOver = true; });
        flux->Activate();
        while (!isOver) engine.Step(); // on a slow machine it goes on in the next frame
        flux->Abort();
    }
    // Counts runs of the loop's body, not of the whole flow, so that the items per second can be
    // set beside those of LoopInLua.
    state.SetItemsProcessed(state.iterations() * passes);
}
BENCHMARK(LoopInFlow)->Unit(benchmark::kMillisecond);

#ifdef WITH_LUA
void LoopInLua(benchmark::State& state) {
    lua_State* lua = luaL_newstate();
    luaL_loadstring(lua, "for index = 1, 100000 do if index + 1 < 50000 then end end");
    for (auto _ : state) {
        // The compiled chunk stays at the bottom of the stack. lua_call takes the function it
        // calls off the stack, so it gets a copy, and the next pass finds the chunk again without
        // compiling it.
        lua_pushvalue(lua, -1);
        lua_call(lua, 0, 0);
    }
    lua_close(lua);
    state.SetItemsProcessed(state.iterations() * passes);
}
BENCHMARK(LoopInLua)->Unit(benchmark::kMillisecond);
#endif

/// As authoring tools write them: 300 nodes, each with two inputs, an output, an entry and an exit, linked in a row.
std::string WriteFlow(int number) {
    std::string nodes, links, name = "flow-" + std::to_string(number);
    for (int i = 0; i < 300; i++) {
        // Starting at 100'000 keeps every id equally long: node 0 ends in 100000 and node 299 in
        // 100299. The ids are the same in all flows; only the flow's own id and name differ.
        std::string id = "5f3c1c9e-8d21-4a7e-9b1a-" + std::to_string(100'000 + i);
        // Writes one port as a JSON object. Its id is the node's id with a suffix, so the links
        // below can name it without looking it up. A comma stands before "more", which therefore
        // must not be empty.
        auto port = [&](const char* type, const char* end, const char* more) {
            return std::string("{\"__type\": \"") + type + "\", \"resource_id\": \"" + id + end + "\", " + more + "}";
        };
        nodes +=
            (i ? ",\n" : "") + ("{\"__type\": \"ExecutionFlowNode\", \"resource_id\": \"" + id) +
            "\", \"type\": \"WalkCharacter\", \"properties\": [], \"inputs\": [" +
            port("FlowStringInput", "-a", R"("name": "Location", "type": "String", "default_value": "TillStaff")") +
            ", " + port("FlowFloatInput", "-b", R"("name": "Speed", "type": "Float", "default_value": 1.5)") +
            "], \"outputs\": [" + port("FlowOutput", "-c", R"("name": "Character", "type": "Character")") +
            "], \"entries\": [" + port("FlowExecPort", "-d", R"("name": "In")") + "], \"exits\": [" +
            port("FlowExecPort", "-e", R"("name": "Out")") + "]}";
        // Joins the exit "-e" of the node before with the entry "-d" of this one. Node 0 has none
        // before it, so 300 nodes make 299 links, and the first comma comes with node 2.
        if (i > 0)
            links += (i > 1 ? ",\n" : "") + ("{\"resource_id\": \"" + id) +
                     "-l\", \"type\": \"Execution\", \"from\": \"5f3c1c9e-8d21-4a7e-9b1a-" +
                     std::to_string(100'000 + i - 1) + "-e\", \"to\": \"" + id + "-d\"}";
    }
    return "{\"resource_id\": \"" + name + "\", \"name\": \"" + name + "\", \"nodes\": [" + nodes + "], \"links\": [" +
           links + "], \"variables\": []}";
}

// The 200 texts are made at the first call and kept. Later calls return the same vector, so both
// benchmarks below read equal flows, and references into it stay valid.
const std::vector<std::string>& Flows() {
    static const auto flows = [] {
        std::vector<std::string> all;
        for (int i = 0; i < 200; i++) all.push_back(WriteFlow(i));
        return all;
    }();
    return flows;
}

/// The app reads them once, after the sign-in: each reading begins with as little memory as a new process has.
void FlowsInParser(benchmark::State& state) {
    // Lives outside the loop, so that the parsed values of one pass are freed in the pause of the
    // next and not on the clock.
    std::vector<nlohmann::json> read;
    for (auto _ : state) {
        state.PauseTiming();
        read.clear();
        malloc_trim(0);
        state.ResumeTiming();
        for (auto& flow : Flows()) read.push_back(nlohmann::json::parse(flow));
    }
}
BENCHMARK(FlowsInParser)->Unit(benchmark::kMillisecond);

/// Spread over frames, from texts that lie on the device, as in the app. "frame" is the longest one, in milliseconds.
void FlowsInFrames(benchmark::State& state) {
    Engine engine;
    Console::SetSink([](const LogLine&) {});
    AddNodes();
    engine.Step(); // the first one opens what later ones only use
    std::vector<Ref<Flow>> read;
    double longest = 0;
    for (auto _ : state) {
        state.PauseTiming();
        read.clear();
        malloc_trim(0);
        state.ResumeTiming();
        double start = Clock::RealTime();
        // Takes the time since the last call and starts the next frame with the same call. The
        // first frame measured in a pass is the enqueueing of all the flows, before any step of
        // the engine.
        auto endFrame = [&] {
            longest = std::max(longest, Clock::RealTime() - std::exchange(start, Clock::RealTime()));
        };
        // Each flow passes through three stages: its text is copied, then read into a Flow, then
        // put into the list. The index is captured by value because the work may run after this
        // loop has moved on; the list may be captured by reference because the pass waits below
        // for all of them.
        for (size_t i = 0; i < Flows().size(); i++)
            WorkBatcher::Enqueue([i] { return Flows()[i]; })
                .Then([i](const std::string& text) {
                    return FlowResourceConsumer::DeserializeFlow(std::to_string(i), text);
                })
                .Then([&](const Ref<Flow>& flow) { read.push_back(flow); });
        endFrame();
        // Ends when each flow has arrived, so every chain has to deliver exactly one.
        while (read.size() < Flows().size()) {
            engine.Step();
            endFrame();
        }
    }
    // The longest frame of all passes together, not an average; the clock gives seconds.
    state.counters["frame"] = longest * 1000;
}
BENCHMARK(FlowsInFrames)->Unit(benchmark::kMillisecond);

}
