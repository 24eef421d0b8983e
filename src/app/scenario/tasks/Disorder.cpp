/*
 * Makes a task out of an object with two states that one tap clears. Spawn makes it Ready, shows
 * its active state and lets it be clicked; a click goes through HandleClicked to StartTask, which
 * calls FinishTask(true) before it returns. So Playing lasts only while the listeners of
 * onInteractionStart run. All changes of state go through SetCurrentState, which keeps the sign in
 * step, and ResetTask leads back to Inactive.
 */
#include "app/scenario/tasks/Disorder.h"

#include "app/scenario/scene/MapViewManager.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/scene/TwoStateObject.h"
#include "dialogue/DialogManager.h"
#include "engine/log/Console.h"
#include "engine/physics/RigidBody.h"
#include "foundation/events/EventBus.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/characters/CharacterIcons.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

void Disorder::Describe(TypeBuilder<Disorder>& type) {
    type.Implements<ITask>()
        .Needs<TwoStateObject>()
        .Field("debugFilter", &Disorder::debugFilter)
        .Field("identifier", &Disorder::identifier)
        .Field("priorityLevel", &Disorder::priorityLevel)
        .Field("onSpawned", &Disorder::onSpawned)
        .Field("onInteractionStart", &Disorder::onInteractionStart)
        .Field("onCleanedSuccess", &Disorder::onCleanedSuccess)
        .Field("onCleanedFailure", &Disorder::onCleanedFailure)
        .Refers(&Disorder::twoStateObject)
        .Refers(&Disorder::interactable)
        .Refers(&Disorder::icons)
        .Method("Spawn", &Disorder::Spawn)
        .Method("DeSpawn", &Disorder::DeSpawn)
        .Method("StartTask", &Disorder::StartTask)
        .Method("FinishTask", &Disorder::FinishTask, {"successfully"})
        .Method("ResetTask", &Disorder::ResetTask);
}

void Disorder::Created() {
    twoStateObject = GetComponent<TwoStateObject>();
    Host().GetOrAddComponent<RigidBody>()->SetKinematic(true);
    interactable = Host().GetOrAddComponent<PointerInteractable>();
    interactable->SetIsInteractable(false);
    interactable->OnPointerClick().Subscribe(Bind<&Disorder::HandleClicked>(this));
    // Stays null where there is no sign; ShowSign allows for that.
    icons = Host().FindBelow<CharacterIcons>(Inactive::Include);
    // Last, so that whoever gets the task from SceneContent can spawn it with its references set.
    SceneContent::RegisterTask(this);
}

void Disorder::Started() {
    // A task spawned before this call is Ready already, and would lose its active look here.
    if (state == TaskState::Inactive) twoStateObject->MoveToDefaultState();
}

void Disorder::Destroyed() { SceneContent::UnregisterTask(this); }

// Sets just the state and the sign. The look of the object and whether it can be clicked are left
// to the callers.
void Disorder::SetCurrentState(TaskState value) {
    state = value;
    ShowSign();
}

// Runs on each change of state and in each Update, since a talk can begin or end without a change
// of state here. The exchange lets ShowIcon be called only when the answer differs from the last
// one: Ready with a talk beginning goes from true to false, and hides the sign once.
void Disorder::ShowSign() {
    const bool isTalking = DialogManager::Exists() && DialogManager::Instance()->IsInDialog();
    const bool isTappable = state == TaskState::Ready && !isTalking;
    if (std::exchange(hasSign, isTappable) == isTappable || !icons) return;
    icons->ShowIcon(std::string(CharacterIcons::WantInteraction), isTappable);
}

void Disorder::Spawn() {
    SetCurrentState(TaskState::Ready);
    twoStateObject->MoveToActiveState();
    interactable->SetIsInteractable(true);
    onSpawned.Invoke();
}

// Ends the task without a score and without TaskEvent::Ended. ResetTask leaves the clicks as they
// are, so they are turned off here.
void Disorder::DeSpawn() {
    ResetTask();
    interactable->SetIsInteractable(false);
}

void Disorder::HandleClicked() {
    if (!MapViewManager::Exists()) return StartTask();
    MapViewManager::Instance()->ShowFromNear(Host(), Bind(this, [this] {
                                                 // The task may have been despawned or cleared before
                                                 // this is called; then the tap does nothing.
                                                 if (state == TaskState::Ready) StartTask();
                                             }));
}

void Disorder::StartTask() {
    // Before anything changes, so the task stays Ready and can be tapped after the talk.
    if (DialogManager::Instance()->IsInDialog()) return;
    SetCurrentState(TaskState::Playing);
    interactable->SetIsInteractable(false);
    onInteractionStart.Invoke();
    FinishTask(true);
}

// An unknown definition costs the score and gives a warning, but FinishTask still goes on to its
// end.
void Disorder::GiveScore() {
    if (auto definition = ScoringDefinition::TryGet(onClickedScoreDefinition))
        EventBus::Publish(definition->CreateEvent(EventLocation::World(Host().Position())));
    else if (Allow(debugFilter, DebugLevel::Warning))
        Console::Warning("Could not find scoring definition '" + onClickedScoreDefinition + "'", this);
}

void Disorder::FinishTask(bool successfully) {
    SetCurrentState(TaskState::Finished);
    twoStateObject->MoveToDefaultState();
    if (successfully) GiveScore();
    (successfully ? onCleanedSuccess : onCleanedFailure).Invoke();
    // Published after a failure too, and last: whoever hears it finds the state Finished, the
    // object back in its default state and the score given.
    EventBus::Publish(New<TaskEvent::Ended>(this, successfully));
}

void Disorder::ResetTask() {
    twoStateObject->MoveToDefaultState();
    SetCurrentState(TaskState::Inactive);
}

}
