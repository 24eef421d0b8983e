#pragma once

#include "foundation/events/EventMessage.h"
#include "npc/behaviour/AISequenceItem.h"

namespace merivo {

/// Can be authored the other way round.
class AIEventInverseable : public AIEvent {
    TYPE(AIEventInverseable, AIEvent)
    static void Describe(TypeBuilder<AIEventInverseable>& type);

public:
    bool Evaluate() override { return CheckIsActive() != inverse; }
    bool Inverse() const { return inverse; }

protected:
    AIEventInverseable() = default;

private:
    bool inverse = false;
};

class AIEventContainer : public AIEventInverseable {
    TYPE(AIEventContainer, AIEventInverseable)
    static void Describe(TypeBuilder<AIEventContainer>& type);

public:
    void SetAgent(AIAgent* value) override;
    const std::vector<Ref<AIEvent>>& Events() const { return events; }

protected:
    AIEventContainer() = default;
    /// Asks one after the other until one isn't active. Those behind it keep what they have noticed.
    bool AreAllActive() const;
    void Free() override;

private:
    std::vector<Ref<AIEvent>> events;
};

class AIEventAnd final : public AIEventContainer {
    TYPE(AIEventAnd, AIEventContainer)
public:
    void Enter() override;
    void Exit() override;
    bool CheckIsActive() override { return AreAllActive(); }
};

/// Active unless all of them are. The behaviours of the content are written for that.
class AIEventOr final : public AIEventContainer {
    TYPE(AIEventOr, AIEventContainer)
public:
    bool CheckIsActive() override { return !AreAllActive(); }
};

/// Asks somebody else, in every frame.
class AIEventCallback final : public AIEventInverseable {
    TYPE(AIEventCallback, AIEventInverseable)
    static void Describe(TypeBuilder<AIEventCallback>& type);

public:
    /// The one who is asked sets it.
    struct CallbackResult final : Shared {
        TYPE(CallbackResult, Shared)
    public:
        bool isTrue = false;
    };
    bool CheckIsActive() override;
    const std::string& Target() const { return target; }
    const std::string& Method() const { return method; }

private:
    std::string target, method;
};

/// A behaviour asks the rest of the app for something, by name.
class AIEventMessage : public EventMessage {
    TYPE(AIEventMessage, EventMessage)
public:
    const std::string method;

protected:
    explicit AIEventMessage(std::string method) : method(std::move(method)) {}
};

class AIEventCallbackMessage final : public AIEventMessage {
    TYPE(AIEventCallbackMessage, AIEventMessage)
public:
    AIEventCallbackMessage(std::string method, Ref<AIEventCallback::CallbackResult> result)
        : AIEventMessage(std::move(method)), result(std::move(result)) {}
    const Ref<AIEventCallback::CallbackResult> result;
};

class AIEventHasTag final : public AIEventInverseable {
    TYPE(AIEventHasTag, AIEventInverseable)
    static void Describe(TypeBuilder<AIEventHasTag>& type);

public:
    bool CheckIsActive() override;
    const std::string& Tag() const { return tag; }

private:
    std::string tag;
};

class AIEventIsMouseOver final : public AIEventInverseable {
    TYPE(AIEventIsMouseOver, AIEventInverseable)
    static void Describe(TypeBuilder<AIEventIsMouseOver>& type);

public:
    bool CheckIsActive() override;
    float InteractionDistance() const { return interactionDistance; }

private:
    float interactionDistance = 0; ///< 0: from anywhere
};

class AIEventPlayerCanInteract final : public AIEventInverseable {
    TYPE(AIEventPlayerCanInteract, AIEventInverseable)
public:
    bool CheckIsActive() override;
};

class AIEventPlayerInConversation final : public AIEventInverseable {
    TYPE(AIEventPlayerInConversation, AIEventInverseable)
public:
    bool CheckIsActive() override;
};

// Documents of old have these two. They test nothing.
class AIEventPlayerHasTag final : public AIEventInverseable {
    TYPE(AIEventPlayerHasTag, AIEventInverseable)
};
class AIEventProperty final : public AIEventInverseable {
    TYPE(AIEventProperty, AIEventInverseable)
public:
    bool CheckIsActive() override { return true; }
};

/// Something that the agent fires. It counts once.
class AIEventCustomEvent : public AIEvent {
    TYPE(AIEventCustomEvent, AIEvent)
    static void Describe(TypeBuilder<AIEventCustomEvent>& type);

public:
    AIEventCustomEvent() = default;
    explicit AIEventCustomEvent(std::string eventName) : eventName(std::move(eventName)) {}

    void Enter() override;
    void Exit() override;
    bool CheckIsActive() override { return std::exchange(hasFired, false); }
    void EventFired(std::string) { hasFired = true; }
    const std::string& EventName() const { return eventName; }

private:
    std::string eventName;
    bool hasFired = false;
};

class AIEventTouchTap final : public AIEventCustomEvent {
    TYPE(AIEventTouchTap, AIEventCustomEvent)
public:
    AIEventTouchTap();
};

/// Waits until the player is near enough.
class AIEventPointer : public AIEventCustomEvent {
    TYPE(AIEventPointer, AIEventCustomEvent)
    static void Describe(TypeBuilder<AIEventPointer>& type);

public:
    bool CheckIsActive() override;
    float InteractionDistance() const { return interactionDistance; }

protected:
    using AIEventCustomEvent::AIEventCustomEvent;
    bool IsPlayerNear() const;

private:
    float interactionDistance = 0; ///< 0: from anywhere
};

/// A press from too far away is lost.
class AIEventMouseDown final : public AIEventPointer {
    TYPE(AIEventMouseDown, AIEventPointer)
public:
    AIEventMouseDown();
    bool CheckIsActive() override { return AIEventCustomEvent::CheckIsActive() && IsPlayerNear(); }
};

class AIEventMouseEnter final : public AIEventPointer {
    TYPE(AIEventMouseEnter, AIEventPointer)
public:
    AIEventMouseEnter();
};

class AIEventMouseLeave final : public AIEventPointer {
    TYPE(AIEventMouseLeave, AIEventPointer)
public:
    AIEventMouseLeave();
};

class AIEventMouseUp final : public AIEventPointer {
    TYPE(AIEventMouseUp, AIEventPointer)
public:
    AIEventMouseUp();
};

/// What "Storyline", the former name, and "Global" ask for. True when the target is one of the two.
bool IsGlobalCallback(const std::string& target);

}
