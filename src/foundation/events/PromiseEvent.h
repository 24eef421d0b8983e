#pragma once

#include "engine/promises/Promise.h"
#include "foundation/events/EventBus.h"

namespace merivo {

/// A message that asks for an answer: the sender keeps the promise that `EventBus::Promise::Publish` gives, a
/// subscriber settles it, at once or later. Whoever answers later keeps the message: `Ref<Popup> current = &message;`
template <class T = void>
class PromiseEvent : public EventMessage {
    TYPE(PromiseEvent, EventMessage)
public:
    using Answer = T;

    const Promise<T>& GetPromise() const { return promise; }
    explicit(!std::is_void_v<T>) operator const Promise<T>&() const { return promise; }
    template <class... Value>
    void Resolve(Value&&... value) const {
        promise.Resolve(std::forward<Value>(value)...);
    }
    template <class Reason>
    void Reject(Reason&& reason) const {
        promise.Reject(std::forward<Reason>(reason));
    }

    bool RequiresSubscribers() const override { return true; }

protected:
    void OnPublishedWithNoSubscribers() override { RejectUnheard(); }
    // Nobody is left who could ever settle it.
    void OnPublishedAfterAllSubscribersLeft() override { RejectUnheard(); }

private:
    void RejectUnheard() const { Reject(InvalidOperationException(GetType().Name() + " had no subscribers")); }

    Promise<T> promise;
};

}
