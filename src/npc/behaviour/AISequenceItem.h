#pragma once

#include "engine/core/Object.h"

namespace merivo {

class AIAgent;
class AIEventState;
class AIState;
class Character;

/// A step of a behaviour, or something that it watches for. Documents name its class. It belongs to its state, runs
/// again each time that is entered, and is destroyed with the kernel.
class AISequenceItem : public Object {
    TYPE(AISequenceItem, Object)
    static void Describe(TypeBuilder<AISequenceItem>& type);

public:
    enum class Status { None, Success, Failed, InProgress };

    virtual void Enter() {}
    virtual void Exit() {}
    virtual Status Tick() { return Status::Success; }
    virtual void SetAgent(AIAgent* value) { agent = value; }

    const std::string& Name() const override { return itemName; }
    AIAgent& Agent() const { return *agent; }
    AIState* OwnerState() const { return ownerState; }
    void SetOwnerState(AIState* value) { ownerState = value; }

protected:
    AISequenceItem() = default;
    /// Logs that the NPC has none.
    Ref<Character> GetCharacter() const;

private:
    std::string itemName;
    AIAgent* agent = nullptr; // they live as long as the kernel
    AIState* ownerState = nullptr;
};

/// A step that may take several frames.
class AITask : public AISequenceItem {
    TYPE(AITask, AISequenceItem)
public:
    /// It goes on after event states have had their turn.
    virtual void Resume() {}

protected:
    AITask() = default;
};

/// Watches while the task behind it runs. As long as it is active its event state runs in place of the task.
class AIEvent : public AISequenceItem {
    TYPE(AIEvent, AISequenceItem)
    static void Describe(TypeBuilder<AIEvent>& type);

public:
    virtual bool CheckIsActive() { return false; }
    /// The same, turned round where the event is authored so.
    virtual bool Evaluate() { return CheckIsActive(); }
    Status Tick() override { return Evaluate() ? Status::Success : Status::Failed; }

    int StateId() const { return stateId; }
    AIEventState* EventState() const { return eventState; }
    void SetEventState(AIEventState* value) { eventState = value; }

private:
    int stateId = 0;
    AIEventState* eventState = nullptr;
};

}
