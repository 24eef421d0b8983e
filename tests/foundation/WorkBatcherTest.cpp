/*
 * Feeds jobs to the work batcher and checks when they run and how their promises settle. Real time
 * is replaced by a counter that the jobs themselves advance, so a frame's time budget is used up
 * by exact amounts.
 */
#include "foundation/execution/WorkBatcher.h"

#include "engine/time/Clock.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

/// Jobs take the time that they say.
struct WorkBatcherTest : EngineTest {
    WorkBatcherTest() {
        Clock::SetRealTime([this] { return milliseconds / 1000.0; });
    }
    // The clock function captures this and must not outlive the fixture.
    ~WorkBatcherTest() override { Clock::SetRealTime(nullptr); }

    Promise<> Work(int duration) {
        return WorkBatcher::Enqueue([this, duration] {
            milliseconds += duration;
            done++;
        });
    }
    int Done() { return std::exchange(done, 0); }

    int milliseconds = 0, done = 0;
};

TEST_F(WorkBatcherTest, AnIdleBatcherWorksInsideTheCall) {
    auto sum = [] { return 1 + 1; };
    EXPECT_EQ(WorkBatcher::Enqueue(sum).Value(), 2);
    EXPECT_TRUE(WorkBatcher::Enqueue(sum).IsPending()) << "busy until the next frame has found nothing left";
    Step();
    Step();
    EXPECT_EQ(WorkBatcher::Enqueue(sum).Value(), 2);
}

TEST_F(WorkBatcherTest, AFrameGetsAsManyJobsAsFitIntoItsTime) {
    // This job runs inside the call and leaves the batcher busy, so the ones below have to queue.
    Work(0);
    Done();
    for (int i = 0; i < 10; i++) Work(5);
    Work(40);
    Work(1);
    // After 15 ms a fourth job still starts, after 20 ms no fifth. The third frame runs the last
    // two short jobs and the one of 40 ms, which leaves a single job for the fourth.
    for (int expected : {4, 4, 3, 1, 0}) {
        Step();
        EXPECT_EQ(Done(), expected);
    }
}

TEST_F(WorkBatcherTest, AFailedJobRejectsItsOwnPromiseAndJobsMayAddOthers) {
    Promise<int> failed;
    WorkBatcher::Enqueue([&] {
        failed = WorkBatcher::Enqueue([]() -> int { throw FormatException("broken"); });
        Work(1);
    });
    EXPECT_EQ(Done(), 1) << "in the same batch";
    failed.MarkHandled();
    EXPECT_EQ(MessageOf(failed.Error()), "broken");
}

}

}
