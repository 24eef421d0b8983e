#pragma once

#include "engine/navigation/Progress.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Walks its object along the ground to a destination, around obstacles and other agents. While it is switched off, the
/// object can be put elsewhere; it goes on from there.
class NavAgent final : public Component {
    TYPE(NavAgent, Component)
    static void Describe(TypeBuilder<NavAgent>& type);

public:
    /// As it was set, moved onto the ground where that is near. Where it stands, before it was sent anywhere.
    Vector3 Destination() const;
    void SetDestination(Vector3 value);
    /// The nearest place where it may go; the point itself where there is none near.
    Vector3 FindPlace(Vector3 point) const;
    /// It brakes, and keeps its path.
    bool IsStopped() const { return isStopped; }
    void SetStopped(bool value) { isStopped = value; }

    /// From the call that set the destination until there is an answer, in this frame or, for long ways, a later one.
    bool IsPathPending() const { return isPathPending; }
    /// Until it has arrived.
    bool HasPath() const { return hasPath; }
    /// Along the path. Endless while there is none yet, and when nothing leads to the destination; 0 without one.
    float RemainingDistance() const { return remainingDistance; }
    float StoppingDistance() const { return stoppingDistance; }
    void SetStoppingDistance(float value) { stoppingDistance = value; }

    /// In units a second. A written one moves it in this frame in place of its own, for people whose steps decide how
    /// far they get.
    Vector3 Velocity() const { return velocity; }
    void SetVelocity(Vector3 value);
    /// What the path and the others on it ask for, whatever was written.
    Vector3 DesiredVelocity() const { return desiredVelocity; }

    float Speed() const { return speed; }
    float Berth() const { return berth; }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    friend class Crowd;

    float speed = 1.4f, acceleration = 8, radius = 0.3f, height = 1.8f, stoppingDistance = 0;
    float berth = 0; ///< so far away from it others stay, where there is room
    bool avoidsOthers = true;
    bool isGuest = false; ///< it doesn't go where only staff does, unless it was put there
    float turnSpeed = 0;  ///< degrees a second, to where it walks; 0 leaves turning to others

    std::optional<Vector3> destination;
    Vector3 velocity, desiredVelocity;
    std::optional<Vector3> writtenVelocity;
    bool hasGoal = false, isStopped = false, isPathPending = false, hasPath = false;
    bool isStaff = false; ///< until it is put elsewhere
    float remainingDistance = 0;
    // How long others have been in its way, as `Crowd` measures it.
    float heldUpSeconds = 0; ///< with hardly any room left to walk
    float stuckSeconds = 0;  ///< without moving
    Progress progress{0.3f}; ///< without coming nearer to its goal
    // How long it still does something about that.
    float shovesSeconds = 0;   ///< makes its way between them
    float squeezesSeconds = 0; ///< is let near those who keep others away
    float ghostSeconds = 0;    ///< goes through them
    int number = -1;           ///< in the crowd
    Vector3 leftAt; ///< where the last walk has put the object; when it isn't there, somebody else has moved it
};

}
