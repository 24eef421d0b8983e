#include "app/scenario/tasks/FindTaskManager.h"

#include "app/scenario/scene/SceneContent.h"
#include "dialogue/DialogManager.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/Minigamer.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "world/player/Player.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

void FindTaskManager::Describe(TypeBuilder<FindTaskManager>& type) {
    type.Refers(&FindTaskManager::meeting)
        .Refers(&FindTaskManager::goal)
        .Refers(&FindTaskManager::walk)
        .Property("CanFindTask", &FindTaskManager::BoundValue)
        .Property("HasWay", &FindTaskManager::hasWay)
        .Method("FindAndWalkToClosestTask", &FindTaskManager::Walk);
}

bool FindTaskManager::CanFindTask() { return Exists() && Instance()->canFindTask; }

void FindTaskManager::SetCanFindTask(bool value) {
    auto self = Instance();
    self->canFindTask.Set(self.Get(), value, "CanFindTask");
}

/// Who is still on the way is met where they are going to stand.
static Vector3 MeetingPlace(const SceneObject& object) {
    auto person = object.GetComponent<NPCNavigator>();
    auto legs = person && !person->Stands() ? object.GetComponent<NavAgent>() : nullptr;
    return legs ? legs->Destination() : object.Position();
}

/// Who or what hides it from the learner. Of things only: people are seen by the sign over their head.
static Ref<SceneObject> FindCover(const SceneObject& thing) {
    auto camera = Camera::Main();
    if (!camera || thing.GetComponent<Character>()) return {};
    constexpr float around = 0.5f; // what holds it, or stands beside it, hides nothing
    const Vector3 eye = camera->Host().Position(), way = thing.Position() + Vector3{0, 0.2f, 0} - eye;
    auto hit = Physics::RayCast({eye, way.Normalized()}, way.Length());
    const bool hides = hit && (hit->distance < way.Length() - around || hit->object->GetComponent<Character>());
    if (!hides || hit->object == &thing || hit->object->IsBelow(thing)) return {};
    auto passerBy = hit->object->GetComponent<NPCNavigator>(); // who will be gone in a moment
    return passerBy && !passerBy->Stands() ? nullptr : hit->object;
}

static bool IsBeforeLearner(const ITask& task) {
    Vector3 place = MeetingPlace(*task.GetSceneObject());
    auto camera = Camera::Main();
    if (!camera || Distance(Player::Instance()->Host().Position(), place) > FindTaskManager::StopDistance + 0.5f)
        return false;
    // From near one sees neither the feet of people nor what is above a shelf.
    const float highest = task.GetSceneObject()->GetComponent<Character>() ? 1.4f : 0.5f;
    auto isSeen = [&](float height) {
        auto seen = camera->WorldToViewport(place + Vector3{0, height, 0});
        // The lower corners have buttons.
        const float aside = std::abs(seen.x - 0.5f);
        return seen.z > 0 && aside < (seen.y > 0.16f ? 0.4f : 0.25f) && seen.y > 0 && seen.y < 1;
    };
    return (isSeen(0) || isSeen(highest)) && !FindCover(*task.GetSceneObject());
}

static bool CanBeDone(const ITask& task) {
    auto object = task.GetSceneObject();
    if (!object || task.CurrentState() != TaskState::Ready) return false;
    auto character = object->GetComponent<Character>();
    return (!character || character->CanTalk()) && Navigation::Sample(object->Position(), 4);
}

/// What is as important as the next task, and already there to begin: somebody else may be nearer, behind the learner.
static Ref<ITask> FindBeforeLearner(const ITask& next) {
    for (auto& task : SceneContent::GetAllTasks())
        if (CanBeDone(*task) && task->PriorityLevel() >= next.PriorityLevel() && IsBeforeLearner(*task)) return task;
    return {};
}

static bool HasHandsFree() {
    return Player::Exists() && Player::Instance()->CanMove() && !PlayerExtensions::IsNavigating(Player::Instance()) &&
           !DialogManager::Instance()->IsInDialog() && !Minigamer::HasActiveGame() && !Focus::Selected();
}

void FindTaskManager::AnswerKeys() {
    // The key that closed a popup has done its work.
    const bool wasFree = std::exchange(isFree, HasHandsFree());
    if (!wasFree || !isFree || !Input::Down("Submit")) return;
    auto task = FindNext();
    if (!task) return;
    auto here = FindBeforeLearner(*task);
    if (!here) {
        if (canFindTask) FindAndWalkToClosestTask();
    } else if (auto thing = here->GetSceneObject()->FindBelow<PointerInteractable>()) {
        auto tap = New<PointerData>();
        if (auto person = here->GetSceneObject()->GetComponent<AIAgent>()) {
            person->OnPointerDown(*tap); // some begin their talk by themselves
            person->OnPointerUp(*tap);
        }
        thing->OnPointerClick(*tap);
    }
}

void FindTaskManager::Update() {
    AnswerKeys();
    if (canFindTask && Clock::Time() < nextLook) return;
    nextLook = Clock::Time() + 0.2;
    auto task = canFindTask ? FindNext() : nullptr;
    // Who presses the arrow once more on arrival shouldn't walk off to the floor below it.
    if (walk && walk.IsPending()) arrivedUntil = Clock::Time() + 1;
    hasWay.Set(this, task && (Clock::Time() < arrivedUntil || !FindBeforeLearner(*task)), "HasWay");
}

Ref<ITask> FindTaskManager::TryGetTask(std::string_view identifier) {
    for (auto& task : Scenes::FindAllActive<ITask>())
        if (EqualsIgnoringCase(task->Identifier(), identifier)) return task;
    return {};
}

Ref<ITask> FindTaskManager::GetHighestPriorityTaskOnNavmesh() {
    auto best = FindNext([] { Console::Log("No previous best task, this is now best!"); });
    auto self = Instance();
    if (!best && Allow(self->DebugFilter(), DebugLevel::Info)) Console::Log(Log::Message(self, "No task found!"));
    return best;
}

Ref<ITask> FindTaskManager::FindNext(const Action<>& tellFirst) {
    Ref<ITask> best;
    float nearest = 0;
    for (auto& task : SceneContent::GetAllTasks()) {
        if (!CanBeDone(*task) || !Player::Exists()) continue;
        float distance = Distance(Player::Instance()->Host().Position(), task->GetSceneObject()->Position());
        if (best && (task->PriorityLevel() < best->PriorityLevel() ||
                     (task->PriorityLevel() == best->PriorityLevel() && distance >= nearest)))
            continue;
        if (!best) tellFirst();
        best = task;
        nearest = distance;
    }
    return best;
}

void FindTaskManager::FindAndWalkToClosestTask() {
    auto self = Instance();
    auto task = GetHighestPriorityTaskOnNavmesh();
    if (!task) {
        if (Allow(self->DebugFilter(), DebugLevel::Warning))
            Console::Warning(Log::Message(self, "Could not find task to navigate to."));
        return;
    }
    if (Allow(self->DebugFilter(), DebugLevel::Info))
        Console::Log(Log::Message(self, "Task finder found task " + task->GetSceneObject()->Name()));
    // On the way, something else may have come nearer.
    const bool isOnTheWay = self->walk && self->walk.IsPending() && self->goal && CanBeDone(*self->goal);
    if (!isOnTheWay || task->PriorityLevel() > self->goal->PriorityLevel()) self->goal = task;
    auto target = self->goal->GetSceneObject();
    if (Vector3 place = MeetingPlace(*target); place != target->Position()) {
        if (!self->meeting) self->meeting = SceneObject::Create("Meeting", &self->Host());
        self->meeting->SetPosition(place);
        target = self->meeting;
    }
    auto cover = FindCover(*self->goal->GetSceneObject());
    const float distance = Distance(Player::Instance()->Host().Position(), target->Position());
    const bool isPerson = cover && cover->GetComponent<Character>();
    const bool goesRound = cover && (distance < StopDistance + 0.5f || isPerson);
    // Nearer than that, who sees what lies on the floor sees no faces. A counter has to be left behind, though.
    const float besideIt = isPerson && distance > 2.2f ? 1.8f : 1;
    self->walk = PlayerExtensions::WalkToObject(Player::Instance(), target, goesRound ? besideIt : StopDistance);
    self->walk.Catch<CancelledException>([] {}); // the learner went elsewhere
}

}
