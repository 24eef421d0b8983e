#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class NavAgent;
class NavMeshAgentController;

/// The learner's eyes. They follow the body as calmly as a head turns, however fast it does. Where a walk ends that the
/// learner has chosen, they turn to what there is to see, and a drag or keys look round. Stands beside the camera that
/// they look through, below the player.
class PlayerGaze final : public Component {
    TYPE(PlayerGaze, Component)
    static void Describe(TypeBuilder<PlayerGaze>& type);

public:
    /// The learner has chosen to walk there, but not where to look then.
    void FindViewFrom(Vector3 destination);
    /// Until the walk to it ends. They rest on it from where it can be seen: who looked ahead would lose it, and turn
    /// back to it on arrival.
    void WalkTo(Ref<SceneObject> aim);
    /// The best view for somebody who was put there: at once.
    void TakeBestView();
    /// By the learner's own wish, to the right, and the body with them.
    void LookRound(float degrees);
    /// Where the body faces, at once.
    void Rest();

protected:
    void Created() override;
    void LateUpdate() override;

private:
    bool IsInUse() const;
    /// Whether the learner turns them with a drag.
    bool FollowDrag(NavMeshAgentController& legs);
    /// Where they would like to look on the way.
    float FindWish(const NavAgent& legs);
    void TurnTo(float wanted, float seconds);
    SceneObject& Body() const { return *Host().Parent(); }

    float fastest = 60, acceleration = 120; ///< in degrees and seconds

    float heading = 0, speed = 0;
    Vector3 place; ///< of the body, in the last frame
    struct View {
        Vector3 place;
        float heading = 0;
    };
    std::optional<View> next; ///< at the end of the walk
    Ref<SceneObject> aim;     ///< of the walk
    bool isAimSeen = false;
    std::optional<Vector2> press;
    bool isDragging = false;
};

}
