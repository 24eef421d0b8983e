/*
 * Carries out the steps that act on an NPC and its player: tags, properties, mood, points,
 * messages, dialogue, pointer, icon and gaze. Most do their work in one Tick and report Success; a
 * few do it in Enter and leave Tick to the base class. Only the dialogue step lasts: Enter
 * subscribes to the event bus and starts or queues a conversation, the handlers set flags, Tick
 * turns the flags into a status, and Exit unsubscribes. The Describe methods register the fields
 * under the quoted names.
 */
#include "npc/behaviour/tasks/CharacterTasks.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/DialogSelector.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "model/notifications/FeedbackEventMessage.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/behaviour/AIConditions.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterIcons.h"
#include "services/texts/Texts.h"
#include "world/cursor/MouseCursor.h"

namespace merivo {

// An agent without a character has no tags to change. The step succeeds all the same, so the
// sequence goes on.
AISequenceItem::Status AITaskAddTag::Tick() {
    if (auto character = GetCharacter()) character->Tags().Add(tag);
    return Status::Success;
}

AISequenceItem::Status AITaskRemoveTag::Tick() {
    if (auto character = GetCharacter()) character->Tags().Remove(tag);
    return Status::Success;
}

void AITaskSetProperty::Describe(TypeBuilder<AITaskSetProperty>& type) {
    type.Field("PropertyType", &AITaskSetProperty::propertyType)
        .Field("Property", &AITaskSetProperty::property)
        .Field("Value", &AITaskSetProperty::value);
}

// The text decides the type, tried in this order: truth value, number, text. "TRUE" is stored as
// true, "2.5" as a number and "blue" as it stands, so a text that reads as a number can't be
// stored as text here.
AISequenceItem::Status AITaskSetProperty::Tick() {
    bool isTrue = EqualsIgnoringCase(value, "true");
    if (isTrue || EqualsIgnoringCase(value, "false")) Agent().SetProperty(propertyType, property, isTrue);
    else if (auto number = ReadNumber(value)) Agent().SetProperty(propertyType, property, *number);
    else Agent().SetProperty(propertyType, property, value);
    return Status::Success;
}

void AITaskManipulateProperty::Describe(TypeBuilder<AITaskManipulateProperty>& type) {
    type.Field("Property", &AITaskManipulateProperty::property)
        .Field("Operator", &AITaskManipulateProperty::operation)
        .Field("Value", &AITaskManipulateProperty::value);
}

// With a property of 6 and the value "2", the operators give 8, 4, 12 and 3. An unknown operator,
// or a text value with anything but "+", changes nothing and still reports Success.
AISequenceItem::Status AITaskManipulateProperty::Tick() {
    auto& properties = Agent().Properties();
    if (auto number = ReadNumber(value)) {
        // Needed for "*" and "/" alone, because the bag can only add to a property by itself.
        float present = properties.GetFloat(property);
        if (operation == "+") properties.ModifyProperty(property, *number);
        if (operation == "-") properties.ModifyProperty(property, -*number);
        if (operation == "*") properties.SetProperty(property, present * *number);
        if (operation == "/") properties.SetProperty(property, present / *number);
    } else if (operation == "+") properties.ModifyProperty(property, value);
    return Status::Success;
}

void AITaskModifyMindset::Describe(TypeBuilder<AITaskModifyMindset>& type) {
    type.Field("Mindset", &AITaskModifyMindset::mindset).Field("Value", &AITaskModifyMindset::value);
}

// Reacts to "Mood" alone. Any value other than exactly "Up", even "up" or an empty one, counts as
// down.
AISequenceItem::Status AITaskModifyMindset::Tick() {
    if (auto character = GetCharacter(); character && mindset == "Mood")
        character->ProcessTag(value == "Up" ? NpcTags::MoodUp : NpcTags::MoodDown);
    return Status::Success;
}

void AITaskModifyScore::Describe(TypeBuilder<AITaskModifyScore>& type) {
    type.Field("Value", &AITaskModifyScore::value)
        .Field("ScoreName", &AITaskModifyScore::scoreName)
        .Field("ShowCombatText", &AITaskModifyScore::showCombatText);
}

// The step's own value matters only if no definition has this score name; otherwise the definition
// found makes the event.
AISequenceItem::Status AITaskModifyScore::Tick() {
    auto character = GetCharacter();
    // An NPC without a character or a head shows the points at its host object instead.
    auto place = character && character->Head() ? character->Head() : Ref<SceneObject>(&Agent().Host());
    auto definition = ScoringDefinition::TryGet(scoreName);
    if (!definition) definition = New<ScoringDefinition>(scoreName, scoreName, scoreName, value);
    EventBus::Publish(definition->CreateEvent(EventLocation::World(place->Position())));
    return Status::Success;
}

void AITaskShowInfo::Describe(TypeBuilder<AITaskShowInfo>& type) {
    type.Field("Time", &AITaskShowInfo::time).Field("Text", &AITaskShowInfo::text);
}

AISequenceItem::Status AITaskShowInfo::Tick() {
    auto message = New<FeedbackEventMessage>();
    message->body = Texts::Get(text);
    EventBus::Publish(message);
    return Status::Success;
}

void AITaskStartDialog::Describe(TypeBuilder<AITaskStartDialog>& type) {
    type.Field("PauseExistingDialog", &AITaskStartDialog::pauseExistingDialog)
        .Refers(&AITaskStartDialog::participant)
        .Refers(&AITaskStartDialog::dialogContext);
}

// Begins at once unless the learner is busy, or a dialogue is running that this step has to pause.
// The flags are cleared first because the same task object can be entered again. Without a
// participant nothing is subscribed and isStarted stays false, so Tick reports Failed.
void AITaskStartDialog::Enter() {
    isWaitingForPause = isStarted = isCompleted = false;
    participant = Agent().GetComponent<IDialogParticipant>();
    if (!participant) return Console::Error("Missing required component: IDialogParticipant", &Agent());
    MouseCursor::ResetCursor();
    // Subscribed before Begin, so that an end or a pause arriving while the dialogue starts is
    // heard too.
    EventBus::Subscribe(Bind<&AITaskStartDialog::HandleEnd>(this));
    EventBus::Subscribe(Bind<&AITaskStartDialog::HandlePause>(this));
    auto manager = DialogManager::Instance();
    const bool isBusy = DialogManager::IsLearnerBusy();
    if (!isBusy && (!pauseExistingDialog || !manager->IsInDialog())) return Begin();
    isWaitingForPause = true;
    // The callback can outlive this run. If run 1 is left while waiting and run 2 waits in its
    // turn, the late callback of run 1 finds run at 2 and does nothing. A pause that fails calls
    // it as well, so the task doesn't wait for ever.
    auto begin = [this, thisRun = ++run] {
        if (isWaitingForPause && run == thisRun) Begin();
    };
    if (isBusy) {
        Execute::OnCondition([] { return !DialogManager::IsLearnerBusy(); }, Bind(this, begin));
        return;
    }
    // It stands still after its present line, and only then can another one begin.
    manager->PauseDialog().Then(this, begin, [begin](const std::exception_ptr&) { begin(); });
}

// Takes up the participant's open conversation if there is one, otherwise lets the selector
// choose. A failure isn't reported from here but by the next Tick, through isStarted.
void AITaskStartDialog::Begin() {
    isWaitingForPause = false;
    auto manager = DialogManager::Instance();
    dialogContext = participant->GetDialogContext();
    if (dialogContext) {
        manager->Controller()->Resume(dialogContext);
        isStarted = !dialogContext->IsPaused();
    } else {
        isStarted = manager->Selector()->SelectDialogFor(participant);
        // Read only after the selection, which is what may give the controller a new conversation
        // to wait for.
        dialogContext = manager->Controller()->GetDialogContext();
        if (!dialogContext) isCompleted = true; // it was over at once
    }
    if (!isStarted) Console::Warning("Could not start a dialog with " + participant->Archetype());
}

void AITaskStartDialog::HandleEnd(const DialogEvent::End& message) {
    // Whoever has the last word.
    if (message.GetDialogContext() == dialogContext) isCompleted = true;
}

// Passes the pause on as an event of the agent, so that a state can react to it, for example with
// an exit event of that name. The task itself goes on.
void AITaskStartDialog::HandlePause(const DialogEvent::Pause& message) {
    if (message.GetDialogContext()->CurrentParticipant() == participant) Agent().FireEvent("PauseDialog");
}

AISequenceItem::Status AITaskStartDialog::Tick() {
    // Must come first: during the wait isStarted is still false and would read as a failure.
    if (isWaitingForPause) return Status::InProgress;
    if (!isStarted) return Status::Failed;
    return isCompleted ? Status::Success : Status::InProgress;
}

void AITaskStartDialog::Exit() {
    // Disarms a callback that is still pending, which would otherwise begin a dialogue after the
    // state has moved on.
    isWaitingForPause = false;
    MouseCursor::ResetCursor();
    EventBus::Unsubscribe(Bind<&AITaskStartDialog::HandleEnd>(this));
    EventBus::Unsubscribe(Bind<&AITaskStartDialog::HandlePause>(this));
}

void AITaskEnableDialog::Describe(TypeBuilder<AITaskEnableDialog>& type) {
    type.Field("DialogName", &AITaskEnableDialog::dialogName);
}

void AITaskEnableDialog::Enter() { Agent().EnableDialog(dialogName); }
void AITaskDisableDialog::Enter() { Agent().DisableDialog(); }

void AIPointerTask::Describe(TypeBuilder<AIPointerTask>& type) {
    type.Field("MousePointer", &AIPointerTask::mousePointer);
}

// Looks the name up at each call. The result can be empty, so callers test it.
Ref<MouseCursorAsset> AIPointerTask::Cursor() const { return AIMousePointer::GetMousePointer(mousePointer); }

// Works on the shared cursor directly, without the owner state that the push and pop steps hand
// over. If the name finds no cursor, the pointer is reset and the step still succeeds.
AISequenceItem::Status AITaskChangeMousePointer::Tick() {
    if (auto cursor = Cursor()) {
        MouseCursor::Push(cursor);
    } else {
        Console::Warning("Couldn't find cursor sprite " + mousePointer);
        MouseCursor::ResetCursor();
        MouseCursor::Pop({});
    }
    return Status::Success;
}

AISequenceItem::Status AITaskPushMousePointer::Tick() {
    if (auto cursor = Cursor()) AIMousePointer::PushMousePointer(*OwnerState(), cursor);
    return Status::Success;
}

AISequenceItem::Status AITaskPopMousePointer::Tick() {
    // Matches an earlier push only if state and cursor are the same, so both steps belong in one
    // state.
    if (auto cursor = Cursor()) AIMousePointer::PopMousePointer(*OwnerState(), cursor);
    return Status::Success;
}

void AITaskSetCharacterIcon::Describe(TypeBuilder<AITaskSetCharacterIcon>& type) {
    type.Field("Icon", &AITaskSetCharacterIcon::icon).Field("Show", &AITaskSetCharacterIcon::show);
}

void AITaskSetCharacterIcon::Enter() {
    // Icons that are switched off at the moment are found too.
    if (auto icons = Agent().Host().FindBelow<CharacterIcons>(Inactive::Include)) icons->ShowIcon(icon, show);
    else
        Console::Error(
            "Cannot set icon because it does not have a " + TypeOf<CharacterIcons>().FullName() + " component attached",
            &Agent());
}

void AITaskSetActive::Describe(TypeBuilder<AITaskSetActive>& type) {
    type.Field("IsActive", &AITaskSetActive::isActive);
}

AISequenceItem::Status AITaskSetActive::Tick() {
    Agent().Host().SetActive(isActive);
    return Status::Success;
}

AISequenceItem::Status AITaskStartLookAt::Tick() {
    Agent().StartLookAt("player");
    return Status::Success;
}

AISequenceItem::Status AITaskStopLookAt::Tick() {
    Agent().StopLookAt();
    return Status::Success;
}

}
