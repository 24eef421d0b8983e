#pragma once

#include "engine/scene/SceneObject.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

enum class TaskState {
    Inactive = 0, ///< not in play
    Ready = 1,    ///< waits for the learner
    Playing = 2,  ///< the learner is at it
    Finished = 3
};

/// Something in the scene that the learner deals with: a customer, a spill, a place with a quiz.
class ITask {
    INTERFACE(ITask)
    /// By which flows choose tasks.
    virtual const std::string& Identifier() const = 0;
    virtual TaskState CurrentState() const = 0;
    /// Nothing else changes.
    virtual void SetCurrentState(TaskState value) = 0;
    /// Higher ones are found first.
    virtual int PriorityLevel() const = 0;
    /// None when it has no place in the scene.
    virtual Ref<SceneObject> GetSceneObject() const = 0;
    /// Given for clearing it with a click.
    virtual const std::string& OnClickedScoreDefinition() const = 0;
    virtual void SetOnClickedScoreDefinition(std::string id) = 0;
    /// Brings it into play.
    virtual void Spawn() = 0;
    virtual void DeSpawn() = 0;
};

class TaskEvent : public EventMessage {
    TYPE(TaskEvent, EventMessage)
public:
    explicit TaskEvent(Ref<ITask> task) : task(std::move(task)) {}
    const Ref<ITask>& Task() const { return task; }

    class Ended;

private:
    Ref<ITask> task;
};

class TaskEvent::Ended final : public TaskEvent {
    TYPE(Ended, TaskEvent)
public:
    Ended(Ref<ITask> task, bool successful) : TaskEvent(std::move(task)), successful(successful) {}
    const bool successful;
};

}
