/*
 * Provides the loops of flows on one common base. The base asks HasFirst at the start and Advance
 * whenever the body has come to its end, and either runs the body again or leaves through
 * "Completed". The derived nodes only decide whether there is another run and which values the
 * body sees.
 */
#include "engine/log/Console.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"

namespace merivo {

namespace {

/// Runs what "Loop Body" leads to again and again, each time to its end.
class LoopNode : public BranchingFluxNode {
    TYPE(LoopNode, BranchingFluxNode)
public:
    explicit LoopNode(NodePorts& ports) : BranchingFluxNode(ports), body(FindExit("Loop Body")) {}
    void Activate(FluxContext& context) override {
        // HasBranch stands first so that it is also called for loops that need no body; its check
        // for several targets would otherwise be skipped for them.
        if (!HasBranch(body, context) && NeedsBody()) TellMissingBody(context); // throws when it leads to several
        BranchingFluxNode::Activate(context);
    }

protected:
    virtual bool NeedsBody() const { return true; }
    virtual bool HasFirst() = 0;
    /// Goes on to the next run, if there is one.
    virtual bool Advance() = 0;

private:
    // Without a body the loop goes straight to "Completed", whatever HasFirst says.
    void BeginExecute() override { Go(HasFirst() && HasBranch(body, *Context())); }
    void BranchCompleted() override { Go(Advance()); }
    void Go(bool goesOn) {
        if (goesOn) return RunBranch(body);
        SelectExit("Completed");
        EndExecute();
    }
    void TellMissingBody(FluxContext& context) const {
        auto& exit = Exits()[static_cast<size_t>(body)];
        // An exit that leads nowhere is reported by its id; the other message is for one that has
        // a target which still gives no branch.
        Console::Error(exit.Target(context.Resolver()).kind == FluxTarget::Nowhere
                           ? "Failed to resolve: " + exit.Id()
                           : "Failed to resolve loop body node");
    }
    const int body;
};

/// Counts; both ends are included.
class ForLoopNode : public LoopNode {
    TYPE(ForLoopNode, LoopNode)
public:
    explicit ForLoopNode(NodePorts& ports) : LoopNode(ports) {
        RegisterInputHandler("First Index", &ForLoopNode::index);
        RegisterInputHandler("Last Index", &ForLoopNode::last);
        RegisterOutputHandler("Index", &ForLoopNode::index);
        SelectExit("Completed"); // a loop that can't end doesn't begin
    }

private:
    bool HasFirst() override { return index <= last; }
    bool Advance() override {
        // Compared before counting, so index never passes last and can't overflow even at the
        // largest int. From 2 to 4 the body sees 2, 3 and 4; from 5 to 4 it doesn't run.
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
    explicit ForEachLoopNode(NodePorts& ports) : LoopNode(ports) {
        RegisterInputHandler("List", &ForEachLoopNode::list);
        RegisterOutputHandler("List Element", &ForEachLoopNode::Element);
        RegisterOutputHandler("Index", &ForEachLoopNode::index);
    }

private:
    bool NeedsBody() const override { return false; }
    // Asks for the count each time: if the body adds c to [a, b] during its first run, there are
    // three runs.
    bool IsThere(int place) const { return list && place < list->Count(); }
    bool HasFirst() override { return IsThere(0); }
    bool Advance() override {
        if (!IsThere(index + 1)) return false;
        index++;
        return true;
    }
    // Gives a default value instead of throwing, as the list can be missing, empty, or shortened
    // by the body.
    T Element() const { return IsThere(index) ? (*list)[index] : T(); }
    Ref<ObservableList<T>> list;
    int index = 0;
};

class WhileLoopNode : public LoopNode {
    TYPE(WhileLoopNode, LoopNode)
public:
    explicit WhileLoopNode(NodePorts& ports) : LoopNode(ports) {
        RegisterInputHandler("Condition", &WhileLoopNode::UpdateCondition);
    }

private:
    void UpdateCondition(bool value) {
        Console::Log(std::string("UpdateCondition: ") + (value ? "True" : "False"));
        condition = value;
    }
    bool HasFirst() override { return condition; }
    bool Advance() override {
        // Delivers the condition anew through UpdateCondition. Without this the first true would
        // stay, and the loop would never end.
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
