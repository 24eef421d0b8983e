/*
 * Conditions that a state watches while a task runs. The state enters an event, asks it once per
 * tick of its own and exits it before moving on to the next task. Some read the world anew each
 * time; those with an event name listen to the agent between Enter and Exit and remember a firing
 * until asked. Asking can therefore change an event, so the order and number of questions matter.
 */
#include "npc/behaviour/AIEvents.h"

#include "dialogue/DialogManager.h"
#include "engine/log/Console.h"
#include "engine/math/Numbers.h"
#include "engine/scene/Messages.h"
#include "foundation/events/EventBus.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

void AIEventInverseable::Describe(TypeBuilder<AIEventInverseable>& type) {
    type.Field("Inverse", &AIEventInverseable::inverse);
}

void AIEventContainer::Describe(TypeBuilder<AIEventContainer>& type) {
    type.Field("Events", &AIEventContainer::events);
}

void AIEventContainer::SetAgent(AIAgent* value) {
    BaseClass::SetAgent(value);
    // The state hands the agent to the container alone, and the inner events dereference it
    // without a test.
    for (auto& event : events) event->SetAgent(value);
}

bool AIEventContainer::AreAllActive() const {
    // With no events this is true, so an empty And passes its check and an empty Or doesn't.
    return std::ranges::all_of(events, [](auto& event) { return event->Evaluate(); });
}

void AIEventContainer::Free() {
    for (auto& event : events) DestroyNow(event);
}

void AIEventAnd::Enter() {
    for (auto& event : Events()) event->Enter();
}

void AIEventAnd::Exit() {
    for (auto& event : Events()) event->Exit();
}

void AIEventCallback::Describe(TypeBuilder<AIEventCallback>& type) {
    type.Field("Target", &AIEventCallback::target).Field("Method", &AIEventCallback::method);
}

bool IsGlobalCallback(const std::string& target) {
    if (target == "Storyline") Console::Warning("Using deprecated callback type: " + target);
    return target == "Storyline" || target == "Global";
}

bool AIEventCallback::CheckIsActive() {
    if (method.empty() || target.empty()) return false;
    // Shared with whoever answers and read as soon as the call returns: a later answer is missed,
    // and none means false.
    auto result = New<CallbackResult>();
    if (target == "NPC") Messages::Broadcast(&Agent().Host(), method, Value(result));
    else if (IsGlobalCallback(target)) EventBus::Publish(New<AIEventCallbackMessage>(method, result));
    else Console::Error("Unknown AIEventCallback.Target == : " + target);
    return result->isTrue;
}

void AIEventHasTag::Describe(TypeBuilder<AIEventHasTag>& type) { type.Field("Tag", &AIEventHasTag::tag); }

bool AIEventHasTag::CheckIsActive() {
    auto character = GetCharacter();
    // Without a character the tag counts as missing, so an inverse event is then active.
    return character && character->Tags().Contains(tag);
}

void AIEventIsMouseOver::Describe(TypeBuilder<AIEventIsMouseOver>& type) {
    type.Field("InteractionDistance", &AIEventIsMouseOver::interactionDistance);
}

bool AIEventIsMouseOver::CheckIsActive() {
    return Agent().IsMouseOver() &&
           (Approximately(interactionDistance, 0) || Agent().IsPlayerNearerThan(interactionDistance));
}

bool AIEventPlayerCanInteract::CheckIsActive() { return Player::Exists() && Player::Instance()->CanInteract(); }

bool AIEventPlayerInConversation::CheckIsActive() { return DialogManager::Instance()->IsInDialog(); }

void AIEventCustomEvent::Describe(TypeBuilder<AIEventCustomEvent>& type) {
    type.Field("EventName", &AIEventCustomEvent::eventName);
}

void AIEventCustomEvent::Enter() {
    Agent().AddEventListener(Bind<&AIEventCustomEvent::EventFired>(this), eventName);
    // A firing left over from the last run must not count in this one.
    hasFired = false;
}

void AIEventCustomEvent::Exit() { Agent().RemoveEventListener(Bind<&AIEventCustomEvent::EventFired>(this), eventName); }

void AIEventPointer::Describe(TypeBuilder<AIEventPointer>& type) {
    type.Field("InteractionDistance", &AIEventPointer::interactionDistance);
}

bool AIEventPointer::IsPlayerNear() const {
    return interactionDistance <= 0 || Agent().IsPlayerNearerThan(interactionDistance);
}

bool AIEventPointer::CheckIsActive() {
    const bool isAnywhere = Approximately(interactionDistance, 0);
    // The distance is tested first, so a firing isn't used up while the player is too far away.
    // With a distance of 3, a mouse-up at 5 still counts once the player is nearer than 3.
    // AIEventMouseDown asks in the opposite order.
    return (isAnywhere || Agent().IsPlayerNearerThan(interactionDistance)) && BaseClass::CheckIsActive();
}

AIEventTouchTap::AIEventTouchTap() : AIEventCustomEvent(AIAgent::EventNames::TouchTap) {}
AIEventMouseDown::AIEventMouseDown() : AIEventPointer(AIAgent::EventNames::MouseDown) {}
AIEventMouseEnter::AIEventMouseEnter() : AIEventPointer(AIAgent::EventNames::MouseEnter) {}
AIEventMouseLeave::AIEventMouseLeave() : AIEventPointer(AIAgent::EventNames::MouseLeave) {}
AIEventMouseUp::AIEventMouseUp() : AIEventPointer(AIAgent::EventNames::MouseUp) {}

}
