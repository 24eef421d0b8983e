/*
 * Runs queued jobs in order, a slice in each frame until the queue is empty. Add starts one loop
 * for the whole queue, and isWorking keeps further calls from starting a second. A job that adds
 * another one just lengthens the queue.
 */
#include "foundation/execution/WorkBatcher.h"

#include <deque>

#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "foundation/execution/Execute.h"

namespace merivo {

namespace {

struct Batches {
    std::deque<std::function<void()>> jobs;
    bool isWorking = false;
};
PerRun<Batches> batches;

void DoWork() {
    Stopwatch stopwatch;
    for (int64_t done = 1; !batches->jobs.empty(); done++) {
        auto job = std::move(batches->jobs.front());
        batches->jobs.pop_front();
        job();
        // The average stands for the cost of the next job.
        const int64_t elapsed = stopwatch.ElapsedMilliseconds();
        // Three jobs in 15 ms foresee 20 and go on; four in 20 ms foresee 25 and leave the rest to
        // the next frame.
        if (elapsed + elapsed / done > WorkBatcher::MaxAllowedFrameWorkingMilliseconds) return;
    }
}

}

void WorkBatcher::Add(std::function<void()> job) {
    batches->jobs.push_back(std::move(job));
    if (std::exchange(batches->isWorking, true)) return;
    // Were the loop cancelled with a scene, isWorking would stay true and later jobs would never
    // start.
    Execute::Until([] { return batches->jobs.empty(); }, &DoWork, [] { batches->isWorking = false; })->MakeStatic();
}

}
