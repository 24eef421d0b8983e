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

}

namespace promises {

void Handler::Run() {
    if (IsOver()) return;
    bool isOwnerGone = owner.Get() && !owner->IsAlive();
    auto last = std::exchange(function, nullptr);
    owner = nullptr;
    last(isOwnerGone);
}

void Core::Attach(const Ref<Shared>& owner, Handler::Function function) {
    isHandled = true;
    auto handler = New<Handler>(owner, std::move(function));
    if (state != PromiseState::Pending) {
        Ref<Core> self = this; // the handler may drop the last copy of the promise, and still reads its value
        return handler->Run();
    }
    handlers.push_back(handler);
    if (auto object = As<Object>(owner); object != nullptr) object->Own(handler);
}

void Core::RunHandlers() {
    Ref<Core> self = this; // a handler may drop the last copy of the promise
    progressed.Clear();
    for (auto& handler : std::exchange(handlers, {})) handler->Run();
}

void Core::Reject(std::exception_ptr reason) {
    if (state != PromiseState::Pending) return;
    error = std::move(reason);
    state = PromiseState::Rejected;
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
    for (auto& promise : std::exchange(rejections->waiting, {}))
        if (!std::exchange(promise->isHandled, true) && !HandleAs<OwnerGoneException>(promise->error, [](auto&) {}))
            Console::Guard(nullptr, [&] { rejections->unhandled.Invoke({promise->name, promise->error}); });
}

}
