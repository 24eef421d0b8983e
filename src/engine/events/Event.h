#pragma once

#include <algorithm>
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
        if (shouldSubscribe)
            Subscribe(std::move(listener));
        else
            RemoveListener(listener);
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

/// The one list of listeners for everything. Authored listeners come first, then the others in the order of their
/// coming. An invocation goes over the list as it was when it began; the first listener that throws ends it.
template <class... Args>
class Event : public IEngineEvent<Args...> {
public:
    Event() = default;
    /// Copies take the authored listeners over; who listens at run time is the original's own affair.
    Event(const Event& other)
        : authored(other.authored ? std::make_unique<AuthoredListeners>(*other.authored) : nullptr) {}
    Event& operator=(const Event& other) {
        if (this != &other) authored = other.authored ? std::make_unique<AuthoredListeners>(*other.authored) : nullptr;
        return *this;
    }

    void AddListener(Action<Args...> listener) override {
        if (!listener) return;
        auto& list = ForWriting();
        if (list.size() == list.capacity()) std::erase_if(list, [](auto& known) { return known.IsOrphaned(); });
        list.push_back(std::move(listener));
    }
    void RemoveListener(const Action<Args...>& listener) override {
        if (listeners && std::ranges::find(listeners->items, listener) != listeners->items.end())
            std::erase(ForWriting(), listener);
    }
    /// Authored ones stay.
    void RemoveAllListeners() { listeners = nullptr; }
    void Clear() {
        listeners = nullptr;
        authored = nullptr;
    }

    void Invoke(actions::Passed<Args>... arguments) const {
        if (authored && !authored->empty()) InvokeAuthored(arguments...);
        if (!listeners) return;
        Ref<List> snapshot = listeners;
        for (auto& listener : snapshot->items) listener(arguments...);
    }

    bool HasListeners() const {
        return (authored && !authored->empty()) ||
               (listeners && std::ranges::any_of(listeners->items, [](auto& known) { return !known.IsOrphaned(); }));
    }
    AuthoredListeners& Authored() {
        if (!authored) authored = std::make_unique<AuthoredListeners>();
        return *authored;
    }
    /// Whether an authored listener calls the same method of the same object.
    bool HasAuthored(const Action<Args...>& listener) const {
        return authored && std::ranges::any_of(*authored, [&](auto& known) {
                   return known.target == listener.Owner() && known.method == listener.MethodName();
               });
    }
    void DropReferences() { Clear(); }

private:
    struct List : Shared {
        std::vector<Action<Args...>> items;
    };
    // An invocation that runs keeps its list; the change goes into a copy.
    std::vector<Action<Args...>>& ForWriting() {
        if (!listeners) {
            listeners = New<List>();
        } else if (!listeners->IsHeldOnce()) {
            auto copy = New<List>();
            copy->items.reserve(listeners->items.capacity());
            copy->items = listeners->items;
            listeners = std::move(copy);
        }
        return listeners->items;
    }

    void InvokeAuthored(actions::Passed<Args>... arguments) const {
        const std::array<Value, sizeof...(Args)> values{Value(arguments)...};
        AuthoredListeners snapshot = *authored;
        for (auto& listener : snapshot) listener.Invoke(values);
    }

    Ref<List> listeners;
    std::unique_ptr<AuthoredListeners> authored;
};

}
