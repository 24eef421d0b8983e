/*
 * Runs one state of a behaviour: a sequence of tasks, each watched by the events in front of it.
 * The kernel links the states, hands them the agent, enters one and ticks it until it wants a
 * change. While an event is active, its event state is ticked in place of the task, which resumes
 * afterwards. Exits turn a result or a fired event into a request for other states, which is only
 * noted here and carried out by the kernel.
 */
#include "npc/behaviour/AIState.h"

#include "engine/log/Console.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/behaviour/AIKernel.h"
#include "npc/behaviour/tasks/FlowTasks.h"
#include "npc/characters/Character.h"

namespace merivo {

void AISequenceItem::Describe(TypeBuilder<AISequenceItem>& type) { type.Field("Name", &AISequenceItem::itemName); }

Ref<Character> AISequenceItem::GetCharacter() const {
    auto character = agent->GetComponent<Character>();
    if (!character) Console::Error(GetType().Name() + " needs a Character.", agent);
    return character;
}

void AIEvent::Describe(TypeBuilder<AIEvent>& type) { type.Field("StateId", &AIEvent::stateId); }

void AIStateExit::Describe(TypeBuilder<AIStateExit>& type) {
    type.Field("Name", &AIStateExit::exitName).Field("StateIds", &AIStateExit::stateIds).Key("StateIds", "StateId");
}

void AIStateExitEvent::Describe(TypeBuilder<AIStateExitEvent>& type) {
    type.Field("EventName", &AIStateExitEvent::eventName);
}

void AIStateExitEvent::SetAgent(AIAgent& value) {
    BaseClass::SetAgent(value);
    // The exit listens from here on, even while its state isn't running. What fires before the
    // state is entered is dropped by ForgetTransition.
    if (!eventName.empty()) value.AddEventListener(Bind<&AIStateExitEvent::EventFired>(this), eventName);
}

void AIStateExitEvent::EventFired(std::string) { OwnerState()->TransitionTo(NextStates()); }

void AIState::Describe(TypeBuilder<AIState>& type) {
    type.Field("IsRootState", &AIState::isRootState)
        .Field("Name", &AIState::stateName)
        .Field("Id", &AIState::id)
        .Field("SequenceEnter", &AIState::sequenceEnter)
        .Field("Sequence", &AIState::sequence)
        .Field("SequenceExit", &AIState::sequenceExit)
        .Field("Exits", &AIState::exits);
}

void AIState::ResolveAfterLoading(AIKernel& value) {
    kernel = &value;
    for (auto& exit : exits) {
        exit->ownerState = this;
        for (int next : exit->stateIds) {
            // Negative and unknown ids are passed over and a repeated one counts once: 4, 4, -1
            // gives state 4 alone.
            auto* state = next >= 0 ? kernel->GetState(next) : nullptr;
            if (state && std::ranges::find(exit->nextStates, state) == exit->nextStates.end())
                exit->nextStates.push_back(state);
        }
    }
    for (auto* items : {&sequence, &sequenceEnter, &sequenceExit})
        for (auto& item : *items) item->SetOwnerState(this);
    // An id that belongs to an ordinary state gives null in the cast, and UpdateEventStates then
    // lets the event change nothing.
    for (auto& item : sequence)
        if (auto event = As<AIEvent>(item); event && event->StateId() >= 0)
            event->SetEventState(dynamic_cast<AIEventState*>(kernel->GetState(event->StateId())));
    // Behind the last task, events leave the state without a current task. Tick then has no result
    // to move on with, and the state waits for an event state or an exit event.
    if (!sequence.empty() && !As<AITask>(sequence.back()))
        Console::Warning("The state '" + stateName + "' of the kernel '" + kernel->Name() +
                         "' ends with an event that has no task to watch over.");
}

void AIState::SetAgent(AIAgent& value) {
    agent = &value;
    for (auto* items : {&sequence, &sequenceEnter, &sequenceExit})
        for (auto& item : *items) item->SetAgent(&value);
    for (auto& exit : exits) exit->SetAgent(value);
}

void AIState::Free() {
    for (auto* items : {&sequence, &sequenceEnter, &sequenceExit})
        for (auto& item : *items) DestroyNow(item);
    for (auto& exit : exits) DestroyNow(exit);
}

void AIState::RunAtOnce(const Items& items) {
    for (auto& item : items) {
        item->Enter();
        // One tick is all an item gets and its status is dropped, so nothing here can span several
        // frames.
        item->Tick();
        item->Exit();
    }
}

void AIState::ForgetTransition() {
    nextStates.clear();
    wantsStateChange = false;
}

void AIState::Enter() {
    RunAtOnce(sequenceEnter);
    currentSequenceIndex = -1;
    // After the enter steps, so that earlier requests are gone, but before ProgressState, because
    // an empty sequence asks for the Success exit at once.
    ForgetTransition();
    ProgressState();
}

void AIState::Exit() { RunAtOnce(sequenceExit); }

void AIState::ExitEventStates() {
    for (auto* state : std::exchange(currentEventStates, {})) state->Exit();
}

void AIState::ProgressState() {
    for (auto* event : std::exchange(currentEvents, {})) event->Exit();
    if (currentTask) currentTask->Exit();
    auto size = static_cast<int>(sequence.size());
    if (++currentSequenceIndex >= size) {
        currentSequenceIndex = size;
        return ExitState(AIStateExit::Success);
    }
    ExitEventStates();
    // Gathers events up to the next task. With event A, task B, event C, task D, the first call
    // stops at index 1 with A watching B, the next at 3 with C watching D.
    for (; currentSequenceIndex < size; currentSequenceIndex++) {
        auto* event = dynamic_cast<AIEvent*>(sequence[currentSequenceIndex].Get());
        if (!event) break;
        event->Enter();
        currentEvents.push_back(event);
    }
    currentTask = currentSequenceIndex < size ? dynamic_cast<AITask*>(sequence[currentSequenceIndex].Get()) : nullptr;
    if (currentTask) currentTask->Enter();
}

void AIState::UpdateEventStates() {
    for (size_t i = 0; i < currentEvents.size(); i++) { // entering a state may change them
        auto* event = currentEvents[i];
        // Asked even without an event state. A custom event's firing is used up by this, so its
        // state is entered in one turn and left in the next unless it fires again.
        bool isActive = event->Tick() == AISequenceItem::Status::Success;
        auto* state = event->EventState();
        if (!state) continue; // it names none, and so changes nothing
        // Event states can name each other in a circle. The one that has called this one waits for it.
        if (isActive && state->isTicking) continue;
        auto running = std::ranges::find(currentEventStates, state);
        if (isActive && running == currentEventStates.end()) {
            currentEventStates.push_back(state);
            state->Enter();
        } else if (!isActive && running != currentEventStates.end()) {
            // Taken out before Exit, which may change the list and make the iterator invalid.
            currentEventStates.erase(running);
            state->Exit();
        }
    }
}

/// Whether one of them has handed control back to the task.
bool AIState::TickEventStates() {
    bool hasYielded = false;
    for (size_t i = 0; i < currentEventStates.size(); i++) {
        auto* state = currentEventStates[i];
        state->Tick();
        if (auto* waiting = dynamic_cast<AITaskWaitForYield*>(currentTask); waiting && state->TakeYield()) {
            waiting->SetYielded();
            hasYielded = true;
        }
        if (nextStates.empty() && !state->NextStates().empty()) {
            for (auto* each : std::vector(currentEventStates)) each->Exit(); // and once more below, as ever
            TransitionTo(state->NextStates());
        }
    }
    if (!nextStates.empty()) ExitEventStates();
    return hasYielded;
}

// Marks the state as ticking until the scope is left by any return, and keeps it alive if a step
// destroys the NPC. The flag is cleared before the Ref lets go.
struct AIState::Turn {
    explicit Turn(AIState& state) : state(&state) { state.isTicking = true; }
    ~Turn() { state->isTicking = false; }
    Ref<AIState> state;
};

void AIState::Tick() {
    Turn turn(*this);
    bool wasSuspended = !currentEventStates.empty();
    UpdateEventStates();
    if (!currentEventStates.empty() && !TickEventStates()) return;
    if (!currentTask) return;
    // Only a task held back since before this turn is resumed. If an event state was entered and
    // yielded within this same turn, the task just goes on.
    if (wasSuspended) currentTask->Resume();
    auto status = currentTask->Tick();
    // Without a Failure exit nothing is requested, and the task is ticked again next turn.
    if (status == AISequenceItem::Status::Failed) ExitState(AIStateExit::Failure);
    else if (status == AISequenceItem::Status::Success) ProgressState();
}

void AIState::ResumeTask() {
    if (isTicking) return; // it is at work, or its event states name it in turn
    Turn turn(*this);
    for (auto* state : std::vector(currentEventStates)) state->ResumeTask();
    // With event states still running the task stays suspended; Tick resumes it later.
    if (currentTask && currentEventStates.empty()) currentTask->Resume();
}

void AIState::ExitState(std::string_view name) {
    for (auto& exit : exits)
        if (exit->Name() == name) return TransitionTo(exit->NextStates());
}

void AIState::TransitionTo(const std::vector<AIState*>& states) {
    // Set even for an empty list, so an exit that leads nowhere ends the state without a
    // successor. Requests add up: 2, then 3, before the kernel looks, enters both.
    wantsStateChange = true;
    nextStates.insert(nextStates.end(), states.begin(), states.end());
}

std::string AIState::DebugText() const {
    auto events = [](const std::vector<AIEvent*>& list) {
        std::string names = "Events:       |";
        for (auto* event : list) names += event->Name() + "|";
        return names;
    };
    std::string text = stateName + " ";
    if (currentTask) text += "[in task " + currentTask->Name() + "]";
    if (!currentEvents.empty()) text += "\n\t" + events(currentEvents);
    if (currentEventStates.empty()) return text;
    text += "\n\tEvent states: |";
    // Goes one level deep: event states of an event state aren't listed.
    for (auto* state : currentEventStates) {
        const AIState& inner = *state;
        text += inner.stateName + " [in task " + (inner.currentTask ? inner.currentTask->Name() : "") + "] |";
        if (!inner.currentEvents.empty()) text += "\n\t\t" + events(inner.currentEvents);
    }
    return text;
}

}
