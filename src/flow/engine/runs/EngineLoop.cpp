/*
 * Passes the engine's frame events on to listeners that need not be components. Adding the first
 * listener creates a component that drives the loop; its Update, LateUpdate and end-of-frame
 * routine each call one of the three lists in the shared state.
 */
#include "flow/engine/runs/EngineLoop.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

namespace merivo {

namespace {

class EngineLoopComponent;

struct State {
    Ref<EngineLoopComponent> driver;
    std::vector<Ref<Shared>> updates, lateUpdates, endsOfFrame;

    // The first interface that fits decides, so a listener lands in one list only, and Add and
    // Remove agree on which.
    std::vector<Ref<Shared>>* ListFor(const Ref<Shared>& listener) {
        if (As<EngineLoop::IUpdateListener>(listener).Get()) return &updates;
        if (As<EngineLoop::ILateUpdateListener>(listener).Get()) return &lateUpdates;
        if (As<EngineLoop::IEndOfFrameListener>(listener).Get()) return &endsOfFrame;
        return nullptr;
    }
};
PerRun<State> state;

/// Over the list as it is now: those who leave meanwhile are not called any more.
template <class Listener>
void Call(const std::vector<Ref<Shared>>& listeners, void (Listener::*method)()) {
    // The copy keeps the loop valid and the listeners alive while callbacks change the list. If A
    // removes B and adds D during A's call, B is skipped, and D waits for the next round.
    for (auto& listener : std::vector(listeners))
        if (std::ranges::find(listeners, listener) != listeners.end()) (dynamic_cast<Listener&>(*listener).*method)();
}

class EngineLoopComponent : public Component {
    TYPE(EngineLoopComponent, Component)
    void Created() override { state->driver = this; }
    void Destroyed() override {
        // A component that is no longer the driver must not clear the one that took its place.
        if (state->driver == this) state->driver = nullptr;
    }
    void Started() override { StartRoutine(WatchEnds(this)); }
    void Update() override { EngineLoop::InvokeUpdate(); }
    void LateUpdate() override { EngineLoop::InvokeLateUpdate(); }

    // Static with a counted reference as parameter, so the coroutine itself keeps the component
    // alive across its waits.
    static Routine WatchEnds(Ref<EngineLoopComponent> self) {
        while (self->IsEnabled()) {
            co_await Wait::EndOfFrame();
            // Outside this, the first error would be the end of the routine.
            Console::Guard(self, [] { EngineLoop::InvokeEndOfFrameUpdate(); });
        }
    }
};

}

void EngineLoop::InvokeUpdate() { Call(state->updates, &IUpdateListener::OnUpdate); }
void EngineLoop::InvokeLateUpdate() { Call(state->lateUpdates, &ILateUpdateListener::OnLateUpdate); }
void EngineLoop::InvokeEndOfFrameUpdate() { Call(state->endsOfFrame, &IEndOfFrameListener::OnEndOfFrame); }

void EngineLoop::EnsureLoopComponent() {
    if (!state->driver) SceneObject::Create("[EngineLoopComponent]")->AddComponent<EngineLoopComponent>();
}

void EngineLoop::Add(const Ref<Shared>& listener) {
    EnsureLoopComponent();
    // Nothing filters duplicates: a listener added twice is called twice a round, and each Remove
    // takes away one entry.
    if (auto* list = state->ListFor(listener)) list->push_back(listener);
}

void EngineLoop::Remove(const Ref<Shared>& listener) {
    auto* list = state->ListFor(listener);
    if (!list) return;
    auto found = std::ranges::find(*list, listener);
    if (found != list->end()) list->erase(found);
}

}
