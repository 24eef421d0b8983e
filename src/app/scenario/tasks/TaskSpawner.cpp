/*
 * Brings tasks into play by countdown, at given times, all at the start or on command. Settings
 * have to be applied first; `StartActivity` then looks for tasks if none were set and shuffles
 * them into the queue. Each `Update` counts down, takes the first fitting task and refills the
 * queue from `allTasks` when none fits. The settings do the actual spawning, so each kind of task
 * can have its own way. A reset empties both lists but keeps the settings, so the activity can be
 * started again.
 */
#include "app/scenario/tasks/TaskSpawner.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/scenario/scene/SceneContent.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"

namespace merivo {

static PerRun<bool> areSpawnersPaused;

void TaskSpawnSettings::Describe(TypeBuilder<TaskSpawnSettings>& type) {
    type.Field("taskIdentifier", &TaskSpawnSettings::taskIdentifier)
        .Field("spawnLogic", &TaskSpawnSettings::spawnLogic)
        .Field("spawnCooldown", &TaskSpawnSettings::spawnCooldown)
        .Field("firstSpawnDelay", &TaskSpawnSettings::firstSpawnDelay)
        .Field("spawnIntervals", &TaskSpawnSettings::spawnIntervals)
        .Field("maxTaskCount", &TaskSpawnSettings::maxTaskCount);
}

std::vector<Ref<ITask>> ModuleTaskSettings::FindTasks(const std::vector<std::string>& names) {
    auto tasks = SceneContent::GetAllTasks(names);
    // Without a definition, tasks keep the one they have.
    if (!onClickedScoreDefinition.empty())
        for (auto& task : tasks) task->SetOnClickedScoreDefinition(onClickedScoreDefinition);
    return tasks;
}
void ModuleTaskSettings::Spawn(const Ref<ITask>& task, TaskSpawner&) { task->Spawn(); }

void TaskSpawner::Describe(TypeBuilder<TaskSpawner>& type) {
    type.Field("debugFilter", &TaskSpawner::debugFilter)
        .Refers(&TaskSpawner::settings)
        .Refers(&TaskSpawner::allTasks)
        .Refers(&TaskSpawner::taskQueue);
}

bool TaskSpawner::IsPaused() { return *areSpawnersPaused; }
void TaskSpawner::SetIsPaused(bool value) { *areSpawnersPaused = value; }
bool& TaskSpawner::PauseSwitch() const { return *areSpawnersPaused; }

void TaskSpawner::Created() { EventBus::Subscribe<ModuleEvent::Reset>(Bind<&TaskSpawner::ResetController>(this)); }

// The lists may still refer to a task whose object is gone, so a reference alone doesn't prove
// that it exists.
static bool IsThere(const Ref<ITask>& task) { return task && task->SharedPart().IsAlive(); }

static bool IsInPlay(const Ref<ITask>& task) {
    return IsThere(task) && (task->CurrentState() == TaskState::Ready || task->CurrentState() == TaskState::Playing);
}

std::vector<Ref<ITask>> TaskSpawner::GetActiveTasks() const {
    auto active = allTasks;
    std::erase_if(active, [](auto& task) { return !IsInPlay(task); });
    return active;
}

bool TaskSpawner::CanSpawn() const {
    const int limit = settings ? settings->spawnSettings.maxTaskCount : 0;
    // Only Ready and Playing tasks count. With a limit of 3, two Ready and one Playing leave no
    // room until one of them is finished.
    return limit == 0 || static_cast<int>(GetActiveTasks().size()) < limit;
}

void TaskSpawner::Write(const std::string& text) const {
    if (Allow(debugFilter, DebugLevel::Verbose)) Console::Log(text);
}

void TaskSpawner::Refuse(const std::string& reason) const {
    if (Allow(debugFilter, DebugLevel::Error)) Console::Error(Log::Message(GetType(), reason));
}

std::vector<TaskState> TaskSpawner::RefillTaskStates() const {
    return (settings ? settings : New<ModuleTaskSettings>())->RefillTaskStates();
}

void TaskSpawner::StartActivity() {
    if (!settings) return Refuse("Unable to start activity, task settings have not been applied!");
    auto& timing = settings->spawnSettings;
    // Tasks set beforehand take precedence over those that the settings name.
    if (allTasks.empty()) SetTasks(settings->Identifiers());
    if (allTasks.empty()) return Refuse("Unable to start activity, no task nodes have been supplied!");
    taskQueue = allTasks;
    std::ranges::shuffle(taskQueue, Random::Generator());
    int count = static_cast<int>(taskQueue.size());
    Write("Added " + std::to_string(count) + " to taskQueue.");
    // With 4 tasks, limits of 6 and 0 both become 4. `timing` is a reference, so the settings keep
    // the result.
    timing.maxTaskCount = timing.maxTaskCount > 0 ? std::min(timing.maxTaskCount, count) : count;
    isActive = true;
    intervalStep = 0;
    if (timing.spawnLogic == TaskSpawnLogic::OnCooldown)
        currentSpawnCountdown = static_cast<float>(timing.firstSpawnDelay);
    if (timing.spawnLogic == TaskSpawnLogic::AtIntervals) {
        // Without any times there is nothing to wait for, and `front` needs at least one.
        isActive = !timing.spawnIntervals.empty();
        if (isActive) currentSpawnCountdown = static_cast<float>(timing.spawnIntervals.front());
    }
    // The loop runs over a copy, so a spawn that changes `allTasks` can't disturb it. Neither the
    // limit nor `MaySpawn` is asked here.
    if (timing.spawnLogic == TaskSpawnLogic::AllAtStart)
        for (auto& task : std::vector(allTasks)) SpawnTask(task);
}

void TaskSpawner::SpawnTask(const Ref<ITask>& task) {
    if (!IsThere(task)) return;
    // Out of the queue first, so that the task has no further turn until a refill puts it back.
    std::erase(taskQueue, task);
    if (settings) settings->Spawn(task, *this);
    else task->Spawn();
}

Ref<ITask> TaskSpawner::FindNext() const {
    // Tasks passed over, for instance because they are in sight, keep their place in the queue for
    // a later try.
    auto next = std::ranges::find_if(taskQueue, [this](auto& task) {
        return IsThere(task) && task->CurrentState() == TaskState::Inactive && MaySpawn(*task);
    });
    return next != taskQueue.end() ? *next : nullptr;
}

void TaskSpawner::Refill() {
    std::erase_if(allTasks, [](auto& task) { return !IsThere(task); }); // customers go home for good
    // Say A is Finished, B waits Inactive in the queue and C is Playing. With the default states
    // only A remains here: B keeps its place, C is not done, and A lines up behind B.
    auto again = allTasks;
    // Those that were done before the start wait in the queue already, and have their turn as well.
    std::erase_if(again, [this, states = RefillTaskStates()](auto& task) {
        const bool isWaiting =
            task->CurrentState() == TaskState::Inactive && std::ranges::find(taskQueue, task) != taskQueue.end();
        return isWaiting || std::ranges::find(states, task->CurrentState()) == states.end();
    });
    std::ranges::shuffle(again, Random::Generator());
    for (auto& task : again) {
        Write("Refilling task queue with " + task->Identifier() + ".");
        task->SetCurrentState(TaskState::Inactive);
        // A task finished before the start may still be in the queue; without this it would be
        // there twice.
        std::erase(taskQueue, task);
        taskQueue.push_back(task);
    }
}

std::optional<float> TaskSpawner::NextCountdown() const {
    auto& timing = settings->spawnSettings;
    if (timing.spawnLogic != TaskSpawnLogic::AtIntervals) return static_cast<float>(timing.spawnCooldown);
    auto& times = timing.spawnIntervals;
    if (intervalStep >= static_cast<int>(times.size())) return {};
    // Turns times since the start into waits. For 5, 12 and 30 the start sets 5, step 1 gives 12 -
    // 5 = 7, step 2 gives 18, and step 3 ends the activity. The step has to be at least 1 here.
    return static_cast<float>(times[intervalStep] - times[intervalStep - 1]);
}

void TaskSpawner::Update() {
    if (!isActive || PauseSwitch()) return;
    auto logic = settings->spawnSettings.spawnLogic;
    if (logic != TaskSpawnLogic::OnCooldown && logic != TaskSpawnLogic::AtIntervals) return;
    currentSpawnCountdown -= Clock::DeltaTime();
    // While the limit is reached the countdown stays at or below zero, so the next task comes in
    // the first frame with room for it.
    if (currentSpawnCountdown > 0 || !CanSpawn()) return;
    auto task = FindNext();
    if (!task) {
        Refill();
        task = FindNext();
    }
    // One may be done in the next frame.
    if (!task) return Write(Log::Class(GetType(), "Could not find any valid tasks to spawn."));
    SpawnTask(task);
    // Counted before `NextCountdown`, which looks back at the previous time. A frame without a
    // spawn doesn't get here, so no interval is skipped.
    intervalStep++;
    auto next = NextCountdown();
    if (next) currentSpawnCountdown = *next;
    else isActive = false;
}

void TaskSpawner::ResetController() {
    isActive = false;
    // Goes before the clearing, because active tasks are found through `allTasks`.
    for (auto& task : GetActiveTasks()) task->DeSpawn();
    allTasks.clear();
    taskQueue.clear();
    PauseSwitch() = false;
    intervalStep = 0;
}

}
