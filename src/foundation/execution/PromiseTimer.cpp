/*
 * Keeps promises beside the conditions they wait for, on a clock that moves only in Update.
 * WaitFor is a WaitUntil on that clock. Each Update settles and drops the waits whose condition
 * holds, throws or has lost its owner.
 */
#include "foundation/execution/PromiseTimer.h"

namespace merivo {

Promise<> PromiseTimer::WaitUntil(Condition condition) {
    if (!condition) throw ArgumentNullException("condition");
    return waits.emplace_back(Promise<>(), std::move(condition)).promise;
}

Promise<> PromiseTimer::WaitFor(double seconds) {
    // Asked for at time 5, two seconds end in the first update that reaches 7.
    return WaitUntil([this, end = time + seconds] { return time >= end; });
}

void PromiseTimer::Update(double seconds) {
    time += seconds;
    // Taking the list out first lets a condition add waits while it is asked, without changing the
    // vector being gone through.
    auto current = std::exchange(waits, {});
    std::erase_if(current, [](auto& wait) { return wait.IsOver(); });
    // Those that were added meanwhile start with the next update.
    std::ranges::move(waits, std::back_inserter(current));
    waits = std::move(current);
}

bool PromiseTimer::Wait::IsOver() const {
    if (condition.IsOrphaned()) {
        promise.Reject(CancelledException("The owner of a condition was destroyed."));
        return true;
    }
    try {
        if (!condition()) return false;
        promise.Resolve();
    } catch (...) {
        promise.Reject(std::current_exception());
    }
    return true;
}

}
