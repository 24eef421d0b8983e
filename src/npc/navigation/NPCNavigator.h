#pragma once

#include "engine/animation/AnimationHandlers.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"
#include "npc/IRootMotionSwitch.h"
#include "npc/navigation/TalkSpace.h"
#include "world/player/Standstill.h"

namespace merivo {

class Animator;
class EyesAndHead;
class NavAgent;

/// Walks an NPC: an agent finds the way, the steps of the animation decide how far it gets, and the body turns to where
/// it goes or looks.
class NPCNavigator final : public Component, public IRootMotion, public IRootMotionSwitch {
    TYPE(NPCNavigator, Component)
    static void Describe(TypeBuilder<NPCNavigator>& type);

public:
    static constexpr float SpeedDampTime = 0.15f, DirectionResponseTime = 0.4f; ///< in seconds
    static constexpr float LookAtPlayerRatio = 0.85f;

    void MoveTo(Vector3 position);
    /// Faces that way when it is there.
    void MoveTo(Vector3 position, Vector3 forward);
    void MoveTo(const Ref<SceneObject>& destination, bool resetLookAt, bool alignWithDestination);
    void StopInPlace();
    void Teleport(const Ref<SceneObject>& place);
    void PauseMovement();
    void UnPauseMovement();
    bool IsAtDestination() const;
    bool IsAtPosition(Vector3 position) const;
    /// There, or held up on the way.
    bool Stands() const;
    /// Still on the way, but some others talk there.
    bool WaitsForTalk() const { return detour.Waits() || TalkSpace::MayHoldUp(Host()); }
    /// It has stopped beside its place, or before the learner, since somebody stands there.
    bool HasFoundPlaceTaken() const { return standstill.Why() == Standstill::Reason::PlaceTaken; }
    /// On the way, and for so long that it won't get there.
    bool IsStuck() const;

    /// The body turns as well once it stands, if asked to.
    void LookAt(const Ref<SceneObject>& object, bool turnToWhenIdle);
    void LookAtPlayer(bool turnToWhenIdle);
    void StopLookAt();
    /// None while it looks around.
    const Ref<SceneObject>& LooksAt() const { return turnTo; }
    /// For who talks with the player: a walk takes their eyes off them. Who was told to look elsewhere, or nowhere,
    /// does so on.
    void LookBackAtPlayer();
    void LookAtTargets(const std::vector<Ref<SceneObject>>& targets);

    /// The animation alone moves and turns it, for gestures that take steps.
    bool ApplyAnimationToRoot() const { return applyAnimationToRoot; }
    void SetApplyAnimationToRoot(bool value) override;

    void OnRootMotion() override;

    /// In degrees about the vertical axis; positive to the right.
    static float AngleToPosition(const SceneObject& object, Vector3 position);
    /// From one direction to the other, in degrees about the axis.
    static float VectorAngleDiff(Vector3 from, Vector3 to, Vector3 axis);

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    void Explain(Standstill::Reason reason);
    void UpdateStanding();
    void UpdateWalking();
    bool IsKeptFromPlace() const;
    bool IsKeptFromPlaceByLearner() const;
    /// Somebody stands there.
    bool IsTaken(Vector3 place) const;
    void Turn();
    /// Until it faces what it should.
    void TurnOnTheSpot();
    template <class... Parts>
    void Write(const Parts&... parts) const;

    DebugLevel debugLevel = DebugLevel::Off;
    Ref<SceneObject> navTargetHelper; ///< stands for places that are no objects
    Ref<NavAgent> navMeshAgent;
    Ref<Animator> animator;
    Ref<EyesAndHead> eyes;
    enum class Gaze {
        Free,     ///< it looks around
        LeftOff,  ///< the same, since a walk took its eyes off somebody
        WithEyes, ///< it looks at `turnTo`,
        WithBody  ///< and turns to it where it stands
    } gaze = Gaze::Free;
    Standstill standstill;
    bool alignBodyWithDestination = true; ///< once it is there; still to be done
    bool applyAnimationToRoot = false;    ///< which decides about steps and turns then, whatever the walk
    Ref<SceneObject> destination, turnTo;
    float angle = 0;
    TalkSpace::Detour detour;
};

}
