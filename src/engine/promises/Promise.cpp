/*
 * Settles promises and works off their handlers in a loop instead of by recursion. Handlers gather
 * in a pending Core; settlement hands them as one round to Run, and a handler attached later goes
 * there directly. A round set off by the last step of a running handler is left to the loop
 * already at work, other calls of Run finish their rounds before they return. Rejections without a
 * handler wait in a list until ReportUnhandled takes it.
 */
#include "engine/promises/Promise.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

namespace {

struct Rejections {
    std::vector<Ref<promises::Core>> waiting;
    Event<promises::Unhandled> unhandled;
};
PerRun<Rejections> rejections;

/// What is left to run of the handlers of a settled promise.
struct Round {
    Ref<promises::Core> promise; ///< a handler may drop the last copy of it, and still reads its value
    std::vector<Ref<promises::Handler>> handlers;
    size_t next = 0;
};

/// The rounds that one call sets off, the next to run last.
struct Rounds {
    std::vector<Round> open;
    Rounds* const outer;
    // The innermost set at work. Nested calls form a stack through `outer`, so the destructor must
    // put the previous one back.
    static inline Rounds* present = nullptr;

    Rounds() : outer(std::exchange(present, this)) {}
    ~Rounds() { present = outer; }
};

void Run(Round round) {
    const bool canWait = promises::LastStep::Take();
    if (round.handlers.empty()) return;
    if (canWait) return Rounds::present->open.push_back(std::move(round));
    Rounds rounds;
    rounds.open.push_back(std::move(round));
    while (!rounds.open.empty()) {
        Round& now = rounds.open.back();
        // Promise and handler are taken out first: the pop destroys `now`, and what the handler
        // pushes may move the rounds.
        auto promise = now.promise;
        auto handler = std::move(now.handlers[now.next++]);
        // If the first of two handlers settles another promise as its last step, that round lies
        // on top and runs before the second handler.
        if (now.next == now.handlers.size()) rounds.open.pop_back();
        handler->Run();
    }
}

}

namespace promises {

void Handler::Run() {
    if (IsOver()) return;
    bool isOwnerGone = owner.Get() && !owner->IsAlive();
    // Emptied before the call, so that IsOver holds meanwhile and a second Run does nothing.
    auto last = std::exchange(function, nullptr);
    owner = nullptr;
    last(isOwnerGone);
}

void Handler::End() { merivo::Run({nullptr, {this}}); }

Core::~Core() {
    if (handlers.empty()) return;
    // What waits for this promise goes with it, and what waits for that: one after another, since thousands may.
    static std::vector<Ref<Handler>>* dropped = nullptr;
    if (dropped) {
        std::ranges::move(handlers, std::back_inserter(*dropped));
        return;
    }
    // The outermost destructor lends its list to the nested ones. The handler leaves the list
    // before it is destroyed, so they can append to it meanwhile.
    dropped = &handlers;
    while (!handlers.empty()) {
        auto last = std::move(handlers.back());
        handlers.pop_back();
    }
    dropped = nullptr;
}

void Core::Attach(const Ref<Shared>& owner, Handler::Function function) {
    isHandled = true;
    auto handler = New<Handler>(owner, std::move(function));
    if (state != PromiseState::Pending) return merivo::Run({this, {handler}});
    handlers.push_back(handler);
    if (auto object = As<Object>(owner); object != nullptr) object->Own(handler);
}

void Core::RunHandlers() {
    progressed.Clear();
    merivo::Run({this, std::exchange(handlers, {})});
}

void Core::Reject(std::exception_ptr reason) {
    if (state != PromiseState::Pending) return;
    error = std::move(reason);
    state = PromiseState::Rejected;
    // Being in the list decides nothing yet: a handler attached before ReportUnhandled runs still
    // sets `isHandled`.
    if (!isHandled) rejections->waiting.push_back(this);
    RunHandlers();
}

void Core::ReportProgress(float share) {
    if (state != PromiseState::Pending) return;
    progress = share;
    progressed.Invoke(share);
}

}

Promise<> Promises::All(const std::vector<Promise<>>& promises) {
    Promise<> all;
    if (promises.empty()) all.Resolve();
    // Counts down at each resolution: of three promises the third brings it to 0. A rejected one
    // never counts, so `all` can't resolve after it.
    auto missing = std::make_shared<size_t>(promises.size());
    for (auto& promise : promises)
        promise.OnSettled({}, [all, missing, core = promise.GetContent().Get()](bool) {
            if (core->state == PromiseState::Rejected) all.Reject(core->error);
            else if (--*missing == 0) all.Resolve();
        });
    return all;
}

namespace {

struct Steps : Shared {
    std::vector<std::function<Promise<>()>> functions;
    size_t next = 0;
    Promise<> all;

    // A loop, since thousands of steps may be settled when they return.
    void GoOn() {
        while (all.IsPending() && next < functions.size()) {
            Promise<> step;
            try {
                step = std::exchange(functions[next++], nullptr)();
            } catch (...) {
                return all.Reject(std::current_exception());
            }
            // Resolved steps stay in the loop; a pending or rejected one goes on in the handler.
            if (step.IsResolved()) continue;
            return step.OnSettled({}, [self = Ref(this), core = step.GetContent().Get()](bool) {
                if (core->state == PromiseState::Rejected) self->all.Reject(core->error);
                else self->GoOn();
            });
        }
        all.Resolve();
    }
};

}

Promise<> Promises::Sequence(std::vector<std::function<Promise<>()>> steps) {
    auto sequence = New<Steps>();
    sequence->functions = std::move(steps);
    sequence->GoOn();
    return sequence->all;
}

Event<promises::Unhandled>& Promises::UnhandledRejection() { return rejections->unhandled; }

void Promises::ReportUnhandled() {
    // The list is taken first, so rejections that listeners cause wait for the next call.
    for (auto& promise : std::exchange(rejections->waiting, {}))
        if (!std::exchange(promise->isHandled, true) && !HandleAs<OwnerGoneException>(promise->error, [](auto&) {}))
            Console::Guard(nullptr, [&] { rejections->unhandled.Invoke({promise->name, promise->error}); });
}

}
