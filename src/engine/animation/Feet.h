#pragma once

#include "engine/animation/BodyJoints.h"
#include "engine/animation/LayerPlayback.h"

namespace merivo {

/// When the feet of a clip stand on the ground, as its own movement tells.
class Footfalls {
public:
    Footfalls() = default;
    /// For a body that stands as it rests.
    Footfalls(const AnimationClip& clip, const std::array<Ref<SceneObject>, 2>& toes, std::string_view root);

    bool Stands(int foot, float time) const;

private:
    std::array<std::vector<uint8_t>, 2> standing; ///< many times a second
};

/// Lets feet stay where they stand while the body turns, stops or blends into something else. When it has gone too far
/// for that, they take a small step after it.
class Feet {
public:
    Feet(SceneObject& body, const AnimatorController& controller);

    /// After the body has its pose and its place.
    void Step(const LayerPlayback& layer, float seconds);

private:
    struct Foot {
        BodyJoints::Limb leg;
        Ref<SceneObject> toes;
        float sole = 0; ///< height of the toes above the ground while they stand
        bool stands = false;
        Vector3 place;     ///< of the toes, where they stand
        float heading = 0; ///< there, in degrees
        // What it is beside the clip's.
        Vector3 shift;
        float turn = 0, lift = 0;
        // A step after the body.
        float stepped = 1;
        Vector3 stepShift;
        float stepTurn = 0;
        float calmFor = 0; ///< seconds since the body last moved away from it
    };
    void Step(Foot& foot, bool isToStand, bool canStep, float seconds);
    static void Stay(Foot& foot, Vector3 toes, float heading, bool canStep, float seconds);
    static float Follow(Foot& foot, Vector3 toes, float heading, float seconds);
    static void Place(Foot& foot);

    Ref<SceneObject> body;
    std::array<Foot, 2> feet;
    std::vector<Footfalls> falls; ///< of each clip
};

}
