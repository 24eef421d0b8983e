/*
 * Shows how node classes are written, registered and made. A class ties its ports to members or
 * functions in its constructor, a test registers it with a factory under a type name, and a visit
 * in a flow then builds a new object from the ports. The inputs are handed over before
 * BeginExecute, EndExecute lets the flow go on, and later nodes read the outputs through the
 * registered handlers. Other tests call the factories directly or build a context by hand, without
 * starting a flow.
 */
#include "flow/engine/FlowTest.h"

namespace merivo {

namespace {

/// One class for lists of all types.
template <class T>
class TestAppendNode : public ExecutionFluxNode {
    TYPE(TestAppendNode, ExecutionFluxNode)
public:
    explicit TestAppendNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        // The inputs are tied to members, which are filled before BeginExecute uses them. Count is
        // tied to a method instead, so it is worked out from the list and not stored.
        RegisterInputHandler("List", &TestAppendNode::list);
        RegisterInputHandler("Element", &TestAppendNode::element);
        RegisterOutputHandler("Count", &TestAppendNode::Count);
    }

private:
    void BeginExecute() override {
        list->Add(element);
        EndExecute();
    }
    int Count() const { return list->Count(); }
    // The list itself and not a copy: what one node adds is there for the next node that reads the
    // same variable.
    Ref<ObservableList<T>> list;
    T element{};
};

// Finishes at once, as only its base class matters: it makes the node one that
// CustomExecNodeFactory finds by the record's customNodeType.
class AppWaitNode : public CustomExecutionFluxNode {
    TYPE(AppWaitNode, CustomExecutionFluxNode)
public:
    using CustomExecutionFluxNode::CustomExecutionFluxNode;

private:
    void BeginExecute() override { EndExecute(); }
};

class TestMarkNode : public ExecutionFluxNode {
    TYPE(TestMarkNode, ExecutionFluxNode)
public:
    explicit TestMarkNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler<int>("Number", [this](int value) { mark = "#" + std::to_string(value); });
        RegisterOutputHandler<std::string>(0, [this] { return mark; });
    }

private:
    void BeginExecute() override { EndExecute(); }
    std::string mark;
};

class PickyNode : public ExecutionFluxNode {
    TYPE(PickyNode, ExecutionFluxNode)
public:
    // Checked runs before the base class is built, so a record without entries is refused there.
    // The number of exits is judged after construction, in Validate.
    explicit PickyNode(NodePorts& ports) : ExecutionFluxNode(Checked(ports)) {}
    void Validate() const override {
        ExecutionFluxNode::Validate();
        if (Exits().size() != 2) throw InvalidOperationException("It needs two exits.");
    }

private:
    static NodePorts& Checked(NodePorts& ports) {
        if (ports.Entries().empty()) throw InvalidOperationException("It needs an entry.");
        return ports;
    }
    void BeginExecute() override {}
};

/// Says its second text at its second visit only.
class TestChangeNode : public ExecutionFluxNode {
    TYPE(TestChangeNode, ExecutionFluxNode)
public:
    explicit TestChangeNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterOutputHandler("Text", &TestChangeNode::first);
        // The counter rises with each object made. The document takes 0, so the visits find 1, 2
        // and 3, and only the second one registers again. That replaces the handler of the same
        // port, and the third object starts afresh with the first text.
        if (visits++ == 2) RegisterOutputHandler("Text", &TestChangeNode::second);
    }
    static inline int visits = 0; ///< with that of the document

private:
    void BeginExecute() override { EndExecute(); }
    std::string first = "first", second = "second";
};

struct NodesTest : FlowTest {};

TEST_F(NodesTest, AVisitCanBindAnotherMember) {
    NodeFactory::Add<TestChangeNode>("Change");
    TestChangeNode::visits = 0;
    Start({Event("Tick"), {"change", "Change", "", "Text:String"}, {"note", "Note", "Text:String"}},
          {"Tick > change.In", "change.Out > note.In", "change.Text = note.Text"});
    for (int i = 0; i < 3; i++) Step();
    EXPECT_EQ(TakeNotes(), "first second first");
    TakeLog();
}

TEST_F(NodesTest, AFactoryTakesWhatMakesTheNode) {
    struct WatchedFactory : ExecutionFluxNodeFactory {
        using ExecutionFluxNodeFactory::ExecutionFluxNodeFactory;
        void OnConstructed(FluxNodeBase& node) const override { made = node.Id(); }
        mutable std::string made;
    };
    WatchedFactory factory("WatchedFactory");
    // Kept in a variable because UnregisterConstructor is given the same function that was
    // registered.
    ExecutionFluxNodeFactory::ConstructorFunction make = [](NodePorts& ports) {
        return Ref<ExecutionFluxNode>(New<NoteNode>(ports));
    };
    factory.RegisterConstructor("Say", make);
    auto flow = Read(Graph({{"say", "Say", "Text:String=hello"}}, {}));
    EXPECT_TRUE(As<NoteNode>(factory.Construct(*flow->nodes.front())));
    EXPECT_EQ(factory.made, "say");
    factory.UnregisterConstructor(make);
    EXPECT_FALSE(factory.CanConstruct(*flow->nodes.front()));
    EXPECT_THROW(factory.UnregisterConstructor(nullptr), ArgumentNullException);

    // Also in a flow.
    NodeFactory::GetFactory<ExecutionFluxNodeFactory>().RegisterConstructor("Say", make);
    Start({Event("Start"), {"say", "Say", "Text:String=hello"}}, {"Start > say.In"});
    EXPECT_EQ(TakeNotes(), "hello");
    TakeLog();
}

TEST_F(NodesTest, ALoopRunsItsBodyWithNewValuesEachTime) {
    Start({Event("Start"),
           {"loop", "Loop", "First:Int=1 Last:Int=3", "Index:Int", "Body Completed"},
           Data("sum", "Add", "Left:Int Right:Int=10", "Sum:Int"),
           {"note", "Note", "Text:Int"},
           Note("end")},
          {"Start > loop.In", "loop.Body > note.In", "loop.Completed > end.In", "loop.Index = sum.Left",
           "sum.Sum = note.Text"});
    EXPECT_EQ(TakeNotes(), "11 12 13 end");
    LogsOnly({"EventNode Load not found"});
}

TEST_F(NodesTest, AFunctionServesTheVisitThatHasRegisteredIt) {
    NodeFactory::Add<TestMarkNode>("Mark");
    Start({Event("Start"),
           {"loop", "Loop", "First:Int=1 Last:Int=3", "Index:Int", "Body Completed"},
           {"mark", "Mark", "Number:Int", "Mark:String"},
           {"note", "Note", "Text:String"}},
          {"Start > loop.In", "loop.Body > mark.In", "mark.Out > note.In", "loop.Index = mark.Number",
           "mark.Mark = note.Text"});
    // Each visit makes its own node, and its functions hold that object. Had the first visit's
    // function been kept for the port, the notes would be #1 three times.
    EXPECT_EQ(TakeNotes(), "#1 #2 #3");
    LogsOnly({"EventNode Load not found"});
}

TEST_F(NodesTest, ANodeThatTwoFactoriesKnowCannotRun) {
    NodeFactory::Add<AppWaitNode>("AppWait");
    CustomFlowNode record;
    record.customNodeType = "AppWait";
    record.type = "Custom";
    EXPECT_EQ(&NodeFactory::Find(record), &NodeFactory::GetFactory<CustomExecNodeFactory>());
    record.type = "Wait";
    // The custom factory still claims the record by its customNodeType, and the type Wait is known
    // to another factory. With two candidates Find throws rather than pick one.
    EXPECT_THROW(NodeFactory::Find(record), InvalidOperationException);
}

TEST_F(NodesTest, ANodeCanRefuseItsRecord) {
    NodeFactory::Add<PickyNode>("Picky");
    auto flow = Read(
        Graph({{"good", "Picky", "", "", "Yes No"}, {"exits", "Picky"}, {"entries", "Picky", "", "", "", ""}}, {}));
    EXPECT_THROW(NodeFactory::Create(flow->nodes[2].Get()), InvalidOperationException);
    // This record has an entry, so it passes the constructor, but its single default exit makes
    // Validate refuse it.
    EXPECT_THROW(NodeFactory::Create(flow->nodes[1].Get()), InvalidOperationException);
    EXPECT_EQ(As<PickyNode>(NodeFactory::Create(flow->nodes[0].Get()))->Exits().size(), 2);
}

TEST_F(NodesTest, NodesAndContextsWorkWithoutARunningFlow) {
    auto flow = Read(Graph({{"loop", "Loop", "First:Int=1 Last:Int=0", "Index:Int", "Body Completed"},
                            Data("sum", "Add", "Left:Int=4 Right:Int=5", "Sum:Int")},
                           {}));
    auto context = New<FluxContext>(nullptr, New<FluxVariables>(flow->variables), New<FlowDataResolver>(*flow));
    auto loop = NodeFactory::Create(flow->nodes[0].Get()), sum = NodeFactory::Create(flow->nodes[1].Get());
    EXPECT_NE(loop, NodeFactory::Create(flow->nodes[0].Get())) << "each visit has its own";
    EXPECT_EQ(sum->ToText(), "TestAddNode (sum)");
    sum->Activate(*context);
    EXPECT_EQ(context->RetrieveOutputValue<int>("sum.Sum"), 9);
    loop->Activate(*context);
    int index = 0;
    // First lies past Last, so the loop makes no run, and its Index can still be read and stands
    // at First.
    EXPECT_TRUE(context->ResolveOutputValue("loop.Index", index));
    EXPECT_EQ(index, 1);
    EXPECT_FALSE(context->ResolveOutputValue("loop.Nothing", index));
}

TEST_F(NodesTest, ANodeForListsWorksWithValuesOfAnyType) {
    // One registration serves lists of any element type. The records below name List and Element
    // in either order, and the type comes out as String for one node and Boolean for the others.
    NodeFactory::AddForElements<TestAppendNode>("Append", ElementType::OfOnlyList);
    Start({Event("Start"),
           Getter("names", "Names"),
           Getter("flags", "Flags"),
           {"name", "Append", "Element:String=Kari List:String[]", "Count:Int"},
           {"flag", "Append", "List:Boolean[] Element:Boolean=true", "Count:Int"},
           {"again", "Append", "List:Boolean[] Element:Boolean=false", "Count:Int"},
           {"note", "Note", "Text:Int"}},
          {"Start > name.In", "name.Out > flag.In", "flag.Out > again.In", "again.Out > note.In", "names = name.List",
           "flags = flag.List", "flags = again.List", "again.Count = note.Text"},
          "Names:String[] Flags:Boolean[]");
    // Both Boolean nodes add to the variable Flags, so the last one counts 2; the name went into
    // another list.
    EXPECT_EQ(TakeNotes(), "2");
    LogsOnly({"EventNode Load not found"});
}

}

}
