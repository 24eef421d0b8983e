/*
 * Shares a numbered list of jobs between the caller and detached threads. `Share` sets up the job
 * and the packed `state`, then raises `round` to wake a thread. Whoever works claims an index by
 * compare-and-exchange and counts it in `done`, on which the caller waits.
 */
#include "engine/core/Workers.h"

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
    for (uint32_t seen = 0;;) {
        round.wait(seen);
        seen = round;
        // Each wakes the next one while there is more to do: waking all would cost more than small rounds take.
        if (const uint64_t now = state; static_cast<uint16_t>(now >> 16) > static_cast<uint16_t>(now) + 1)
            round.notify_one();
        Work();
    }
}

void Workers::Work() {
    for (uint64_t now = state;;) {
        const auto jobs = static_cast<uint16_t>(now >> 16), next = static_cast<uint16_t>(now);
        if (next >= jobs) return;
        if (!state.compare_exchange_weak(now, now + 1)) continue;
        try {
            call(job, next);
        } catch (...) {
            // Only the first failure is kept. It is stored before `done` counts the job, so the
            // caller finds it after waiting.
            if (!hasFailed.exchange(true)) failure = std::current_exception();
        }
        if (++done == jobs) done.notify_one();
        now = state;
    }
}

void Workers::Share(size_t count, Call newCall, const void* newJob) {
    if (count >= 1 << 16) throw std::length_error("Too many jobs for one round");
    if (isBusy.exchange(true)) {
        for (size_t i = 0; i < count; i++) newCall(newJob, i);
        return;
    }
    call = newCall;
    job = newJob;
    done = 0;
    const uint32_t now = round + 1;
    // Round 5 with 3 jobs is 5 << 32 | 3 << 16, and the low 16 bits start at index 0. This must be
    // set before `round`, or a woken thread would find no jobs.
    state = uint64_t{now} << 32 | count << 16;
    round = now;
    if (count > 1) round.notify_one();
    Work();
    for (uint32_t finished; (finished = done) < count;) done.wait(finished);
    const auto failed = hasFailed.exchange(false) ? std::exchange(failure, {}) : nullptr;
    isBusy = false;
    if (failed) std::rethrow_exception(failed);
}

}
