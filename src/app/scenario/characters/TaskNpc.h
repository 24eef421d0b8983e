#pragma once

#include "app/scenario/scene/SceneContent.h"
#include "dialogue/DialogEvents.h"
#include "foundation/logging/Log.h"
#include "npc/NpcEvents.h"

namespace merivo {

class AIAgent;
class AITaskCallbackEventMessage;
class Dialog;
class EyesAndHead;
class Expressions;
class NPCNavigator;
class PointerData;

/// Where characters choose their next way, and where they leave.
class AdvanceNavNode final : public NavigationNode, public IScenePoint {
    TYPE(AdvanceNavNode, NavigationNode)
    static void Describe(TypeBuilder<AdvanceNavNode>& type);

public:
    /// What one may face there; one of several by chance.
    Ref<SceneObject> FocusPoint() const;
    bool IsExitForAnyNpc() const { return isCustomerExit || isCollegeExit || isManagerExit; }
    bool IsExitForNpcType(CharacterType type) const;
    bool IsRandom() const { return isRandom; }

private:
    bool isRandom = true;
    std::vector<Ref<SceneObject>> focusPoints;
    bool isCustomerExit = false, isCollegeExit = false, isManagerExit = false;
};

/// A customer or colleague as a task: comes, waits to be talked with, and is done when the talk has ended.
class TaskNpc final : public Component, public ITask {
    TYPE(TaskNpc, Component)
    static void Describe(TypeBuilder<TaskNpc>& type);

public:
    const std::string& Identifier() const override;
    TaskState CurrentState() const override { return state; }
    void SetCurrentState(TaskState value) override { state = value; }
    int PriorityLevel() const override { return priorityLevel; }
    Ref<SceneObject> GetSceneObject() const override { return &Host(); }
    const std::string& OnClickedScoreDefinition() const override { return onClickedScoreDefinition; }
    void SetOnClickedScoreDefinition(std::string id) override { onClickedScoreDefinition = std::move(id); }
    /// At one of the places for its type.
    void Spawn() override;
    void DeSpawn() override;

    CharacterType GetCharacterType() const { return characterType; }
    const Ref<AIAgent>& AiAgent() const { return agent; }
    const Ref<NPCNavigator>& NpcNavigator() const { return navigator; }
    const Ref<Character>& GetCharacter() const { return character; }
    void SetAiAgent(const Ref<AIAgent>& value) { agent = value; }
    void SetNpcNavigator(const Ref<NPCNavigator>& value) { navigator = value; }
    void SetCharacter(const Ref<Character>& value) { character = value; }

    /// Begins the talk that it has to offer.
    void StartTask();
    void FinishTask(bool successfully);
    void SetDialogue(const std::string& dialogueName);
    void SetDialog(const Ref<Dialog>& dialog);
    void EnableNavigation(bool enable);
    /// Whatever the case of the names.
    bool IsPartOfContext(const DialogContext& context) const;

protected:
    void Created() override;
    void Destroyed() override;

private:
    bool HasSomethingToSay() const;
    /// A tap on somebody who only stands in the way is for whoever is behind them.
    void PassOn(const Ref<PointerData>& tap);
    void HandleCallback(const AITaskCallbackEventMessage& message);
    void HandleExit(const NpcEvent::AiNavigationExit& message);
    void HandleDialogStart(const DialogEvent::Start& message);
    void HandleDialogEnd(const DialogEvent::End& message);
    void StayForOwnTalk();
    void Greet();
    void Smile();
    void LookAtPlayer();
    void GoTo(const AdvanceNavNode& node);
    void GoToExit();
    void GoToRandomNode();
    /// By its alias.
    void GoToNode(const std::string& name);
    void Write(DebugLevel level, const std::string& line) const;
    std::string Message(const std::string& text) const { return Log::Message(this, text); }

    DebugLevel debugFilter = DebugLevel::Info;
    int priorityLevel = 0;
    CharacterType characterType = CharacterType::Customer;
    std::string eyeContactScoreID = "Eyecontact", dialogName, onClickedScoreDefinition;
    TaskState state = TaskState::Inactive;
    bool keepsOwnTalk = false; ///< in a quiz, where they talk, too; what they wait for is still to come
    Ref<AIAgent> agent;
    Ref<NPCNavigator> navigator;
    Ref<Character> character;
    Ref<EyesAndHead> eyes;
    Ref<Expressions> expressions;
};

/// Stands for somebody who isn't in the scene yet.
class TaskNpcProxy final : public Object, public ITask {
    TYPE(TaskNpcProxy, Object)
    static void Describe(TypeBuilder<TaskNpcProxy>& type);

public:
    explicit TaskNpcProxy(std::string identifier) : identifier(std::move(identifier)) {}

    const std::string& Identifier() const override { return identifier; }
    /// Who is on the way counts as there.
    TaskState CurrentState() const override {
        return npc ? npc->CurrentState() : isWanted ? TaskState::Ready : TaskState::Inactive;
    }
    void SetCurrentState(TaskState value) override {
        if (npc) npc->SetCurrentState(value);
    }
    int PriorityLevel() const override { return 0; }
    Ref<SceneObject> GetSceneObject() const override { return npc ? npc->GetSceneObject() : nullptr; }
    const std::string& OnClickedScoreDefinition() const override { return onClickedScoreDefinition; }
    void SetOnClickedScoreDefinition(std::string id) override { onClickedScoreDefinition = std::move(id); }
    void Spawn() override { Spawn({}); }
    void DeSpawn() override;

    /// The same, and tells of it once somebody is there.
    void Spawn(Action<TaskNpc&> welcome);

    const Ref<TaskNpc>& GetTaskNpc() const { return npc; }

private:
    std::string identifier, onClickedScoreDefinition;
    Ref<TaskNpc> npc;
    Action<TaskNpc&> welcome;
    /// Whoever is called off on the way goes again on arrival, unless wanted once more by then.
    bool isComing = false, isWanted = false;
};

}
