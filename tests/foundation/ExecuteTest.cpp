/*
 * Schedules work through Execute and steps the engine by hand to see when, in what order and how
 * often it runs. Actions made by Do append a word to the fixture's string, so one comparison
 * covers order and count. Plain calls give a handle that can force or cancel the work, while those
 * under Execute::Promise give promises that settle in a frame. Further tests cover what ends work
 * early, such as a destroyed owner, an unloaded scene or a thrown exception, and work handed over
 * from other threads or run as a routine.
 */
#include "foundation/execution/Execute.h"

#include <atomic>
#include <thread>

#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

class Worker : public Component {
    TYPE(Worker, Component)
public:
    void Work() { worked++; }
    int worked = 0;
};

struct ExecuteTest : EngineTest {
    Ref<Worker> worker = Object("Worker")->AddComponent<Worker>();
    std::string done;
    // The word is copied into the action, but the string is reached through the fixture, so the
    // action must not run after the fixture is gone.
    Action<> Do(std::string what) {
        return [this, what] { done += what; };
    }
};

TEST_F(ExecuteTest, ADelayFollowsTheAppsTimeUnlessToldOtherwise) {
    // With the scale at 0 the first delay stands still while the other counts real time: 0.4 + 0.1
    // reaches 0.5. At scale 2 a step of 0.25 then counts as 0.5 and completes the first.
    Clock::SetTimeScale(0);
    auto scaled = Execute::Delayed(0.5, Do("scaled "));
    Execute::Delayed(0.5, Do("real "), TimeScale::Ignore);
    Step(0.4);
    EXPECT_EQ(done, "");
    Step(0.1);
    EXPECT_EQ(done, "real ");
    EXPECT_FALSE(scaled->HasExecuted());
    Clock::SetTimeScale(2);
    Step(0.25);
    EXPECT_EQ(done, "real scaled ");
    EXPECT_TRUE(scaled->HasExecuted());
}

TEST_F(ExecuteTest, AConditionThatHoldsRunsItsActionInsideTheCall) {
    bool isReady = true;
    EXPECT_TRUE(Execute::OnCondition([&] { return isReady; }, Do("now "))->HasExecuted());
    isReady = false;
    Execute::OnCondition([&] { return isReady; }, Do("later "));
    Step();
    EXPECT_EQ(done, "now ");
    isReady = true;
    Step();
    // A second frame with the condition still true shows that the action runs once, not in every
    // frame in which it holds.
    Step();
    EXPECT_EQ(done, "now later ");
    EXPECT_THROW(Execute::OnCondition(nullptr, {}), ArgumentNullException);
}

TEST_F(ExecuteTest, UntilRepeatsAtOnceAndInEveryFrameBeforeTheEnd) {
    int asked = 0;
    // The call asks at once and gets 0 == 3, so the action runs straight away. Two frames repeat
    // it, the third finds 3 == 3 and runs the end action instead, and the fourth finds nothing
    // left to do.
    Execute::Until([&] { return asked++ == 3; }, Do("again "), Do("end "));
    EXPECT_EQ(done, "again ");
    for (int i = 0; i < 4; i++) Step();
    EXPECT_EQ(done, "again again again end ");
}

TEST_F(ExecuteTest, AHandleForcesOrCancelsWhatIsPendingAndNothingElse) {
    // The first to settle a handle wins. Forcing twice runs the action once and a later Cancel
    // doesn't undo HasExecuted, while a cancelled item can't be forced any more.
    auto forced = Execute::Delayed(9, Do("forced ")), cancelled = Execute::Delayed(0, Do("cancelled "));
    forced->ForceExecute();
    forced->ForceExecute();
    forced->Cancel();
    cancelled->Cancel();
    cancelled->ForceExecute();
    Step();
    EXPECT_EQ(done, "forced ");
    EXPECT_TRUE(forced->HasExecuted());
    EXPECT_FALSE(cancelled->HasExecuted());
}

TEST_F(ExecuteTest, WorkEndsWithTheObjectThatItIsFor) {
    auto delayed = Execute::Delayed(0, Bind<&Worker::Work>(worker));
    int asked = 0;
    // The predicate is bound to the worker, so it is asked once inside the call and not again
    // after the worker is destroyed.
    Execute::Until(Bind(worker.Get(), [&] { return ++asked > 5; }), nullptr, Do("ended "));
    Execute::Until([&] { return false; }, Bind<&Worker::Work>(worker));
    DestroyNow(worker);
    Step();
    // The worker's count is still readable through its Ref after destruction. The 1 comes from
    // Until, which runs its action at once. The delayed call had to wait for a frame and was
    // dropped.
    EXPECT_EQ(worker->worked, 1) << "only inside the call";
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(delayed->HasExecuted());
}

TEST_F(ExecuteTest, WorkEndsWithItsSceneUnlessItIsStatic) {
    auto scene = Scenes::Create("Level");
    // Work belongs to the scene that is active when it is scheduled, so the scene has to be made
    // active first. MakeStatic frees the second item from that tie.
    Scenes::SetActive(scene);
    Execute::Delayed(0.1, Do("bound "));
    Execute::Delayed(0.1, Do("static "))->MakeStatic();
    Scenes::Unload(scene);
    Run(0.2);
    EXPECT_EQ(done, "static ");
}

TEST_F(ExecuteTest, AListenerThatFailsDoesNotKeepWorkFromEndingWithItsScene) {
    // Throws on the first unload only. The failure is logged, and the work bound to the scene must
    // end all the same.
    Scenes::SceneUnloaded().AddListener([hasFailed = false]() mutable {
        if (!std::exchange(hasFailed, true)) throw FormatException("first");
    });
    auto scene = Scenes::Create("Level");
    Scenes::SetActive(scene);
    Execute::Delayed(0.1, Do("bound "));
    Scenes::Unload(scene);
    Run(0.2);
    EXPECT_EQ(done, "");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("FormatException: first"));
}

TEST_F(ExecuteTest, WorkCanWaitForTheEndOfTheUpdatesOrForThePhysics) {
    using Loop = Execute::ExecutionLoop;
    // Asked for first but run last, since the loop decides before the order of asking does.
    Execute::Delayed(0, Do("after "), TimeScale::Follow, Loop::AfterFrame);
    Execute::Delayed(0, Do("frame "));
    Execute::Delayed(0, Do("physics "), TimeScale::Follow, Loop::Physics);
    // Half a fixed step is too short for a physics step, so that action stays pending. The two
    // full steps that follow bring the total to 2.5 fixed steps, and the action runs once.
    Step(Clock::FixedStep / 2);
    EXPECT_EQ(std::exchange(done, ""), "frame after ");
    Step(Clock::FixedStep);
    Step(Clock::FixedStep);
    EXPECT_EQ(done, "physics ");
}

TEST_F(ExecuteTest, OtherThreadsHandOverWorkAndWaitWhileThereIsTooMuch) {
    Execute::Delayed(0, {});
    std::atomic<int> handedOver = 0;
    int ran = 0;
    auto main = std::this_thread::get_id();
    std::thread worker([&] {
        for (; handedOver < 250; handedOver++)
            Execute::OnMainThread([&, main] { ran += std::this_thread::get_id() == main; });
    });
    while (handedOver < 100) std::this_thread::yield();
    // The counter goes up after a hand-over returns. The pause gives the worker time to go past
    // 100 if it could, and the check shows that it is held in its 101st call until the main thread
    // runs frames.
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(handedOver, 100);
    EXPECT_TRUE(RunUntil([&] { return ran == 250; }));
    worker.join();

    // One more than the limit from the main thread itself, which would wait for ever if it were
    // held up, being the one that empties the queue. The engine ends before a frame runs, so none
    // of these actions count.
    for (int i = 0; i < 101; i++) Execute::OnMainThread([&] { ran++; }); // doesn't wait for itself
    EndEngine();
    Execute::OnMainThread([&] { ran++; });
    EXPECT_EQ(ran, 250) << "what nobody takes any more is dropped";
}

TEST_F(ExecuteTest, AFailureEndsOnlyItsOwnItem) {
    // Returns a bool so that the same failure can serve as an action and as a condition.
    auto fail = [](const char* what) { return [what]() -> bool { throw FormatException(what); }; };
    auto failed = Execute::Delayed(0, fail("action"));
    Execute::Until([] { return false; },
                   [fail, runs = 0]() mutable {
                       // The first run happens inside the Until call and passes. The second, in
                       // the next frame, throws and ends the repetition, so "repeated" is logged
                       // once over three frames.
                       if (runs++) fail("repeated")();
                   });
    Execute::OnEndOfFrame(fail("end"));
    Execute::OnEndOfFrame(Do("end "));
    // A failing condition rejects its promise instead of being logged, which is why "wait" is
    // missing from the log below.
    auto wait = Execute::Promise::OnCondition(fail("wait"));
    Execute::Delayed(0, Do("next "));
    for (int i = 0; i < 3; i++) Step();
    EXPECT_EQ(done, "next end ");
    EXPECT_FALSE(failed->HasExecuted());
    wait.MarkHandled();
    EXPECT_EQ(MessageOf(wait.Error()), "wait");
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre("FormatException: action", "FormatException: repeated", "FormatException: end"));
}

TEST_F(ExecuteTest, WhatIsAskedForInAPassRunsInItAndCannotHoldTheFrameForEver) {
    Execute::Delayed(0, [this] { Execute::Delayed(0, Do("same pass ")); });
    Execute::OnEndOfFrame([this] { Execute::OnEndOfFrame(Do("same end ")); });
    Step();
    EXPECT_EQ(done, "same pass same end ");

    struct Forever {
        static void Again() { Execute::Delayed(0, &Again); }
        static void AgainAtTheEnd() { Execute::OnEndOfFrame(&AgainAtTheEnd); }
    };
    // Both functions ask for themselves again each time they run, so neither queue would ever
    // empty. Step has to cut each pass short and log that it did, or it would not return.
    Forever::Again();
    Forever::AgainAtTheEnd();
    Step();
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre(testing::HasSubstr("actions were added"), testing::HasSubstr("end-of-frame")));
}

TEST_F(ExecuteTest, PromiseWaitsSettleInFramesNeverInTheCall) {
    auto note = [this](const char* what) { return [this, what] { done += what; }; };
    Execute::Promise::OnFrameEnd().Then(note("end1 "));
    Execute::Promise::OnFrameEnd().Then(note("end2 "));
    Execute::Promise::OnCondition([] { return true; }).Then(note("condition "));
    Execute::Promise::Wait(0).Then([=] {
        note("zero ")();
        // Unlike a nested Execute::Delayed(0), which still runs in the same pass, a nested promise
        // wait of 0 settles in the next frame.
        Execute::Promise::Wait(0).Then(note("zero in the next frame "));
    });
    Execute::Promise::Wait(0.5).Then(note("half "));
    EXPECT_EQ(done, "");
    Step(0.25);
    EXPECT_EQ(std::exchange(done, ""), "condition zero end1 end2 ");
    Clock::SetTimeScale(0);
    // At scale 0 even a step of 9 adds nothing to the half-second wait, which stays at 0.25 and
    // needs the last step to finish. The wait of 0 settles regardless.
    Step(9);
    EXPECT_EQ(std::exchange(done, ""), "zero in the next frame ");
    Clock::SetTimeScale(1);
    Step(0.25);
    EXPECT_EQ(done, "half ");
}

/// Goes on for some frames and then ends, well or not.
Routine Count(int frames, int& count, bool fails = false) {
    // With 0 frames the loop never suspends, so the routine ends, or fails, as soon as it is
    // started. The counter is the caller's and must outlive the routine.
    for (; count < frames; count++) co_await Wait::NextFrame();
    if (fails) throw FormatException("miscounted");
}

TEST_F(ExecuteTest, ARoutineRunsWithoutAComponentOfItsOwn) {
    int count = 0, stopped = 0, failed = 0;
    EXPECT_EQ(Execute::Routine(Count(0, count))->State(), RoutineState::Finished);
    auto counting = Execute::Routine(Count(2, count)), endless = Execute::Routine(Count(99, stopped));
    auto failing = Execute::Routine(Count(1, failed, true));
    Step();
    EXPECT_EQ(counting->State(), RoutineState::Running);
    // After one frame endless has counted to 1, and stopping it keeps it there. Counting has ended
    // by itself when Stop reaches it two frames later, so its state remains Finished.
    endless->Stop();
    Step();
    Step();
    counting->Stop();
    EXPECT_EQ(counting->State(), RoutineState::Finished);
    EXPECT_EQ(endless->State(), RoutineState::Stopped);
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(failing->State(), RoutineState::Failed);
    EXPECT_THAT(TakeLog(), testing::ElementsAre("FormatException: miscounted"));
}

Routine UntilFrameEnd() { co_await Wait::EndOfFrame(); }

TEST_F(ExecuteTest, ThePromiseOfARoutineSettlesHoweverItEnds) {
    // Marks the promise as handled before reading it, because several rejections here are
    // intended.
    auto outcome = [](const Promise<>& promise) {
        promise.MarkHandled();
        return promise.IsRejected() ? MessageOf(promise.Error()) : promise.IsResolved() ? "resolved" : "pending";
    };
    int counts[6] = {};
    auto inactive = Object("Inactive")->AddComponent<Worker>();
    auto quick = Execute::RoutineAsPromise(Count(0, counts[0]));
    auto slow = Execute::RoutineAsPromise(Count(2, counts[1]), worker);
    auto failing = Execute::RoutineAsPromise(Count(1, counts[2], true));
    auto failingAtOnce = Execute::RoutineAsPromise(Count(0, counts[3], true));
    auto orphaned = Execute::RoutineAsPromise(Count(9, counts[4]), worker);
    auto halted = Execute::RoutineAsPromise(Count(9, counts[5]), inactive);
    EXPECT_EQ(outcome(quick), "pending") << "not inside the call";
    // A failure before the first suspension shows inside the call, whereas a successful end waits
    // for a frame, as quick does.
    EXPECT_EQ(outcome(failingAtOnce), "miscounted");
    inactive->Host().SetActive(false);
    Promise<> brief;
    // Starts the routine from within the frame, so that its wait for the end of the frame can
    // finish before the same Step returns.
    Execute::Delayed(0, [&] { brief = Execute::RoutineAsPromise(UntilFrameEnd()); });
    Step();
    EXPECT_EQ(outcome(brief), "resolved") << "in the frame in which it began";
    EXPECT_EQ(outcome(quick), "resolved");
    EXPECT_EQ(outcome(failing), "miscounted");
    EXPECT_EQ(outcome(halted), "Routine was stopped on Inactive (Worker)");
    Step();
    EXPECT_EQ(outcome(slow), "resolved");
    DestroyNow(worker);
    EXPECT_EQ(outcome(orphaned), "Routine was stopped on Worker (Worker)");
    // A destroyed container can't start a routine, so the promise is rejected at once, although
    // this count of 0 frames would otherwise have resolved.
    EXPECT_EQ(outcome(Execute::RoutineAsPromise(Count(0, counts[0]), worker)), "container is destroyed");
}

TEST_F(ExecuteTest, AWaitWhoseOwnerIsGoneIsCancelled) {
    // The condition never holds, so the wait can end only through its owner. The frame after the
    // destruction turns it into a cancellation, which a caller can tell from a failure by its
    // type.
    auto wait = Execute::Promise::OnCondition(Bind(worker.Get(), [&] { return false; }));
    DestroyNow(worker);
    Step();
    wait.MarkHandled();
    EXPECT_EQ(TypeNameOf(wait.Error()), "CancelledException");
}

}

}
