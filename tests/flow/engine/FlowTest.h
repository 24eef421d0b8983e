/*
 * Turns short strings into the JSON of a flow, reads it and runs it, so that a test can show a
 * whole graph in a few lines. Start goes the full way: Graph writes the nodes and links, Read
 * makes a Flow of the text, and a Flux of it is activated. The small node classes are what such
 * graphs are made of, under the names that the constructor of FlowTest gives to NodeFactory.
 * NoteNode writes into one string shared by all flows, and TakeNotes reads and empties it, so the
 * order of notes shows the order of runs.
 */
#pragma once

#include "engine/records/JsonConverter.h"
#include "flow/engine/FlowEngine.h"
#include "flow/engine/nodes/EventNodes.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/engine/runs/Flux.h"
#include "flow/nodes/OperationNodes.h"
#include "foundation/execution/Execute.h"
#include "support/EngineTest.h"

namespace merivo {

/// Writes down its text. Tests end their branches with it.
class NoteNode : public ExecutionFluxNode {
    TYPE(NoteNode, ExecutionFluxNode)
public:
    explicit NoteNode(NodePorts& ports) : ExecutionFluxNode(ports) { RegisterInputHandler("Text", &NoteNode::text); }
    // Static, so it outlasts the nodes, the flows and the test itself; FlowTest clears it for each
    // test.
    static inline std::string notes;

private:
    void BeginExecute() override {
        notes += text.ToText() + " ";
        EndExecute();
    }
    // A Value and not a string, so that a test can declare Text as String, Int or Float; a Float
    // of 0.25 is noted as "0.25".
    Value text;
};

class TestWaitNode : public ExecutionFluxNode {
    TYPE(TestWaitNode, ExecutionFluxNode)
public:
    explicit TestWaitNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Seconds", &TestWaitNode::seconds);
    }

private:
    // Returns without EndExecute, so the run rests here until the delay is over. With Seconds at
    // 0.1, Run(0.2) is enough to bring it to its exit.
    void BeginExecute() override { Execute::Delayed(seconds, Bind<&TestWaitNode::EndExecute>(this)); }
    float seconds = 0;
};

class TestBranchNode : public ExecutionFluxNode {
    TYPE(TestBranchNode, ExecutionFluxNode)
public:
    explicit TestBranchNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Condition", &TestBranchNode::condition);
    }

private:
    void BeginExecute() override {
        // Goes by the position of the exits, not by their names: with "Yes No", true takes Yes and
        // false takes No. With "Yes" alone, false asks for an exit that isn't there, which tests
        // use to make a node fail.
        SelectExit(condition ? 0 : 1);
        EndExecute();
    }
    bool condition = false;
};

/// Counts from "First" to "Last", both included.
class TestLoopNode : public BranchingFluxNode {
    TYPE(TestLoopNode, BranchingFluxNode)
public:
    explicit TestLoopNode(NodePorts& ports) : BranchingFluxNode(ports) {
        // First and Index share one field: the input sets where the count begins, and the output
        // shows where it is. Behind Completed it is one past Last, so Last=3 reads as 4 there.
        RegisterInputHandler("First", &TestLoopNode::index);
        RegisterInputHandler("Last", &TestLoopNode::last);
        RegisterOutputHandler("Index", &TestLoopNode::index);
    }

private:
    void BeginExecute() override { Go(); }
    // The end of the body comes back here and starts the next round, so rounds follow one another
    // and don't overlap, even if the body waits.
    void BranchCompleted() override {
        index++;
        Go();
    }
    void Go() {
        // First=1 and Last=3 run the body for 1, 2 and 3. If First is above Last, the body doesn't
        // run at all. The body is exit 0 whatever its name, but the other exit has to be called
        // "Completed".
        if (index <= last) return RunBranch(0);
        SelectExit("Completed");
        EndExecute();
    }
    int index = 0, last = 0;
};

// Has no entry: it computes when a linked input asks for its output. Tests call the ports A, B and
// C or Left, Right and Sum, as no name is fixed here.
class TestAddNode : public BinaryOperationNode<int, int> {
    TYPE(TestAddNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    int Operation(int left, int right) override { return left + right; }
};
// Its output has another type than its inputs, which lets a test link a bool to an Int port.
class TestLessNode : public BinaryOperationNode<int, bool> {
    TYPE(TestLessNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(int left, int right) override { return left < right; }
};
class TestJoinNode : public BinaryOperationNode<std::string, std::string> {
    TYPE(TestJoinNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    std::string Operation(std::string left, std::string right) override { return left + right; }
};

/// Flows in a few lines. Ids of ports are those of their node, a dot and their name; a link is written
/// "from > to" for runs and "from = to" for values.
class FlowTest : public EngineTest {
protected:
    // The name given to each class is what a test writes as the type of a node, the second field
    // of Node.
    FlowTest() {
        AddFlowEngine();
        NodeFactory::Add<NoteNode>("Note");
        NodeFactory::Add<TestWaitNode>("Wait");
        NodeFactory::Add<TestBranchNode>("Branch");
        NodeFactory::Add<TestLoopNode>("Loop");
        NodeFactory::Add<TestAddNode>("Add");
        NodeFactory::Add<TestLessNode>("Less");
        NodeFactory::Add<TestJoinNode>("Join");
        NoteNode::notes.clear();
    }
    void TearDown() override {
        // Goes over a copy, because Abort takes the flux out of Instances while the loop is still
        // running.
        for (auto& flux : std::vector(Flux::Instances())) flux->Abort();
        EngineTest::TearDown();
    }

    // Escapes nothing, so the text must be free of quotes and backslashes.
    static std::string Quoted(const std::string& text) { return "\"" + text + "\""; }

    /// "First:Int=1" is an input or a variable with a default, "Sum:Int" one without; "|" stands for a blank.
    static std::string Port(const std::string& node, std::string port, const char* kind) {
        // List splits at blanks before a port gets here, so a blank within a name has to come as
        // "|": "Delta|Seconds:Float" gets the name "Delta Seconds".
        std::ranges::replace(port, '|', ' ');
        size_t colon = port.find(':'), equals = port.find('=');
        std::string name = port.substr(0, colon);
        // Variables belong to no node and come with an empty one; their id is the bare name.
        std::string id = node.empty() ? name : node + "." + name;
        std::string json = R"({"resource_id": )" + Quoted(id) + R"(, "name": )" + Quoted(name);
        // Entries and exits carry no type and are done here.
        if (colon == port.npos) return json + "}";
        // In "First:Int=1" the colon is at 5 and the equals sign at 9, so the type is the 9 - 5 -
        // 1 = 3 characters "Int". Without a default it is all that follows the colon.
        std::string type = port.substr(colon + 1, equals == port.npos ? equals : equals - colon - 1);
        if (type.ends_with("[]")) {
            type.resize(type.size() - 2);
            json += R"(, "collection_type": "List")";
        }
        json += R"(, "type": )" + Quoted(type);
        if (equals == port.npos) return json + "}";
        // The default decides the class: "First:Int=1" becomes a FlowIntInput with a bare 1. A
        // type other than these four is written as a String with its default in quotes.
        // "Name:String=" is a default too, the empty text.
        std::string written = type == "Int" || type == "Float" || type == "Byte" || type == "Boolean" ? type : "String";
        std::string value = port.substr(equals + 1);
        return json + R"(, "__type": "Flow)" + written + kind + R"(", "default_value": )" +
               (written == "String" ? Quoted(value) : value) + "}";
    }

    // Splits at blanks and joins what make returns to a JSON list. Blanks in a row add nothing,
    // and no words give "[]".
    template <class Make>
    static std::string List(const std::string& words, Make make) {
        std::string list;
        for (size_t start = 0; start < words.size();) {
            size_t end = std::min(words.find(' ', start), words.size());
            if (end > start) list += (list.empty() ? "" : ", ") + make(words.substr(start, end - start));
            start = end + 1;
        }
        return "[" + list + "]";
    }

    // Filled by position, with exits ahead of entries. The defaults suit a node with one entry In
    // and one exit Out, so {"wait", "Wait", "Seconds:Float=0.5"} is complete. The text in more is
    // pasted behind the last member and has to begin with a comma.
    struct Node {
        std::string id, type, inputs = "", outputs = "", exits = "Out", entries = "In", kind = "ExecutionFlowNode",
                              more = "";
    };
    static std::string Write(const Node& node) {
        // The kind shows only in a port with a default, so "Input" does for outputs, entries and
        // exits as well.
        auto ports = [&](const std::string& words, const char* kind = "Input") {
            return List(words, [&](const std::string& port) { return Port(node.id, port, kind); });
        };
        return R"({"__type": )" + Quoted(node.kind) + R"(, "resource_id": )" + Quoted(node.id) + R"(, "type": )" +
               Quoted(node.type) + R"(, "inputs": )" + ports(node.inputs) + R"(, "outputs": )" + ports(node.outputs) +
               R"(, "entries": )" + ports(node.entries) + R"(, "exits": )" + ports(node.exits) + node.more + "}";
    }
    static Node Data(std::string id, std::string type, std::string inputs, std::string outputs) {
        return {id, type, inputs, outputs, "", "", "IoFlowNode"};
    }
    // Without an exit port, links start at the node itself, as in "Start > note.In".
    static Node Event(std::string type) {
        return {type, type + "Event", "", type == "Tick" ? "Delta|Seconds:Float" : "", "", "", "EventFlowNode"};
    }
    // What it listens to is the property "Event Name"; the id is only the same word. A second
    // listener of that name in one graph needs another id, since two nodes with one id are
    // refused.
    static Node Named(std::string name, std::string outputs = "") {
        return {name,
                "CustomEvent",
                "",
                outputs,
                "",
                "",
                "EventFlowNode",
                R"(, "properties": [{"__type": "FlowStringProperty", "name": "Event Name", "value": )" + Quoted(name) +
                    "}]"};
    }
    // Without a text it notes its own id. The text passes through List, so blanks in it are
    // written as "|".
    static Node Note(std::string id, std::string text = "") {
        return {id, "Note", "Text:String=" + (text.empty() ? id : text)};
    }
    // Has no ports: its value is linked by the id of the node, as in "get = sum.Left".
    static Node Getter(std::string id, std::string variable) {
        return {id, "", "", "", "", "", "FlowVariableGetterNode", R"(, "variable_id": )" + Quoted(variable)};
    }
    static Node Setter(std::string id, std::string variable, std::string input) {
        return {id,
                "SetVariable",
                "",
                "",
                "",
                "",
                "FlowVariableSetterNode",
                R"(, "variable_id": )" + Quoted(variable) + R"(, "input": )" + Port(id, input, "Input")};
    }

    static std::string Links(const std::vector<std::string>& links) {
        std::string list;
        for (auto& link : links) {
            // The sign needs one blank on either side. In "Start > note.In" it is at 6, so from is
            // the first 5 characters and to begins at 8. Ids may have blanks in them, but neither
            // ">" nor "=".
            size_t sign = link.find_first_of(">=");
            list += (list.empty() ? "" : ", ") + (R"({"resource_id": )" + Quoted("link " + link)) + R"(, "type": )" +
                    (link[sign] == '>' ? R"("Execution")" : R"("Port")") + R"(, "from": )" +
                    Quoted(link.substr(0, sign - 1)) + R"(, "to": )" + Quoted(link.substr(sign + 2)) + "}";
        }
        return "[" + list + "]";
    }
    // Leaves out the outer braces, so that each caller can put its own id and name in front.
    static std::string Graph(const std::vector<Node>& nodes, const std::vector<std::string>& links,
                             const std::string& variables = "") {
        std::string list;
        for (auto& node : nodes) list += (list.empty() ? "" : ",\n") + Write(node);
        return R"("nodes": [)" + list + R"(], "links": )" + Links(links) + R"(, "variables": )" +
               List(variables, [](const std::string& variable) { return Port("", variable, "Variable"); });
    }
    static Ref<Flow> Read(const std::string& graph) {
        return JsonConverter::Deserialize<Flow>(R"({"resource_id": "flow", "name": "Demo", )" + graph + "}");
    }
    /// Begins with the start event; the log keeps what is no plain line of each start.
    Ref<Flux> Start(const std::vector<Node>& nodes, const std::vector<std::string>& links,
                    const std::string& variables = "") {
        auto flux = New<Flux>(Read(Graph(nodes, links, variables)));
        // Much of the flow, or all of it, can run within this call. A test that has to listen to
        // the flux from the beginning makes and activates it by hand.
        flux->Activate();
        return flux;
    }
    static std::string TakeNotes() {
        std::string notes = std::exchange(NoteNode::notes, "");
        // Each note ends with a blank; the last one goes, so that "5 5 raised " compares as "5 5
        // raised". An empty string has nothing to pop.
        if (!notes.empty()) notes.pop_back();
        return notes;
    }
};

}
