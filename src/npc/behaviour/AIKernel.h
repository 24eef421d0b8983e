#pragma once

#include "engine/promises/Promise.h"
#include "model/records/ResourceData.h"
#include "npc/behaviour/AIState.h"

namespace merivo {

/// The behaviour of one NPC: states, several of which may run at once, and the ways between them.
class AIKernel : public ResourceData {
    TYPE(AIKernel, ResourceData)
    static void Describe(TypeBuilder<AIKernel>& type);

public:
    AIKernel() = default;
    ~AIKernel() override { End(); }
    /// Throws when a document can't be read.
    static Ref<AIKernel> Read(const std::string& xml);
    static void Resolve(AIKernel& kernel) { kernel.ResolveAfterLoading(); }
    /// Links the states, whose document knows them by numbers. Once.
    void ResolveAfterLoading();

    /// Once, since the exits begin to listen.
    void SetAgent(AIAgent& value);
    /// Before it starts.
    virtual void InitializeKernel() {}
    void StartKernel();
    bool IsStarted() const { return isStarted; }
    /// Once a frame.
    void Tick();
    void PauseKernel() { isPaused = true; }
    /// What its tasks were doing goes on.
    void ResumeKernel();
    bool IsPaused() const { return isPaused; }
    /// The next tick leaves all others.
    void StopOtherStates(AIState& excludedState) { exclusiveState = &excludedState; }
    /// Its NPC is gone: whatever its steps wait for ends.
    void End();

    const std::string& Name() const { return kernelName; }
    /// None until it is bound.
    AIAgent* Agent() const { return agent.Get(); }
    const std::vector<Ref<AIState>>& AllStates() const { return allStates; }
    const std::vector<AIState*>& RunningStates() const { return runningStates; }
    /// The first with this id; none when there is no such.
    AIState* GetState(int id) const;
    std::string DebugText() const;

private:
    void LeaveOtherStates();

    std::string kernelName;
    std::vector<Ref<AIState>> allStates;
    Ref<AIAgent> agent; // its states go through it as long as anybody holds them
    std::vector<AIState*> runningStates;
    AIState* exclusiveState = nullptr;
    bool isPaused = false, isStarted = false, isResolved = false;
};

/// The behaviours of the content. Each NPC gets objects of its own.
class AIKernels {
public:
    static constexpr std::string_view ConsumerId = "09912748-7CBD-4854-B06D-C7BB4B0B23CC";

    /// Takes the kernels of a document in place of all before. One that can't be read is left out; rejected when none
    /// can.
    static Promise<> InitializeAIKernels(const std::string& xmlSerializedKernels);
    /// The same; what is wrong is only logged.
    static void LoadKernels(const std::string& kernelsXmlString);
    // None, with a line in the log.
    static Ref<AIKernel> Get(const std::string& kernelName);
    static Ref<AIKernel> TryGetByResourceId(const std::string& resourceId);
};

}
