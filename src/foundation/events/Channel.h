#pragma once

#include "engine/events/Event.h"
#include "foundation/events/EventMessage.h"

namespace merivo::events {

/// The class of messages that a handler names by its only parameter.
template <class Function>
struct HeardBy : HeardBy<decltype(&Function::operator())> {};

template <class Owner, class Result, class Message>
struct HeardBy<Result (Owner::*)(Message)> : std::remove_cvref<Message> {};
template <class Owner, class Result, class Message>
struct HeardBy<Result (Owner::*)(Message) const> : std::remove_cvref<Message> {};

template <auto method, class Owner>
struct HeardBy<BoundMethod<method, Owner>> : HeardBy<decltype(method)> {};
template <class Function>
struct HeardBy<actions::OwnedFunction<Function>> : HeardBy<Function> {};
template <class Message>
struct HeardBy<Action<Message&>> : std::type_identity<Message> {};

/// `Message` where the caller names it, else what the handler says.
template <class Message, class Handler>
struct Heard : std::type_identity<Message> {};
template <class Handler>
struct Heard<void, Handler> : HeardBy<Handler> {};

/// The handlers of one class of messages.
class Channel {
public:
    virtual ~Channel() = default;
    /// False when nobody was there to hear it.
    virtual bool Publish(EventMessage& message) const = 0;
};

template <class Message>
class ChannelOf final : public Channel {
public:
    Event<Message&> handlers;
    bool Publish(EventMessage& message) const override {
        if (!handlers.HasListeners()) return false;
        handlers.Invoke(static_cast<Message&>(message));
        return true;
    }
};

}
