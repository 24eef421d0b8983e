/*
 * Brings a document to life, drives it frame by frame, and ends it. The constructor gives the flow
 * a root context and lists it; Activate then hooks it up to events and ticks and runs the load
 * event, whose completion begins the start event. Load, start, ticks and heard events each run in
 * a sub context of the root, so they share its values. Abort takes the flow off the list, cuts it
 * off from events and ticks, and ends what still waits. The list and the flag for an abort are
 * shared by all flows.
 */
#include "flow/engine/runs/Flux.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "flow/engine/nodes/EventNodes.h"
#include "foundation/events/EventBus.h"

namespace merivo {

namespace {

struct FluxState {
    std::vector<Ref<Flux>> instances;
    Event<Ref<Flux>> created, destroyed;
    bool hasAborted = false;
};
PerRun<FluxState> fluxState;

}

const std::vector<Ref<Flux>>& Flux::Instances() { return fluxState->instances; }
IEngineEvent<Ref<Flux>>& Flux::Created() { return fluxState->created; }
IEngineEvent<Ref<Flux>>& Flux::Destroyed() { return fluxState->destroyed; }

bool Flux::Aborted() { return fluxState->hasAborted; }
void Flux::SetAborted(bool value) { fluxState->hasAborted = value; }

void Flux::Describe(TypeBuilder<Flux>& type) {
    type.Refers(&Flux::flowContext).Refers(&Flux::tickContext).Refers(&Flux::eventCompleted).Refers(&Flux::destroyed);
}

Flux::Flux(Ref<Flow> document) : flow(std::move(document)), run(New<FluxRun>(*flow)) {
    SetAborted(false);
    auto resolver = FlowDataResolver::Of(*flow);
    variables = New<FluxVariables>(flow->variables);
    flowContext = New<FluxContext>(nullptr, variables, resolver, run);
    // Comes after the steps that throw on a bad document, so one that can't run isn't found in the
    // list.
    fluxState->instances.push_back(this);
    // Others have the flow by now: whoever fails when they hear of it can't undo it.
    Console::Guard(this, [this] { fluxState->created.Invoke(this); });
}

void Flux::Activate() {
    for (auto& node : flow->nodes)
        if (auto* event = As<EventFlowNode>(node.Get()); event && EventListenerNode::ListensFor(*event))
            listeners.push_back(event);
    if (!listeners.empty()) EventBus::Subscribe(Bind<&Flux::OnFlowEvent>(this));
    tickEvent = flowContext->Resolver().TryGetEventNode("TickEvent");
    if (tickEvent) EngineLoop::Add(this); // first: what fails at the start doesn't keep it from ticking

    // Start waits for the end of the load event, maybe for many frames, and begins at once only
    // when there is no such event.
    if (!ExecuteEvent("Load", &Flux::OnLoadCompleted)) ExecuteEvent("Start", &Flux::OnStartCompleted);
}

bool Flux::GoesOn() const {
    // A flow that only listens is over when it is the last one, as no other is there to raise
    // anything.
    const bool hearsOthers = !listeners.empty() && Instances().size() > 1;
    return !IsAborted() && (WaitingCount() > 0 || tickEvent || hearsOthers);
}

bool Flux::ExecuteEvent(const std::string& eventName, void (Flux::*onCompleted)()) {
    const EventFlowNode* node = flowContext->Resolver().TryGetEventNode(eventName + "Event");
    if (!node) {
        Console::Warning("EventNode " + eventName + " not found");
        return false;
    }
    Console::Log("ExecuteEvent(" + node->type + ")");
    // The handler comes before those who listen: when the start event needs no waiting, they hear
    // of StartEvent before LoadEvent.
    flowContext->CreateSubContext(nullptr)->RunFrom(node, Bind(this, [this, node, onCompleted] {
                                                        (this->*onCompleted)();
                                                        eventCompleted.Invoke(node->type);
                                                    }));
    return true;
}

void Flux::OnLoadCompleted() {
    Console::Log("Event Completed: Load");
    ExecuteEvent("Start", &Flux::OnStartCompleted);
}

void Flux::OnStartCompleted() { Console::Log("Event Completed: Start"); }

void Flux::OnUpdate() {
    if (Aborted()) return;
    if (IsAborted()) return EngineLoop::Remove(this); // it was activated more than once
    // One that has failed, or came to a link into nothing, never will: that is told once.
    if (tickContext.Get() && (tickContext->IsWaiting() || run->IsNews("tick")))
        Console::Warning("Previous tick did not finish execution.");
    tickContext = flowContext->CreateSubContext(nullptr);
    try {
        // The temporary Ref holds the context while its own completion clears tickContext.
        Ref(tickContext)->RunFrom(tickEvent, Bind(this, [this] {
                                      tickContext = nullptr;
                                      eventCompleted.Invoke(tickEvent->type);
                                  }));
    } catch (...) {
        // A tick that fails in the same way in each frame is thrown once and then swallowed.
        if (run->IsNews(MessageOf(std::current_exception()))) throw;
    }
}

void Flux::OnFlowEvent(FlowEvent& event) {
    Ref<Flux> kept(this);
    const bool isInsideItself = std::ranges::find(heard, event.Name(), &FlowEvent::Name) != heard.end();
    heard.push_back(&event);
    struct Heard {
        std::vector<const FlowEvent*>& events;
        ~Heard() { events.pop_back(); }
    } end{heard};
    // Goes through a copy, and asks at each turn whether the flow is aborted, since what a
    // listener runs may end it.
    for (auto* node : std::vector(listeners)) {
        if (IsAborted() || node->Name() != event.Name()) continue;
        // Runs that wait and then raise what began them would become more and more.
        constexpr int mostAtOnce = 1000;
        if (WaitingCount() >= mostAtOnce) {
            run->Tell(LogType::Error, "Too many runs wait for '" + event.Name() + "' to begin another one.");
            continue;
        }
        // Stands after the limit, so that a listener that was turned away doesn't mark the event
        // as used.
        struct Used {
            FlowEvent& event;
            ~Used() { event.Use(); } // also when the flow fails
        } used{event};
        try {
            auto listener = flowContext->Resolver().PortsOf(*node).CreateWith(
                [&](NodePorts& ports) { return new EventListenerNode(ports, event.Params()); });
            flowContext->CreateSubContext(nullptr)->RunFrom(listener);
        } catch (...) {
            // With A raised inside A, the inner failure passes up through whoever raised it to the
            // outermost handler, which writes it down.
            if (isInsideItself) throw; // an event that raises itself without end is over with the first one
            // Whoever has raised it goes on: they may be about to show the learner the scene.
            if (run->IsNews(MessageOf(std::current_exception()))) Console::Exception(std::current_exception(), this);
        }
    }
}

void Flux::Abort() {
    if (std::exchange(isEnding, true)) return;
    Ref<Flux> kept(this);
    // Events and ticks are cut off before run->Abort ends the nodes, so that neither begins a new
    // run in the meantime.
    EventBus::Unsubscribe(Bind<&Flux::OnFlowEvent>(this));
    SetAborted(true);
    EngineLoop::Remove(this);
    std::erase_if(fluxState->instances, [this](auto& known) { return known.Get() == this; });
    tickContext = nullptr;
    run->Abort();
    fluxState->destroyed.Invoke(this);
    destroyed.Invoke(this);
    isEnding = false;
}

}
