/*
 * Runs small graphs to pin down how a Flux behaves: the order of its events, what Abort stops, how
 * messages reach several flows, and what becomes of faults and endless loops. Most tests start a
 * graph, let time pass with Step or Run, and compare the notes, the log and WaitingCount.
 * Flux::Instances, Flux::Aborted and the EventBus belong to all flows at once, so what a test does
 * to one flow can be felt by another. Each look at the log also takes its lines away, so the order
 * of those calls matters.
 */
#include <malloc.h>

#include "flow/engine/FlowTest.h"
#include "foundation/events/EventBus.h"
#include "model/variables/GameVariables.h"

namespace merivo {

using testing::AllOf;
using testing::AnyOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// Ends with the first message, and forgets to say that it wants no more.
class ForgetfulNode : public ExecutionFluxNode {
    TYPE(ForgetfulNode, ExecutionFluxNode)
public:
    using ExecutionFluxNode::ExecutionFluxNode;

private:
    // The message is only a signal here. As the subscription stays, later messages still find a
    // node that has ended.
    void BeginExecute() override { EventBus::Subscribe<FlowFinishedEvent>(Bind<&ForgetfulNode::EndExecute>(this)); }
};

/// Goes on, and stops the flow in the same breath.
class StopNode : public ExecutionFluxNode {
    TYPE(StopNode, ExecutionFluxNode)
public:
    using ExecutionFluxNode::ExecutionFluxNode;

private:
    void BeginExecute() override {
        // EndExecute comes first, so the way to the next node is already open when the flow is
        // aborted. The other way round, the test would show nothing.
        EndExecute();
        // Takes the oldest living flow, so the one to be stopped has to be the only one.
        Flux::Instances().front()->Abort();
    }
};

struct FluxTest : FlowTest {
    /// The warnings and errors but for the missing load event.
    std::vector<std::string> Problems() {
        // Without true, TakeLog leaves out the plain lines. A test that calls Problems and ignores
        // the result just throws the lines away.
        auto lines = TakeLog();
        std::erase(lines, "EventNode Load not found");
        return lines;
    }
};

TEST_F(FluxTest, TheStartFollowsWhenLoadingIsOver) {
    auto flux = New<Flux>(Read(
        Graph({Event("Load"), Event("Start"), {"wait", "Wait", "Seconds:Float=0.5"}, Note("loaded"), Note("started")},
              {"Load > wait.In", "wait.Out > loaded.In", "Start > started.In"})));
    std::string completed;
    // Added before Activate, so that no event is missed.
    flux->EventCompleted().AddListener([&](const std::string& event) { completed += event + " "; });
    flux->Activate();
    // 0.4 is short of the 0.5 that the load branch waits, and "started" is missing as well: Start
    // is held back until Load is through. The next 0.2 goes past it.
    Run(0.4);
    EXPECT_EQ(TakeNotes(), "");
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "loaded started");
    // Start stands first although Load was over before it. The log below has "Event Completed:
    // Load" ahead of the start, so the start runs between that line and the call to the listeners
    // of Load.
    EXPECT_EQ(completed, "StartEvent LoadEvent ");
    auto lines = TakeLog(true);
    // The known node types are written down with the first node of the whole program, so whether
    // these lines are here depends on which test runs first.
    std::erase_if(lines, [](auto& line) {
        return line.find("Node-types:") != line.npos || line.starts_with("DiscoverNodeFactoryMethods<");
    });
    EXPECT_THAT(lines, ElementsAre("ExecuteEvent(LoadEvent)", "Event Completed: Load", "ExecuteEvent(StartEvent)",
                                   "Event Completed: Start"));
}

TEST_F(FluxTest, EachFrameTicksWithItsTime) {
    auto flux =
        Start({Event("Tick"), {"note", "Note", "Text:Float"}}, {"Tick > note.In", "Tick.Delta Seconds = note.Text"});
    Step(0.25);
    Step(0.5);
    EXPECT_EQ(TakeNotes(), "0.25 0.5");
    flux->Abort();
    // A frame after Abort brings no further tick.
    Step();
    EXPECT_EQ(TakeNotes(), "");
    LogsOnly({"EventNode Load not found", "EventNode Start not found"});
}

TEST_F(FluxTest, AFlowThatIsAbortedAtItsEndStopsThere) {
    // Subscribed before Start, since the end is reached inside it.
    EventBus::Subscribe<FlowFinishedEvent>([] { Flux::Instances().front()->Abort(); });
    // Both ways to "behind" stay open on purpose: from the exit of the end node and from each
    // frame. A note would show that one of them still runs.
    Start({Event("Start"), Event("Tick"), {"end", "EndOfFlow"}, Note("behind")},
          {"Start > end.In", "Tick > behind.In", "end.Out > behind.In"});
    EXPECT_TRUE(Flux::Instances().empty());
    Step();
    EXPECT_EQ(TakeNotes(), "");
    EXPECT_THAT(TakeLog(true), testing::Contains("Aborting Flow!"));
}

TEST_F(FluxTest, AFlowIsThereWhoeverFailsWhenTheyHearOfIt) {
    // Throws while the flux is being made. The flux has to be in Instances all the same, and the
    // exception turns into one line in the log.
    Flux::Created().AddListener([](const Ref<Flux>&) { throw InvalidOperationException("No flows, please."); });
    auto flux = New<Flux>(Read(Graph({}, {})));
    EXPECT_THAT(Flux::Instances(), ElementsAre(flux));
    LogsOnly({"InvalidOperationException: No flows, please."});
}

TEST_F(FluxTest, NothingRunsInAnAbortedFlow) {
    NodeFactory::Add<StopNode>("Stop");
    // "behind" hangs on the exit that StopNode has just taken, so it would be noted if the next
    // node began in spite of Abort.
    Start({Event("Start"), {"stop", "Stop"}, Note("behind")}, {"Start > stop.In", "stop.Out > behind.In"});
    EXPECT_EQ(TakeNotes(), "");
    Problems();
}

TEST_F(FluxTest, ANodeThatHasEndedHearsNothingMore) {
    NodeFactory::Add<ForgetfulNode>("Forgetful");
    Start({Event("Start"), {"first", "Forgetful"}, {"second", "Forgetful"}, Note("over")},
          {"Start > first.In", "first.Out > second.In", "second.Out > over.In"});
    // Two messages are enough to end both nodes. The rest reach nodes that have ended and must not
    // bring a second "over".
    for (int i = 0; i < 4; i++) EventBus::Publish(New<FlowFinishedEvent>());
    EXPECT_EQ(TakeNotes(), "over");
    EXPECT_THAT(Problems(), ElementsAre());
}

TEST_F(FluxTest, AnAbortedFlowIsOverAndTellsItAtEachCall) {
    auto flux = Start({Event("Start"), {"wait", "Wait", "Seconds:Float=0.1"}, Note("waited")},
                      {"Start > wait.In", "wait.Out > waited.In"});
    int ends = 0;
    flux->OnDestroyed().AddListener([&](const Ref<Flux>& ended) {
        ends++;
        // Aborts again from within Abort. The listener isn't called for this inner call, or it
        // would go round without end: two calls from outside make two ends.
        ended->Abort();
    });
    flux->Abort();
    flux->Abort();
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(flux->WaitingCount(), 0);
    // Making a flux lifts the halt that Abort has put on all flows. Only now could a wait left
    // over from the old flow show itself.
    New<Flux>(Read(Graph({}, {})));
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "") << "nothing of it comes into the next one";
    Problems();
}

TEST_F(FluxTest, AbortingOneFlowHaltsAllUntilTheNextOneIsMade) {
    std::vector<Node> nodes{
        Event("Start"), Event("Tick"), {"wait", "Wait", "Seconds:Float=0.1"}, Note("waited"), Note("tick")};
    std::vector<std::string> links{"Start > wait.In", "wait.Out > waited.In", "Tick > tick.In"};
    Start(nodes, links);
    // The second of two like flows is aborted; the first is halted by it but not ended.
    Start(nodes, links)->Abort();
    EXPECT_TRUE(Flux::Aborted());
    // The 0.1 of the first flow's wait runs out during the halt, and its end gets lost.
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "");
    EXPECT_THAT(TakeLog(true), testing::Contains("Aborting Flow!"));
    // Made only to lift the halt; it has no nodes. The tick below comes from the first flow.
    New<Flux>(Read(Graph({}, {})));
    EXPECT_FALSE(Flux::Aborted());
    Step();
    EXPECT_EQ(TakeNotes(), "tick") << "the node that has ended meanwhile is lost";
}

TEST_F(FluxTest, EventsReachAllFlowsWithTheirValues) {
    std::vector<Node> listener{Named("Hit", "Score:Int"), {"note", "Note", "Text:Int"}};
    std::vector<std::string> links{"Hit > note.In", "Hit.Score = note.Text"};
    auto first = Start(listener, links), second = Start(listener, links);
    // Name says which event is raised, and the other input, Score, goes along as its value.
    Start({Event("Start"), {"raise", "RaiseEvent", "Score:Int=5 Name:String=Hit"}, Note("raised")},
          {"Start > raise.In", "raise.Out > raised.In"});
    // Both listeners are through before the raising node goes on, so "raised" stands last.
    EXPECT_EQ(TakeNotes(), "5 5 raised");
    auto event = New<FlowEvent>("Hit")->WithParam("Score", 7);
    second->Abort();
    EventBus::Publish(event);
    // Noted once, as only the first flow is left to hear it.
    EXPECT_EQ(TakeNotes(), "7");
    EXPECT_TRUE(event->IsUsed());
    EXPECT_THROW(event->WithParam("Score", 8), ArgumentException);
    Problems();
}

TEST_F(FluxTest, AnEventComesThroughWhileAnEarlierOneStillWaits) {
    auto flux = Start({Named("Hit"), {"wait", "Wait", "Seconds:Float=0.1"}, Note("waited")},
                      {"Hit > wait.In", "wait.Out > waited.In"});
    // Each message begins a run of its own at the same wait node, which is why three are counted
    // and three notes follow.
    for (int i = 0; i < 3; i++) EventBus::Publish(New<FlowEvent>("Hit"));
    EXPECT_EQ(flux->WaitingCount(), 3);
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "waited waited waited");
    Problems();
}

TEST_F(FluxTest, ManyEventsInARowDoNotLieInsideEachOther) {
    Start({Named("Hit"),
           Note("hit"),
           Named("Begin"),
           {"loop", "Loop", "First:Int=1 Last:Int=100", "Index:Int", "Body Completed"},
           {"raise", "RaiseEvent", "Name:String=Hit"}},
          {"Hit > hit.In", "Begin > loop.In", "loop.Body > raise.In"});
    EventBus::Publish(New<FlowEvent>("Begin"));
    // "hit " has 4 characters, and TakeNotes drops the last blank: 100 * 4 - 1 = 399.
    EXPECT_EQ(TakeNotes().size(), 100 * 4 - 1u);
    Problems();
}

TEST_F(FluxTest, EventsThatRaiseThemselvesLeaveTheAppAlive) {
    auto again = Named("Hit");
    // Both listen to "Hit", but two nodes with one id would be refused.
    again.id = "again";
    auto flux =
        Start({Named("Hit"), again, {"wait", "Wait", "Seconds:Float=0.01"}, {"raise", "RaiseEvent", "Name:String=Hit"}},
              {"Hit > wait.In", "again > wait.In", "wait.Out > raise.In"});
    EventBus::Publish(New<FlowEvent>("Hit"));
    // Each Hit begins two waits and each wait raises Hit again, so the runs double: 2, 4, 8 and so
    // on. The tenth doubling would be 1024, so the limit of 1000 is met within these frames.
    for (int i = 0; i < 15; i++) Step();
    EXPECT_LE(flux->WaitingCount(), 1000);
    EXPECT_THAT(Problems(), testing::Contains("Too many runs wait for 'Hit' to begin another one."));
}

TEST_F(FluxTest, AnEventThatRaisesItselfAgainAndAgainIsOverAtOnce) {
    auto flux = Start({Event("Start"),
                       {"raise", "RaiseEvent", "Name:String=Hit"},
                       Note("raised"),
                       Named("Hit"),
                       {"loop", "Loop", "First:Int=1 Last:Int=3", "Index:Int", "Body Completed"},
                       {"again", "RaiseEvent", "Name:String=Hit"}},
                      {"Start > raise.In", "raise.Out > raised.In", "Hit > loop.In", "loop.Body > again.In"});
    EXPECT_EQ(flux->WaitingCount(), 0);
    EXPECT_EQ(TakeNotes(), "raised");
    // One line, though the loop has three rounds at each depth; and "raised" shows that the
    // outermost caller still goes on.
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("Too many nested calls")));
}

TEST_F(FluxTest, StepsAreWrittenDownOnDemand) {
    FluxSwitches::SetVerbose(true);
    Start({Event("Start"), Data("sum", "Add", "A:Int=1 B:Int=2", "C:Int"), {"note", "Note", "Text:Int"}},
          {"Start > note.In", "sum.C = note.Text"});
    auto lines = TakeLog(true);
    for (auto* line : {"ExecutionFluxNodeFactory.Construct(Note)", "Resolved connected element: FlowOutput sum.C",
                       "NoteNode ~ BeginExecute()", "NoteNode ~ EndExecute()"})
        EXPECT_THAT(lines, testing::Contains(line));
    // The switch is static and would stay on for the tests that follow.
    FluxSwitches::SetVerbose(false);
    Start({Event("Start"), Note("note")}, {"Start > note.In"});
    // The missing Load, then ExecuteEvent and Event Completed for Start. Anything more would be a
    // step written down unasked.
    EXPECT_EQ(TakeLog(true).size(), 3u);
}

TEST_F(FluxTest, VariablesKeepTheirValuesFromEventToEvent) {
    Start({Event("Tick"),
           Getter("get", "Score"),
           Data("sum", "Add", "Left:Int Right:Int=10", "Sum:Int"),
           Setter("set", "Score", "Value:Int"),
           {"note", "Note", "Text:Int"}},
          {"Tick > set", "set > note.In", "get = sum.Left", "sum.Sum = set.Value", "set = note.Text"}, "Score:Int=1");
    Step();
    Step();
    // Each frame computes the sum anew from the stored Score: 1 + 10 = 11, then 11 + 10 = 21. The
    // setter hands on the value it has set, which is what the note shows.
    EXPECT_EQ(TakeNotes(), "11 21");
    EXPECT_THAT(Problems(),
                testing::IsSupersetOf({"Variable 'Score' changed: 1 -> 11", "Variable 'Score' changed: 11 -> 21"}));
    for (int i = 0; i < 100; i++) Step();
    auto lines = Problems();
    EXPECT_LT(std::ranges::count_if(lines, [](auto& line) { return line.starts_with("Variable "); }), 20)
        << "what changes with each frame would fill the log";
}

TEST_F(FluxTest, GameVariablesOutliveTheFlow) {
    GameVariables::LoadVariables(
        R"({"Variables": [{"ResourceId": "v1", "Token": "served", "Type": "Int", "DefaultValue": 2}]})");
    // One variable reached in two ways: the setter names its Token, the getter its ResourceId.
    Node set = Setter("set", "served", "Value:Int=3"), get = Getter("get", "v1");
    // A game variable is written like one of the flow; only the kind tells them apart.
    set.kind = "GameVariableSetterNode";
    get.kind = "GameVariableGetterNode";
    auto flux = Start({Event("Start"), set, get, {"note", "Note", "Text:Int"}},
                      {"Start > set", "set > note.In", "get = note.Text"});
    EXPECT_EQ(TakeNotes(), "3");
    flux->Abort();
    EXPECT_EQ(GameVariables::Get<int>("served")->GetValue(), 3);
    Problems();
}

/// Two inputs of one name, which their ids tell apart.
constexpr const char* twice =
    R"(, "inputs": [{"__type": "FlowStringInput", "resource_id": "1", "name": "Name", "type": "String"},
    {"resource_id": "2", "name": "A", "type": "Int"}, {"resource_id": "3", "name": "A", "type": "Int"}])";

// What authors get wrong: one line, and the app goes on. A plain line names the place.
TEST_F(FluxTest, FaultsAreNamed) {
    // Each case is a graph without its Tick event, and a part of the one line it must leave. The
    // text of twice comes in through more, behind the empty inputs that Write has put down, so
    // that key stands there two times and the ports of the later one count.
    struct {
        std::vector<Node> nodes;
        std::vector<std::string> links;
        std::string problem;
    } cases[] = {
        {{{"raise", "RaiseEvent", "Name:String="}}, {"Tick > raise.In"}, "Event-name cannot be null or empty"},
        {{{"raise", "RaiseEvent", "", "", "Out", "In", "ExecutionFlowNode", twice}},
         {"Tick > raise.In"},
         "RaiseEventNode (raise) has no handler defined for 'A' FluxInputPort<int> (3)"},
        {{{"call", "EngineMethod", "", "", "Out", "In", "EngineMethodFlowNode", twice}},
         {"Tick > call.In"},
         "EngineMethodFluxNode (call) has no handler defined for 'A' FluxInputPort<int> (3)"},
        {{{"end", "EndOfFlow"}}, {"Tick > end"}, "END OF FLOW"},
        {{{"odd", "Unheard"}},
         {"Tick > odd.In"},
         "Failed to find factory which can construct Unheard (ExecutionFlowNode)"},
        {{Note("a")}, {"Tick > b.In"}, "Failed to resolve exit destination or unknown destination type: b.In"},
        {{Note("a")}, {"Tick > a.Out"}, "Port 'Out [a.Out]' is not an entry."},
        {{{"a", "Wait", "Duration:Float"}},
         {"Tick > a.In"},
         "IInputPort<float> 'Seconds' not found on node TestWaitNode (a)"},
        {{{"a", "Wait", "Seconds:Float More:Int"}},
         {"Tick > a.In"},
         "TestWaitNode (a) has no handler defined for 'More' FluxInputPort<int> (a.More)"},
        {{{"a", "Branch", "Condition:Boolean", "", "Yes"}}, {"Tick > a.In"}, "ArgumentOutOfRangeException"},
        {{{"a", "Note", "Text:Int"}, {"b", "Loop", "First:Int Last:Int", "Index:Int"}},
         {"Tick > a.In", "b.Index = a.Text"},
         "Output not found: b.Index"},
        {{{"a", "Note", "Text:Int"}, Data("b", "Less", "A:Int B:Int", "C:Boolean")},
         {"Tick > a.In", "b.C = a.Text"},
         "'Text' FluxInputPort<int> (a.Text) can't take the bool of 'b.C'"},
        {{{"a", "Note", "Text:Int"}, Data("b", "Add", "A:Int B:Int", "C:Int")},
         {"Tick > a.In", "b.C = a.Text", "b.C = b.A"},
         "Output not found: b.C"},
        {{{"a", "Note", "Text:Int"}, Getter("b", "Nothing")},
         {"Tick > a.In", "b = a.Text"},
         "There is no variable 'Nothing' of type int"},
        {{{"a", "Note", "Text:Int"}},
         {"Tick > a.In", "b = a.Text"},
         "Port 'Text' Failed to resolve object b referenced in input-link link b = a.Text, input-value will be "
         "resolved "
         "using default value instead."},
        {{Setter("a", "Nothing", "Value:Int")}, {"Tick > a"}, "KeyNotFoundException: Nothing"},
        {{Data("b", "Add", "A:Int B:Int", "C:Int")},
         {"Tick > b"},
         "A run can't go to TestAddNode (b): it only computes values."},
        {{Note("a"), Note("b")},
         {"Tick > a.In", "a.Out > b.In", "a.Out > a.In"},
         "More than one link belongs to 'a.Out'"},
        {{}, {}, "No link leads on from TickEventNode (Tick)"},
    };
    Start({Event("Tick"), Note("a")}, {"Tick > a.In"});
    Step(); // the first node of all has the known ones written down
    for (auto& [nodes, links, problem] : cases) {
        nodes.push_back(Event("Tick"));
        auto flux = Start(nodes, links);
        // Throws away what the start has logged, so that a case sees only what its frames bring.
        Problems();
        // Three frames meet the same fault, and still one line is expected.
        for (int i = 0; i < 3; i++) Step();
        auto lines = TakeLog(true);
        // These plain lines name the place of a failure. They are taken out and counted, because
        // they have to be there exactly when the problem is an exception.
        const auto named =
            std::erase_if(lines, [](auto& line) { return line.starts_with("Flow 'Demo' has failed at "); });
        const auto finished = std::erase(lines, "Previous tick did not finish execution.");
        EXPECT_LE(finished, 1u) << "once, though there is one in each frame";
        ASSERT_THAT(lines, ElementsAre(HasSubstr(problem)));
        EXPECT_EQ(named > 0, lines[0].find("Exception: ") != std::string::npos) << problem;
        EXPECT_EQ(flux->WaitingCount(), 0);
        // Otherwise its ticks would go on in the frames of the next case.
        flux->Abort();
    }
    // Two nodes of one id are refused before anything runs.
    EXPECT_THROW(Start({Event("Tick"), Note("a"), Note("a")}, {"Tick > a.In"}), ArgumentException);
}

TEST_F(FluxTest, WhatFailsOnAnEventStopsNeitherWhoRaisedItNorOthersWhoHearIt) {
    auto another = Named("Hit");
    another.id = "another";
    Start({Event("Start"),
           {"raise", "RaiseEvent", "Name:String=Hit"},
           Note("raised"),
           Named("Hit"),
           {"bad", "Branch", "Condition:Boolean", "", "Yes"},
           another,
           Note("heard")},
          {"Start > raise.In", "raise.Out > raised.In", "Hit > bad.In", "another > heard.In"});
    // The other listener is heard though one has failed, and the raising node still gets to its
    // exit.
    EXPECT_EQ(TakeNotes(), "heard raised");
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("ArgumentOutOfRangeException")));
}

TEST_F(FluxTest, AFailureEndsItsOwnBranch) {
    const std::vector<Node> nodes{Event("Start"),
                                  {"loop", "Loop", "First:Int=1 Last:Int=3", "Index:Int", "Body Completed"},
                                  {"wait", "Wait", "Seconds:Float=0.1"},
                                  {"bad", "Branch", "Condition:Boolean", "", "Yes"}};
    const std::vector<std::string> links{"Start > loop.In", "loop.Body > wait.In", "wait.Out > bad.In"};
    // The failure comes only after the wait of 0.1, outside Activate, so Start returns as usual.
    auto flux = Start(nodes, links);
    EXPECT_TRUE(flux->GoesOn());
    Run(0.2);
    EXPECT_TRUE(flux->HasFailed());
    EXPECT_FALSE(flux->GoesOn()) << "the loop waits for a branch that is over";

    // While there is another flow to raise it.
    for (auto& other : {Event("Tick"), Named("Hit")}) {
        auto all = nodes;
        all.push_back(other);
        all.push_back(Note("note"));
        // Here the Start event leads straight to the failing node. Activate itself throws, so the
        // flux is made by hand to have hold of it.
        flux = New<Flux>(Read(Graph(all, {"Start > bad.In", other.id + " > note.In"})));
        EXPECT_THROW(flux->Activate(), ArgumentOutOfRangeException);
        // Each of the two flows answers one of these, the frame or the message, so there is one
        // note either way.
        Step();
        EventBus::Publish(New<FlowEvent>("Hit"));
        EXPECT_EQ(TakeNotes(), "note") << other.id;
        // It has failed, but an event that can still begin a run keeps it going. The flow above
        // had only Start and was over.
        EXPECT_TRUE(flux->GoesOn());
        flux->Abort();
    }
    Problems();
}

TEST_F(FluxTest, ALoopWithoutEndLeavesTheAppAlive) {
    // Condition is false, so the node takes No, which leads back to its own entry without any
    // wait.
    auto flux = Start({Event("Start"), {"loop", "Branch", "Condition:Boolean", "", "Yes No"}},
                      {"Start > loop.In", "loop.No > loop.In"});
    for (int i = 0; i < 3; i++) Step();
    // One line for three frames, though the loop fills each of them.
    EXPECT_THAT(Problems(), ElementsAre("Flow 'Demo' does more than fits into a frame. It goes on with TestBranchNode "
                                        "(loop) in the next one."));
    // The run that was cut off at the end of the frame waits for the next one.
    EXPECT_EQ(flux->WaitingCount(), 1);
    flux->Abort();
    Step();
    EXPECT_EQ(flux->WaitingCount(), 0);
}

TEST_F(FluxTest, ALongLoopComesToItsEnd) {
    Start({Event("Start"),
           {"loop", "Loop", "First:Int=1 Last:Int=300000", "Index:Int", "Body Completed"},
           {"branch", "Branch", "Condition:Boolean", "", "Yes No"},
           {"note", "Note", "Text:Int"}},
          {"Start > loop.In", "loop.Body > branch.In", "loop.Completed > note.In", "loop.Index = note.Text"});
    // So many rounds don't fit into one frame, hence RunUntil. The branch leaves through No, which
    // has no link: that ends the body and begins the next round.
    EXPECT_TRUE(RunUntil([] { return !NoteNode::notes.empty(); }));
    // The index has passed Last = 300000 by one when Completed is reached.
    EXPECT_EQ(TakeNotes(), "300001");
    LogsOnly({"EventNode Load not found", "Flow 'Demo'"});
}

TEST_F(FluxTest, AThousandRunsLeaveNothingBehind) {
    // Read once and shared by all runs, so that the memory of the Flow itself doesn't enter into
    // the comparison.
    auto flow = Read(Graph({Event("Start"),
                            Event("Tick"),
                            Named("Hit"),
                            {"loop", "Loop", "First:Int=1 Last:Int=3", "Index:Int", "Body Completed"},
                            {"wait", "Wait", "Seconds:Float=1"},
                            {"tick", "Wait", "Seconds:Float=1"},
                            Note("note")},
                           {"Start > loop.In", "loop.Body > wait.In", "Tick > tick.In", "Hit > note.In"}));
    auto run = [&](int times) {
        for (int i = 0; i < times; i++) {
            auto flux = New<Flux>(flow);
            flux->Activate();
            Step();
            EventBus::Publish(New<FlowEvent>("Hit"));
            // Loop, wait and tick are unfinished, so each Abort has runs in the middle of their
            // work to clear away.
            EXPECT_EQ(flux->WaitingCount(), 3);
            flux->Abort();
            LogsOnly({"EventNode Load not found"});
        }
        // Two more frames, and the notes taken, so that nothing merely left for later is counted.
        Step();
        Step();
        TakeNotes();
        // The bytes that glibc's malloc has handed out and not got back.
        return mallinfo2().uordblks;
    };
    // The first hundred runs fill whatever is set up once and kept; their result is not used.
    run(100);
    size_t before = run(10);
    // 20,000 bytes for 1000 runs are 20 for each, so even one small block lost in every run would
    // go beyond it.
    EXPECT_LT(run(1000), before + 20'000);
    EXPECT_TRUE(Flux::Instances().empty());
}

}

}
