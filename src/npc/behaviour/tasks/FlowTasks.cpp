/*
 * Runs the steps that steer behaviour: they fire events, set timers, send messages and wait. Most
 * hand their work to the agent, the owner state or the event bus and succeed in the same Tick. The
 * two waiting steps note the clock in Enter and compare against it in Tick, so Enter has to come
 * first.
 */
#include "npc/behaviour/tasks/FlowTasks.h"

#include "engine/log/Console.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/scene/Messages.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "npc/NpcEvents.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"

namespace merivo {

void AIEventTask::Describe(TypeBuilder<AIEventTask>& type) { type.Field("EventName", &AIEventTask::eventName); }

AISequenceItem::Status AITaskFireEvent::Tick() {
    Agent().FireEvent(eventName);
    return Status::Success;
}

AISequenceItem::Status AITaskFireGlobalEvent::Tick() {
    Agent().FireGlobalEvent(eventName);
    return Status::Success;
}

void AITaskStartEventTimer::Describe(TypeBuilder<AITaskStartEventTimer>& type) {
    type.Field("Time", &AITaskStartEventTimer::time);
}

// Succeeds at once, without waiting for the event. The event name is also what the stop step uses
// to find the timer.
AISequenceItem::Status AITaskStartEventTimer::Tick() {
    Agent().StartEventTimer(eventName, time);
    return Status::Success;
}

AISequenceItem::Status AITaskStopEventTimer::Tick() {
    Agent().StopEventTimer(eventName);
    return Status::Success;
}

void AITaskCallback::Describe(TypeBuilder<AITaskCallback>& type) {
    type.Field("Target", &AITaskCallback::target).Field("Method", &AITaskCallback::method);
}

AITaskCallbackEventMessage::AITaskCallbackEventMessage(std::string method, Ref<AIAgent> agent)
    : AIEventMessage(std::move(method)), agent(std::move(agent)) {}

// "NPC" reaches the components of the host, a global target the listeners on the bus. Any other
// target calls nobody and still succeeds; only an empty name fails.
AISequenceItem::Status AITaskCallback::Tick() {
    if (method.empty() || target.empty()) return Status::Failed;
    if (target == "NPC") Messages::Broadcast(&Agent().Host(), method);
    else if (IsGlobalCallback(target)) EventBus::Publish(New<AITaskCallbackEventMessage>(method, &Agent()));
    return Status::Success;
}

void AITaskSendMessage::Describe(TypeBuilder<AITaskSendMessage>& type) {
    type.Field("MessageName", &AITaskSendMessage::messageName);
}

AISequenceItem::Status AITaskSendMessage::Tick() {
    if (messageName == "Eye Contact") EventBus::Publish(New<NpcEvent::EyeContact>(GetCharacter()));
    else if (messageName == "Exit") EventBus::Publish(New<NpcEvent::AiNavigationExit>(GetCharacter()));
    else Console::Warning("Unhandled SendMessage: " + messageName);
    return Status::Success;
}

// An ordinary state ignores this. An event state remembers it until it is taken or the state is
// entered again.
AISequenceItem::Status AITaskYield::Tick() {
    OwnerState()->Yield();
    return Status::Success;
}

void AITaskWaitForYield::Describe(TypeBuilder<AITaskWaitForYield>& type) {
    type.Field("Timeout", &AITaskWaitForYield::timeout);
}

void AITaskWaitForYield::Enter() {
    // A yield from an earlier run must not end this one.
    hasYielded = false;
    startTime = Clock::Time();
}

AISequenceItem::Status AITaskWaitForYield::Tick() {
    // Entered at 10 with a timeout of 3, it ends at the first tick from 13 on, or earlier by a
    // yield.
    bool isOver = hasYielded || (timeout > 0 && Clock::Time() - startTime >= timeout);
    return isOver ? Status::Success : Status::InProgress;
}

AISequenceItem::Status AITaskStopOtherStates::Tick() {
    Agent().StopOtherStates(*OwnerState());
    return Status::Success;
}

void AITaskWait::Describe(TypeBuilder<AITaskWait>& type) {
    type.Field("WaitTime", &AITaskWait::waitTime).Field("WaitTimeVariance", &AITaskWait::waitTimeVariance);
}

void AITaskWait::Enter() {
    startTime = Clock::Time();
    if (waitTimeVariance <= 0) return;
    // A time of 5 with a variance of 2 gives 3 to 7; a time of 0 gives 0.1 to 2, which keeps clear
    // of the zero that never ends. With 1 and 3 the draw can be -2, which becomes a wait of 2.
    const float shortest = waitTime > 0 ? waitTime - waitTimeVariance : waitTime + 0.1f;
    waitTime = std::abs(Random::Range(shortest, waitTime + waitTimeVariance)); // the next wait is drawn around this one
}

AISequenceItem::Status AITaskWait::Tick() {
    bool isOver = !Approximately(waitTime, 0) && Clock::Time() - startTime >= waitTime;
    return isOver ? Status::Success : Status::InProgress;
}

void AITaskShowCombatText::Describe(TypeBuilder<AITaskShowCombatText>& type) {
    type.Field("Text", &AITaskShowCombatText::text).Field("Color", &AITaskShowCombatText::color);
}

AISequenceItem::Status AITaskShowCombatText::Tick() {
    // Nothing is shown. Success lets sequences that still contain this step run on.
    Console::Warning("AITaskShowCombatText has been deprecated. Will be reimplemented via flow in future.");
    return Status::Success;
}

void AITaskTODO::Describe(TypeBuilder<AITaskTODO>& type) { type.Field("Message", &AITaskTODO::message); }
void AITaskTODO::Enter() { Console::Log("TODO: " + message); }

}
