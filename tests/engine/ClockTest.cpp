/*
 * Checks that a stopwatch counts whole milliseconds although the time is a double.
 */
#include "engine/time/Clock.h"

#include "support/EngineTest.h"

namespace merivo {

struct ClockTest : EngineTest {};

TEST_F(ClockTest, AStopwatchCountsEachWholeMillisecond) {
    double now = 86'400.1;
    Clock::SetRealTime([&] { return now; });
    Stopwatch stopwatch;
    for (int milliseconds = 0; milliseconds < 1000; milliseconds++) {
        // Such sums are rarely exact in binary, so plain cutting could give one too few.
        now = 86'400.1 + milliseconds / 1000.0;
        ASSERT_EQ(stopwatch.ElapsedMilliseconds(), milliseconds);
    }
    // 4.9 ms count as 4 and are not rounded to 5.
    now = 86'400.1 + 0.0049;
    EXPECT_EQ(stopwatch.ElapsedMilliseconds(), 4);
}

}
