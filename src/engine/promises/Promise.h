#pragma once

#include <optional>
#include <vector>

#include "engine/core/Exceptions.h"
#include "engine/core/Object.h"
#include "engine/events/Event.h"

namespace merivo {

enum class PromiseState { Pending, Resolved, Rejected };

template <class T = void>
class Promise;

namespace promises {

/// One that waits for a promise. It runs once: at settlement, or, told so, when its owner is destroyed before that.
class Handler : public Owned {
public:
    using Function = std::function<void(bool isOwnerGone)>;
    Handler(Ref<Shared> owner, Function function) : owner(std::move(owner)), function(std::move(function)) {}

    void Run();
    bool IsOver() const override { return !function; }
    void End() override;

private:
    Ref<Shared> owner;
    Function function;
};

/// Stands around the last thing that a handler does. The handlers that this calls run when it has returned, before all
/// others: thousands of promises behind each other need no deeper stack than one.
class LastStep {
public:
    LastStep() { isNow = true; }
    ~LastStep() { isNow = false; }
    static bool Take() { return std::exchange(isNow, false); }

private:
    static inline bool isNow = false;
};

/// What all copies of one promise share, but for its value.
class Core : public Shared {
    TYPE(Core, Shared)
public:
    ~Core() override;
    /// Handlers run in the order of attachment, or at once when the promise is settled.
    void Attach(const Ref<Shared>& owner, Handler::Function function);
    void Reject(std::exception_ptr reason);
    void ReportProgress(float share);
    /// One that nobody handles by the end of the frame is reported.
    void MarkHandled() { isHandled = true; }

    PromiseState state = PromiseState::Pending;
    bool isHandled = false;
    std::exception_ptr error;
    std::string name;
    float progress = 0;
    Event<float> progressed;

protected:
    void RunHandlers();

private:
    std::vector<Ref<Handler>> handlers;
};

/// Has the promise rejected when the one who was to settle it ends first.
class Debt : public Owned {
public:
    explicit Debt(Ref<Core> promise) : promise(std::move(promise)) {}
    bool IsOver() const override { return promise->state != PromiseState::Pending; }
    void End() override { promise->Reject(Failure(OwnerGoneException("Nobody is left to settle the promise."))); }

private:
    Ref<Core> promise;
};

template <class T>
class Content final : public Core {
public:
    std::optional<T> value;
    void Resolve(T settled) {
        if (state != PromiseState::Pending) return;
        value = std::move(settled);
        state = PromiseState::Resolved;
        RunHandlers();
    }
};

template <>
class Content<void> final : public Core {
public:
    void Resolve() {
        if (state != PromiseState::Pending) return;
        state = PromiseState::Resolved;
        RunHandlers();
    }
};

template <class T>
struct Unwrapped {
    using Type = T;
};
template <class T>
struct Unwrapped<Promise<T>> {
    using Type = T;
};

/// Runs a handler and settles the promise behind it: with its result, with the promise that it returns, or with what it
/// throws.
template <class T, class Function, class... Arguments>
void Continue(const Promise<T>& next, Function& function, Arguments&&... arguments) {
    try {
        using Result = std::invoke_result_t<Function&, Arguments...>;
        if constexpr (std::is_void_v<Result>) {
            function(std::forward<Arguments>(arguments)...);
            LastStep last;
            if constexpr (std::is_void_v<T>) next.Resolve();
        } else {
            Result result = function(std::forward<Arguments>(arguments)...);
            LastStep last;
            if constexpr (!std::is_same_v<typename Unwrapped<Result>::Type, Result>) next.Follow(result);
            else if constexpr (std::is_void_v<T>) next.Resolve();
            else next.Resolve(std::forward<Result>(result));
        }
    } catch (...) {
        LastStep last;
        next.Reject(std::current_exception());
    }
}

/// A rejection that nobody had handled by the end of its frame.
struct Unhandled {
    std::string promiseName;
    std::exception_ptr exception;
};

}

/// A result that may come later. Copies are the same promise. Handlers run inside `Resolve` and `Reject`, or at once
/// when the promise is settled already; settling again changes nothing.
///
/// A handler that needs a component takes it as its owner: `promise.Then(this, [this] { … })`. Once the owner was
/// destroyed the handler is skipped, and what waits behind it is rejected as cancelled.
template <class T>
class Promise {
public:
    using ValueType = T;
    using Passed = std::conditional_t<std::is_void_v<T>, std::nullptr_t, T>;

    Promise() : content(New<promises::Content<T>>()) {}
    Promise(std::nullptr_t) {}
    explicit Promise(std::string name) : Promise() { content->name = std::move(name); }
    /// The resolver runs at once; what it throws rejects the promise.
    template <class Resolver>
        requires std::invocable<Resolver, const Promise&>
    explicit Promise(Resolver&& resolver) : Promise() {
        try {
            resolver(*this);
        } catch (...) {
            Reject(std::current_exception());
        }
    }

    template <class... Value>
    static Promise Resolved(Value&&... value) {
        Promise promise;
        promise.Resolve(std::forward<Value>(value)...);
        return promise;
    }
    template <class Reason>
    static Promise Rejected(Reason&& reason) {
        Promise promise;
        promise.Reject(std::forward<Reason>(reason));
        return promise;
    }

    template <class... Value>
    void Resolve(Value&&... value) const {
        content->Resolve(std::forward<Value>(value)...);
    }
    void Reject(std::exception_ptr reason) const { content->Reject(std::move(reason)); }
    template <class E>
        requires std::derived_from<E, std::exception>
    void Reject(E reason) const {
        content->Reject(std::make_exception_ptr(std::move(reason)));
    }
    /// Settles like the other one.
    void Follow(const Promise& other) const {
        other.OnSettled({}, [self = *this, source = other.content.Get()](bool) { self.Adopt(Promise(source)); });
    }
    template <class U>
        requires(std::is_void_v<T> && !std::is_void_v<U>)
    void Follow(const Promise<U>& other) const {
        Follow(other.AsNonValue());
    }

    /// Whether there is a promise at all; one made from `nullptr` is none.
    explicit operator bool() const { return content.Get(); }
    bool operator==(const Promise& other) const { return content == other.content; }
    PromiseState State() const { return content->state; }
    bool IsPending() const { return State() == PromiseState::Pending; }
    bool IsResolved() const { return State() == PromiseState::Resolved; }
    bool IsRejected() const { return State() == PromiseState::Rejected; }
    const std::string& Name() const { return content->name; }
    const Promise& SetName(std::string name) const {
        content->name = std::move(name);
        return *this;
    }
    /// Only of a resolved promise.
    const Passed& Value() const
        requires(!std::is_void_v<T>)
    {
        if (!IsResolved()) throw InvalidOperationException("The promise has no value yet.");
        return *content->value;
    }
    const std::exception_ptr& Error() const { return content->error; }

    template <class OnResolved>
    auto Then(OnResolved onResolved) const {
        return Chain({}, std::move(onResolved), nullptr);
    }
    /// After a rejection the next promise resolves when this one has no value, and is rejected with the same exception
    /// else.
    template <class OnResolved, class OnRejected>
        requires(!requires(OnResolved owner) { owner->SharedPart(); })
    auto Then(OnResolved onResolved, OnRejected onRejected) const {
        return Chain({}, std::move(onResolved), std::move(onRejected));
    }
    template <class Owner, class OnResolved>
        requires requires(Owner owner) { owner->SharedPart(); }
    auto Then(Owner owner, OnResolved onResolved) const {
        return Chain(&owner->SharedPart(), std::move(onResolved), nullptr);
    }
    template <class Owner, class OnResolved, class OnRejected>
        requires requires(Owner owner) { owner->SharedPart(); }
    auto Then(Owner owner, OnResolved onResolved, OnRejected onRejected) const {
        return Chain(&owner->SharedPart(), std::move(onResolved), std::move(onRejected));
    }

    /// Handles exceptions of class E, and lets others pass. The next promise resolves after it: with what the handler
    /// returns, or without a value when it returns none.
    template <class E = std::exception_ptr, class OnRejected>
    auto Catch(OnRejected onRejected) const {
        return CatchFor<E>({}, std::move(onRejected));
    }
    template <class E = std::exception_ptr, class Owner, class OnRejected>
        requires requires(Owner owner) { owner->SharedPart(); }
    auto Catch(Owner owner, OnRejected onRejected) const {
        return CatchFor<E>(&owner->SharedPart(), std::move(onRejected));
    }

    /// Runs either way; the next promise settles like this one.
    template <class Function>
    Promise Finally(Function function) const {
        return FinallyFor({}, std::move(function));
    }
    template <class Owner, class Function>
        requires requires(Owner owner) { owner->SharedPart(); }
    Promise Finally(Owner owner, Function function) const {
        return FinallyFor(&owner->SharedPart(), std::move(function));
    }

    void ReportProgress(float share) const { content->ReportProgress(share); }
    float Progress() const { return content->progress; }
    const Promise& OnProgress(Action<float> listener) const {
        content->progressed.AddListener(std::move(listener));
        return *this;
    }

    /// The owner is the one who settles it: if it is destroyed before that, the promise is rejected as cancelled.
    const Promise& OwedBy(Object* owner) const {
        owner->Own(New<promises::Debt>(content));
        return *this;
    }

    /// For rejections that are meant to be dropped.
    const Promise& MarkHandled() const {
        content->MarkHandled();
        return *this;
    }

    Promise<> AsNonValue() const {
        if constexpr (std::is_void_v<T>) return *this;
        else return Then([](const T&) {});
    }

    void DropReferences() { content = nullptr; }
    const Ref<promises::Content<T>>& GetContent() const { return content; }

    /// The lowest door: `run` hears whether its owner is gone, and nothing is chained.
    void OnSettled(const Ref<Shared>& owner, promises::Handler::Function run) const {
        content->Attach(owner, std::move(run));
    }

private:
    template <class>
    friend class Promise;

    // Handlers hold no copy of the promise that holds them: one that never settles would never go.
    explicit Promise(promises::Content<T>* content) : content(content) {}

    // For handlers, as the last thing that they do.
    void RejectLast(std::exception_ptr reason) const {
        promises::LastStep last;
        Reject(std::move(reason));
    }
    void Abandon() const { RejectLast(Failure(OwnerGoneException("The owner of a handler was destroyed."))); }
    void Adopt(const Promise& settled) const {
        promises::LastStep last;
        if (settled.IsRejected()) Reject(settled.Error());
        else if constexpr (std::is_void_v<T>) Resolve();
        else Resolve(settled.Value());
    }

    static constexpr bool Takes(auto* function) {
        using Function = std::remove_pointer_t<decltype(function)>;
        if constexpr (std::is_void_v<T>) return false;
        else return std::invocable<Function&, const Passed&>;
    }

    template <class OnResolved, class OnRejected>
    auto Chain(Ref<Shared> owner, OnResolved onResolved, OnRejected onRejected) const {
        constexpr bool takesValue = Takes(static_cast<OnResolved*>(nullptr));
        using Result = typename decltype([] {
            if constexpr (takesValue) return std::type_identity<std::invoke_result_t<OnResolved&, const Passed&>>();
            else return std::type_identity<std::invoke_result_t<OnResolved&>>();
        }())::type;
        using Next = Promise<typename promises::Unwrapped<Result>::Type>;

        Next next;
        OnSettled(std::move(owner), [source = content.Get(), next, onResolved = std::move(onResolved),
                                     onRejected = std::move(onRejected)](bool isOwnerGone) mutable {
            if (isOwnerGone) return next.Abandon();
            if (source->state == PromiseState::Resolved) {
                if constexpr (takesValue) promises::Continue(next, onResolved, std::as_const(*source->value));
                else promises::Continue(next, onResolved);
                return;
            }
            std::exception_ptr error = source->error;
            if constexpr (std::is_null_pointer_v<OnRejected>) {
                next.RejectLast(error);
            } else {
                try {
                    onRejected(error);
                } catch (...) {
                    return next.RejectLast(std::current_exception());
                }
                if constexpr (std::is_void_v<T> && std::is_void_v<typename Next::ValueType>) {
                    promises::LastStep last;
                    next.Resolve();
                } else {
                    next.MarkHandled(); // the handler has seen it
                    next.RejectLast(error);
                }
            }
        });
        return next;
    }

    template <class E, class OnRejected>
    auto CatchFor(Ref<Shared> owner, OnRejected onRejected) const {
        constexpr bool isAny = std::is_same_v<E, std::exception_ptr>;
        constexpr bool takesIt = std::invocable<OnRejected&, const E&>;
        using Result = typename decltype([] {
            if constexpr (takesIt) return std::type_identity<std::invoke_result_t<OnRejected&, const E&>>();
            else return std::type_identity<std::invoke_result_t<OnRejected&>>();
        }())::type;
        using Next = std::conditional_t<std::is_void_v<Result>, Promise<>, Promise<T>>;

        Next next;
        OnSettled(std::move(owner),
                  [content = content.Get(), next, onRejected = std::move(onRejected)](bool isOwnerGone) mutable {
                      if (isOwnerGone) return next.Abandon();
                      Promise source(content);
                      if (source.IsResolved()) {
                          promises::LastStep last;
                          if constexpr (std::is_same_v<Next, Promise<T>>) next.Adopt(source);
                          else next.Resolve();
                          return;
                      }
                      auto handle = [&](const E& exception) {
                          if constexpr (takesIt) promises::Continue(next, onRejected, exception);
                          else promises::Continue(next, onRejected);
                      };
                      if constexpr (isAny) handle(source.Error());
                      else if (!HandleAs<E>(source.Error(), handle)) next.RejectLast(source.Error());
                  });
        return next;
    }

    template <class Function>
    Promise FinallyFor(Ref<Shared> owner, Function function) const {
        Promise next;
        OnSettled(std::move(owner),
                  [content = content.Get(), next, function = std::move(function)](bool isOwnerGone) mutable {
                      if (isOwnerGone) return next.Abandon();
                      try {
                          function();
                      } catch (...) {
                          return next.RejectLast(std::current_exception());
                      }
                      next.Adopt(Promise(content));
                  });
        return next;
    }

    Ref<promises::Content<T>> content;
};

/// Combinations of promises, and what becomes of rejections that nobody handles.
class Promises {
public:
    /// Resolves with the last one, at once when there is none; the first rejection rejects it.
    static Promise<> All(const std::vector<Promise<>>& promises);
    template <class T>
    static Promise<std::vector<T>> All(const std::vector<Promise<T>>& promises) {
        auto values = std::make_shared<std::vector<std::optional<T>>>(promises.size());
        std::vector<Promise<>> plain;
        for (size_t i = 0; i < promises.size(); i++)
            plain.push_back(promises[i].Then([values, i](const T& value) { (*values)[i] = value; }));
        return All(plain).Then([values] {
            std::vector<T> all;
            for (auto& value : *values) all.push_back(std::move(*value));
            return all;
        });
    }
    /// Settles like the first one that does.
    template <class T>
    static Promise<T> Race(const std::vector<Promise<T>>& promises) {
        Promise<T> first;
        for (auto& promise : promises) first.Follow(promise);
        return first;
    }
    /// Starts each step after the one before has resolved.
    static Promise<> Sequence(std::vector<std::function<Promise<>()>> steps);

    /// Raised at the end of the frame for each rejection that nobody has handled by then, unless its owner is gone.
    static Event<promises::Unhandled>& UnhandledRejection();
    /// The engine's own call.
    static void ReportUnhandled();
};

}
