#pragma once

#include <memory>

#include "foundation/events/Channel.h"

namespace merivo {

template <class T>
class Promise;
template <class T>
class PromiseEvent;
template <class In, class Out>
struct ReplyRequest;

/// Carries messages between the parts of the app. Whoever subscribed to the class of a message or to one of its bases
/// is called before `Publish` returns, those of the most derived class first.
///
///     EventBus::Subscribe(Bind<&Hud::OnScenarioSelected>(this));
///     void Hud::OnScenarioSelected(const ScenarioSelected& message) { … }
///     EventBus::Publish(New<ScenarioSelected>(scenario));
///
/// The handler's parameter says what it hears. One without a parameter needs `Subscribe<ScenarioSelected>(…)`.
class EventBus {
public:
    template <class Message>
    static void Publish(Ref<Message> message) {
        Deliver(message.Get(), &TypeOf<Message>);
    }
    /// For messages that ask for an answer: `EventBus::Promise::Publish(New<ShowSurveys>(surveys)).Then(…)`
    class Promise {
    public:
        /// The promise may be settled already.
        template <class Message>
        static merivo::Promise<typename Message::Answer> Publish(Ref<Message> message) {
            using Answer = typename Message::Answer;
            Deliver(message.Get(), &TypeOf<std::conditional_t<std::is_void_v<Answer>, Message, PromiseEvent<Answer>>>);
            return message->GetPromise();
        }
    };

    /// Held once, and last in the order.
    template <class Message = void, class Handler>
    static void Subscribe(Handler handler) {
        Handlers<Message, Handler>().Subscribe(std::move(handler));
    }
    template <class Message = void, class Handler>
    static void Unsubscribe(Handler handler) {
        using Heard = typename events::Heard<Message, Handler>::type;
        if (auto* channel = FindChannel(TypeOf<Heard>()))
            static_cast<events::ChannelOf<Heard>*>(channel)->handlers.RemoveListener(std::move(handler));
    }
    template <class Message = void, class Handler>
    static void SetSubscribed(bool subscribed, Handler handler) {
        if (subscribed) Subscribe<Message>(std::move(handler));
        else Unsubscribe<Message>(std::move(handler));
    }
    /// Leaves after its first call; one that throws stays.
    template <class Message = void, class Handler>
    static void SubscribeOnce(Handler handler) {
        Handlers<Message, Handler>().AddOneTimeListener(std::move(handler));
    }
    template <class Message>
    [[deprecated("Use Subscribe instead.")]] static void SubscribeUntilTrue(std::function<bool(Message&)> handler) {
        if (!handler) throw ArgumentNullException("eventHandler");
        Handlers<Message, void>().AddListenerUntilTrue(std::move(handler));
    }

    /// Asks for something without knowing who answers; the first handler that accepts does. Include Requests.h for it.
    template <class Out, class In>
    static merivo::Promise<Out> RequestReply(In input);
    template <class In, class Out>
    static merivo::Promise<Out> RequestReply(ReplyRequest<In, Out> replyRequest);

private:
    template <class Message, class Handler>
    static auto& Handlers() {
        using Heard = typename events::Heard<Message, Handler>::type;
        static_assert(std::is_base_of_v<EventMessage, Heard>, "A handler takes its message by reference.");
        auto* channel = FindChannel(TypeOf<Heard>());
        if (!channel) channel = &AddChannel(TypeOf<Heard>(), std::make_unique<events::ChannelOf<Heard>>());
        return static_cast<events::ChannelOf<Heard>*>(channel)->handlers;
    }
    static events::Channel* FindChannel(const Type& type);
    static events::Channel& AddChannel(const Type& type, std::unique_ptr<events::Channel> channel);
    static void Deliver(EventMessage* message, TypeGetter publishedAs);
};

/// More than twenty publications inside each other.
MERIVO_EXCEPTION(EventNestingTooDeepException,
                 "Too many nested calls on this event-bus, possible infinite event loop.");

}
