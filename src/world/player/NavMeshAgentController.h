#pragma once

#include "engine/promises/Promise.h"
#include "engine/scene/SceneObject.h"
#include "foundation/events/EventMessage.h"
#include "world/player/Standstill.h"

namespace merivo {

class NavAgent;

/// Nothing leads to where somebody was to walk, or others stand in the way for good.
class NoWayException : public CancelledException {
public:
    using CancelledException::CancelledException;
};

/// Walks and turns the player.
class NavMeshAgentController final : public Component {
    TYPE(NavMeshAgentController, Component)
    static void Describe(TypeBuilder<NavMeshAgentController>& type);

public:
    /// To where the destination is now. The promise resolves on arrival, after the turn if there is one, and is
    /// rejected as cancelled when the walk is stopped, another one takes its place, or there is no way.
    Promise<> WalkTo(const Ref<SceneObject>& destinationAndOrientation, bool orientOnReachTarget,
                     float stoppingDistance);
    /// About the vertical axis. A walk goes on.
    void TurnTowards(const Ref<SceneObject>& target, float duration);
    /// It brakes.
    void StopSmooth() { Stop(false); }
    void StopHard() { Stop(true); }

    bool IsNavigating() const { return isNavigating; }
    /// On the object or below it.
    Ref<NavAgent> Agent();

    // Published by it are only the arrival, and the end of the turn that may follow.
    class DestinationWasSet;
    class DestinationReached;
    class NavigationStopped;
    class OrientationAssumedAtDestination;

protected:
    void Update() override;
    void Destroyed() override { Cancel(); }

private:
    void Stop(bool hard);
    void Cancel(Promise<> next = nullptr);
    void Arrive();
    void Finish();

    DebugLevel debugLevel = DebugLevel::Off;
    Ref<NavAgent> agent;
    bool isNavigating = false, orientOnTarget = false;
    Standstill standstill;
    Ref<SceneObject> positionTarget;
    Promise<> promiseToReachDestination = nullptr;
};

class NavMeshAgentControllerEvent : public EventMessage {
    TYPE(NavMeshAgentControllerEvent, EventMessage)
public:
    explicit NavMeshAgentControllerEvent(Ref<NavMeshAgentController> controller) : controller(std::move(controller)) {}
    const Ref<NavMeshAgentController>& NavMeshController() const { return controller; }

private:
    Ref<NavMeshAgentController> controller;
};

class NavMeshAgentController::DestinationWasSet final : public NavMeshAgentControllerEvent {
    TYPE(DestinationWasSet, NavMeshAgentControllerEvent)
public:
    using NavMeshAgentControllerEvent::NavMeshAgentControllerEvent;
};

class NavMeshAgentController::DestinationReached final : public NavMeshAgentControllerEvent {
    TYPE(DestinationReached, NavMeshAgentControllerEvent)
public:
    using NavMeshAgentControllerEvent::NavMeshAgentControllerEvent;
};

class NavMeshAgentController::NavigationStopped final : public NavMeshAgentControllerEvent {
    TYPE(NavigationStopped, NavMeshAgentControllerEvent)
public:
    using NavMeshAgentControllerEvent::NavMeshAgentControllerEvent;
};

class NavMeshAgentController::OrientationAssumedAtDestination final : public NavMeshAgentControllerEvent {
    TYPE(OrientationAssumedAtDestination, NavMeshAgentControllerEvent)
public:
    using NavMeshAgentControllerEvent::NavMeshAgentControllerEvent;
};

}
