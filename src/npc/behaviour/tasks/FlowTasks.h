#pragma once

#include "npc/behaviour/AIEvents.h"

// Steps that direct the behaviour itself: they wait, fire events and tell others.

namespace merivo {

/// What the tasks about an event of the agent have in common.
class AIEventTask : public AITask {
    TYPE(AIEventTask, AITask)
    static void Describe(TypeBuilder<AIEventTask>& type);

public:
    const std::string& EventName() const { return eventName; }

protected:
    AIEventTask() = default;
    std::string eventName;
};

class AITaskFireEvent final : public AIEventTask {
    TYPE(AITaskFireEvent, AIEventTask)
public:
    Status Tick() override;
};

/// Every NPC hears it.
class AITaskFireGlobalEvent final : public AIEventTask {
    TYPE(AITaskFireGlobalEvent, AIEventTask)
public:
    Status Tick() override;
};

/// The event comes later.
class AITaskStartEventTimer final : public AIEventTask {
    TYPE(AITaskStartEventTimer, AIEventTask)
    static void Describe(TypeBuilder<AITaskStartEventTimer>& type);

public:
    Status Tick() override;
    float Time() const { return time; }

private:
    float time = 0;
};

class AITaskStopEventTimer final : public AIEventTask {
    TYPE(AITaskStopEventTimer, AIEventTask)
public:
    Status Tick() override;
};

/// Calls a component of the NPC, or whoever listens to the message below.
class AITaskCallback final : public AITask {
    TYPE(AITaskCallback, AITask)
    static void Describe(TypeBuilder<AITaskCallback>& type);

public:
    Status Tick() override;
    const std::string& Target() const { return target; }
    const std::string& Method() const { return method; }

private:
    std::string target, method;
};

class AITaskCallbackEventMessage final : public AIEventMessage {
    TYPE(AITaskCallbackEventMessage, AIEventMessage)
public:
    AITaskCallbackEventMessage(std::string method, Ref<AIAgent> agent);
    const Ref<AIAgent> agent;
};

/// "Eye Contact" or "Exit".
class AITaskSendMessage final : public AITask {
    TYPE(AITaskSendMessage, AITask)
    static void Describe(TypeBuilder<AITaskSendMessage>& type);

public:
    Status Tick() override;
    const std::string& MessageName() const { return messageName; }

private:
    std::string messageName;
};

/// Ends the wait of the state that this event state belongs to.
class AITaskYield final : public AITask {
    TYPE(AITaskYield, AITask)
public:
    Status Tick() override;
};

class AITaskWaitForYield final : public AITask {
    TYPE(AITaskWaitForYield, AITask)
    static void Describe(TypeBuilder<AITaskWaitForYield>& type);

public:
    void SetYielded() { hasYielded = true; }
    void Enter() override;
    Status Tick() override;
    float Timeout() const { return timeout; }
    double StartTime() const { return startTime; }
    bool Yielded() const { return hasYielded; }

private:
    float timeout = 0; ///< 0: none
    double startTime = 0;
    bool hasYielded = false;
};

class AITaskStopOtherStates final : public AITask {
    TYPE(AITaskStopOtherStates, AITask)
public:
    Status Tick() override;
};

class AITaskWait final : public AITask {
    TYPE(AITaskWait, AITask)
    static void Describe(TypeBuilder<AITaskWait>& type);

public:
    void Enter() override;
    Status Tick() override;
    float WaitTime() const { return waitTime; }
    float WaitTimeVariance() const { return waitTimeVariance; }
    double StartTime() const { return startTime; }

private:
    float waitTime = 0, waitTimeVariance = 0; ///< without either it never ends
    double startTime = 0;
};

// Documents of old have the next four; an NPC animates itself.
class AITaskIdle final : public AITask {
    TYPE(AITaskIdle, AITask)
    static void Describe(TypeBuilder<AITaskIdle>& type) { type.Field("IdleAnimation", &AITaskIdle::idleAnimation); }

public:
    const std::string& IdleAnimation() const { return idleAnimation; }

private:
    std::string idleAnimation;
};
class AITaskSetAnimatorBool final : public AITask {
    TYPE(AITaskSetAnimatorBool, AITask)
};
class AITaskSetAnimatorFloat final : public AITask {
    TYPE(AITaskSetAnimatorFloat, AITask)
};
class AITaskShowCombatText final : public AITask {
    TYPE(AITaskShowCombatText, AITask)
    static void Describe(TypeBuilder<AITaskShowCombatText>& type);

public:
    Status Tick() override;
    const std::string& Text() const { return text; }
    const std::string& Color() const { return color; }

private:
    std::string text, color;
};

/// A note of the author.
class AITaskTODO final : public AITask {
    TYPE(AITaskTODO, AITask)
    static void Describe(TypeBuilder<AITaskTODO>& type);

public:
    void Enter() override;
    const std::string& Message() const { return message; }

private:
    std::string message;
};

}
