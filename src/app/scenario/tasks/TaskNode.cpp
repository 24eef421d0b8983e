/*
 * Takes a task at a fixed place through its states and keeps pin, particles and clickability in
 * step. Creation makes the pin and registers the task; from then on a click leads to `StartTask`,
 * which hands over to the subclass, and `FinishTask` announces the end on the event bus. Changes
 * that go through `Change` refresh what is shown, and `isHidden` remembers the last request so
 * that animations run only on a real switch.
 */
#include "app/scenario/tasks/TaskNode.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/scenario/scene/SceneContent.h"
#include "binding/SetNotify.h"
#include "dialogue/DialogManager.h"
#include "engine/log/Console.h"
#include "engine/particles/Particles.h"
#include "foundation/events/EventBus.h"
#include "ui/styling/ThemeColors.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

void TaskNode::Describe(TypeBuilder<TaskNode>& type) {
    type.Implements<ITask>()
        .Field("identifier", &TaskNode::identifier)
        .Field("taskIcon", &TaskNode::taskIcon)
        .Field("priorityLevel", &TaskNode::priorityLevel)
        .Refers(&TaskNode::pin)
        .Refers(&TaskNode::pointerInteractable)
        .Refers(&TaskNode::particles)
        .Property("TaskIcon", &TaskNode::TaskIcon, &TaskNode::SetTaskIcon)
        .Method("Spawn", &TaskNode::Spawn)
        .Method("DeSpawn", &TaskNode::DeSpawn)
        .Method("StartTask", &TaskNode::StartTask)
        .Method("FinishTask", &TaskNode::FinishTask, {"successfully"})
        .Method("ResetTask", &TaskNode::ResetTask)
        .Method("OnResetSimulation", &TaskNode::OnResetSimulation)
        .Method("TestAnimation", &TaskNode::TestAnimation);
}

void TaskNode::Created() {
    // This comes before the search for particles, because spawning the pin also puts particles
    // below this object.
    pin = TaskPinSettings::Get().Spawn(Host(), taskIcon);
    particles = Host().FindAllBelow<Particles>();
    for (auto& each : particles) each->SetStartColor(ThemeColors::Primary());
    pointerInteractable = GetComponent<PointerInteractable>();
    // Without a click target of its own, the task is clicked through its pin.
    if (!pointerInteractable) pointerInteractable = pin->Host().GetOrAddComponent<PointerInteractable>();
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&TaskNode::ResetTask>(this));
    SceneContent::RegisterTask(this);
}

void TaskNode::Started() {
    pointerInteractable->OnPointerClick().Subscribe(Bind<&TaskNode::StartTask>(this));
    SetVisible(state == TaskState::Ready); // it may have been spawned before
}

void TaskNode::OnDestroyed() { SceneContent::UnregisterTask(this); }

void TaskNode::SetTaskIcon(Ref<Sprite> value) { SetNotify(this, taskIcon, std::move(value), "TaskIcon"); }

void TaskNode::Change(TaskState value) {
    state = value;
    UpdateVisibility();
}

void TaskNode::UpdateVisibility() {
    // Equality means that what is shown is out of date. Hidden and Ready (true == true) shows it,
    // shown and Playing (false == false) hides it, and shown and Ready (false == true) leaves it
    // alone.
    if (isHidden == (state == TaskState::Ready)) SetVisible(isHidden);
}

void TaskNode::SetVisible(bool visible) {
    isHidden = !visible;
    if (!pin) return; // its object sleeps, and shows how things stand when it wakes
    if (visible) pin->Show();
    else pin->Hide();
    for (auto& each : particles) {
        if (!visible) each->Stop();
        each->Host().SetActive(visible);
        if (visible) each->Play();
    }
    pointerInteractable->SetIsInteractable(visible);
}

void TaskNode::StartTask() {
    // A click during a dialogue leaves the task Ready, so it can be clicked again afterwards. A
    // second click finds it Playing and does nothing.
    if (state != TaskState::Ready || DialogManager::Instance()->IsInDialog()) return;
    Change(TaskState::Playing);
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log(Log::Class(GetType(), "Task started."));
    OnTaskStarted();
}

void TaskNode::FinishTask(bool successfully) {
    // The state changes before the event goes out, so subscribers already see the task as
    // Finished.
    Change(TaskState::Finished);
    EventBus::Publish(New<TaskEvent::Ended>(this, successfully));
}

void TaskNode::TestAnimation() { Change(state == TaskState::Ready ? TaskState::Inactive : TaskState::Ready); }

void TaskNode::ResetTask() {
    state = TaskState::Inactive;
    SetVisible(false);
    // `Hide` only starts a shrinking animation; a reset takes the pin away at once.
    if (pin) pin->Host().SetActive(false);
}

}
