/*
 * Keeps the learner's list of objectives and counts their progress from events. The manager copies
 * a template for each objective and files it under its identifier; the objective then subscribes
 * to the quizzes, talks or tasks it counts. When the count is reached it publishes Completed,
 * plays its animation and destroys itself. Clearing the list stops the counting before the objects
 * go.
 */
#include "app/scenario/lifecycle/Objectives.h"

#include "app/AppUtils.h"
#include "app/scenario/lifecycle/ModuleEvent.h"
#include "dialogue/DialogEvents.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/MinigameResult.h"
#include "ui/components/XuiMovable.h"
#include "world/audio/AudioManager.h"

namespace merivo {

constexpr double TextSeconds = 3;

void Objective::Describe(TypeBuilder<Objective>& type) {
    type.Property("Text", &Objective::text)
        .Property("CountText", &Objective::countText)
        .Property("IsAboutTalks", &Objective::isAboutTalks)
        .Field("textMovable", &Objective::textMovable)
        .Field("tick", &Objective::tick)
        .Field("lightBulb", &Objective::lightBulb)
        .Refers(&Objective::thisShowable)
        .Method("ShowTemporarily", &Objective::ShowTemporarily);
}

void Objective::Created() { thisShowable = GetComponent<XuiShowable>(); }

// Quizzes and talks count whichever they are, and with both flags set each of them adds one. Only
// an objective with neither flag listens for tasks, and there the identifier has to match.
void Objective::Initialize(std::string id, std::string description, int objectiveCount, bool listenForMinigames,
                           bool listenForDialogues) {
    identifier = std::move(id);
    completionCount = objectiveCount;
    text.Set(this, std::move(description));
    isAboutTalks.Set(this, listenForDialogues);
    ShowCount();
    if (listenForMinigames) EventBus::Subscribe<MinigameEvent::End>(Bind<&Objective::IncrementCount>(this));
    if (listenForDialogues) EventBus::Subscribe<DialogEvent::End>(Bind<&Objective::IncrementCount>(this));
    if (!listenForMinigames && !listenForDialogues) EventBus::Subscribe(Bind<&Objective::HandleTaskEnded>(this));
}

void Objective::HandleTaskEnded(const TaskEvent::Ended& message) {
    if (EqualsIgnoringCase(message.Task()->Identifier(), identifier)) IncrementCount();
}

// A single step needs no counter: with a count of 3 the text starts as 0/3, with 1 it stays empty.
void Objective::ShowCount() {
    bool isCounted = completionCount > 1;
    countText.Set(this, isCounted ? std::to_string(taskCount) + "/" + std::to_string(completionCount) : "");
}

void Objective::AnimateIn() {
    AudioManager::Instance()->PlayClipByName("ObjectiveGained");
    if (thisShowable) thisShowable->Show();
    ShowTemporarilyP();
}

void Objective::ShowTemporarily() {
    if (!isAnimating) ShowTemporarilyP();
}

// Slides the text in, waits and slides it out again. Without a movable both moves resolve at once,
// so the promise still comes through and a completed objective can go.
Promise<> Objective::ShowTemporarilyP() {
    isAnimating = true;
    auto move = [this](bool isShown) {
        return !textMovable ? Promise<>::Resolved() : isShown ? textMovable->Show() : textMovable->Hide();
    };
    return move(true)
        .Then([] { return Execute::Promise::Wait(TextSeconds); })
        .Then(this, [move] { return move(false); })
        .Then(this, [this] { isAnimating = false; });
}

// On the last step UpdateCount publishes Completed first, and Incremented follows it: listeners
// can't rely on the opposite order.
void Objective::IncrementCount() {
    if (!isCounting) return;
    UpdateCount(taskCount + 1);
    ShowTemporarilyP();
    EventBus::Publish(New<ObjectiveEvent::Incremented>(identifier));
}

// Takes the new total, not a difference. A total beyond the goal completes it too: 5 of 3 shows
// 5/3 and passes the check.
void Objective::UpdateCount(int newCount) {
    if (!isCounting) return;
    taskCount = newCount;
    ShowCount();
    if (taskCount < completionCount) return;
    // Comes before the event and the animation, during which the object still exists and hears
    // further events. Otherwise it could be completed twice.
    StopCounting();
    EventBus::Publish(New<ObjectiveEvent::Completed>(identifier));
    RunCompleteAnimation().Then(this, [this] { Destroy(Ref<SceneObject>(&Host())); });
}

Promise<> Objective::RunCompleteAnimation() {
    AudioManager::Instance()->PlayClipByName("ObjectiveComplete");
    if (lightBulb) lightBulb->Hide();
    if (tick) tick->Show();
    return ShowTemporarilyP().Then(this,
                                   [this] { return thisShowable ? thisShowable->Hide() : Promise<>::Resolved(); });
}

void ObjectivesManager::Describe(TypeBuilder<ObjectivesManager>& type) {
    type.Field("objectiveTemplate", &ObjectivesManager::objectiveTemplate)
        .Field("content", &ObjectivesManager::content);
}

// Clearing first also removes rows that the scene itself has placed below the content.
void ObjectivesManager::OnAwake() {
    ClearAllObjectives();
    EventBus::Subscribe(Bind<&ObjectivesManager::HandleCompleted>(this));
    EventBus::Subscribe<ModuleEvent::Ended>(Bind<&ObjectivesManager::ClearAllObjectives>(this));
}

// Asks whether there is a manager before touching it, so that it can be called in a scene without
// one.
bool ObjectivesManager::HasObjective(const std::string& identifier) {
    return Exists() && Self()->objectives.contains(identifier);
}

bool ObjectivesManager::HasObjectives() { return Exists() && !Self()->objectives.empty(); }

// A refused objective leaves the list as it was. The copy is filled in before it is animated, so
// that it never slides in with the template's text.
void ObjectivesManager::AddObjective(const std::string& identifier, const std::string& objectiveText,
                                     int completionCount, bool listenForMinigames, bool listenForDialogues) {
    auto self = Self();
    auto refuse = [&](const std::string& reason) {
        if (Allow(self->DebugFilter(), DebugLevel::Warning)) Console::Warning(reason, self);
    };
    if (completionCount <= 0) return refuse("Can't add objective '" + identifier + "' with completionCount 0!");
    if (HasObjective(identifier)) return refuse("Could not add id '" + identifier + "', already exists!");
    if (!self->objectiveTemplate || !self->content) return refuse("This scene has no list of objectives.");
    auto objective = Instantiate(self->objectiveTemplate, self->content.Get());
    objective->Host().SetActive(true);
    objective->Initialize(identifier, objectiveText, completionCount, listenForMinigames, listenForDialogues);
    self->objectives[identifier] = objective;
    objective->AnimateIn();
}

// Publishes Cleared even when the list was empty, as it is on waking.
void ObjectivesManager::ClearAllObjectives() {
    // The objects may hear events until they are really gone, and must not count or complete any
    // more by then.
    for (auto& [id, objective] : objectives)
        if (objective) objective->StopCounting();
    if (content) Utils::DestroyChildren(*content);
    objectives.clear();
    EventBus::Publish(New<ObjectiveEvent::Cleared>());
}

}
