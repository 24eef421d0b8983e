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

// In metres. Who was led to something stands before it so near at least.
static constexpr float Reach = FindTaskManager::StopDistance + 0.5f;

void FindTaskManager::Describe(TypeBuilder<FindTaskManager>& type) {
    type.Refers(&FindTaskManager::place)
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

/// Who or what hides it from there. Of things only: people are seen by the sign over their head.
static Ref<SceneObject> FindCover(const SceneObject& thing, Vector3 eye) {
    if (thing.GetComponent<Character>()) return {};
    constexpr float around = 0.5f; // what holds it, or stands beside it, hides nothing
    const Vector3 way = thing.Position() + Vector3{0, 0.2f, 0} - eye;
    auto hit = Physics::RayCast({eye, way.Normalized()}, way.Length());
    const bool hides = hit && (hit->distance < way.Length() - around || hit->object->GetComponent<Character>());
    if (!hides || hit->object->IsBelow(thing)) return {};
    auto passerBy = hit->object->GetComponent<NPCNavigator>(); // who will be gone in a moment
    return passerBy && !passerBy->Stands() ? nullptr : hit->object;
}

static Ref<SceneObject> FindCover(const SceneObject& thing) {
    auto camera = Camera::Main();
    return camera ? FindCover(thing, camera->Host().Position()) : nullptr;
}

static bool IsBeforeLearner(const ITask& task) {
    Vector3 place = MeetingPlace(*task.GetSceneObject());
    auto camera = Camera::Main();
    if (!camera || Distance(Player::Instance()->Host().Position(), place) > Reach) return false;
    // From near one sees neither the feet of people nor what is above a shelf.
    constexpr float Chest = 1.4f, Shelf = 0.5f;
    const float highest = task.GetSceneObject()->GetComponent<Character>() ? Chest : Shelf;
    // In shares of the screen, from its middle. The lower corners have buttons.
    constexpr float Aside = 0.4f, BetweenButtons = 0.25f, TopOfButtons = 0.16f;
    auto isSeen = [&](float height) {
        auto seen = camera->WorldToViewport(place + Vector3{0, height, 0});
        const float room = seen.y > TopOfButtons ? Aside : BetweenButtons;
        return seen.z > 0 && std::abs(seen.x - 0.5f) < room && seen.y > 0 && seen.y < 1;
    };
    return (isSeen(0) || isSeen(highest)) && !FindCover(*task.GetSceneObject());
}

static bool CanBeDone(const ITask& task) {
    auto object = task.GetSceneObject();
    if (!object || task.CurrentState() != TaskState::Ready) return false;
    constexpr float FromGround = 4; // what stands on a shelf, or hangs from the ceiling
    auto character = object->GetComponent<Character>();
    return (!character || character->CanTalk()) && Navigation::Sample(object->Position(), FromGround);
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
    constexpr double BetweenLooks = 0.2, AfterArrival = 1; // in seconds
    if (canFindTask && Clock::Time() < nextLook) return;
    nextLook = Clock::Time() + BetweenLooks;
    auto task = canFindTask ? FindNext() : nullptr;
    // Who presses the arrow once more on arrival shouldn't walk off to the floor below it.
    if (walk && walk.IsPending()) arrivedUntil = Clock::Time() + AfterArrival;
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

/// How far from it the learner stops. A counter that hides it has to be left behind.
static float FindStop(const ITask& task, const SceneObject& target) {
    constexpr float BehindCounter = 1;
    const bool isNear = Distance(Player::Instance()->Host().Position(), target.Position()) < Reach;
    auto cover = isNear ? FindCover(*task.GetSceneObject()) : nullptr;
    return cover && !cover->GetComponent<Character>() ? BehindCounter : FindTaskManager::StopDistance;
}

/// The nearest place for the learner from which nobody and nothing hides it.
static std::optional<Vector3> FindView(const SceneObject& thing) {
    auto& player = Player::Instance();
    auto legs = player->GetComponent<NavAgent>();
    const Vector3 eyes = Camera::Main()->Host().Position() - player->Host().Position();
    return PlayerExtensions::FindPlaceAround(player, thing.Position(), {1.4f, 2.2f}, [&](Vector3 place) {
        auto isNear = [&](auto& person) { return Distance(person->Host().Position(), place) < legs->Berth(); };
        return std::ranges::none_of(Character::Tracker::All(), isNear) && !FindCover(thing, place + eyes);
    });
}

SceneObject& FindTaskManager::MarkPlace(Vector3 position) {
    if (!place) place = SceneObject::Create("Place", &Host());
    place->SetPosition(position);
    return *place;
}

Promise<> FindTaskManager::StepAside() {
    auto thing = goal ? goal->GetSceneObject() : nullptr;
    auto cover = thing ? FindCover(*thing) : nullptr;
    auto view = cover && cover->GetComponent<Character>() ? FindView(*thing) : std::nullopt;
    if (!view) return Promise<>::Resolved();
    const Vector3 sight = thing->Position() - *view;
    MarkPlace(*view).SetRotation(Quaternion::Looking({sight.x, 0, sight.z}));
    return PlayerExtensions::WalkTo(Player::Instance(), place, true, 0);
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
    if (Vector3 meeting = MeetingPlace(*target); meeting != target->Position()) target = &self->MarkPlace(meeting);
    self->walk =
        PlayerExtensions::WalkToObject(Player::Instance(), target, FindStop(*self->goal, *target)).Then(self, [self] {
            return self->StepAside();
        });
    self->walk.Catch<CancelledException>([] {}); // the learner went elsewhere
}

}
