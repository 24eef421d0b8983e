#pragma once

#include "npc/behaviour/AIAgent.h"

// Steps that take an NPC somewhere.

namespace merivo {

class QueueNavigationNode;

class AINodeTask : public AITask {
    TYPE(AINodeTask, AITask)
    static void Describe(TypeBuilder<AINodeTask>& type);

public:
    /// Its alias.
    const std::string& NavigationNode() const { return navigationNode; }

protected:
    AINodeTask() = default;
    /// The queue of this alias that the NPC stands in.
    Ref<QueueNavigationNode> FindOwnQueue() const;

    std::string navigationNode;
};

/// "player", or the alias of a node that has room.
class AITaskSetNavigationTarget final : public AINodeTask {
    TYPE(AITaskSetNavigationTarget, AINodeTask)
    static void Describe(TypeBuilder<AITaskSetNavigationTarget>& type);

public:
    Status Tick() override;
    bool Align() const { return align; }

private:
    bool align = false;
};

/// Goes there, after the player too.
class AITaskMoveToTarget final : public AITask {
    TYPE(AITaskMoveToTarget, AITask)
    static void Describe(TypeBuilder<AITaskMoveToTarget>& type);

public:
    void Enter() override;
    void Resume() override;
    Status Tick() override;
    float MinStopDistance() const { return minStopDistance; }
    float MaxStopDistance() const { return maxStopDistance; }
    bool Precise() const { return precise; }

private:
    bool HasArrived(Vector3 goal) const;

    float minStopDistance = 0, maxStopDistance = 0;
    bool precise = false;
    float stopDistance = 0;
    AIAgent::NavigationTarget target; ///< the one that was set when it began
};

/// Joins a queue, and is done when the NPC is the first in it.
class AITaskEnterQueueAtNode final : public AINodeTask {
    TYPE(AITaskEnterQueueAtNode, AINodeTask)
    static void Describe(TypeBuilder<AITaskEnterQueueAtNode>& type);

public:
    void Enter() override;
    void Resume() override { Agent().MoveToNavigationTarget(); }
    Status Tick() override;

private:
    /// False while the NPC still turns.
    bool FacesAlongQueue();

    Ref<QueueNavigationNode> queue;
    double plannedAt = 0;
};

class AITaskExitQueueFromNode final : public AINodeTask {
    TYPE(AITaskExitQueueFromNode, AINodeTask)
public:
    void Enter() override;
};

}
