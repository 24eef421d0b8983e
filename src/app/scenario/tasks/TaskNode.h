/*
 * Answers the task interface for something fixed in the scene and leaves to subclasses what
 * happens once it is started. `Spawn` and `DeSpawn` also update what the learner sees, whereas
 * `SetCurrentState` writes the state alone.
 */
#pragma once

#include "app/scenario/tasks/Task.h"
#include "app/scenario/tasks/TaskPin.h"
#include "binding/ObservableComponent.h"

namespace merivo {

class Particles;
class PointerInteractable;

/// A task at a fixed place of the scene. A pin marks it while it waits for the learner's tap.
class TaskNode : public ObservableComponent, public ITask {
    TYPE(TaskNode, ObservableComponent)
    static void Describe(TypeBuilder<TaskNode>& type);

public:
    const std::string& Identifier() const override { return identifier; }
    TaskState CurrentState() const override { return state; }
    // Enough for a refill, which turns Finished into Inactive: the pin is hidden in both states.
    void SetCurrentState(TaskState value) override { state = value; }
    int PriorityLevel() const override { return priorityLevel; }
    Ref<SceneObject> GetSceneObject() const override { return &Host(); }
    const std::string& OnClickedScoreDefinition() const override { return onClickedScoreDefinition; }
    void SetOnClickedScoreDefinition(std::string id) override { onClickedScoreDefinition = std::move(id); }
    void Spawn() override { Change(TaskState::Ready); }
    void DeSpawn() override { Change(TaskState::Inactive); }

    Ref<Sprite> TaskIcon() const { return taskIcon; }
    void SetTaskIcon(Ref<Sprite> value);
    const Ref<TaskPin>& Pin() const { return pin; }
    // Replaces only the reference. The new pin is neither shown nor hidden until the visibility is
    // next applied.
    void SetPin(const Ref<TaskPin>& value) { pin = value; }

    /// The tap. Nothing while people talk.
    void StartTask();
    void FinishTask(bool successfully);
    void ResetTask();
    void OnResetSimulation() { ResetTask(); }
    /// Comes or goes, to see how that looks.
    void TestAnimation();

protected:
    void Created() override;
    void Started() override;
    void OnDestroyed() override;
    // Called by `StartTask` when the state is already Playing.
    virtual void OnTaskStarted() = 0;

private:
    void Change(TaskState value);
    void UpdateVisibility();
    void SetVisible(bool visible);

    std::string identifier, onClickedScoreDefinition;
    Ref<Sprite> taskIcon;
    int priorityLevel = 1;
    TaskState state = TaskState::Inactive;
    // What `SetVisible` was last asked for, even if there was no pin yet. It starts as shown,
    // which is why `Started` applies the visibility without comparing.
    bool isHidden = false;
    Ref<TaskPin> pin;
    Ref<PointerInteractable> pointerInteractable;
    std::vector<Ref<Particles>> particles;
};

}
