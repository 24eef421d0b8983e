#pragma once

#include "engine/promises/Promise.h"
#include "foundation/events/EventBus.h"

namespace merivo {

namespace events {

/// Settles a promise with what it promises, be that nothing at all.
template <class T>
class Resolver {
public:
    virtual ~Resolver() = default;
    virtual void Resolve(T value) const { promise.Resolve(std::move(value)); }

protected:
    Promise<T> promise;
};

template <>
class Resolver<void> {
public:
    virtual ~Resolver() = default;
    virtual void Resolve() const { promise.Resolve(); }

protected:
    Promise<> promise;
};

}

/// A message that asks for an answer: the sender keeps the promise that `EventBus::Promise::Publish` gives, a
/// subscriber settles it, at once or later. Whoever answers later keeps the message: `Ref<Popup> current = &message;`
template <class T = void>
class PromiseEvent : public EventMessage, public events::Resolver<T> {
    TYPE(PromiseEvent, EventMessage)
public:
    using Answer = T;

    const Promise<T>& GetPromise() const { return this->promise; }
    explicit(!std::is_void_v<T>) operator const Promise<T>&() const { return this->promise; }
    virtual void Reject(std::exception_ptr reason) const { this->promise.Reject(std::move(reason)); }
    template <std::derived_from<std::exception> E>
    void Reject(E reason) const {
        Reject(std::make_exception_ptr(std::move(reason)));
    }

    bool RequiresSubscribers() const override { return true; }

protected:
    void OnPublishedWithNoSubscribers() override { RejectUnheard(); }
    // Nobody is left who could ever settle it.
    void OnPublishedAfterAllSubscribersLeft() override { RejectUnheard(); }

private:
    void RejectUnheard() const { Reject(InvalidOperationException(GetType().Name() + " had no subscribers")); }
};

}
