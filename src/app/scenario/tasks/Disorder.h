#pragma once

#include "app/scenario/tasks/Task.h"
#include "engine/events/Event.h"
#include "foundation/logging/Log.h"

namespace merivo {

class CharacterIcons;
class PointerInteractable;
class TwoStateObject;

/// Something out of order that one tap clears away: a spill, a box in the way. It may have a sign that says so, as
/// people do who want to talk.
class Disorder final : public Component, public ITask {
    TYPE(Disorder, Component)
    static void Describe(TypeBuilder<Disorder>& type);

public:
    const std::string& Identifier() const override { return identifier; }
    TaskState CurrentState() const override { return state; }
    void SetCurrentState(TaskState value) override;
    int PriorityLevel() const override { return priorityLevel; }
    Ref<SceneObject> GetSceneObject() const override { return &Host(); }
    const std::string& OnClickedScoreDefinition() const override { return onClickedScoreDefinition; }
    void SetOnClickedScoreDefinition(std::string id) override { onClickedScoreDefinition = std::move(id); }
    void Spawn() override;
    void DeSpawn() override;

    void HandleClicked();
    void StartTask();
    void FinishTask(bool successfully);
    void ResetTask();

protected:
    void Created() override;
    void Started() override;
    void Update() override { ShowSign(); }
    void Destroyed() override;

private:
    /// While a tap clears it: between the answers of a talk, the sign would look like one of them.
    void ShowSign();
    void GiveScore();

    DebugLevel debugFilter = DebugLevel::Warning;
    std::string identifier;
    int priorityLevel = 1;
    Event<> onSpawned, onInteractionStart, onCleanedSuccess, onCleanedFailure;
    TaskState state = TaskState::Inactive;
    std::string onClickedScoreDefinition;
    Ref<TwoStateObject> twoStateObject;
    Ref<PointerInteractable> interactable;
    Ref<CharacterIcons> icons;
    bool hasSign = false;
};

}
