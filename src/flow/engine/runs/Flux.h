#pragma once

#include "flow/engine/runs/EngineLoop.h"
#include "flow/engine/runs/FluxContext.h"

namespace merivo {

class FlowEvent;

/// A running flow.
///
///     auto flux = New<Flux>(flow);
///     flux->Activate();
///     …
///     flux->Abort();
///
/// It begins with the load event of its document, goes on with the start event, runs the tick event in each frame, and
/// the others when they are raised. Reaching its end doesn't stop it: the end node publishes a `FlowFinishedEvent`, and
/// whoever started the flow aborts it.
class Flux : public Object, public EngineLoop::IUpdateListener {
    TYPE(Flux, Object)
    static void Describe(TypeBuilder<Flux>& type);

public:
    /// Throws when the document can't run: ids that are missing or there twice, variables of unknown types.
    explicit Flux(Ref<Flow> flow);

    /// What fails in the start event comes out of it; the flow is there all the same.
    void Activate();
    /// All that the flow does or waits for is over when the call returns, and all others stand still until the next one
    /// is made. Another call only tells those who listen for the end once more.
    void Abort();

    const Ref<FluxVariables>& Variables() const { return variables; }
    bool IsAborted() const { return run->IsAborted(); }
    /// Something of it waits, ticks, or listens for what another flow may raise. Otherwise it is over, however it came
    /// to that.
    bool GoesOn() const;
    /// Something in it has thrown, and ended its branch.
    bool HasFailed() const { return run->HasFailed(); }
    /// How many nodes wait, and contexts that go on in the next frame.
    int WaitingCount() const { return run->WaitingCount(); }
    /// "Intro (id)"
    std::string ToText() const override { return flow->name + " (" + flow->resourceId + ")"; }

    /// With the type of the event node whose run has come to its end: "LoadEvent", "StartEvent" or "TickEvent".
    IEngineEvent<std::string>& EventCompleted() { return eventCompleted; }
    IEngineEvent<Ref<Flux>>& OnDestroyed() { return destroyed; }

    /// Those that were made and not yet aborted, the oldest first.
    static const std::vector<Ref<Flux>>& Instances();
    /// A flow was aborted since the last one was made. For as long nothing ticks, and nodes that end don't go on.
    static bool Aborted();
    static void SetAborted(bool value);
    /// Whether flows write down each step.
    using DebugLevel = FluxSwitches;
    static IEngineEvent<Ref<Flux>>& Created();
    static IEngineEvent<Ref<Flux>>& Destroyed();

private:
    bool ExecuteEvent(const std::string& eventName, void (Flux::*onCompleted)());
    void OnLoadCompleted();
    void OnStartCompleted();
    void OnUpdate() override;
    void OnFlowEvent(FlowEvent& event);

    // Kept: whoever hears of its end asks which flow that was, and how it went.
    Ref<Flow> flow;
    Ref<FluxRun> run;
    Ref<FluxVariables> variables;

    Ref<FluxContext> flowContext;
    std::vector<const EventFlowNode*> listeners;
    std::vector<const FlowEvent*> heard; ///< right now, each inside the one before it
    const EventFlowNode* tickEvent = nullptr;
    Ref<FluxContext> tickContext;
    Event<std::string> eventCompleted;
    Event<Ref<Flux>> destroyed;
    bool isEnding = false; ///< its listeners are being told
};

}
