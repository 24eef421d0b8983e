/*
 * Runs actions later: after a time, once a condition holds, at the end of the frame, or when
 * another thread hands them over. Deferred actions wait in one list per loop, and a component that
 * is kept across scenes walks these lists in Update, LateUpdate and FixedUpdate. It also drives
 * the promise timer and empties the queue from other threads, so whatever depends on it calls
 * Updater first. End-of-frame actions go through the engine instead. Lists, timer and component
 * belong to one run, while the queue outlives it and is opened and closed by each.
 */
#include "foundation/execution/Execute.h"

#include <deque>

#include "engine/Engine.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/execution/BlockingQueue.h"
#include "foundation/execution/PromiseTimer.h"
#include "foundation/extensions/Enums.h"

namespace merivo {

namespace {

/// What an action may ask for within its own pass, again and again, before the frame has to end all the same.
constexpr size_t mostAddedInAPass = 10'000;

void LogTooMany(const char* kind) {
    Console::Error("Execute ~ " + std::to_string(mostAddedInAPass) + " " + kind +
                   " were added while they ran. The rest waits for the next frame.");
}

// Never deleted, so threads that still run at program exit don't meet a destroyed queue. It holds
// 100 functions; whoever adds one more waits for room, except the thread that takes them out.
BlockingQueue<std::function<void()>>& FromOtherThreads() {
    static auto& queue = *new BlockingQueue<std::function<void()>>(100);
    return queue;
}

class DeferredExecution final : public IDeferredExecution {
    TYPE(DeferredExecution, IDeferredExecution)
public:
    DeferredExecution(Condition condition, Action<> action, Action<> repeated = {})
        : condition(std::move(condition)),
          action(std::move(action)),
          repeated(std::move(repeated)),
          scene(Scenes::Active()) {}

    /// True when it is over.
    bool CheckExecute() {
        // An item that was forced or canceled between two passes leaves the list here.
        if (state != State::Pending) return true;
        if (IsAbandoned()) {
            Cancel();
            return true;
        }
        bool isDue = false;
        // The owner is that of the repeated action when there is no final one. If the condition or
        // the repeated action throws, the item is canceled instead of failing again in each pass.
        bool isGood = Console::Guard((action ? action : repeated).Owner(), [&] {
            isDue = condition();
            if (!isDue) repeated();
        });
        if (isDue) ForceExecute();
        else if (!isGood) Cancel();
        return state != State::Pending;
    }

    void ForceExecute() override {
        if (state != State::Pending) return;
        // Set before the call, so an action that forces or cancels its own item neither runs twice
        // nor changes the outcome.
        state = State::Executing;
        state = Console::Guard(action.Owner(), action) ? State::Complete : State::Canceled;
    }
    bool HasExecuted() const override { return state == State::Executing || state == State::Complete; }
    void Cancel() override {
        if (state == State::Pending) state = State::Canceled;
    }
    // Without a scene, neither CancelWith nor IsAbandoned ends the item when scenes change.
    void MakeStatic() override { scene = nullptr; }

    void CancelWith(const Scene& unloaded) {
        if (scene.Get() && scene->Path() == unloaded.Path()) Cancel();
    }
    /// Not before it has left the list: the functions may be the ones that run.
    void LetGo() {
        // Callers may keep the handle for long, so it gives up what the functions captured. The
        // state stays, and HasExecuted still answers.
        condition = {};
        action = repeated = {};
        scene = nullptr;
    }

private:
    bool IsAbandoned() const {
        // A listener that fails may have kept the end of the scene from us.
        bool isSceneGone = scene.Get() && !scene;
        // Get still returns the pointer of a destroyed scene while the Ref tests false. An item
        // that never had a scene, or was made static, therefore doesn't count as abandoned.
        return isSceneGone || condition.IsOrphaned() || (action ? action : repeated).IsOrphaned();
    }

    enum class State { Pending, Executing, Complete, Canceled } state = State::Pending;
    Condition condition;
    Action<> action, repeated;
    Ref<Scene> scene;
};

class ExecuteUpdateBehavior;

struct Work {
    using Items = std::vector<Ref<DeferredExecution>>;
    Items items[3]; ///< for each loop
    PromiseTimer promiseTimer;
    std::deque<Action<>> endOfFrame;
    bool isEndOfFrameExpected = false;
    Ref<ExecuteUpdateBehavior> updater;

    Work() {
        Scenes::SceneUnloaded().AddListener([this](const Ref<Scene>& scene) { CancelWith(*scene); });
        // The thread that creates the work becomes the one that takes out.
        FromOtherThreads().Open();
    }
    ~Work() {
        // Releases threads that wait for room and drops functions that haven't run.
        FromOtherThreads().Close();
        for (auto& list : items)
            for (auto& item : list) item->LetGo();
    }

    void CancelWith(const Scene& scene) {
        for (auto& list : items)
            for (auto& item : list) item->CancelWith(scene);
    }

    static void TakeFromOtherThreads() {
        // Dequeue would block on an empty queue, hence the count first. Nobody else takes out, so
        // an item that was counted is still there. The limit lets the frame go on when functions
        // keep adding others.
        for (size_t count = 0; count < mostAddedInAPass && FromOtherThreads().Count() > 0; count++)
            Console::Guard(nullptr, FromOtherThreads().Dequeue());
    }

    // Checks the items in order and closes the gaps as it goes. With A, B and C where B is over, A
    // stays at 0, C moves to 1, and the erase removes index 2. The size is read anew each time, so
    // an item added by an action is still checked in this pass.
    static void UpdateExecutions(Items& items) {
        const size_t last = items.size() + mostAddedInAPass;
        size_t kept = 0, i = 0;
        for (; i < items.size() && i < last; i++) {
            // A copy, because an action that adds to the list may move its storage, and because a
            // scene that unloads meanwhile walks the same list and must find no empty slot.
            auto item = items[i];
            if (item->CheckExecute()) item->LetGo();
            else items[kept++] = std::move(item);
        }
        if (i < items.size()) LogTooMany("actions");
        // When the limit was reached, the unchecked items from i on move up behind the kept ones.
        items.erase(items.begin() + kept, items.begin() + i);
    }

    void RunEndOfFrame() {
        const size_t most = endOfFrame.size() + mostAddedInAPass;
        for (size_t count = 0; !endOfFrame.empty(); count++) {
            if (count == most) {
                LogTooMany("end-of-frame actions");
                // Must be cleared first, or ExpectEndOfFrame would return without asking the
                // engine again and the rest would stay.
                isEndOfFrameExpected = false;
                return ExpectEndOfFrame();
            }
            // Taken out before it runs, since the action may add to the deque itself.
            auto action = std::move(endOfFrame.front());
            endOfFrame.pop_front();
            Console::Guard(action.Owner(), action);
        }
        isEndOfFrameExpected = false; // those that were added meanwhile have run, too
    }
    void ExpectEndOfFrame();
};
PerRun<Work> work;

void Work::ExpectEndOfFrame() {
    // One call from the engine empties the whole deque, so a second request before that isn't
    // needed.
    if (std::exchange(isEndOfFrameExpected, true)) return;
    Engine::AtEndOfFrame([] { work->RunEndOfFrame(); });
}

/// Lets the work take part in the frames.
class ExecuteUpdateBehavior final : public Component {
    TYPE(ExecuteUpdateBehavior, Component)
protected:
    void Update() override {
        // Comes first, so that what these functions add to the frame loop is checked in the same
        // Update.
        Work::TakeFromOtherThreads();
        UpdateExecutions(Execute::ExecutionLoop::Frame);
        work->promiseTimer.Update(Clock::DeltaTime());
    }
    void LateUpdate() override { UpdateExecutions(Execute::ExecutionLoop::AfterFrame); }
    void FixedUpdate() override { UpdateExecutions(Execute::ExecutionLoop::Physics); }

private:
    static void UpdateExecutions(Execute::ExecutionLoop loop) {
        Work::UpdateExecutions(work->items[static_cast<int>(loop)]);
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

Ref<IDeferredExecution> Enqueue(Ref<DeferredExecution> item, Execute::ExecutionLoop loop) {
    // Without the component nobody would walk the lists.
    Updater();
    const auto list = static_cast<size_t>(loop);
    if (list >= std::size(work->items)) ThrowUnknown("executionLoop", loop);
    work->items[list].push_back(item);
    return item;
}

/// For those who look at their condition at once.
Ref<IDeferredExecution> CheckAndEnqueue(Ref<DeferredExecution> item, Execute::ExecutionLoop loop) {
    // If the condition holds already, the action runs inside this call and the item never enters a
    // list; the caller gets a handle that is over.
    if (!item->CheckExecute()) return Enqueue(std::move(item), loop);
    item->LetGo();
    return item;
}

}

Ref<IDeferredExecution> Execute::Delayed(double seconds, Action<> action, TimeScale timeScale, ExecutionLoop loop) {
    auto clock = timeScale == TimeScale::Follow ? Clock::Time : Clock::UnscaledTime;
    // The end is fixed at the call: 3 seconds asked for at 12 are due in the first pass where the
    // clock shows 15 or more. Even a delay of 0 waits for a pass, as the item is enqueued
    // unchecked.
    auto isDue = [clock, end = clock() + seconds] { return clock() >= end; };
    return Enqueue(New<DeferredExecution>(isDue, std::move(action)), loop);
}

Ref<IDeferredExecution> Execute::OnCondition(Condition condition, Action<> action, ExecutionLoop loop) {
    return Until(std::move(condition), {}, std::move(action), loop);
}

Ref<IDeferredExecution> Execute::Until(Condition condition, Action<> execution, Action<> onStopped,
                                       ExecutionLoop loop) {
    if (!condition) throw ArgumentNullException("conditionChecker");
    // The functions change places: onStopped is the final action, and execution is repeated in
    // each check that finds the condition unmet, the first one inside this call.
    return CheckAndEnqueue(New<DeferredExecution>(std::move(condition), std::move(onStopped), std::move(execution)),
                           loop);
}

void Execute::OnEndOfFrame(Action<> action) {
    work->endOfFrame.push_back(std::move(action));
    work->ExpectEndOfFrame();
}

void Execute::OnMainThread(std::function<void()> function) { FromOtherThreads().Enqueue(std::move(function)); }

Ref<IRoutineHandle> Execute::Routine(merivo::Routine routine) { return Updater()->StartRoutine(std::move(routine)); }

// Awaits the routine and settles the promise by how it ends. The flag is shared because the caller
// lowers it only after StartRoutine returns: a routine that finishes during the start still sees
// true and waits a frame, a later one resolves at once.
static Routine Settle(Promise<> promise, Routine routine, std::shared_ptr<bool> isStarting) {
    try {
        co_await std::move(routine);
    } catch (...) {
        promise.Reject(std::current_exception());
        co_return;
    }
    // Never inside the call, so that the caller can finish what it does first.
    if (*isStarting) co_await Wait::NextFrame();
    promise.Resolve();
}

Promise<> Execute::RoutineAsPromise(merivo::Routine routine) { return RoutineAsPromise(std::move(routine), Updater()); }

Promise<> Execute::RoutineAsPromise(merivo::Routine routine, const Ref<Component>& owner) {
    return merivo::Promise<>([&](auto& promise) {
        if (owner == nullptr) throw ArgumentNullException("container");
        // A Ref to a destroyed component isn't equal to nullptr, yet tests false.
        if (!owner) throw ArgumentException("container is destroyed", "container");
        // The text is taken now, as the owner may be gone when the routine is stopped.
        auto cancel = [promise, where = owner->ToText()] {
            promise.Reject(CancelledException("Routine was stopped on " + where));
        };
        auto isStarting = std::make_shared<bool>(true);
        auto run = owner->StartRoutine(Settle(promise, std::move(routine), isStarting));
        *isStarting = false;
        run->Stopped().AddListener(cancel);
        // A stop during the start came before the listener was added, so it is caught here. A
        // finished routine is left to Settle.
        if (run->IsOver() && run->State() != RoutineState::Finished) cancel();
    });
}

Promise<> Execute::Promise::OnCondition(Condition condition) {
    // The timer advances only in the component's Update, so that must exist.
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
