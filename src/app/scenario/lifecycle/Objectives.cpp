#include "app/scenario/lifecycle/Objectives.h"

#include "app/AppUtils.h"
#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/MinigameNode.h"
#include "app/scenario/tasks/TaskSpawner.h"
#include "dialogue/DialogEvents.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/framework/Minigamer.h"
#include "npc/characters/Character.h"
#include "services/texts/Texts.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiMovable.h"
#include "world/audio/AudioManager.h"

namespace merivo {

constexpr double TextSeconds = 3, Patience = 20;

void Objective::Describe(TypeBuilder<Objective>& type) {
    type.Property("Text", &Objective::text)
        .Property("CountText", &Objective::countText)
        .Property("IsAboutTalks", &Objective::isAboutTalks)
        .Field("textMovable", &Objective::textMovable)
        .Field("tick", &Objective::tick)
        .Field("lightBulb", &Objective::lightBulb)
        .Refers(&Objective::thisShowable)
        .Refers(&Objective::helpers)
        .Method("ShowTemporarily", &Objective::ShowTemporarily);
}

void Objective::Created() { thisShowable = GetComponent<XuiShowable>(); }

void Objective::StopCounting() {
    EventBus::Unsubscribe<MinigameEvent::End>(Bind<&Objective::IncrementCount>(this));
    EventBus::Unsubscribe<DialogEvent::End>(Bind<&Objective::HandleTalkEnded>(this));
    EventBus::Unsubscribe(Bind<&Objective::HandleTaskEnded>(this));
}

void Objective::Initialize(std::string id, std::string description, int objectiveCount, bool listenForMinigames,
                           bool listenForDialogues) {
    identifier = std::move(id);
    completionCount = objectiveCount;
    countsMinigames = listenForMinigames;
    countsDialogues = listenForDialogues;
    text.Set(this, std::move(description));
    isAboutTalks.Set(this, countsDialogues);
    ShowCount();
    if (countsMinigames) EventBus::Subscribe<MinigameEvent::End>(Bind<&Objective::IncrementCount>(this));
    if (countsDialogues) EventBus::Subscribe<DialogEvent::End>(Bind<&Objective::HandleTalkEnded>(this));
    EventBus::Subscribe(Bind<&Objective::HandleTaskEnded>(this));
}

void Objective::HandleTalkEnded() {
    if (!Minigamer::HasActiveGame()) IncrementCount();
}

void Objective::HandleTaskEnded(const TaskEvent::Ended& message) {
    lastProgress = Clock::Time();
    auto& task = message.Task();
    std::erase(helpers, task->GetSceneObject()); // who has helped may go
    // Its talk or its quizzes count by themselves then.
    if (As<TaskNpc>(task) ? countsDialogues : As<MinigameNode>(task) && countsMinigames) return;
    if (HasNameOf(*task)) IncrementCount();
}

bool Objective::HasNameOf(const ITask& task) const { return EqualsIgnoringCase(task.Identifier(), identifier); }

void Objective::LookForHelpers() {
    hasLostHelper |= std::ranges::any_of(helpers, [](auto& helper) { return !helper; });
    helpers.clear();
    for (auto& task : SceneContent::GetAllTasks()) {
        auto person = As<TaskNpc>(task);
        const bool isOffered =
            person ? countsDialogues && person->GetCharacter()->CanTalk() : countsMinigames && As<MinigameNode>(task);
        const auto state = task->CurrentState();
        if (HasNameOf(*task) ? state != TaskState::Finished : isOffered && state == TaskState::Ready)
            helpers.push_back(task->GetSceneObject());
    }
}

void Objective::Update() {
    if (isAnimating || isComplete || !ModuleManager::CanEndModule()) lastProgress = Clock::Time();
    else if (Clock::Time() - lastProgress > Patience) ShowTemporarily();
    if (Clock::Time() < nextLook) return;
    nextLook = Clock::Time() + 0.5;
    LookForHelpers();
}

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

void Objective::IncrementCount() {
    if (isComplete) return;
    UpdateCount(taskCount + 1);
    ShowTemporarilyP();
    EventBus::Publish(New<ObjectiveEvent::Incremented>(identifier));
}

void Objective::UpdateCount(int newCount) {
    if (isComplete) return;
    taskCount = newCount;
    ShowCount();
    if (taskCount < completionCount) return;
    isComplete = true;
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

void ObjectivesManager::OnAwake() {
    ClearAllObjectives();
    EventBus::Subscribe(Bind<&ObjectivesManager::HandleCompleted>(this));
    EventBus::Subscribe<ModuleEvent::Ended>(Bind<&ObjectivesManager::ClearAllObjectives>(this));
    EventBus::Subscribe<TaskEvent::Ended>(Bind<&ObjectivesManager::KeepHope>(this)); // other tasks earn points, too
}

bool ObjectivesManager::HasObjective(const std::string& identifier) {
    return Exists() && Self()->objectives.contains(identifier);
}

bool ObjectivesManager::HasObjectives() { return Exists() && !Self()->objectives.empty(); }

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

void ObjectivesManager::ClearAllObjectives() {
    for (auto& [id, objective] : objectives)
        if (objective) objective->StopCounting();
    if (content) Utils::DestroyChildren(*content);
    objectives.clear();
    EventBus::Publish(New<ObjectiveEvent::Cleared>());
}

void ObjectivesManager::Update() {
    const bool isOutOfReach = !objectives.empty() && std::ranges::all_of(objectives, [](auto& each) {
        return each.second && each.second->IsOutOfReach();
    });
    if (!isOutOfReach || !ModuleManager::CanEndModule() || LoadingScreen::IsShown()) KeepHope();
    else if (Clock::Time() - lastHope > Patience) EndRun();
}

void ObjectivesManager::KeepHope() { lastHope = Clock::Time(); }

bool ObjectivesManager::IsHelpComing() const {
    auto helps = [this](const Ref<ITask>& task) {
        // More to clear away only helps who is to do just that.
        return task && (!As<Disorder>(task) || std::ranges::any_of(objectives, [&](auto& objective) {
                   return objective.second->HasNameOf(*task);
               }));
    };
    return std::ranges::any_of(Scenes::FindAllActive<TaskSpawner>(), [&](auto& spawner) {
        return spawner->BringsMore() && std::ranges::any_of(spawner->AllTasks(), helps);
    });
}

void ObjectivesManager::EndRun() {
    KeepHope();
    auto run = ModuleManager::CurrentModule();
    if (!run || IsHelpComing()) return;
    std::string goal = objectives.begin()->second->Text();
    ClearAllObjectives();
    auto end = [run] {
        if (ModuleManager::CurrentModule() == run) ModuleManager::ExitToSummary();
    };
    std::string text =
        Texts::TryGet("txt_nobody_left").value_or("Nobody is left to help you with that. Let’s see how you did.");
    Popup::ShowMessage(goal, text).Then([end](PopupAnswer) { end(); }, [end](const std::exception_ptr&) { end(); });
}

}
