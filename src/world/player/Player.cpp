/*
 * Gives access to the current player, answers requirements about its tags, and moves it, either at
 * once or on foot through NavMeshAgentController. A walk to an object is a chain of promises: turn
 * towards it, walk there, walk closer if it can't be seen, and turn to it. The chain reads its
 * goal from shared state when each step begins, so a later request also redirects an earlier
 * chain. Before it sets out, it compares the player with what it noted at the start, and gives up
 * if others have moved or stopped the player meanwhile.
 */
#include "world/player/Player.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/time/Tween.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "model/requirements/Requirement.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/PlayerGaze.h"

namespace merivo {

namespace {

struct State {
    Ref<Player> player;
    // Only ever raised here. A walk compares it with the value it noted, so a stop is noticed even
    // though the number itself means nothing.
    int stops = 0; ///< so often the player was told to stand still
    // Of the last walk to something: one that still looks round when the next is asked for goes there, too.
    Ref<SceneObject> tweakObject; ///< what the player looks at first
    Ref<SceneObject> navigationTarget;
};
PerRun<State> state;

Ref<NavMeshAgentController> FindController(const Ref<Player>& player) {
    auto controller = player ? player->GetComponent<NavMeshAgentController>() : nullptr;
    if (!controller) Console::Error("No NavMeshAgentController attached to the Player object", player);
    return controller;
}

void Place(const Ref<Player>& player, Vector3 position, std::optional<Quaternion> rotation, bool ignoreY) {
    // Who was on the way somewhere, or turned there, is so no longer.
    if (auto legs = player->GetComponent<NavMeshAgentController>(); legs && legs->IsNavigating()) legs->StopHard();
    // If this ends the turn after an arrival, the callback in the controller finishes that walk
    // and resolves its promise.
    Tweens::Kill(Ref<SceneObject>(&player->Host()));
    auto agent = player->GetComponent<NavAgent>();
    // The agent is off while the object is moved, and then gets back the state it had, so one that
    // was disabled stays so.
    bool wasEnabled = agent && agent->IsEnabled();
    if (agent) agent->SetEnabled(false);
    // Keeps the player's own height: from (0, 1, 0) to (5, 3, 2) it lands on (5, 1, 2).
    if (ignoreY) position.y = player->Host().Position().y;
    player->Host().SetPosition(position);
    if (rotation) player->Host().SetRotation(*rotation);
    if (agent) agent->SetEnabled(wasEnabled);
}

}

void Player::Describe(TypeBuilder<Player>& type) { type.Field("Tags", &Player::tags).Refers(&Player::properties); }

const Ref<Player>& Player::Instance() { return state->player; }

// The player created last becomes the instance. The requirement functions are bound to this
// object, so Destroyed has to remove them under the same names.
void Player::Created() {
    state->player = this;
    properties->PropertyModified().AddListener(Bind<&Player::TellPropertyChanged>(this));
    Requirement::Functions::Default().AddFunction("playertag", Bind<&Player::HasTag>(this));
    Requirement::Functions::Default().AddFunction("playertagneq", Bind<&Player::HasNotTag>(this));
}

void Player::Destroyed() {
    Requirement::Functions::Default().RemoveFunction("playertag", Bind<&Player::HasTag>(this));
    Requirement::Functions::Default().RemoveFunction("playertagneq", Bind<&Player::HasNotTag>(this));
}

void Player::TellPropertyChanged(PropertyBag&, const PropertyModifiedEventArgs& change) {
    EventBus::Publish(New<PropertyChangedEvent>(this, change));
}

bool Player::HasTag(const std::string& tag) {
    bool result = tags.Contains(tag);
    // Each question is published with its answer, so asking has an effect beyond the result.
    EventBus::Publish(New<PlayerHasTagRequirementEvent>(tag, result));
    return result;
}

bool Player::HasNotTag(const std::string& tag) {
    bool result = !tags.Contains(tag);
    EventBus::Publish(New<PlayerHasNotTagRequirementEvent>(tag, result));
    return result;
}

void Player::Update() {
    Vector3 position = Host().LocalPosition();
    localDelta = position - previousPosition;
    previousPosition = position;
    // ToWorld turns a point into a world position; taking away the transformed origin leaves only
    // the difference.
    worldDelta = Host().ToWorld(localDelta) - Host().ToWorld({});
}

void Player::SetMovementAllowed(bool allowed, bool stopCurrentNavigation) {
    canMove = allowed;
    // Forbidding movement without the second flag neither ends a walk nor raises the counter, so a
    // walk under way goes on.
    if (allowed || !stopCurrentNavigation) return;
    state->stops++;
    if (auto controller = GetComponent<NavMeshAgentController>()) controller->StopHard();
}

// Callers must expect an empty result: without a camera there is no eye height and no line of
// sight.
Ref<SceneObject> Player::Head() const {
    if (auto camera = VirtualCameraManager::GetCurrentActiveVirtualCamera()) return &camera->Host();
    if (auto camera = Camera::Main()) return &camera->Host();
    Console::Error("No cameras found", &SharedPart());
    return {};
}

void PlayerExtensions::Teleport(const Ref<Player>& player, const SceneObject& toDestination, bool ignoreY) {
    Place(player, toDestination.Position(), toDestination.Rotation(), ignoreY);
}

void PlayerExtensions::Teleport(const Ref<Player>& player, Vector3 toPosition, bool ignoreY) {
    Place(player, toPosition, {}, ignoreY);
}

Promise<> PlayerExtensions::WalkTo(const Ref<Player>& player, const Ref<SceneObject>& destination,
                                   bool orientOnReachTarget, float stoppingDistance) {
    if (auto controller = FindController(player))
        return controller->WalkTo(destination, orientOnReachTarget, stoppingDistance);
    // A rejected promise instead of an empty one lets callers chain on it without a check.
    return Promise<>::Rejected(CancelledException("The player can't walk."));
}

void PlayerExtensions::TurnTowards(const Ref<Player>& player, const Ref<SceneObject>& target, float duration) {
    if (auto controller = FindController(player)) controller->TurnTowards(target, duration);
}

void PlayerExtensions::Face(const Ref<Player>& player, Vector3 place) {
    const Vector3 way = place - player->Host().Position();
    // Turns at once and only about the vertical axis. Within 0.1 on the ground the direction says
    // too little, so the rotation stays.
    if (std::hypot(way.x, way.z) > 0.1f) player->Host().SetRotation(Quaternion::Looking({way.x, 0, way.z}));
}

bool PlayerExtensions::IsNavigating(const Ref<Player>& player) {
    auto controller = FindController(player);
    return controller && controller->IsNavigating();
}

/// From further away the eyes go down a little.
static Vector3 FindAim(const SceneObject& object, const Ref<SceneObject>& head) {
    Vector3 place = object.Position();
    if (!head) return place;
    const float height = head->Position().y;
    // The distance includes the height. With eyes at 1.7, an object on the floor is more than 1
    // away and gives 1.5; one at height 1.4 and 0.5 to the side is about 0.58 away and gives 1.7.
    place.y = (head->Position() - place).Length() > 1 ? height - 0.2f : height;
    return place;
}

/// The same, or the top of what isn't that high: a counter hides a box, but nobody who stands behind it.
static Vector3 FindTop(const SceneObject& object, const Ref<SceneObject>& head) {
    // An object at height 0.8 whose collider has its centre at 0.1 and a height of 0.2 ends at
    // 1.0, so an aim of 1.5 comes down to 1.0. Without a collider the aim stays.
    Vector3 place = FindAim(object, head);
    if (auto body = object.GetComponent<Collider>())
        place.y = std::min(place.y, object.Position().y + body->Center().y + body->Form().size.y / 2);
    return place;
}

/// Else a wall or a shelf is all that one would see there.
static bool IsSeen(const SceneObject& object, const Ref<SceneObject>& head) {
    // Without a head the object counts as seen, so a missing camera doesn't cause a second walk.
    return !head || Physics::CanSee(head->Position(), FindTop(object, head), object);
}

Promise<> PlayerExtensions::WalkToObject(const Ref<Player>& player, const Ref<SceneObject>& object,
                                         float stoppingDistance) {
    if (!state->tweakObject) state->tweakObject = SceneObject::Create("PlayerTaskFinderTweakObject");
    auto aim = state->tweakObject;
    // The player first turns to this helper at about eye height, not to the object itself, which
    // may lie on the floor.
    aim->SetPosition(FindAim(*object, player->Head()));
    state->navigationTarget = object;
    auto legs = player->GetComponent<NavMeshAgentController>();
    // These four values are noted now and compared after the second of turning, to tell whether
    // something else has taken over.
    const bool stoodStill = !legs || !legs->IsNavigating();
    const bool couldMove = player->CanMove();
    const int stops = state->stops;
    const Vector3 start = player->Host().Position();
    auto walk = [=](float distance) {
        // Read when the step runs, not when the chain is built, so the latest goal counts.
        auto target = state->navigationTarget;
        auto way = WalkTo(player, target, false, distance);
        if (auto eyes = player->Host().FindBelow<PlayerGaze>()) eyes->WalkTo(target);
        // Who stands behind a counter is met before it.
        if (auto feet = player->GetComponent<NavAgent>()) {
            // Has to follow WalkTo, which sets both the destination and the stopping distance that
            // is corrected here.
            const Vector3 gap = target ? feet->Destination() - target->Position() : Vector3();
            // Measures the distance from the object and not from where the agent can get to. With
            // 1.5 asked for and the agent's destination 0.6 from the object, it stops 0.9 before
            // that destination; a gap above 1.5 gives 0.
            feet->SetStoppingDistance(std::max(0.0f, distance - std::hypot(gap.x, gap.z)));
        }
        return way;
    };
    // Tells only that the legs are at rest, which is also true after a walk that was stopped.
    auto arrive = [=] { return Execute::Promise::OnCondition([=] { return !IsNavigating(player); }); };
    return Promises::Sequence({[=] {
                                   TurnTowards(player, aim, 1);
                                   return Execute::Promise::Wait(1);
                               },
                               [=] {
                                   // A talk may have begun meanwhile, or the next part of the scenario elsewhere. Who
                                   // has only set out on an earlier walk goes on.
                                   const bool isElsewhere = stoodStill && !IsNavigating(player) &&
                                                            Distance(start, player->Host().Position()) > 1;
                                   // All three are needed: a player who couldn't move at the
                                   // start, or who was forbidden to without a stop, still sets
                                   // out.
                                   const bool isStopped = couldMove && !player->CanMove() && state->stops != stops;
                                   if (isElsewhere || isStopped)
                                       return Promise<>::Rejected(CancelledException("The player has other plans."));
                                   return walk(stoppingDistance);
                               },
                               arrive,
                               [=] {
                                   // Near enough, but still behind a shelf.
                                   auto target = state->navigationTarget;
                                   const bool isSeen = !target || IsSeen(*target, player->Head());
                                   // The second try halves the distance, say from 1.5 to 0.75, and
                                   // is the last: what is still hidden then is accepted.
                                   return isSeen ? Promise<>::Resolved() : walk(stoppingDistance / 2);
                               },
                               arrive,
                               [=] {
                                   // The walks were started without a turn at their end, so the
                                   // player is turned to the object here.
                                   TurnTowards(player, state->navigationTarget, 1);
                                   Console::Log("Done");
                                   return Promise<>::Resolved();
                               }});
}

// Tries twelve directions, 30 degrees apart, at each distance, so two distances give up to 24
// places. The result is the suitable one nearest to the player in a straight line, not along a
// path. It is empty without an agent or when no place passes.
std::optional<Vector3> PlayerExtensions::FindPlaceAround(const Ref<Player>& player, Vector3 thing,
                                                         std::initializer_list<float> distances,
                                                         const std::function<bool(Vector3)>& suits) {
    auto legs = player->GetComponent<NavAgent>();
    if (!legs) return {};
    const Vector3 here = player->Host().Position();
    std::optional<Vector3> best;
    for (float distance : distances)
        for (float angle = 0; angle < 360; angle += 30) {
            Vector3 wish = thing + Quaternion::Euler({0, angle, 0}) * Vector3{0, 0, distance};
            wish.y = here.y; // beside what lies on a shelf may be the top of another, from where nothing leads down
            const Vector3 place = legs->FindPlace(wish); // the wish itself, far from all ground
            // Compared on the ground only. A place that was moved 0.2 or more from the wish is no
            // longer at the distance asked for.
            const bool isThere = std::hypot(place.x - wish.x, place.z - wish.z) < 0.2f;
            // Sample sorts out wishes that came back unchanged for want of ground. The caller's
            // test comes last and sees only places that passed the others.
            if (!isThere || !Navigation::Sample(place, 0.2f) || !suits(place)) continue;
            // Of places equally far away the first one stays, so earlier distances and smaller
            // angles win.
            if (!best || Distance(here, place) < Distance(here, *best)) best = place;
        }
    return best;
}

}
