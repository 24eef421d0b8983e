/*
 * Hands out job numbers through one shared counter: woken threads and the caller each take the
 * next until none is left. Share returns when every thread it woke has reported back.
 */
#include "engine/solid/Workers.h"

namespace merivo {

Workers& Workers::Get() {
    // Never gone: threads that are ended while the process ends only cause trouble.
    static auto& workers = *new Workers(std::clamp(std::thread::hardware_concurrency(), 1u, 16u) - 1);
    return workers;
}

Workers::Workers(unsigned count) {
    for (unsigned i = 0; i < count; i++) {
        threads.emplace_back([this] { Wait(); });
        threads.back().detach();
    }
}

void Workers::Wait() {
    for (unsigned seen = 0;;) {
        round.wait(seen);
        seen = round;
        Work();
        if (--busy == 0) busy.notify_one();
    }
}

void Workers::Work() {
    for (size_t i; (i = next++) < jobs;) call(job, i);
}

void Workers::Share(size_t count, Call newCall, const void* newJob) {
    call = newCall;
    job = newJob;
    jobs = count;
    next = 0;
    if (count > 1) {
        // Before the round goes up, as a woken thread soon counts itself off. A single job stays
        // with the caller.
        busy = static_cast<int>(threads.size());
        round++;
        round.notify_all();
    }
    Work();
    for (int left; (left = busy) > 0;) busy.wait(left);
}

}
