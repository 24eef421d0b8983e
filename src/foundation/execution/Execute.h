#pragma once

#include "engine/promises/Promise.h"
#include "foundation/execution/Condition.h"

namespace merivo {

class Component;
class Routine;
class IRoutineHandle;

/// Work that waits for its time. It is cancelled when the object that its action belongs to is destroyed, and when the
/// scene unloads that was active when it was asked for.
class IDeferredExecution : public Shared {
public:
    /// Now, whatever it waits for.
    virtual void ForceExecute() = 0;
    virtual bool HasExecuted() const = 0;
    virtual void Cancel() = 0;
    /// No unload of a scene cancels it any more.
    virtual void MakeStatic() = 0;
};

enum class TimeScale { Follow, Ignore };

/// Runs work later, on the frame loop.
///
///     Execute::Delayed(0.5, Bind<&Panel::Hide>(this));
///     Execute::OnCondition([this] { return isLoaded; }, Bind<&Panel::Show>(this));
///     Execute::Promise::Wait(2).Then(this, [this] { Hide(); });
///
/// Conditions are asked only as long as the owner of the action lives, so both may use the same `this`. Those of
/// promises need a `Bind` for that.
class Execute {
public:
    /// When work is looked at: with the updates of each frame, after all of them, or in each step of the physics.
    enum class ExecutionLoop { Frame, AfterFrame, Physics };

    static Ref<IDeferredExecution> Delayed(double seconds, Action<> action, TimeScale timeScale = TimeScale::Follow,
                                           ExecutionLoop loop = ExecutionLoop::Frame);
    /// Inside this call when the condition holds already.
    static Ref<IDeferredExecution> OnCondition(Condition condition, Action<> action,
                                               ExecutionLoop loop = ExecutionLoop::Frame);
    /// Runs `execution` at once and then every frame while the condition doesn't hold, and `onStopped` when it does.
    static Ref<IDeferredExecution> Until(Condition condition, Action<> execution, Action<> onStopped = {},
                                         ExecutionLoop loop = ExecutionLoop::Frame);
    /// Of this frame.
    static void OnEndOfFrame(Action<> action);

    /// For other threads: runs the function at the start of a frame. Waits while a hundred others do. It must hold no
    /// `Ref`, since those are counted on one thread. What comes after the engine's end is dropped.
    static void OnMainThread(std::function<void()> function);

    /// A routine that belongs to no component; what it throws is logged. `Execute::Routine(Blend(camera))`
    static Ref<IRoutineHandle> Routine(merivo::Routine routine);
    /// Resolved at the routine's end, rejected with what it throws, or as cancelled when it stops before.
    static merivo::Promise<> RoutineAsPromise(merivo::Routine routine);
    static merivo::Promise<> RoutineAsPromise(merivo::Routine routine, const Ref<Component>& owner);

    /// Waits as promises. None of them settles inside the call.
    class Promise {
    public:
        static merivo::Promise<> OnCondition(Condition condition);
        static merivo::Promise<> Wait(double seconds);
        static merivo::Promise<> OnFrameEnd();
    };
};

}
