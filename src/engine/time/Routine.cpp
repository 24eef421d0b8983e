/*
 * Carries coroutines over frames. Component::StartRoutine lists a run and takes its first step
 * inside the call; after that Routines::Step advances the runs whose waits are over, while
 * end-of-frame waits come back through Engine::AtEndOfFrame. A step goes from RoutineRun::Advance
 * down to the innermost coroutine. Stopping only marks a run: its coroutine is destroyed later,
 * outside its own code.
 */
#include "engine/time/Routine.h"

#include "engine/Engine.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

PerRun<std::vector<Ref<RoutineRun>>> running;

}

Wait Wait::Seconds(double seconds) {
    // The end is fixed when the wait is made, not when it is awaited: made at 10 with 1.5 seconds,
    // it is over once the time is 11.5 or later.
    return Until([end = Clock::Time() + seconds] { return Clock::Time() >= end; });
}

Wait Wait::UnscaledSeconds(double seconds) {
    return Until([end = Clock::UnscaledTime() + seconds] { return Clock::UnscaledTime() >= end; });
}

Wait Wait::For(Ref<IRoutineHandle> other) {
    return Until([other = std::move(other)] { return !other.Get() || other->State() > RoutineState::Paused; });
}

Routine::promise_type::InnerResult Routine::promise_type::await_transform(Routine next) {
    inner = std::make_unique<Routine>(std::move(next));
    return {*this};
}

const Wait& Routine::CurrentWait() const {
    auto& promise = handle.promise();
    return promise.inner ? promise.inner->CurrentWait() : promise.wait;
}

bool Routine::Resume() {
    auto& promise = handle.promise();
    while (!handle.done()) {
        // The innermost routine goes first. When it has ended, resuming the outer one takes its
        // exception, if any; should the outer one then await another routine, the loop starts that
        // in this same step.
        if (promise.inner && promise.inner->Resume()) return true;
        promise.wait = {};
        handle.resume();
        if (!promise.inner) break;
    }
    return !handle.done();
}

bool Routine::Advance() {
    if (Resume()) return true;
    if (Error()) std::rethrow_exception(Error());
    return false;
}

void RoutineRun::Advance() {
    if (isAdvancing || IsOver()) return; // what it waited for may have ended it
    Ref<RoutineRun> self = this;
    // A coroutine must not be resumed while it runs, so a call from within its own step does
    // nothing.
    isAdvancing = true;
    if (state == RoutineState::Ready) state = RoutineState::Running;
    startedWaitAt = Clock::FrameCount();
    bool isGood = Console::Guard(component, [&] {
        if (!routine.Advance() && !IsOver()) state = RoutineState::Finished;
    });
    if (!isGood) state = RoutineState::Failed;
    isAdvancing = false;
    // Not earlier, because a routine may stop itself, and destroying a coroutine that still runs
    // is undefined.
    if (IsOver()) routine.LetGo();
    else if (routine.CurrentWait().isForEndOfFrame)
        // In one line with all others who wait for it.
        Engine::AtEndOfFrame([self] {
            if (!self->IsOver()) self->Advance();
        });
}

void RoutineRun::Stop() {
    if (IsOver()) return;
    state = component ? RoutineState::Stopped : RoutineState::Failed;
    stopped.Invoke();
}

Ref<RoutineRun> Component::StartRoutine(Routine routine) {
    auto run = New<RoutineRun>(*this, std::move(routine));
    if (!IsAlive() || !Host().IsActiveInHierarchy())
        throw InvalidOperationException("A routine can't start on " + ToText() + ", which is not active.");
    Own(run);
    running->push_back(run);
    run->Advance();
    return run;
}

static bool IsDue(const Wait& wait, const Ref<Component>& context) {
    bool isDue = true; // also when it only throws: the routine can't wait for that
    Console::Guard(context, [&] { isDue = !wait.isOver || wait.isOver(); });
    return isDue;
}

void Routines::Step() {
    // A copy, since a routine that advances may start others and so grow the list under the loop.
    auto current = *running;
    for (auto& run : current)
        if (!run->IsOver() && !run->routine.CurrentWait().isForEndOfFrame && run->startedWaitAt < Clock::FrameCount() &&
            IsDue(run->routine.CurrentWait(), run->component))
            run->Advance();
    // Letting go destroys what the routines held, and that may start others.
    std::vector<Ref<RoutineRun>> ended;
    std::erase_if(*running, [&](auto& run) {
        if (run->IsOver()) ended.push_back(run);
        return run->IsOver();
    });
    for (auto& run : ended) run->routine.LetGo();
}

void Routines::StopInactive() {
    if (!running.Exists()) return;
    for (size_t i = 0; i < running->size(); i++) { // listeners may start others
        auto& known = (*running)[i];
        if (known->IsOver() || known->component->Host().IsActiveInHierarchy()) continue;
        // A reference of its own, as `known` points into the list, which may move when a listener
        // starts a routine.
        Ref<RoutineRun> run = known;
        Console::Guard(run->component, [&] { run->Stop(); });
    }
}

}
