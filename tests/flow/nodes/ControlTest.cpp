/*
 * Runs the nodes that steer a flow: sequences, branches, waits, loops, the end of a flow and
 * writing to the log. The tests link their nodes to Start, which is not in their own lists, and
 * let time pass by frames with Step or by seconds with Run. The order of the notes shows the path
 * taken, and taking them empties them, so an empty result means that nothing was reached since the
 * last check.
 */
#include "flow/nodes/NodesTest.h"
#include "foundation/events/EventBus.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct ControlTest : AuthorTest {
    /// A loop that notes each of its runs, and its end.
    void Loop(const std::string& type, const std::string& inputs, const std::string& outputs, const std::string& noted,
              const std::string& noteType) {
        // Spaces separate the ports in these lists, so a bar stands for a space within a name:
        // Loop|Body is linked as "loop.Loop Body".
        Start(
            {{"loop", type, inputs, outputs, "Loop|Body Completed"}, {"note", "Note", "Text:" + noteType}, Note("end")},
            {"Start > loop.In", "loop.Loop Body > note.In", "loop.Completed > end.In",
             "loop." + noted + " = note.Text"});
    }
};

TEST_F(ControlTest, ASequenceWaitsForEachOfItsBranches) {
    Start({{"all", "Sequence", "", "", "A B C D"},
           {"wait", "Wait", "Seconds:Float=2"},
           Note("first"),
           Note("second"),
           Note("last")},
          {"Start > all.In", "all.A > wait.In", "wait.Out > first.In", "all.C > second.In", "all.D > last.In"});
    Run(1.9);
    EXPECT_EQ(TakeNotes(), "");
    TakeLog(true);
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "first second last");
    auto log = TakeLog(true);
    std::erase_if(log, [](auto& line) { return !line.starts_with("OnExitCompleted"); });
    // B has no link but still counts as completed, so the sequence goes on to C. D is the last
    // exit and adds no fourth line.
    EXPECT_THAT(log, ElementsAre("OnExitCompleted(0)", "OnExitCompleted(1)", "OnExitCompleted(2)"));
}

TEST_F(ControlTest, ABranchAndFramesToWaitFor) {
    Start({{"branch", "Branch", "Condition:Boolean=false", "", "Yes No"},
           {"frames", "WaitFrames", "Frames:Int=3"},
           {"none", "WaitFrames", "Frames:Int=-1"},
           Note("yes"),
           Note("no"),
           Note("done")},
          {"Start > branch.In", "branch.Yes > yes.In", "branch.No > none.In", "none.Out > no.In", "no.Out > frames.In",
           "frames.Out > done.In"});
    EXPECT_EQ(TakeNotes(), "no");
    // A wait for -1 frames passed at once, so "no" came within Start. The wait for 3 frames began
    // there too and ends with the third step.
    Step(), Step();
    EXPECT_EQ(TakeNotes(), "");
    Step();
    EXPECT_EQ(TakeNotes(), "done");
}

TEST_F(ControlTest, ALoopThatCannotEndDoesNotBegin) {
    auto begin = [&] {
        // The second exit is called Done where the loop needs Completed, so it is refused before
        // its body can run.
        Start({{"loop", "ForLoop", "First|Index:Int=1 Last|Index:Int=2", "Index:Int", "Loop|Body Done"}, Note("body")},
              {"Start > loop.In", "loop.Loop Body > body.In"});
    };
    EXPECT_THAT(Problem(begin), HasSubstr("Completed"));
    EXPECT_EQ(TakeNotes(), "");
}

TEST_F(ControlTest, ABranchMayLeadToTheEndItself) {
    int ends = 0;
    EventBus::Subscribe<FlowFinishedEvent>([&] { ends++; });
    Start({{"all", "Sequence", "", "", "A B"}, {"end", "EndOfFlow"}, Note("last")},
          {"Start > all.In", "all.A > end", "all.B > last.In"});
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(TakeNotes(), "last") << "nobody has stopped the flow";
}

TEST_F(ControlTest, AnAbortedFlowLeavesItsWaitsBehind) {
    auto flux =
        Start({{"frames", "WaitFrames", "Frames:Int=3"}, Note("done")}, {"Start > frames.In", "frames.Out > done.In"});
    flux->Abort();
    Run(0.1);
    EXPECT_EQ(TakeNotes(), "");
}

TEST_F(ControlTest, AuthorsWriteIntoTheLog) {
    auto log = [&](const std::string& type, const std::string& format) {
        Start({{"log", "LogValue", "Type:String=" + type + " Value:Int=5 Format:String=" + format}},
              {"Start > log.In"});
    };
    log("Warning", "It|is|{0}");
    log("Error", "");
    EXPECT_THAT(TakeLog(), ElementsAre("It is 5", "5"));
    EXPECT_THAT(Problem([&] { log("info", ""); }), HasSubstr("Unknown LogType:info"));
}

TEST_F(ControlTest, ACountedLoopIncludesBothEnds) {
    struct {
        const char *first, *last, *notes;
    } cases[] = {{"-2", "0", "-2 -1 0 end"},
                 {"3", "3", "3 end"},
                 {"3", "2", "end"},
                 {"2147483646", "2147483647", "2147483646 2147483647 end"}};
    // With First one past Last the body is left out. The last case ends at the largest int, where
    // a counter raised once more would overflow, so the loop has to stop before that.
    for (auto& each : cases) {
        Loop("ForLoop", std::string("First|Index:Int=") + each.first + " Last|Index:Int=" + each.last, "Index:Int",
             "Index", "Int");
        EXPECT_EQ(TakeNotes(), each.notes);
    }
}

TEST_F(ControlTest, ALoopWithoutBodyGoesOnAtOnce) {
    Start({{"loop", "ForLoop", "First|Index:Int=1 Last|Index:Int=0", "Index:Int", "Loop|Body Completed"},
           Getter("names", "Names"),
           {"each", "ForEachLoop", "List:String[]", "List|Element:String Index:Int", "Loop|Body Completed"},
           Note("end")},
          {"Start > loop.In", "loop.Completed > each.In", "each.Completed > end.In", "names = each.List"},
          "Names:String[]");
    EXPECT_EQ(TakeNotes(), "end");
    // Only the ForLoop reports its body without a link; the ForEachLoop over an empty list logs
    // nothing. Both go on to Completed.
    EXPECT_THAT(TakeLog(), ElementsAre("Failed to resolve: loop.Loop Body"));
}

TEST_F(ControlTest, ALoopOverAListVisitsWhatItsBodyAdds) {
    Start({Getter("names", "Names"),
           {"add", "AddToList", "List:String[] Element:String=Kari", "Index:Int"},
           {"loop", "ForEachLoop", "List:String[]", "List|Element:String Index:Int", "Loop|Body Completed"},
           {"note", "Note", "Text:String"},
           Data("isFirst", "IntegerIsLessThanInteger", "A:Int B:Int=2", "R:Boolean"),
           {"more", "Branch", "Condition:Boolean", "", "Yes No"},
           {"another", "AddToList", "List:String[] Element:String=Ola", "Index:Int"},
           {"clear", "ClearList", "List:String[]"},
           Note("end")},
          {"Start > add.In", "add.Out > loop.In", "loop.Loop Body > note.In", "note.Out > more.In",
           "more.Yes > another.In", "more.No > clear.In", "loop.Completed > end.In", "names = add.List",
           "names = loop.List", "names = another.List", "names = clear.List", "loop.List Element = note.Text",
           "loop.Index = isFirst.A", "isFirst.R = more.Condition"},
          "Names:String[]");
    // The loop works on the list itself. At index 0 it notes Kari and adds Ola, at 1 it notes Ola
    // and adds another. Index 2 is no longer below 2, so after the third note the list is cleared
    // and the loop ends.
    EXPECT_EQ(TakeNotes(), "Kari Ola Ola end");
}

TEST_F(ControlTest, AConditionIsAskedBeforeEachRun) {
    Start({Getter("count", "Count"),
           Data("isFew", "IntegerIsLessThanInteger", "A:Int B:Int=3", "R:Boolean"),
           Data("next", "IntegerPlusInteger", "A:Int B:Int=1", "R:Int"),
           {"loop", "WhileLoop", "Condition:Boolean", "", "Loop|Body Completed"},
           Setter("set", "Count", "Value:Int"),
           {"wait", "Wait", "Seconds:Float=1"},
           {"end", "Note", "Text:Int"}},
          {"Start > loop.In", "loop.Loop Body > wait.In", "wait.Out > set", "loop.Completed > end.In",
           "count = isFew.A", "count = next.A", "next.R = set.Value", "isFew.R = loop.Condition", "count = end.Text"},
          "Count:Int=0");
    // Count rises from 0 to 3 with a wait of one second in each run, so the condition first fails
    // after about 3 seconds.
    Run(2.9);
    EXPECT_EQ(TakeNotes(), "");
    Run(0.3);
    EXPECT_EQ(TakeNotes(), "3");
    LogsOnly({"Variable '"});
}

TEST_F(ControlTest, ALoopThatNeverWaitsLetsFramesPass) {
    auto flux = Start({{"loop", "WhileLoop", "Condition:Boolean=true", "", "Loop|Body Completed"},
                       {"frames", "WaitFrames", "Frames:Int=0"}},
                      {"Start > loop.In", "loop.Loop Body > frames.In"});
    // A wait for 0 frames does not pause, and the condition stays true. Start and this step return
    // all the same, because the loop is broken off for the frame and goes on later, until Abort.
    Step();
    flux->Abort();
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("more than fits into a frame")));
}

}

}
