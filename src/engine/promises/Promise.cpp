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
    if (state != PromiseState::Pending) return handler->Run();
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

Promise<> Promises::Sequence(std::vector<std::function<Promise<>()>> steps) {
    Promise<> chain = Promise<>::Resolved();
    for (auto& step : steps) chain = chain.Then(std::move(step));
    return chain;
}

Event<promises::Unhandled>& Promises::UnhandledRejection() { return rejections->unhandled; }

void Promises::ReportUnhandled() {
    for (auto& promise : std::exchange(rejections->waiting, {}))
        if (!promise->isHandled) {
            promise->isHandled = true;
            try {
                rejections->unhandled.Invoke({promise->name, promise->error});
            } catch (...) {
                Console::Exception(std::current_exception());
            }
        }
}

}
