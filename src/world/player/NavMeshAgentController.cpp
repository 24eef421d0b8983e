/*
 * Sends a navigation agent to an object and reports the outcome through a promise and events.
 * WalkTo starts the agent, Update watches it in each frame, and Arrive and Finish close the walk,
 * with a turn between them if one was asked for. One promise is held at a time, and it is taken
 * out of its field before it is settled, because whoever hears of it may start another walk at
 * once.
 */
#include "world/player/NavMeshAgentController.h"

#include "engine/navigation/NavAgent.h"
#include "engine/time/Tween.h"
#include "foundation/events/EventBus.h"

namespace merivo {

void NavMeshAgentController::Describe(TypeBuilder<NavMeshAgentController>& type) {
    type.Field("debugLevel", &NavMeshAgentController::debugLevel)
        .Refers(&NavMeshAgentController::agent)
        .Refers(&NavMeshAgentController::promiseToReachDestination)
        .Refers(&NavMeshAgentController::positionTarget);
}

Ref<NavAgent> NavMeshAgentController::Agent() {
    // Searched for again as long as none is held, so an agent that is added later is still found.
    if (!agent) agent = Host().FindBelow<NavAgent>();
    return agent;
}

Promise<> NavMeshAgentController::WalkTo(const Ref<SceneObject>& destinationAndOrientation, bool orientOnReachTarget,
                                         float stoppingDistance) {
    Promise<> promise;
    auto walker = Agent();
    if (!walker || !destinationAndOrientation) {
        Cancel();
        promise.Reject(CancelledException("Nobody can walk, or nowhere to."));
        return promise;
    }
    positionTarget = destinationAndOrientation;
    orientOnTarget = orientOnReachTarget;
    walker->SetStopped(false);
    walker->SetStoppingDistance(stoppingDistance);
    walker->SetDestination(destinationAndOrientation->Position());
    isNavigating = true;
    standstill.Begin(walker->Host());
    Cancel(promise); // last: whoever hears of it can send the player elsewhere
    return promise;
}

void NavMeshAgentController::Update() {
    if (!isNavigating) return;
    auto walker = Agent();
    if (!walker) return;
    standstill.Follow(walker->Host(), walker->RemainingDistance());
    standstill.SetWhy(standstill.FindHindrance(*walker), Host(), debugLevel);
    if (standstill.IsTooLong(*walker)) {
        Console::Error("Nothing leads the player to " + (positionTarget ? positionTarget->Name() : "where it walks"),
                       this);
        // Taken out before StopSmooth, whose Cancel would otherwise reject it as a stopped walk
        // and hide that there is no way.
        auto walk = std::exchange(promiseToReachDestination, nullptr);
        StopSmooth(); // first: whoever hears of it can send the player elsewhere
        if (walk) walk.Reject(NoWayException("There is no way."));
        return;
    }
    // Raises the limit above what is left, so the test below lets it arrive: with 0.8 to go the
    // limit becomes 0.9.
    if (standstill.IsBesideGoal(*walker)) walker->SetStoppingDistance(walker->RemainingDistance() + 0.1f);
    if (walker->IsPathPending() || walker->RemainingDistance() > walker->StoppingDistance()) return;
    // The product is the squared speed: 0.4 gives 0.16 and is still moving, 0.3 gives 0.09 and
    // counts as standing.
    if (walker->HasPath() && Dot(walker->Velocity(), walker->Velocity()) > 0.1f) return;
    Arrive();
}

void NavMeshAgentController::Arrive() {
    // Cleared before the event, so that true after it can only mean a new walk.
    isNavigating = false;
    standstill.SetWhy(Standstill::Reason::Arrived, Host(), debugLevel);
    EventBus::Publish(New<DestinationReached>(this));
    if (isNavigating) return; // somebody has sent it on
    if (!orientOnTarget || !positionTarget) return Finish();
    // Remembered for comparison: a walk that starts during the turn puts another promise in the
    // field, and the end of this turn must not resolve that one.
    auto walk = promiseToReachDestination;
    // Whoever is put elsewhere turns no further, and has arrived all the same.
    Tweens::To(Ref<SceneObject>(&Host()), &SceneObject::Rotation, &SceneObject::SetRotation,
               Quaternion::Euler({0, positionTarget->EulerAngles().y, 0}), 1)
        ->OnKill(Bind(this, [this, walk] {
            if (promiseToReachDestination == walk) Finish(); // else it is on its way elsewhere
        }));
}

void NavMeshAgentController::Finish() {
    positionTarget = {};
    // Emptied before the event, so a listener that starts a new walk doesn't have its promise
    // resolved by the line below.
    auto walk = std::exchange(promiseToReachDestination, nullptr);
    EventBus::Publish(New<OrientationAssumedAtDestination>(this));
    if (walk) walk.Resolve();
}

void NavMeshAgentController::TurnTowards(const Ref<SceneObject>& target, float duration) {
    if (!target) return;
    Vector3 way = target->Position() - Host().Position();
    // Leaves out the height, so the player stays upright. A target straight above or below gives
    // no direction and is ignored.
    way.y = 0;
    if (way == Vector3()) return;
    Tweens::To(Ref<SceneObject>(&Host()), &SceneObject::Rotation, &SceneObject::SetRotation, Quaternion::Looking(way),
               duration);
}

void NavMeshAgentController::Stop(bool hard) {
    if (auto walker = Agent()) {
        if (hard) walker->SetVelocity({});
        walker->SetStopped(true);
    }
    // Who has arrived already still turns, and has then finished the walk.
    if (!std::exchange(isNavigating, false)) return;
    standstill.SetWhy(Standstill::Reason::Stopped, Host(), debugLevel);
    Cancel();
}

void NavMeshAgentController::Cancel(Promise<> next) {
    // The new promise is in place before the old one is rejected, so a handler that asks for yet
    // another walk replaces the right one.
    if (auto walk = std::exchange(promiseToReachDestination, std::move(next)))
        walk.Reject(CancelledException("The walk was stopped."));
}

}
