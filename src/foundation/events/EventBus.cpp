#include "foundation/events/EventBus.h"

#include <unordered_map>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

/// The channels that a class of messages reaches, the most derived first.
struct EventBus::Route : Shared {
    struct Stop {
        Channel* channel;
        const Type* type;
    };
    std::vector<Stop> stops;
};

struct EventBus::State {
    std::unordered_map<const Type*, std::unique_ptr<Channel>> channels; ///< none is ever removed
    std::unordered_map<const Type*, Ref<Route>> routes;                 ///< known until a channel is added
    int nesting = 0;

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

EventBus::State& EventBus::Current() {
    static PerRun<State> state;
    return *state;
}

EventBus::Channel* EventBus::FindChannel(const Type& type) {
    auto known = Current().channels.find(&type);
    return known != Current().channels.end() ? known->second.get() : nullptr;
}

EventBus::Channel& EventBus::AddChannel(const Type& type, std::unique_ptr<Channel> channel) {
    Current().routes.clear();
    return *(Current().channels[&type] = std::move(channel));
}

void EventBus::Deliver(EventMessage* message, TypeGetter publishedAs) {
    static constexpr int deepestNesting = 20;
    if (!message) throw ArgumentNullException("eventObject");
    if (message->isPublished && !message->AllowRepublish())
        throw InvalidOperationException("Republishing message " + message->ToText() + " not allowed");
    message->isPublished = true;

    State& state = Current();
    if (state.nesting == deepestNesting) throw EventNestingTooDeepException();
    struct Nested {
        int& depth;
        explicit Nested(int& depth) : depth(depth) { depth++; }
        ~Nested() { depth--; }
    } nested(state.nesting);

    bool wasHeard = false;
    Ref<Route> route = state.RouteOf(message->GetType());
    for (auto& [channel, type] : route->stops) {
        wasHeard |= channel->HasListeners();
        try {
            channel->Publish(*message);
        } catch (...) {
            throw Exception("An event-handler of type " + type->Name() +
                                " threw an exception. Fix this exception to allow events of this type to be fired.",
                            std::current_exception());
        }
    }

    if (wasHeard) return;
    if (!route->stops.empty()) return message->OnPublishedAfterAllSubscribersLeft();
    if (!message->RequiresSubscribers()) return;
    message->OnPublishedWithNoSubscribers();
    Console::Error("No listeners for type " + ReflectionUtility::GetReadableName(publishedAs()));
}

}
