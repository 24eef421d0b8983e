#pragma once

#include "engine/events/Event.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Work of the engine that goes on over some frames: the load of a scene, a bundle or an asset. It runs to its end even
/// when nobody holds it.
class AsyncOperation : public Shared {
    TYPE(AsyncOperation, Shared)
    static void Describe(TypeBuilder<AsyncOperation>& type);

public:
    bool IsDone() const { return isDone; }
    /// From 0 to 1.
    float Progress() const { return isDone ? 1 : progress; }
    /// Once, in step 1 of a frame, never inside the call that began it.
    Event<Ref<AsyncOperation>>& Completed() { return completed; }

protected:
    void Start();
    /// Called in step 1 of the following frames until it returns true. An exception is logged and ends it as well.
    virtual bool Work() = 0;

    float progress = 0;

private:
    friend class AsyncOperations;
    void Complete();
    bool isDone = false;
    Event<Ref<AsyncOperation>> completed;
};

/// A single call, made in step 1 of the next frame.
class LaterCall final : public AsyncOperation {
    TYPE(LaterCall, AsyncOperation)
public:
    explicit LaterCall(std::function<void()> call) : call(std::move(call)) { Start(); }

protected:
    bool Work() override {
        std::exchange(call, nullptr)();
        return true;
    }

private:
    std::function<void()> call;
};

/// One that has an object as its result, or none when that failed.
template <class T>
class Loading final : public AsyncOperation {
    TYPE(Loading, AsyncOperation)
public:
    /// `prepare` is called first, once a frame, until it returns true.
    explicit Loading(std::function<Ref<T>()> load, std::function<bool()> prepare = {})
        : load(std::move(load)), prepare(std::move(prepare)) {
        Start();
    }
    const Ref<T>& Result() const { return result; }

protected:
    bool Work() override {
        if (prepare && !prepare()) return false;
        result = std::exchange(load, nullptr)();
        return true;
    }

private:
    std::function<Ref<T>()> load;
    std::function<bool()> prepare;
    Ref<T> result;
};

/// The engine's part of it.
class AsyncOperations {
public:
    static void Step();
};

}
