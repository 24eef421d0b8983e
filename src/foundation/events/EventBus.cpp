/*
 * Delivers each published message to the channels of its class and of its bases. Subscribing gets
 * a class its channel on first use, through FindChannel and AddChannel; Deliver looks up the route
 * for the message's actual class and calls the channels along it before it returns. Channels,
 * routes and nesting depth share one state per run.
 */
#include "foundation/events/EventBus.h"

#include <unordered_map>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/logging/Log.h"

namespace merivo {

namespace {

/// The channels that a class of messages reaches, the most derived first.
struct Route : Shared {
    struct Stop {
        events::Channel* channel;
        const Type* type;
    };
    std::vector<Stop> stops;
};

struct State {
    std::unordered_map<const Type*, std::unique_ptr<events::Channel>> channels; ///< none is ever removed
    std::unordered_map<const Type*, Ref<Route>> routes;                         ///< known until a channel is added
    int nesting = 0;

    // Classes without a channel are left out, so an empty route means that nobody ever subscribed
    // to the class or a base of it.
    Ref<Route> RouteOf(const Type& type) {
        auto& route = routes[&type];
        if (!route) {
            route = New<Route>();
            for (const Type* heard = &type; heard; heard = heard->Base())
                if (auto known = channels.find(heard); known != channels.end())
                    route->stops.push_back({known->second.get(), heard});
        }
        return route;
    }
};
PerRun<State> state;

}

events::Channel* EventBus::FindChannel(const Type& type) {
    auto known = state->channels.find(&type);
    return known != state->channels.end() ? known->second.get() : nullptr;
}

events::Channel& EventBus::AddChannel(const Type& type, std::unique_ptr<events::Channel> channel) {
    // Known routes may lack the new channel: one built for a derived class has no stop for a base
    // that gets its first subscriber now.
    state->routes.clear();
    return *(state->channels[&type] = std::move(channel));
}

void EventBus::Deliver(EventMessage* message, TypeGetter publishedAs) {
    static constexpr int deepestNesting = 20;
    if (!message) throw ArgumentNullException("eventObject");
    if (message->isPublished && !message->AllowRepublish())
        throw InvalidOperationException("Republishing message " + message->ToText() + " not allowed");
    message->isPublished = true;

    // Tested before the count goes up, so the throw leaves it balanced. Twenty deliveries may be
    // open at once; the twenty-first fails.
    if (state->nesting == deepestNesting) throw EventNestingTooDeepException();
    state->nesting++;
    bool wasHeard = false;
    // The Ref keeps the list alive while it is walked, since a handler that subscribes to a new
    // class clears the known routes.
    Ref<Route> route = state->RouteOf(message->GetType());
    for (auto& [channel, type] : route->stops) {
        try {
            wasHeard |= channel->Publish(*message);
        } catch (...) {
            // The throw skips the decrement after the loop, and the rest of the route isn't
            // called.
            state->nesting--;
            throw Exception("An event-handler of type " + Log::Source(*type).TypeName() +
                                " threw an exception. Fix this exception to allow events of this type to be fired.",
                            std::current_exception());
        }
    }
    state->nesting--; // what an unheard message publishes in its place isn't inside it

    if (wasHeard) return;
    // Channels stay when their last handler leaves, so stops without a listener mean that there
    // were subscribers once.
    if (!route->stops.empty()) return message->OnPublishedAfterAllSubscribersLeft();
    if (!message->RequiresSubscribers()) return;
    message->OnPublishedWithNoSubscribers();
    Console::Error("No listeners for type " + ReflectionUtility::GetReadableName(publishedAs()));
}

}
