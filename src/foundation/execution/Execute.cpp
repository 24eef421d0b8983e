#include "foundation/execution/Execute.h"

#include <deque>
#include <optional>

#include "engine/Engine.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/execution/PromiseTimer.h"

namespace merivo {

namespace {

/// What an action may ask for within its own pass, again and again, before the frame has to end all the same.
constexpr size_t mostAddedInAPass = 10'000;

void LogTooMany(const char* kind) {
    Console::Error("Execute ~ " + std::to_string(mostAddedInAPass) + " " + kind +
                   " were added while they ran. The rest waits for the next frame.");
}

class DeferredExecution final : public IDeferredExecution {
    TYPE(DeferredExecution, IDeferredExecution)
public:
    DeferredExecution(Condition condition, Action<> action, Action<> repeated = {})
        : condition(std::move(condition)),
          action(std::move(action)),
          repeated(std::move(repeated)),
          scenePath(Scenes::Active()->Path()) {}

    /// True when it is over.
    bool CheckExecute() {
        if (state != State::Pending) return true;
        if (IsAbandoned()) {
            Cancel();
            return true;
        }
        try {
            if (!condition()) {
                repeated();
                return state != State::Pending;
            }
        } catch (...) {
            Console::Exception(std::current_exception(), (action ? action : repeated).Owner());
            Cancel();
            return true;
        }
        ForceExecute();
        return true;
    }

    void ForceExecute() override {
        if (state != State::Pending) return;
        state = State::Executing;
        try {
            action();
            state = State::Complete;
        } catch (...) {
            state = State::Canceled;
            Console::Exception(std::current_exception(), action.Owner());
        }
    }
    bool HasExecuted() const override { return state == State::Executing || state == State::Complete; }
    void Cancel() override {
        if (state == State::Pending) state = State::Canceled;
    }
    void MakeStatic() override { scenePath.reset(); }

    void CancelWith(const Scene& scene) {
        if (scenePath == scene.Path()) Cancel();
    }
    /// Not before it has left the list: the functions may be the ones that run.
    void LetGo() {
        condition = {};
        action = repeated = {};
    }

private:
    bool IsAbandoned() const { return condition.IsOrphaned() || (action ? action : repeated).IsOrphaned(); }

    enum class State { Pending, Executing, Complete, Canceled } state = State::Pending;
    Condition condition;
    Action<> action, repeated;
    std::optional<std::string> scenePath;
};

class ExecuteUpdateBehavior;

struct Work {
    std::vector<Ref<DeferredExecution>> items;
    PromiseTimer promiseTimer;
    std::deque<Action<>> endOfFrame;
    bool isEndOfFrameExpected = false;
    Ref<ExecuteUpdateBehavior> updater;

    Work() {
        Scenes::SceneUnloaded().AddListener([this](const Ref<Scene>& scene) { CancelWith(*scene); });
    }
    ~Work() {
        for (auto& item : items) item->LetGo();
    }

    void CancelWith(const Scene& scene) {
        for (auto& item : items) item->CancelWith(scene);
    }

    void UpdateExecutions() {
        const size_t last = items.size() + mostAddedInAPass;
        size_t kept = 0, i = 0;
        for (; i < items.size() && i < last; i++) {
            auto item = items[i];
            if (item->CheckExecute()) item->LetGo();
            else items[kept++] = std::move(item);
        }
        if (i < items.size()) LogTooMany("actions");
        items.erase(items.begin() + kept, items.begin() + i);
    }

    void RunEndOfFrame() {
        isEndOfFrameExpected = false;
        for (size_t count = 0; !endOfFrame.empty(); count++) {
            if (count == mostAddedInAPass) {
                LogTooMany("end-of-frame actions");
                return ExpectEndOfFrame();
            }
            auto action = std::move(endOfFrame.front());
            endOfFrame.pop_front();
            try {
                action();
            } catch (...) {
                Console::Exception(std::current_exception(), action.Owner());
            }
        }
    }
    void ExpectEndOfFrame();
};
PerRun<Work> work;

void Work::ExpectEndOfFrame() {
    if (std::exchange(isEndOfFrameExpected, true)) return;
    Engine::AtEndOfFrame([] { work->RunEndOfFrame(); });
}

/// Lets the work take part in the frames.
class ExecuteUpdateBehavior final : public Component {
    TYPE(ExecuteUpdateBehavior, Component)
protected:
    void Update() override {
        work->UpdateExecutions();
        work->promiseTimer.Update(Clock::DeltaTime());
    }
};

const Ref<ExecuteUpdateBehavior>& Updater() {
    if (!work->updater) {
        auto object = SceneObject::Create("[Execute]");
        Scenes::KeepAcrossScenes(*object);
        work->updater = object->AddComponent<ExecuteUpdateBehavior>();
    }
    return work->updater;
}

Ref<IDeferredExecution> Enqueue(Ref<DeferredExecution> item) {
    Updater();
    work->items.push_back(item);
    return item;
}

/// For those who look at their condition at once.
Ref<IDeferredExecution> CheckAndEnqueue(Ref<DeferredExecution> item) {
    if (!item->CheckExecute()) return Enqueue(std::move(item));
    item->LetGo();
    return item;
}

}

Ref<IDeferredExecution> Execute::Delayed(double seconds, Action<> action, TimeScale timeScale) {
    auto clock = timeScale == TimeScale::Follow ? Clock::Time : Clock::UnscaledTime;
    auto isDue = [clock, end = clock() + seconds] { return clock() >= end; };
    return Enqueue(New<DeferredExecution>(isDue, std::move(action)));
}

Ref<IDeferredExecution> Execute::OnCondition(Condition condition, Action<> action) {
    return Until(std::move(condition), {}, std::move(action));
}

Ref<IDeferredExecution> Execute::Until(Condition condition, Action<> execution, Action<> onStopped) {
    if (!condition) throw ArgumentNullException("conditionChecker");
    return CheckAndEnqueue(New<DeferredExecution>(std::move(condition), std::move(onStopped), std::move(execution)));
}

void Execute::OnEndOfFrame(Action<> action) {
    work->endOfFrame.push_back(std::move(action));
    work->ExpectEndOfFrame();
}

Ref<RoutineRun> Execute::Routine(merivo::Routine routine) { return Updater()->StartRoutine(std::move(routine)); }

static Routine Settle(Promise<> promise, Routine routine) {
    const int start = Clock::FrameCount();
    try {
        co_await std::move(routine);
    } catch (...) {
        promise.Reject(std::current_exception());
        co_return;
    }
    // Never inside the call, so that the caller can finish what it does first.
    if (Clock::FrameCount() == start) co_await Wait::NextFrame();
    promise.Resolve();
}

Promise<> Execute::RoutineAsPromise(merivo::Routine routine) { return RoutineAsPromise(std::move(routine), Updater()); }

Promise<> Execute::RoutineAsPromise(merivo::Routine routine, const Ref<Component>& owner) {
    return merivo::Promise<>([&](auto& promise) {
        if (owner == nullptr) throw ArgumentNullException("container");
        if (!owner) throw ArgumentException("container is destroyed", "container");
        auto cancel = [promise, where = owner->ToText()] {
            promise.Reject(CancelledException("Routine was stopped on " + where));
        };
        auto run = owner->StartRoutine(Settle(promise, std::move(routine)));
        run->Stopped().AddListener(cancel);
        if (run->State() == RoutineState::Stopped) cancel();
    });
}

Promise<> Execute::Promise::OnCondition(Condition condition) {
    Updater();
    return work->promiseTimer.WaitUntil(std::move(condition));
}

Promise<> Execute::Promise::Wait(double seconds) {
    Updater();
    return work->promiseTimer.WaitFor(seconds);
}

Promise<> Execute::Promise::OnFrameEnd() {
    merivo::Promise<> promise;
    OnEndOfFrame([promise] { promise.Resolve(); });
    return promise;
}

}
