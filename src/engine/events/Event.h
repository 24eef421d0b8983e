#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Object.h"
#include "engine/events/Action.h"
#include "engine/events/AuthoredListeners.h"

namespace merivo {

/// An event as its listeners see it: they can come and go, but not raise it.
template <class... Args>
class IEngineEvent {
public:
    virtual ~IEngineEvent() = default;
    virtual void AddListener(Action<Args...> listener) = 0;
    /// Removes every listener equal to this one.
    virtual void RemoveListener(const Action<Args...>& listener) = 0;

    /// Held once, and last in the order.
    void Subscribe(Action<Args...> listener) {
        if (!listener) return;
        RemoveListener(listener);
        AddListener(std::move(listener));
    }
    void SetSubscribed(bool shouldSubscribe, Action<Args...> listener) {
        if (shouldSubscribe) Subscribe(std::move(listener));
        else RemoveListener(listener);
    }
    /// A listener that leaves after its first call. One that throws stays.
    void AddOneTimeListener(Action<Args...> listener) {
        Ref<Shared> owner = listener.Owner();
        auto once = [listener = std::move(listener)](actions::Passed<Args>... arguments) {
            listener(arguments...);
            return true;
        };
        AddListenerUntilTrue(once, owner);
    }
    /// One that leaves after the call that returned true.
    void AddListenerUntilTrue(std::function<bool(actions::Passed<Args>...)> listener, const Ref<Shared>& owner = {}) {
        auto wrapper = New<UntilTrue>(std::move(listener));
        if (auto object = As<Object>(owner); object != nullptr) object->Own(wrapper);
        AddListener(merivo::Bind<&UntilTrue::Invoke>(wrapper));
    }

private:
    // Leaves by dying, as the listeners of destroyed objects do: by then the event itself may be gone.
    struct UntilTrue : Owned {
        explicit UntilTrue(std::function<bool(actions::Passed<Args>...)> listener) : listener(std::move(listener)) {}
        void Invoke(actions::Passed<Args>... arguments) {
            if (listener(arguments...)) End();
        }
        bool IsOver() const override { return !isAlive; }
        void End() override { isAlive = false; }
        std::function<bool(actions::Passed<Args>...)> listener;
    };
};

namespace events {

/// The listeners of an event, whatever its arguments are.
class Listeners {
public:
    Listeners() = default;
    /// Copies take the authored ones over; who listens at run time is the original's own affair.
    Listeners(const Listeners& other);
    Listeners& operator=(const Listeners& other);

    struct List : Shared {
        std::vector<actions::Base> items;
    };

    void Add(actions::Base listener);
    void Remove(const actions::Base& listener);
    void RemoveAtRunTime() { list = nullptr; }
    void Clear();
    bool HasAny() const;
    /// As they are now: changes during an invocation go into a new list.
    const Ref<List>& Snapshot() const { return list; }

    bool HasAuthored() const { return authored && !authored->empty(); }
    bool HasAuthored(const actions::Base& listener) const;
    AuthoredListeners& Authored();
    void InvokeAuthored(std::span<const Value> arguments) const;

private:
    std::vector<actions::Base>& ForWriting();
    Ref<List> list;
    std::unique_ptr<AuthoredListeners> authored;
};

}

/// The one list of listeners for everything. Authored listeners come first, then the others in the order of their
/// coming. An invocation goes over the list as it was when it began; the first listener that throws ends it.
template <class... Args>
class Event : public IEngineEvent<Args...> {
public:
    void AddListener(Action<Args...> listener) override { listeners.Add(std::move(listener)); }
    void RemoveListener(const Action<Args...>& listener) override { listeners.Remove(listener); }
    /// Authored ones stay.
    void RemoveAllListeners() { listeners.RemoveAtRunTime(); }
    void Clear() { listeners.Clear(); }

    void Invoke(actions::Passed<Args>... arguments) const {
        const Ref<events::Listeners::List> snapshot = listeners.Snapshot();
        if (listeners.HasAuthored()) {
            const std::array<Value, sizeof...(Args)> values{Value(arguments)...};
            listeners.InvokeAuthored(values);
        }
        if (snapshot.Get())
            for (auto& listener : snapshot->items) Action<Args...>::Call(listener, arguments...);
    }

    bool HasListeners() const { return listeners.HasAny(); }
    AuthoredListeners& Authored() { return listeners.Authored(); }
    /// Whether an authored listener calls the same method of the same object.
    bool HasAuthored(const Action<Args...>& listener) const { return listeners.HasAuthored(listener); }
    void DropReferences() { Clear(); }

private:
    events::Listeners listeners;
};

}
