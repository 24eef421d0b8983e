/*
 * Turns orders to walk and look into movement, split between an agent that finds the way and an
 * animation that makes the steps. The MoveTo calls end in the one that takes an object, which
 * gives the agent its goal and starts the walk. Each Update then sets Speed and works out an
 * angle, for a body that stands or one that walks; OnRootMotion gives the agent the animation's
 * velocity and turns the body by that angle. What it looks at is kept in turnTo and gaze, and why
 * it gets no further in standstill.
 */
#include "npc/navigation/NPCNavigator.h"

#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/math/Numbers.h"
#include "engine/navigation/NavAgent.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

constexpr float DegreesPerRadian = 180 / 3.14159f; ///< for the "Angle" of a walk

void NPCNavigator::Describe(TypeBuilder<NPCNavigator>& type) {
    type.Implements<IRootMotion, IRootMotionSwitch>()
        .Field("debugLevel", &NPCNavigator::debugLevel)
        .Refers(&NPCNavigator::navTargetHelper)
        .Refers(&NPCNavigator::navMeshAgent)
        .Refers(&NPCNavigator::animator)
        .Refers(&NPCNavigator::eyes)
        .Refers(&NPCNavigator::destination)
        .Refers(&NPCNavigator::turnTo)
        .Method("MoveTo", static_cast<void (NPCNavigator::*)(Vector3)>(&NPCNavigator::MoveTo), {"position"})
        .Method("MoveTo", static_cast<void (NPCNavigator::*)(Vector3, Vector3)>(&NPCNavigator::MoveTo),
                {"position", "forward"})
        .Method("StopInPlace", &NPCNavigator::StopInPlace)
        .Method("PauseMovement", &NPCNavigator::PauseMovement)
        .Method("UnPauseMovement", &NPCNavigator::UnPauseMovement)
        .Method("IsAtDestination", &NPCNavigator::IsAtDestination)
        .Method("IsAtPosition", &NPCNavigator::IsAtPosition, {"position"})
        .Method("LookAtPlayer", &NPCNavigator::LookAtPlayer, {"turnToWhenIdle"})
        .Method("StopLookAt", &NPCNavigator::StopLookAt);
}

void NPCNavigator::Created() {
    navMeshAgent = GetComponent<NavAgent>();
    animator = GetComponent<Animator>();
    eyes = GetComponent<EyesAndHead>();
    constexpr const char* name = "NPCNavigatorTransforms";
    Ref<SceneObject> markers;
    for (auto& root : Host().GetScene()->RootObjects())
        if (root->Name() == name) markers = root;
    if (!markers) {
        // By way of the person, since another scene can be the active one, and take it along when it goes.
        markers = SceneObject::Create(name, &Host());
        markers->SetParent(nullptr, Keep::LocalPlacement);
    }
    navTargetHelper = SceneObject::Create(Host().Name() + "_NavTargetHelper", markers.Get());
}

void NPCNavigator::Destroyed() {
    if (navTargetHelper) Destroy(navTargetHelper);
}

static std::string_view Told(std::string_view text) { return text; }
static std::string Told(const Ref<SceneObject>& object) { return object ? object->ToText() : ""; }
// Only a real bool fits here. With a plain bool parameter a string literal would come here too,
// since C++ turns a pointer into bool more readily than into a string_view.
static std::string Told(std::same_as<bool> auto value) { return Value(value).ToText(); }

/// People walk all the time, so the texts are made only for those who read them.
template <class... Parts>
void NPCNavigator::Write(const Parts&... parts) const {
    if (!Allow(debugLevel, DebugLevel::Verbose)) return;
    std::string text = "(" + Host().Name() + ") ";
    ((text += Told(parts)), ...);
    Console::Log(Log::Message(this, text), &SharedPart());
}

void NPCNavigator::MoveTo(Vector3 position) {
    if (IsAtPosition(position) || !navTargetHelper) return;
    Write("Move to pos");
    navTargetHelper->SetPosition(position);
    MoveTo(navTargetHelper, true, true);
}

// A repeated order is dropped only if forward has length 1: (0, 0, 2) differs by 1 from the
// marker's (0, 0, 1) and starts the walk again. A zero forward does so too, and leaves the
// marker's rotation as it was.
void NPCNavigator::MoveTo(Vector3 position, Vector3 forward) {
    if (!navTargetHelper) return;
    // Only while it is going there: it may have been stopped since.
    if (destination == navTargetHelper && navTargetHelper->Position() == position &&
        Distance(navTargetHelper->Forward(), forward) < 1e-4f)
        return;
    Write("MoveTo pos with forward");
    navTargetHelper->SetPosition(position);
    if (forward != Vector3()) navTargetHelper->SetRotation(Quaternion::Looking(forward));
    MoveTo(navTargetHelper, true, true);
}

void NPCNavigator::MoveTo(const Ref<SceneObject>& where, bool resetLookAt, bool alignWithDestination) {
    if (!where) return;
    Write("MoveTo ", where);
    if (resetLookAt) {
        // Asked before StopLookAt, which clears both. LeftOff is carried over from walk to walk,
        // so that LookBackAtPlayer still knows that somebody was being looked at.
        const bool hadTarget = turnTo || gaze == Gaze::LeftOff;
        StopLookAt();
        if (hadTarget) gaze = Gaze::LeftOff;
    }
    alignBodyWithDestination = alignWithDestination;
    if (navMeshAgent) navMeshAgent->SetDestination(where->Position());
    destination = where;
    // Otherwise the old finding would last, since UpdateStanding does not overwrite it.
    if (HasFoundPlaceTaken()) standstill = {};
    Write("Setting dest to ", where->Name());
    UnPauseMovement();
}

void NPCNavigator::StopInPlace() {
    Write("Stop in place");
    // The body becomes its own goal: it has arrived as soon as no path is pending, and the goal's
    // direction is its own, so no turn comes from that. The gaze is kept.
    MoveTo(&Host(), false, true);
}

void NPCNavigator::Teleport(const Ref<SceneObject>& place) {
    if (!place) return;
    Write("Teleport to ", place);
    if (navMeshAgent) navMeshAgent->SetEnabled(false);
    Host().SetPosition(place->Position());
    Host().SetRotation(place->Rotation());
    if (navMeshAgent) navMeshAgent->SetEnabled(true);
    MoveTo(place, true, false);
}

void NPCNavigator::PauseMovement() {
    Write("Pause movement");
    if (navMeshAgent) navMeshAgent->SetStopped(true);
}

void NPCNavigator::UnPauseMovement() {
    Write("Unpause movement");
    if (navMeshAgent) navMeshAgent->SetStopped(false);
    standstill.Begin(Host());
}

bool NPCNavigator::IsAtPosition(Vector3 position) const {
    return Distance(Host().Position(), position) < AIConstants::NavigationStoppingDistance;
}

// Without an agent a body counts as arrived. Stands is then true, which keeps UpdateWalking,
// IsStuck and the checks they call from using a null agent.
bool NPCNavigator::IsAtDestination() const {
    return !navMeshAgent || (IsAtPosition(navMeshAgent->Destination()) && !navMeshAgent->IsPathPending());
}

bool NPCNavigator::Stands() const { return IsAtDestination() || navMeshAgent->IsStopped(); }

bool NPCNavigator::IsStuck() const { return !Stands() && !WaitsForTalk() && standstill.IsTooLong(*navMeshAgent); }

void NPCNavigator::LookAt(const Ref<SceneObject>& object, bool turnToWhenIdle) {
    Write("Setting Current lookattrans to ", object, " TurnToWhenIdle is: ", turnToWhenIdle);
    turnTo = object;
    gaze = !object ? Gaze::Free : turnToWhenIdle ? Gaze::WithBody : Gaze::WithEyes;
    if (object) angle = AngleToPosition(Host(), object->Position()); // or the former one would tell that it is done
    if (!eyes || !object) return;
    eyes->ClearTarget();
    if (Player::Exists() && object == Player::Instance()->Head()) {
        eyes->SetLookAtPlayerRatio(LookAtPlayerRatio);
        eyes->LookAtPlayer();
    } else eyes->LookAt(object);
}

void NPCNavigator::LookAtPlayer(bool turnToWhenIdle) {
    if (Player::Exists()) LookAt(Player::Instance()->Head(), turnToWhenIdle);
}

void NPCNavigator::LookBackAtPlayer() {
    // The player's eyes are another camera by now.
    if (turnTo ? !turnTo->FindAbove<Character>() : gaze == Gaze::LeftOff) LookAtPlayer(true);
}

void NPCNavigator::StopLookAt() {
    Write("StopLookAt");
    turnTo = {};
    gaze = Gaze::Free;
    if (!eyes) return;
    eyes->ClearTarget();
    eyes->LookAroundIdly();
    eyes->SetLookAtPlayerRatio(0);
}

void NPCNavigator::LookAtTargets(const std::vector<Ref<SceneObject>>& targets) {
    if (!eyes) return;
    eyes->SetPointsOfInterest(targets);
    eyes->LookAroundIdly();
}

void NPCNavigator::SetApplyAnimationToRoot(bool value) { applyAnimationToRoot = value; }

// Height is dropped, so only the turn about the vertical counts. Facing (0, 0, 1) with the place
// at (1, 0, 0) to the right, the difference from the way to the front is -90, and the minus makes
// it 90.
float NPCNavigator::AngleToPosition(const SceneObject& object, Vector3 position) {
    Vector3 way = position - object.Position();
    way.y = 0;
    return -VectorAngleDiff(way, object.Forward(), {0, 1, 0});
}

float NPCNavigator::VectorAngleDiff(Vector3 from, Vector3 to, Vector3 axis) {
    return ToDegrees(std::atan2(Dot(axis, Cross(from, to)), Dot(from, to)));
}

void NPCNavigator::Explain(Standstill::Reason reason) { standstill.SetWhy(reason, Host(), debugLevel); }

void NPCNavigator::Update() {
    if (Stands()) UpdateStanding();
    else UpdateWalking();
}

void NPCNavigator::UpdateStanding() {
    // PlaceTaken is kept here: StopInPlace has made the body arrive where it is, and Arrived would
    // hide why it stopped.
    if (!HasFoundPlaceTaken()) Explain(IsAtDestination() ? Standstill::Reason::Arrived : Standstill::Reason::Stopped);
    if (animator) animator->SetFloat("Speed", 0, SpeedDampTime, Clock::DeltaTime());
    // The object looked at comes first, if the body has arrived or was asked to turn; next the
    // direction of the destination, on arrival only; otherwise its own front, which makes the
    // angle 0. Somebody paused halfway who looks with their eyes alone thus keeps their direction.
    const bool isThere = IsAtDestination();
    // A view that turns with them is never faced.
    Vector3 facing = turnTo && !turnTo->IsBelow(Host()) && (isThere || gaze == Gaze::WithBody)
                         ? turnTo->Position() - Host().Position()
                     : destination && isThere ? destination->Forward()
                                              : Host().Forward();
    if (applyAnimationToRoot && gaze != Gaze::WithBody) return;
    angle = AngleToPosition(Host(), Host().Position() + facing.Normalized() * 10);
    // Who follows something with their eyes alone would turn their feet for ever, and never get there.
    const bool turns = alignBodyWithDestination || gaze == Gaze::WithBody || std::abs(angle) < 5;
    if (animator) animator->SetFloat("Angle", turns ? angle : 0);
}

// Only those who have arrived count, so somebody who walks past takes no place.
bool NPCNavigator::IsTaken(Vector3 place) const {
    constexpr float Body = 0.45f;
    return std::ranges::any_of(Character::Tracker::All(), [&](auto& other) {
        auto feet = other->template GetComponent<NPCNavigator>();
        return feet && feet != this && feet->IsAtDestination() && Distance(feet->Host().Position(), place) < Body;
    });
}

/// Nobody stands in the learner's face: they stop where the learner's room begins.
bool NPCNavigator::IsKeptFromPlaceByLearner() const {
    // With a berth of 1, the goal must be less than 1 from the learner and the body less than 1.1.
    // The lambda uses the learner unchecked, so the test for null has to stay first in the return.
    constexpr float Edge = 0.1f;
    auto learner = Player::Exists() ? Player::Instance()->GetComponent<NavAgent>() : nullptr;
    auto distance = [&](Vector3 place) { return Distance(learner->Host().Position(), place); };
    return learner && distance(navMeshAgent->Destination()) < learner->Berth() &&
           distance(Host().Position()) < learner->Berth() + Edge;
}

/// By somebody who may stay for long: who went on would go round and round them.
bool NPCNavigator::IsKeptFromPlace() const {
    constexpr float Beside = 0.9f;
    constexpr double Notice = 0.5, Patience = 3;
    if (IsKeptFromPlaceByLearner()) return true;
    const Vector3 place = navMeshAgent->Destination();
    // At 0.8 from the goal and no nearer for 1 second, it gives up if somebody stands there; with
    // nobody there, only after more than 3 seconds.
    const double seconds = standstill.SecondsNoNearer();
    return Distance(Host().Position(), place) < Beside && seconds > Notice && (seconds > Patience || IsTaken(place));
}

void NPCNavigator::UpdateWalking() {
    // The order counts: the distance of this frame goes in first, and a wait for talkers calls
    // ForgetTime before IsKeptFromPlace reads the seconds.
    standstill.Follow(Host(), Distance(Host().Position(), navMeshAgent->Destination()));
    if (WaitsForTalk()) standstill.ForgetTime();
    if (IsKeptFromPlace()) {
        // This goes through MoveTo, which wipes a PlaceTaken, so the reason can only be given
        // afterwards.
        StopInPlace();
        return Explain(Standstill::Reason::PlaceTaken);
    }
    const bool setsOut = !standstill.IsUnderWay();
    const Vector3 wish = detour.Follow(Host(), navMeshAgent->DesiredVelocity(), navMeshAgent->Destination());
    // Why still holds the reason of the last frame here, so a wait that has just ended begins the
    // walk anew. After the Explain below it would be lost.
    if (!WaitsForTalk() && standstill.Why() == Standstill::Reason::Talk) standstill.Begin(Host());
    auto reason = standstill.FindHindrance(*navMeshAgent);
    if (reason != Standstill::Reason::None && WaitsForTalk()) reason = Standstill::Reason::Talk;
    Explain(reason);
    // In the body's own space x is to the right and z ahead: a wish of (1, 0, 1) there gives 45
    // degrees, one straight ahead 0.
    const Vector3 ahead = Host().Rotation().Inverse() * wish;
    angle = std::atan2(ahead.x, ahead.z) * DegreesPerRadian;
    if (!animator) return;
    // The first one would be that of the body before it began to turn.
    if (!setsOut) animator->SetFloat("Angle", angle);
    animator->SetFloat("Speed", wish.Length(), SpeedDampTime, Clock::DeltaTime());
}

void NPCNavigator::OnRootMotion() {
    if (!navMeshAgent || !navMeshAgent->IsEnabled() || !animator) return;
    float seconds = Clock::DeltaTime();
    // A frame of no length would divide by zero. The check after it also keeps a step that is not
    // finite from the agent.
    Vector3 velocity = seconds > 0 ? animator->DeltaPosition() * (1 / seconds) : Vector3();
    bool isNumber = std::isfinite(velocity.SquaredLength());
    if (applyAnimationToRoot) {
        if (isNumber) navMeshAgent->SetVelocity(velocity);
        // Who speaks with their hands still shows their front to whom they speak with.
        if (!turnTo || !Stands()) Host().SetRotation(Host().Rotation() * animator->DeltaRotation());
        else if (gaze == Gaze::WithBody) TurnOnTheSpot();
        return;
    }
    if (standstill.IsUnderWay() && isNumber) navMeshAgent->SetVelocity(velocity);
    if (!Stands()) return Turn();
    // With nothing left to align the agent is paused, and being stopped keeps Stands true even if
    // the body is pushed off its place. UnPauseMovement, which MoveTo calls, ends that.
    if (alignBodyWithDestination || gaze == Gaze::WithBody) TurnOnTheSpot();
    else if (!navMeshAgent->IsStopped()) PauseMovement();
}

// Below 5 degrees the turn counts as done, and from then on the eyes follow alone. A body that is
// paused on the way keeps alignBodyWithDestination for its arrival.
void NPCNavigator::TurnOnTheSpot() {
    Turn();
    if (std::abs(angle) >= 5) return;
    if (gaze == Gaze::WithBody) gaze = Gaze::WithEyes;
    if (IsAtDestination()) alignBodyWithDestination = false;
}

// Turns by a share of the angle, so the turn slows as it closes: in a frame of 0.04 seconds by a
// tenth, 9 of 90 degrees. The cap of 1 keeps a frame longer than 0.4 seconds from turning too far.
void NPCNavigator::Turn() {
    float share = std::min(Clock::DeltaTime() / DirectionResponseTime, 1.0f);
    Host().SetRotation(Quaternion::Euler({0, angle * share, 0}) * Host().Rotation());
}

}
