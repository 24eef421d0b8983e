#include "engine/log/Console.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"

namespace merivo {

namespace {

/// Runs what "Loop Body" leads to again and again, each time to its end.
class LoopNode : public BranchingFluxNode {
    TYPE(LoopNode, BranchingFluxNode)
public:
    void Activate(FluxContext& context) override {
        body = FindExit("Loop Body");
        if (NeedsBody() && !HasBranch(body)) TellMissingBody(*context.Run());
        BranchingFluxNode::Activate(context);
    }

protected:
    virtual bool NeedsBody() const { return true; }
    virtual bool HasFirst() = 0;
    /// Goes on to the next run, if there is one.
    virtual bool Advance() = 0;

private:
    void BeginExecute() override { Go(HasFirst() && HasBranch(body)); }
    void BranchCompleted() override { Go(Advance()); }
    void Go(bool goesOn) {
        if (goesOn) return RunBranch(body);
        SelectExit("Completed");
        EndExecute();
    }
    /// Once: a loop can stand in another one.
    void TellMissingBody(FluxRun& run) const {
        auto& exit = GetPorts().Exits()[static_cast<size_t>(body)];
        const std::string id(exit.id);
        if (!run.IsNews("body of " + id)) return;
        Console::Error(GetPorts().TargetOf(exit).kind == FluxTarget::Nowhere ? "Failed to resolve: " + id
                                                                             : "Failed to resolve loop body node");
    }
    int body = 0;
};

/// Counts; both ends are included.
class ForLoopNode : public LoopNode {
    TYPE(ForLoopNode, LoopNode)
public:
    static void Ports(NodePorts& ports) {
        ports.Input("First Index", &ForLoopNode::index);
        ports.Input("Last Index", &ForLoopNode::last);
        ports.Output("Index", &ForLoopNode::index);
    }
    void Activate(FluxContext& context) override {
        SelectExit("Completed"); // a loop that can't end doesn't begin
        LoopNode::Activate(context);
    }

private:
    bool HasFirst() override { return index <= last; }
    bool Advance() override {
        if (index >= last) return false;
        index++;
        return true;
    }
    int index = 0, last = 0;
};

/// The body may change the list: what it adds gets its turn, too.
template <class T>
class ForEachLoopNode : public LoopNode {
    TYPE(ForEachLoopNode, LoopNode)
public:
    static void Ports(NodePorts& ports) {
        ports.Input("List", &ForEachLoopNode::list);
        ports.Output("List Element", &ForEachLoopNode::Element);
        ports.Output("Index", &ForEachLoopNode::index);
    }

private:
    bool NeedsBody() const override { return false; }
    bool IsThere(int place) const { return list && place < list->Count(); }
    bool HasFirst() override { return IsThere(0); }
    bool Advance() override {
        if (!IsThere(index + 1)) return false;
        index++;
        return true;
    }
    T Element() const { return IsThere(index) ? (*list)[index] : T(); }
    Ref<ObservableList<T>> list;
    int index = 0;
};

class WhileLoopNode : public LoopNode {
    TYPE(WhileLoopNode, LoopNode)
public:
    static void Ports(NodePorts& ports) { ports.Input("Condition", &WhileLoopNode::UpdateCondition); }

private:
    void UpdateCondition(bool value) {
        Console::Log(std::string("UpdateCondition: ") + (value ? "True" : "False"));
        condition = value;
    }
    bool HasFirst() override { return condition; }
    bool Advance() override {
        ResolveInputsAgain();
        return condition;
    }
    bool condition = false;
};

}

void AddLoopNodes() {
    NodeFactory::Add<ForLoopNode>("ForLoop");
    NodeFactory::AddForElements<ForEachLoopNode>("ForEachLoop", ElementType::OfFirstInput);
    NodeFactory::Add<WhileLoopNode>("WhileLoop");
}

}
