#pragma once

#include "engine/animation/BlendedShape.h"
#include "engine/animation/BodyJoints.h"
#include "engine/animation/EyesAndHead.h"

namespace merivo {

/// How the eyes, the head and the lids of one person move.
class EyesAndHead::Gaze {
public:
    explicit Gaze(const EyesAndHead& owner);

    // What to look at from now on.
    void LookAt(const Ref<SceneObject>& object, float seconds, float headLatency);
    void LookAt(Vector3 point, float seconds, float headLatency);
    void LookAtPlayer(float seconds, float headLatency);
    void LookAround();
    void LookAhead();

    void FindBody();
    void Step(float seconds);

    bool CanGetIntoView(Vector3 point) const;
    const BodyJoints& Joints() const { return joints; }

private:
    enum class Target { None, Object, Point, Player, Direction };
    void Take(Target kind, float seconds, float newHeadLatency);
    void SetObject(const Ref<SceneObject>& value);
    void LookSomewhereElse();

    Vector3 Eyes() const;
    Quaternion Body() const { return owner.Host().Rotation(); }
    LookAngles AnglesTo(Vector3 place) const { return LookAngles::Of(Body().Inverse() * (place - Eyes())); }
    std::optional<Vector3> Place() const;
    /// Where the target is as the body sees it.
    std::optional<LookAngles> Wanted() const;

    void TurnHead(const std::optional<LookAngles>& wanted, float seconds);
    void TurnEyes(const std::optional<LookAngles>& wanted, float seconds);
    void RestEyes(float seconds);
    void Blink(float seconds);

    /// Comes to rest at its target without a jerk.
    struct Spring {
        float value = 0, speed = 0;
        void Follow(float target, float time, float seconds);
    };

    const EyesAndHead& owner;
    BodyJoints joints;
    BlendedShape lids;

    Target target = Target::Direction;
    bool isAround = true;
    float left = 0; ///< seconds until the next thing
    Ref<SceneObject> object, face[2];
    Vector3 point;
    LookAngles direction;

    float headLatency = 0, headWaits = 0;
    LookAngles headGoal, habit; ///< where the clips let the head look, without their nods
    bool hasHabit = false;
    Spring headRight, headUp;

    LookAngles gaze; ///< of the eyes, as the body sees it
    LookAngles flick, averted;
    float lowered = 0; ///< how far the eyes look down in the head, from 0 to 1
    float untilFlick = 0, untilAverted = 4, avertedFor = 0;
    float untilBlink = 0, blinking = INFINITY; ///< seconds since the lids began to close
};

}
