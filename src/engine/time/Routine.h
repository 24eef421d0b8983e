#pragma once

#include <coroutine>

#include "engine/promises/Promise.h"
#include "engine/scene/Component.h"

namespace merivo {

enum class RoutineState { Ready, Running, Paused, Stopped, Finished, Failed };

/// A routine that was started.
class IRoutineHandle {
    INTERFACE(IRoutineHandle)
    virtual RoutineState State() const = 0;
    /// Its next step doesn't come.
    virtual void Stop() = 0;
};

/// What a routine waits for. It is asked once a frame, never in the step in which the wait began.
struct Wait {
    std::function<bool()> isOver; ///< none: the next frame
    bool isForEndOfFrame = false;

    static Wait NextFrame() { return {}; }
    static Wait EndOfFrame() { return {{}, true}; }
    static Wait Seconds(double seconds);
    static Wait UnscaledSeconds(double seconds);
    static Wait Until(std::function<bool()> condition) { return {std::move(condition)}; }
    /// Goes on however the other one ended.
    static Wait For(Ref<IRoutineHandle> other);
};

/// A function that goes on over several frames: `co_await Wait::Seconds(1)`. It also waits for promises, whose value or
/// exception it gets, and for other routines, which then run on the same component.
///
/// Parameters are copied into it, so take `Ref`s and values; lambdas with captures make no routines. A lambda that
/// captures a `Ref` never stands inside the `co_await` itself, since GCC 12 destroys its captures twice there: make the
/// `Wait` in a line of its own.
class Routine {
public:
    struct promise_type {
        Wait wait;
        std::exception_ptr error;

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        std::suspend_always await_transform(Wait next) {
            wait = std::move(next);
            return {};
        }
        std::suspend_always await_transform(Ref<IRoutineHandle> other) {
            return await_transform(Wait::For(std::move(other)));
        }

        std::unique_ptr<Routine> inner;
        struct InnerResult {
            promise_type& outer;
            bool await_ready() const { return false; }
            void await_suspend(std::coroutine_handle<>) const {}
            void await_resume() const {
                auto ended = std::move(outer.inner);
                if (ended->Error()) std::rethrow_exception(ended->Error());
            }
        };
        InnerResult await_transform(Routine next);

        template <class T>
        struct Result {
            Promise<T> promise;
            bool await_ready() const { return !promise.IsPending(); }
            void await_suspend(std::coroutine_handle<>) const {}
            auto await_resume() const {
                promise.MarkHandled();
                if (promise.IsRejected()) std::rethrow_exception(promise.Error());
                if constexpr (!std::is_void_v<T>) return promise.Value();
            }
        };
        template <class T>
        Result<T> await_transform(Promise<T> promise) {
            promise.MarkHandled(); // also when it is rejected late in a frame, and the routine hears of it in the next
            wait = Wait::Until([promise] { return !promise.IsPending(); });
            return {std::move(promise)};
        }
    };

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() { LetGo(); }
    /// Gives back all that the function holds. Not from inside it.
    void LetGo() {
        if (handle) std::exchange(handle, nullptr).destroy();
    }

    /// Runs to the next wait; false at the end. What the function throws comes out here.
    bool Advance();
    /// The last one, also after the end.
    const Wait& CurrentWait() const;
    bool IsDone() const { return handle.done(); }
    const std::exception_ptr& Error() const { return handle.promise().error; }

private:
    bool Resume();
    explicit Routine(std::coroutine_handle<promise_type> handle) : handle(handle) {}
    std::coroutine_handle<promise_type> handle;
};

/// A routine that runs on a component.
class RoutineRun : public Owned, public IRoutineHandle {
    TYPE(RoutineRun, Owned)
public:
    RoutineRun(Component& component, Routine routine) : component(&component), routine(std::move(routine)) {}

    RoutineState State() const override { return state; }
    bool IsOver() const override { return state > RoutineState::Paused; }
    void Stop() override;
    void End() override { Stop(); }
    /// Raised when it was stopped, or lost its component, before its end.
    Event<>& Stopped() { return stopped; }

private:
    friend class Routines;
    friend class Component;
    void Advance();

    Ref<Component> component;
    Routine routine;
    RoutineState state = RoutineState::Ready;
    Event<> stopped;
    bool isAdvancing = false;
    int startedWaitAt = -1;
};

/// The engine's part of it.
class Routines {
public:
    static void Step();
    /// Ends those whose objects were deactivated.
    static void StopInactive();
};

}
