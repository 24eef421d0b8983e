/*
 * Runs macros, nodes that hold a flow graph of their own, either written into the flow itself or
 * loaded as templates that other nodes refer to by id. The fixture's helpers write such nodes as
 * JSON, Start builds a flow from them and sets it going, and Step or Run lets time pass. Results
 * are read from the texts of the Note nodes and from the log; taking the notes empties them, so a
 * later check sees only new ones. A template has to be loaded before a run reaches its user.
 */
#include "flow/engine/FlowTest.h"
#include "flow/engine/nodes/MacroNodes.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct MacroTest : FlowTest {
    /// A macro with a graph inside. Its ports are named like those of other nodes.
    static Node Macro(Node ports, const std::vector<Node>& nodes, const std::vector<std::string>& links,
                      const std::string& variables = "") {
        ports.type = "Macro";
        ports.kind = "MacroFlowNode";
        ports.more = ", " + Graph(nodes, links, variables);
        return ports;
    }
    static std::string Template(const Node& ports, const std::vector<Node>& nodes,
                                const std::vector<std::string>& links, const std::string& variables = "") {
        std::string json = Write(ports);
        // Write ends with a closing brace. It is cut off to let the graph's members in and put
        // back behind them, which leaves one object with ports and graph side by side.
        return json.substr(0, json.size() - 1) + ", " + Graph(nodes, links, variables) + "}";
    }
    /// Uses a template; its ports have the ids of the template's behind its own, and inputs a whole number.
    static Node Use(std::string id, std::string of, std::string inputs, std::string outputs, std::string exits = "Out",
                    std::string entries = "In") {
        // Makes one port object of each word. With the id "one" and the template "later", the word
        // "A=10" becomes the port one.A named A, with the target later.A and the default value 10.
        auto list = [&](const std::string& words, const std::string& type) {
            return List(words, [&](const std::string& word) {
                // A word without an equals sign gives npos here; substr(0, npos) then takes the
                // whole word as the name, and no default value is written.
                size_t equals = word.find('=');
                std::string port = word.substr(0, equals);
                return R"({"__type": )" + Quoted(type) + R"(, "resource_id": )" + Quoted(id + "." + port) +
                       R"(, "name": )" + Quoted(port) + R"(, "target_id": )" + Quoted(of + "." + port) +
                       (equals == word.npos ? "" : R"(, "default_value": )" + word.substr(equals + 1)) + "}";
            });
        };
        return {id,
                "MacroTemplate",
                "",
                "",
                "",
                "",
                "MacroTemplateFlowNode",
                R"(, "template_id": )" + Quoted(of) + R"(, "inputs": )" + list(inputs, "FlowIntInputProxy") +
                    R"(, "outputs": )" + list(outputs, "TemplateOutputPort") + R"(, "entries": )" +
                    list(entries, "TemplateExecPort") + R"(, "exits": )" + list(exits, "TemplateExecPort")};
    }
    // Takes the log and drops the kinds of lines that a run without faults writes too, so that a
    // test can demand exactly the fault it provokes, or nothing.
    std::vector<std::string> Problems() {
        auto lines = TakeLog();
        std::erase_if(lines, [](auto& line) {
            return line.starts_with("EventNode") || line.starts_with("Retrieving output from") ||
                   line.find("FluxNode.SelectExit(") != line.npos || line.starts_with("Variable ");
        });
        return lines;
    }
};

TEST_F(MacroTest, ARunGoesThroughTheGraphInside) {
    auto macro =
        Macro({"twice", "", "A:Int=4", "B:Int", "Done Other"},
              {{"wait", "Wait", "Seconds:Float=0.1"},
               Data("sum", "Add", "L:Int R:Int", "S:Int"),
               Getter("get", "Seen"),
               Data("more", "Add", "L:Int R:Int=1", "S:Int"),
               Setter("set", "Seen", "V:Int"),
               {"note", "Note", "Text:Int"}},
              {"twice.In > wait.In", "wait.Out > set", "set > note.In", "note.Out > twice.Done", "twice.A = sum.L",
               "twice.A = sum.R", "sum.S = twice.B", "get = more.L", "more.S = set.V", "set = note.Text"},
              "Seen:Int=0");
    Start({Event("Start"),
           {"loop", "Loop", "First:Int=1 Last:Int=2", "Index:Int", "Body Completed"},
           macro,
           {"outer", "Note", "Text:Int"}},
          {"Start > loop.In", "loop.Body > twice.In", "twice.Done > outer.In", "twice.B = outer.Text",
           "loop.Index = twice.A"});
    Run(0.5);
    // Index 1 and 2 replace the default 4 of A. Inside, sum doubles A for B, and the setter stores
    // Seen plus one. The first visit notes 1 and 2, the second 1 and 4; had Seen lived on, the
    // third note would be 2.
    EXPECT_EQ(TakeNotes(), "1 2 1 4") << "its variables begin anew at each visit";
    EXPECT_THAT(Problems(), ElementsAre());
}

TEST_F(MacroTest, AMacroInALongLoopGoesOnInLaterFrames) {
    // Condition gets no value, so the branch takes No and leaves the macro without a wait. Nothing
    // in the body pauses the 30000 runs, and the note may come frames later.
    Start({Event("Start"),
           {"loop", "Loop", "First:Int=1 Last:Int=30000", "Index:Int", "Body Completed"},
           Macro({"inner", ""}, {{"branch", "Branch", "Condition:Boolean", "", "Yes No"}},
                 {"inner.In > branch.In", "branch.No > inner.Out"}),
           {"note", "Note", "Text:Int"}},
          {"Start > loop.In", "loop.Body > inner.In", "loop.Completed > note.In", "loop.Index = note.Text"});
    EXPECT_TRUE(RunUntil([] { return !NoteNode::notes.empty(); }));
    // Index stands one past Last once the loop has completed: 30000 + 1.
    EXPECT_EQ(TakeNotes(), "30001");
    LogsOnly({"EventNode Load not found", "ExecutionMacroFluxNode.SelectExit(", "Flow 'Demo'"});
}

TEST_F(MacroTest, WithoutEntriesItOnlyComputes) {
    // With empty entries and exits no run passes through; the macro computes when a note reads its
    // outputs. A is not linked and keeps its default, so B is 4 + 4 = 8. Nothing inside leads to
    // C, which reads as 0.
    auto macro = Macro({"twice", "", "A:Int=4", "B:Int C:Int", "", ""}, {Data("sum", "Add", "L:Int R:Int", "S:Int")},
                       {"twice.A = sum.L", "twice.A = sum.R", "sum.S = twice.B"});
    Start({Event("Start"), macro, {"note", "Note", "Text:Int"}, {"none", "Note", "Text:Int"}},
          {"Start > note.In", "note.Out > none.In", "twice.B = note.Text", "twice.C = none.Text"});
    EXPECT_EQ(TakeNotes(), "8 0");
    EXPECT_THAT(Problems(), ElementsAre());
}

TEST_F(MacroTest, WhatIsInsideCanBeSeenAtAnyTime) {
    auto flow = Read(Graph({Macro({"macro", ""}, {{"wait", "Wait", "Seconds:Float=0.1"}},
                                  {"macro.In > wait.In", "wait.Out > macro.Out"}, "Seen:Int=7")},
                           {}));
    auto context = New<FluxContext>(nullptr, New<FluxVariables>(flow->variables), New<FlowDataResolver>(*flow));
    auto macro = As<ExecutionMacroFluxNode>(NodeFactory::Create(flow->nodes[0].Get()));
    EXPECT_TRUE(macro->DataResolver().Contains("wait"));
    auto seen = macro->Variables()->GetById<int>("Seen");
    // Set before the macro is activated, to show below that activation keeps this value and does
    // not return to the initial 7.
    seen->SetValue(8);
    // The entry has to be chosen before Activate, since the run inside starts at the link of that
    // entry.
    macro->SelectEntry(macro->Entries()[0].Prototype());
    macro->Activate(*context);
    EXPECT_EQ(macro->OuterContext(), context);
    EXPECT_EQ(macro->InnerContext()->Run(), context->Run());
    Run(0.2);
    EXPECT_EQ(macro->Variables()->GetById<int>("Seen")->GetValue(), 8);
    LogsOnly({"ExecutionMacroFluxNode.SelectExit(", "Variable 'Seen' changed"});
}

TEST_F(MacroTest, TwoRunsUseOneTemplateAtOnce) {
    Templates::Load("[" +
                    Template({"later", "", "A:Int", "B:Int"},
                             {{"wait", "Wait", "Seconds:Float=0.1"}, Data("sum", "Add", "L:Int R:Int=1", "S:Int")},
                             {"later.In > wait.In", "wait.Out > later.Out", "later.A = sum.L", "sum.S = later.B"}) +
                    "]");
    Start({Event("Load"), Event("Tick"), Use("one", "later", "A=10", "B"), {"note", "Note", "Text:Int"}},
          {"Load > one.In", "Tick > one.In", "one.Out > note.In", "one.B = note.Text"});
    // Load has started a run at 0, and this step starts one for Tick at 0.05. Each waits 0.1
    // seconds, so the first is over by 0.12 and the second by 0.17, and each notes 10 + 1 = 11.
    Step(0.05);
    Step(0.07);
    EXPECT_EQ(TakeNotes(), "11");
    Step(0.05);
    EXPECT_EQ(TakeNotes(), "11");
    for (auto& line : Problems()) EXPECT_EQ(line, "Previous tick did not finish execution.");
}

TEST_F(MacroTest, ARunTakesATemplateAsItWasLoadedLast) {
    auto load = [](const std::string& added) {
        Templates::Load("[" +
                        Template({"more", "", "A:Int", "B:Int"},
                                 {Data("sum", "Add", "L:Int R:Int=" + added, "S:Int"), {"inner", "Note", "Text:Int"}},
                                 {"more.In > inner.In", "inner.Out > more.Out", "more.A = sum.L", "sum.S = more.B",
                                  "sum.S = inner.Text"}) +
                        "]");
    };
    load("1");
    Start({Event("Start"),
           Use("one", "more", "A=10", "B"),
           {"note", "Note", "Text:Int"},
           {"wait", "Wait", "Seconds:Float=0.1"}},
          {"Start > one.In", "one.Out > note.In", "one.B = note.Text", "note.Out > wait.In", "wait.Out > one.In"});
    EXPECT_EQ(TakeNotes(), "11 11");
    load("5");
    // Just over one wait of 0.1 seconds, so one more visit follows. It finds the new template
    // without a restart of the flow and gives 10 + 5 = 15.
    Step(0.11);
    EXPECT_EQ(TakeNotes(), "15 15");
    TakeLog();
}

TEST_F(MacroTest, TheLogNamesATemplateAfterTheNodeThatUsesIt) {
    Templates::Load("[" + Template({"short", ""}, {Note("note")}, {"short.In > note.In", "note.Out > short.Out"}) +
                    "]");
    FluxSwitches::SetVerbose(true);
    Start({Event("Start"), Use("a", "short", "", "")}, {"Start > a.In"});
    FluxSwitches::SetVerbose(false);
    auto lines = TakeLog(true);
    std::erase_if(lines, [](auto& line) {
        return !line.starts_with("TemplateMacroNodeFactory.Construct(") && !line.starts_with("Get template");
    });
    EXPECT_THAT(
        lines, ElementsAre("TemplateMacroNodeFactory.Construct(MacroTemplate)", "Get template with resource id short"));
}

TEST_F(MacroTest, FaultsInsideAreNamed) {
    // Two templates contain themselves: "self" is entered without end, while "value" has no
    // entries and goes deeper only when B is read. "leaf" never reaches its exit, "short" joins
    // entry and exit directly, and "empty" has no links.
    Templates::Load("[" +
                    Template({"self", "", "A:Int", "B:Int"}, {Use("again", "self", "A", "B")},
                             {"self.In > again.In", "again.Out > self.Out", "again.B = self.B"}) +
                    ", " +
                    Template({"value", "", "A:Int", "B:Int", "", ""}, {Use("deeper", "value", "A", "B", "", "")},
                             {"deeper.B = value.B"}) +
                    ", " + Template({"leaf", ""}, {Note("note")}, {"leaf.In > note.In"}) + ", " +
                    Template({"short", ""}, {}, {"short.In > short.Out"}) + ", " + Template({"empty", ""}, {}, {}) +
                    "]");
    struct {
        Node node;
        std::string problem;
    } cases[] = {
        {Use("a", "self", "A", "B"), "Too much lies inside each other"},
        {Use("a", "leaf", "", ""), "Execution reached a leaf node inside the template macro"},
        {Use("a", "short", "", ""), "Node is not part of FlowMacroTemplate  [short]"},
        {Macro({"a", ""}, {}, {"a.In > a.Out"}), "Port not found on this node..?"},
        {Macro({"a", ""}, {}, {"a.In > a"}), "MacroTemplateFluxNode must have selected entry"},
        {Use("a", "empty", "", ""), "Unable to resolve link for selected entry: In [a.In => empty.In]"},
        {Use("a", "missing", "", ""), "There is no macro template 'missing'."},
        {Use("a", "leaf", "X", ""), "Port 'a.X' stands for no port of its template."},
    };
    for (auto& [node, problem] : cases) {
        // Hung on Tick, the node is not reached within Start. The lines about absent events can be
        // taken first, and the step then brings out the fault alone.
        auto flux = Start({Event("Tick"), node}, {"Tick > a.In"});
        LogsOnly({"EventNode Load not found", "EventNode Start not found"});
        Step();
        EXPECT_THAT(Problems(), ElementsAre(HasSubstr(problem)));
        EXPECT_EQ(flux->WaitingCount(), 0);
        flux->Abort();
    }
    // "value" has no entry that a link could lead to, so it takes a note that reads a.B to set off
    // the recursion.
    Start({Event("Tick"), Use("a", "value", "A", "B", "", ""), {"note", "Note", "Text:Int"}},
          {"Tick > note.In", "a.B = note.Text"});
    LogsOnly({"EventNode Load not found", "EventNode Start not found"});
    Step();
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("Too much lies inside each other")));
}

TEST_F(MacroTest, WhatFailsInsideLeavesNobodyWaiting) {
    Templates::Load("[" +
                    Template({"late", ""}, {{"wait", "Wait", "Seconds:Float=0.1"}, Note("leaf")},
                             {"late.In > wait.In", "wait.Out > leaf.In"}) +
                    "]");
    auto flux = Start({Event("Start"),
                       {"loop", "Loop", "First:Int=1 Last:Int=3", "Index:Int", "Body Completed"},
                       Use("a", "late", "", "")},
                      {"Start > loop.In", "loop.Body > a.In"});
    // Counted while the wait inside the macro still runs, so the zero below shows that the failure
    // has released what was waiting.
    EXPECT_EQ(flux->WaitingCount(), 3);
    Run(0.2);
    EXPECT_TRUE(flux->HasFailed());
    EXPECT_EQ(flux->WaitingCount(), 0);
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("Execution reached a leaf node")));
}

TEST_F(MacroTest, ABrokenDocumentLeavesTheTemplatesThatWereThere) {
    std::string good = Template({"good", ""}, {}, {});
    Templates::Load("[" + good + "]");
    for (auto& text : {"null", "{", "[null]"}) EXPECT_ANY_THROW(Templates::Load(text)) << text;
    EXPECT_THROW(Templates::Load("[" + good + "," + good + "]"), ArgumentException);
    // A failed load must leave the earlier set as it was, so the template of the first load is
    // still found.
    EXPECT_TRUE(Templates::Get("good"));
}

}

}
