#pragma once

#include "npc/behaviour/AISequenceItem.h"

namespace merivo {

class AIKernel;
class AIState;

/// A way out of a state, and what follows.
class AIStateExit : public Object {
    TYPE(AIStateExit, Object)
    static void Describe(TypeBuilder<AIStateExit>& type);

public:
    static constexpr std::string_view Success = "Success", Failure = "Failure";

    virtual void SetAgent(AIAgent& value) { agent = &value; }
    const std::string& Name() const override { return exitName; }
    const std::vector<int>& StateIds() const { return stateIds; }
    AIState* OwnerState() const { return ownerState; }
    const std::vector<AIState*>& NextStates() const { return nextStates; }
    AIAgent& Agent() const { return *agent; }

private:
    friend class AIState;
    std::string exitName;
    std::vector<int> stateIds;
    std::vector<AIState*> nextStates;
    AIState* ownerState = nullptr;
    AIAgent* agent = nullptr;
};

/// Its name is a test that the state understands.
class AIStateExitCondition final : public AIStateExit {
    TYPE(AIStateExitCondition, AIStateExit)
};

/// Taken when the agent fires an event, whatever the state is doing.
class AIStateExitEvent final : public AIStateExit {
    TYPE(AIStateExitEvent, AIStateExit)
    static void Describe(TypeBuilder<AIStateExitEvent>& type);

public:
    void SetAgent(AIAgent& value) override;
    void EventFired(std::string);
    const std::string& EventName() const { return eventName; }

private:
    std::string eventName;
};

/// One of the things that an NPC can be doing. Its main sequence is a row of steps, each a task with the events that
/// watch while it runs.
class AIState : public Object {
    TYPE(AIState, Object)
    static void Describe(TypeBuilder<AIState>& type);

public:
    using Items = std::vector<Ref<AISequenceItem>>;

    virtual void SetAgent(AIAgent& value);
    virtual void Yield() {}
    virtual void Enter();
    virtual void Exit();
    virtual void Tick();
    /// The first exit of this name.
    virtual void ExitState(std::string_view name);
    virtual void ProgressState();
    /// The kernel goes there before its next tick.
    void TransitionTo(const std::vector<AIState*>& states);
    void TransitionTo(AIState* state) { TransitionTo(std::vector{state}); }
    /// After a pause the present task takes its work up again, or those that run in its place.
    void ResumeTask();

    /// Links the numbers of the document to the states of the kernel.
    void ResolveAfterLoading(AIKernel& kernel);

    bool IsRootState() const { return isRootState; }
    const std::string& Name() const override { return stateName; }
    int Id() const { return id; }
    AIAgent& Agent() const { return *agent; }
    AIKernel& Kernel() const { return *kernel; }
    const Items& SequenceEnter() const { return sequenceEnter; }
    const Items& Sequence() const { return sequence; }
    const Items& SequenceExit() const { return sequenceExit; }
    const std::vector<Ref<AIStateExit>>& Exits() const { return exits; }

    bool WantsStateChange() const { return wantsStateChange; }
    const std::vector<AIState*>& NextStates() const { return nextStates; }
    AITask* CurrentSequenceTask() const { return currentTask; }
    const std::vector<AIEvent*>& CurrentSequenceEvents() const { return currentEvents; }
    const std::vector<AIEventState*>& CurrentEventStates() const { return currentEventStates; }
    std::string DebugText() const;

protected:
    void ForgetTransition();
    /// Whatever its parts wait for ends with them.
    void Free() override;

private:
    struct Turn;
    static void RunAtOnce(const Items& items);
    void UpdateEventStates();
    bool TickEventStates();
    void ExitEventStates();

    bool isRootState = false;
    std::string stateName;
    int id = 0;
    Items sequenceEnter, sequence, sequenceExit;
    std::vector<Ref<AIStateExit>> exits;

    AIAgent* agent = nullptr;
    AIKernel* kernel = nullptr;
    std::vector<AIState*> nextStates;
    bool wantsStateChange = false;
    AITask* currentTask = nullptr;
    std::vector<AIEvent*> currentEvents;
    std::vector<AIEventState*> currentEventStates;
    int currentSequenceIndex = -1;
    bool isTicking = false;
};

/// Runs while an event of another state is active.
class AIEventState final : public AIState {
    TYPE(AIEventState, AIState)
public:
    void Yield() override { hasYielded = true; }
    void Enter() override {
        AIState::Enter();
        hasYielded = false;
    }
    bool Yielded() const { return hasYielded; }
    bool TakeYield() { return std::exchange(hasYielded, false); }

private:
    bool hasYielded = false;
};

}
