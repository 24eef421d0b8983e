/*
 * Declares each step as a task whose parameters are fields, registered by Describe and readable
 * through getters. Two bases hold what several steps share: a tag, and the name of a pointer with
 * its lookup. Steps that finish at once override Tick, or Enter if they need no status of their
 * own. Only the dialogue step keeps state between ticks, which its Enter resets.
 */
#pragma once

#include "dialogue/DialogEvents.h"
#include "model/PropertyBag.h"
#include "npc/behaviour/AISequenceItem.h"

// Steps that change what an NPC is, shows and says.

namespace merivo {

class IDialogParticipant;
class MouseCursorAsset;

// Registers the tag for both subclasses, so they need no Describe of their own.
class AITagTask : public AITask {
    TYPE(AITagTask, AITask)
    static void Describe(TypeBuilder<AITagTask>& type) { type.Field("Tag", &AITagTask::tag); }

public:
    const std::string& Tag() const { return tag; }

protected:
    // Protected, because only the subclasses give the tag a meaning.
    AITagTask() = default;
    std::string tag;
};

class AITaskAddTag final : public AITagTask {
    TYPE(AITaskAddTag, AITagTask)
public:
    Status Tick() override;
};

class AITaskRemoveTag final : public AITagTask {
    TYPE(AITaskRemoveTag, AITagTask)
public:
    Status Tick() override;
};

/// As a truth value, a number or a text, whatever the value reads as.
class AITaskSetProperty final : public AITask {
    TYPE(AITaskSetProperty, AITask)
    static void Describe(TypeBuilder<AITaskSetProperty>& type);

public:
    Status Tick() override;
    GamePropertyType PropertyType() const { return propertyType; }
    const std::string& Property() const { return property; }
    const std::string& Value() const { return value; }

private:
    // Applies when the document names no type, so a plain property goes to the character.
    GamePropertyType propertyType = GamePropertyType::Character;
    // The value stays a text until Tick, which chooses its type each time it runs.
    std::string property, value;
};

/// Calculates with a property of the NPC. Texts can only be added.
class AITaskManipulateProperty final : public AITask {
    TYPE(AITaskManipulateProperty, AITask)
    static void Describe(TypeBuilder<AITaskManipulateProperty>& type);

public:
    Status Tick() override;
    const std::string& Property() const { return property; }
    const std::string& Operator() const { return operation; }
    const std::string& Value() const { return value; }

private:
    // The operator is one of "+", "-", "*" and "/", compared as text when the step runs.
    std::string property, operation, value;
};

/// "Up" or "Down".
class AITaskModifyMindset final : public AITask {
    TYPE(AITaskModifyMindset, AITask)
    static void Describe(TypeBuilder<AITaskModifyMindset>& type);

public:
    Status Tick() override;
    const std::string& Mindset() const { return mindset; }
    const std::string& Value() const { return value; }

private:
    // Compared exactly, with upper and lower case: "Mood" is the one mindset that has an effect.
    std::string mindset, value;
};

/// Gives points, which show at the NPC's head.
class AITaskModifyScore final : public AITask {
    TYPE(AITaskModifyScore, AITask)
    static void Describe(TypeBuilder<AITaskModifyScore>& type);

public:
    Status Tick() override;
    int Value() const { return value; }
    const std::string& ScoreName() const { return scoreName; }
    bool ShowCombatText() const { return showCombatText; }

private:
    // Used to make up a definition when the score name has none.
    int value = 0;
    std::string scoreName;
    bool showCombatText = false;
};

// Publishes a feedback message once and doesn't wait for it to be shown or closed.
class AITaskShowInfo final : public AITask {
    TYPE(AITaskShowInfo, AITask)
    static void Describe(TypeBuilder<AITaskShowInfo>& type);

public:
    Status Tick() override;
    float Time() const { return time; }
    const std::string& Text() const { return text; }

private:
    float time = 0;
    // Goes through Texts::Get before it becomes the body of the message.
    std::string text;
};

/// Runs until the NPC has talked with the player.
class AITaskStartDialog final : public AITask {
    TYPE(AITaskStartDialog, AITask)
    static void Describe(TypeBuilder<AITaskStartDialog>& type);

public:
    void Enter() override;
    Status Tick() override;
    void Exit() override;
    bool PauseExistingDialog() const { return pauseExistingDialog; }

private:
    // Called from Enter directly or later from a callback, but needs a participant in either case.
    void Begin();
    void HandleEnd(const DialogEvent::End& message);
    void HandlePause(const DialogEvent::Pause& message);

    // If false, a running dialogue doesn't delay the start; a busy learner still does.
    bool pauseExistingDialog = false;
    // Read by Tick in this order. Waiting hides the other two, and isCompleted counts only once
    // isStarted is true.
    bool isWaitingForPause = false, isStarted = false, isCompleted = false;
    // Counts the runs that had to wait and is never set back, so that an old callback can tell it
    // is out of date.
    int run = 0;
    // Looked up anew by each Enter.
    Ref<IDialogParticipant> participant;
    Ref<DialogContext> dialogContext; ///< of the conversation that it waits for
};

// Switches the agent to the named dialogue on entering; no conversation is started by this step.
class AITaskEnableDialog final : public AITask {
    TYPE(AITaskEnableDialog, AITask)
    static void Describe(TypeBuilder<AITaskEnableDialog>& type);

public:
    void Enter() override;
    const std::string& DialogName() const { return dialogName; }

private:
    std::string dialogName;
};

// Needs no name, since it switches off whatever dialogue the agent has enabled.
class AITaskDisableDialog final : public AITask {
    TYPE(AITaskDisableDialog, AITask)
public:
    void Enter() override;
};

// Keeps the name rather than the cursor, which is looked up when a subclass runs.
class AIPointerTask : public AITask {
    TYPE(AIPointerTask, AITask)
    static void Describe(TypeBuilder<AIPointerTask>& type);

public:
    const std::string& MousePointer() const { return mousePointer; }

protected:
    AIPointerTask() = default;
    // Empty if no cursor goes by this name; the three subclasses each decide what happens then.
    Ref<MouseCursorAsset> Cursor() const;
    std::string mousePointer;
};

// Pushes without naming its state, so leaving the state isn't tied to this change.
class AITaskChangeMousePointer final : public AIPointerTask {
    TYPE(AITaskChangeMousePointer, AIPointerTask)
public:
    Status Tick() override;
};

// Does nothing if the cursor isn't found, but still succeeds.
class AITaskPushMousePointer final : public AIPointerTask {
    TYPE(AITaskPushMousePointer, AIPointerTask)
public:
    Status Tick() override;
};

// Finds its cursor by name again, so it needs the same name as the push it undoes.
class AITaskPopMousePointer final : public AIPointerTask {
    TYPE(AITaskPopMousePointer, AIPointerTask)
public:
    Status Tick() override;
};

class AITaskSetCharacterIcon final : public AITask {
    TYPE(AITaskSetCharacterIcon, AITask)
    static void Describe(TypeBuilder<AITaskSetCharacterIcon>& type);

public:
    void Enter() override;
    const std::string& Icon() const { return icon; }
    bool Show() const { return show; }

private:
    std::string icon;
    // Handed to ShowIcon along with the icon, so one kind of step serves both to show and to hide.
    bool show = false;
};

/// An NPC that is switched off does nothing by itself any more.
class AITaskSetActive final : public AITask {
    TYPE(AITaskSetActive, AITask)
    static void Describe(TypeBuilder<AITaskSetActive>& type);

public:
    Status Tick() override;
    bool IsActive() const { return isActive; }

private:
    // A step whose document leaves this out therefore switches the NPC off.
    bool isActive = false;
};

/// At the player.
class AITaskStartLookAt final : public AITask {
    TYPE(AITaskStartLookAt, AITask)
public:
    Status Tick() override;
};

// Has no target of its own and ends whatever look the agent has begun.
class AITaskStopLookAt final : public AITask {
    TYPE(AITaskStopLookAt, AITask)
public:
    Status Tick() override;
};

}
