/*
 * Supplies the nodes that steer a flow: branching, running exits in sequence, waiting for time or
 * frames, and logging a value. Each one decides what follows by selecting an exit or by the moment
 * at which it calls EndExecute. The sequence node alone also runs branches and is called back
 * after each.
 */
#include "engine/log/Console.h"
#include "engine/time/Routine.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/CompositeFormat.h"

namespace merivo {

namespace {

class ExecutionBranchingNode : public ExecutionFluxNode {
    TYPE(ExecutionBranchingNode, ExecutionFluxNode)
public:
    explicit ExecutionBranchingNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Condition", &ExecutionBranchingNode::condition);
    }

private:
    void BeginExecute() override {
        // Exit 0 is taken when the condition holds and exit 1 when not. The choice must be made
        // before EndExecute.
        SelectExit(condition ? 0 : 1);
        EndExecute();
    }
    bool condition = false;
};

/// Runs what its exits lead to, one after the other. The last one is where the flow itself goes on.
class SequentialExecutionNode : public BranchingFluxNode {
    TYPE(SequentialExecutionNode, BranchingFluxNode)
public:
    using BranchingFluxNode::BranchingFluxNode;

private:
    void BeginExecute() override { Go(); }
    void BranchCompleted() override {
        Console::Log("OnExitCompleted(" + std::to_string(exit) + ")");
        // Counted up before Go, which would otherwise run the same branch again.
        exit++;
        Go();
    }
    void Go() {
        // With three exits last is 2: exits 0 and 1 run as branches, and exit 2 is selected as the
        // way on. A single exit is selected at once. The size is made signed first, so that
        // subtracting from 0 gives -1 and no branch is run.
        int last = static_cast<int>(Exits().size()) - 1;
        if (exit < last) return RunBranch(exit);
        SelectExit(last);
        EndExecute();
    }
    int exit = 0;
};

class WaitNode : public ExecutionFluxNode {
    TYPE(WaitNode, ExecutionFluxNode)
public:
    explicit WaitNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Seconds", &WaitNode::seconds);
    }

private:
    void BeginExecute() override { Execute::Delayed(seconds, Bind<&WaitNode::EndExecute>(this)); }
    float seconds = 0;
};

class WaitFramesNode : public ExecutionFluxNode {
    TYPE(WaitFramesNode, ExecutionFluxNode)
public:
    explicit WaitFramesNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Frames", &WaitFramesNode::frames);
    }

private:
    void BeginExecute() override { Execute::Routine(CountDown(this)); }
    // The node is taken by value, so the coroutine keeps its own Ref while suspended. With 2
    // frames it waits twice; 0 or less ends the node without waiting.
    static Routine CountDown(Ref<WaitFramesNode> node) {
        for (; node->frames > 0 && node->IsAlive(); node->frames--) co_await Wait::NextFrame();
        // The loop also stops when the node is no longer alive, and then it must not end.
        if (node->IsAlive()) node->EndExecute();
    }
    int frames = 0;
};

class LogValueNode : public ExecutionFluxNode {
    TYPE(LogValueNode, ExecutionFluxNode)
public:
    explicit LogValueNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Type", &LogValueNode::type);
        RegisterInputHandler("Value", &LogValueNode::value);
        RegisterInputHandler("Format", &LogValueNode::format);
    }

private:
    void BeginExecute() override {
        // Without a format the value stands alone.
        std::string message = FormatValue(format.empty() ? "{0}" : format, value);
        // The names must match exactly, including case. Another one throws before EndExecute is
        // reached.
        if (type == "Info") Console::Log(message);
        else if (type == "Warning") Console::Warning(message);
        else if (type == "Error") Console::Error(message);
        else throw ArgumentOutOfRangeException("logType", "Unknown LogType:" + type, type);
        EndExecute();
    }
    std::string type, format;
    Value value;
};

}

void AddControlNodes() {
    NodeFactory::Add<ExecutionBranchingNode>("Branch");
    NodeFactory::Add<SequentialExecutionNode>("Sequence");
    NodeFactory::Add<WaitNode>("Wait");
    NodeFactory::Add<WaitFramesNode>("WaitFrames");
    NodeFactory::Add<LogValueNode>("LogValue");
}

}
