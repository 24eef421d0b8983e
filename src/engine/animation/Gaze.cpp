/*
 * Steers a head, its eyes and its lids toward a target that is either set through the LookAt calls
 * or picked at random once the current one expires. Step does the work of a frame: it expresses
 * the target as angles seen from the body, turns neck and head, then the eyes, then moves the
 * lids. That order matters, because the eyes are aimed relative to the head as it has just been
 * turned, and the lids use how far the eyes look down and whether a far jump asked for a blink.
 */
#include "engine/animation/Gaze.h"

#include "engine/math/Random.h"

namespace merivo {

/// How far a head turns on its neck, in degrees.
static LookAngles ForHead(LookAngles wanted) { return wanted.Within(62, 28, 32); }

EyesAndHead::Gaze::Gaze(const EyesAndHead& owner) : owner(owner) {
    FindBody();
    untilBlink = Random::Range(0.5f, 5.0f);
}

void EyesAndHead::Gaze::FindBody() {
    // Once a head is found the search ends; until then a later call tries again, so a body may get
    // its joints after construction.
    if (joints.head) return;
    joints = BodyJoints(owner.Host());
    lids = BlendedShape(owner.Host(), "blink");
}

// What to look at

void EyesAndHead::Gaze::Take(Target kind, float seconds, float newHeadLatency) {
    target = kind;
    // A negative duration never runs out. For any other, Step picks something else when it reaches
    // zero.
    left = seconds < 0 ? INFINITY : seconds;
    headLatency = headWaits = newHeadLatency;
    // Cleared here for every kind of target, so LookSomewhereElse has to set it again after its
    // own Take.
    isAround = false;
    untilFlick = Random::Range(0.3f, 1.0f);
    untilAverted = Random::Range(2.5f, 7.0f) * (0.5f + owner.confidence);
    avertedFor = 0;
}

void EyesAndHead::Gaze::SetObject(const Ref<SceneObject>& value) {
    // The face counts only when both eye joints exist; otherwise Place falls back to the object's
    // position.
    object = value;
    // People look others in the eyes, not at the joint of the neck.
    face[0] = value ? FindJoint(*value, "LeftEye") : nullptr;
    face[1] = value ? FindJoint(*value, "RightEye") : nullptr;
}

void EyesAndHead::Gaze::LookAt(const Ref<SceneObject>& value, float seconds, float latency) {
    if (!value) return LookAround();
    SetObject(value);
    Take(Target::Object, seconds, latency);
}

void EyesAndHead::Gaze::LookAt(Vector3 value, float seconds, float latency) {
    point = value;
    Take(Target::Point, seconds, latency);
}

void EyesAndHead::Gaze::LookAtPlayer(float seconds, float latency) { Take(Target::Player, seconds, latency); }

// Without a place there is no wanted angle: the head goes back to the clip's pose and the eyes
// follow the head's facing. The latency in force is kept.
void EyesAndHead::Gaze::LookAhead() { Take(Target::None, Forever, headLatency); }

void EyesAndHead::Gaze::LookAround() {
    // Repeated calls leave the present glance and its timer alone.
    if (isAround) return;
    LookSomewhereElse();
}

void EyesAndHead::Gaze::LookSomewhereElse() {
    auto player = Player();
    auto isNear = [&](const Ref<SceneObject>& other) {
        return other && Distance(other->Position(), Eyes()) < 8 && CanGetIntoView(other->Position());
    };
    // One candidate is drawn. If it is farther than 8 units or out of reach, the choice falls
    // through to a random direction and no other candidate is tried.
    auto& points = owner.pointsOfInterest;
    auto interest = points.empty() ? nullptr : points[Random::Range(0, static_cast<int>(points.size()))];
    float seconds = Random::Range(1.0f, 4.0f) * (1.5f - 0.8f * owner.alertness), latency = Random::Range(0.05f, 0.2f);
    if (Random::Range(0.0f, 1.0f) < owner.lookAtPlayerRatio && isNear(player)) {
        Take(Target::Player, seconds * (0.5f + owner.confidence), latency);
    } else if (isNear(interest)) {
        SetObject(interest);
        Take(Target::Object, seconds, latency);
    } else {
        // From 14 degrees to either side at alertness 0 to 36 at alertness 1. Up is positive, so
        // these glances tend downward.
        float widest = 14 + 22 * owner.alertness;
        direction = {Random::Range(-widest, widest), Random::Range(-10.0f, 4.0f)};
        Take(Target::Direction, seconds, latency);
    }
    isAround = true;
}

// Where things are

Vector3 EyesAndHead::Gaze::Eyes() const {
    if (joints.eyes[0] && joints.eyes[1]) return (joints.eyes[0].Position() + joints.eyes[1].Position()) * 0.5f;
    return joints.head ? joints.head.Position() : owner.Host().Position();
}

bool EyesAndHead::Gaze::CanGetIntoView(Vector3 place) const {
    // The head takes what its limits allow and the eyes must manage the rest. A place 80 degrees
    // aside leaves 80 - 62 = 18 for the eyes; it is in reach if ForEyes returns that rest
    // unchanged, hence the exact comparison.
    LookAngles wanted = AnglesTo(place);
    LookAngles rest = wanted - ForHead(wanted), reached = ForEyes(rest);
    return reached.right == rest.right && reached.up == rest.up;
}

/// None for a mere direction.
std::optional<Vector3> EyesAndHead::Gaze::Place() const {
    // The object is used without a test here, since Step replaces a target whose object is gone
    // before it asks for the place.
    if (target == Target::Point) return point;
    if (target == Target::Object)
        return face[0] && face[1] ? (face[0]->Position() + face[1]->Position()) * 0.5f : object->Position();
    auto player = target == Target::Player ? Player() : nullptr;
    return player ? std::optional(player->Position()) : std::nullopt;
}

std::optional<LookAngles> EyesAndHead::Gaze::Wanted() const {
    if (target == Target::Direction) return direction;
    auto place = Place();
    return place ? std::optional(AnglesTo(*place)) : std::nullopt;
}

// Moving

void EyesAndHead::Gaze::Step(float seconds) {
    left -= seconds;
    if (left <= 0 || (target == Target::Object && !object)) LookSomewhereElse();
    // The factor below is 1 up to 120 degrees aside, 0.5 at 142.5 and 0 from 165 on, so a target
    // that passes behind the body lets go gradually instead of flipping the head from one side to
    // the other.
    auto wanted = Wanted();
    // Nobody breaks their neck for what is behind them.
    if (wanted) wanted = *wanted * Clamp01((165 - std::abs(wanted->right)) / 45);
    if (joints.head) {
        TurnHead(wanted, seconds);
        RestEyes(seconds);
        TurnEyes(wanted, seconds);
    }
    Blink(seconds);
}

void EyesAndHead::Gaze::Spring::Follow(float target, float time, float seconds) {
    // Critically damped, and exact for any length of a frame.
    float rate = 2 / time, decay = std::exp(-rate * seconds), distance = value - target;
    // Needs the speed from before this step, so it is computed first. `time` must be above zero.
    // From rest, about 41% of the distance is left after `time` seconds and 9% after twice that.
    float pull = (speed + rate * distance) * seconds;
    speed = (speed - rate * pull) * decay;
    value = target + (distance + pull) * decay;
}

void EyesAndHead::Gaze::TurnHead(const std::optional<LookAngles>& wanted, float seconds) {
    for (auto* joint : {&joints.neck, &joints.head})
        if (*joint) joint->Begin();

    // Read before this frame's turn is added, so that it tells where the clip points the head.
    LookAngles now = LookAngles::Of(Body().Inverse() * (joints.head.Facing() * Vector3{0, 0, 1}));
    // A slow average with a time constant of 1.2 seconds: quick nods hardly enter it and stay
    // visible on top of the look. The first frame has no history and takes the facing as it is.
    habit = hasHabit ? habit + (now - habit) * (1 - std::exp(-seconds / 1.2f)) : now;
    hasHabit = true;

    // Until the latency has passed, the old goal stays while TurnEyes already aims at the new
    // target, so the eyes lead. Then the goal is renewed every frame: a held look 40 degrees aside
    // asks 34 of the head, less what the clip's habit already gives.
    headWaits -= seconds;
    if (headWaits <= 0) {
        // Eyes do the last bit, and most of what is but a glance.
        float share = isAround ? 0.5f + 0.3f * owner.alertness : 0.85f;
        headGoal = wanted ? ForHead(*wanted * share) - habit : LookAngles();
    }
    float time = 0.42f - 0.14f * owner.alertness;
    headRight.Follow(headGoal.right, time, seconds);
    headUp.Follow(headGoal.up, time, seconds);

    LookAngles turned{headRight.value, headUp.value};
    // Multiplying by the body's rotation and its inverse makes the turn happen about the body's
    // axes, whatever way the joints' own axes point. Neck and head share it: 30 degrees become
    // 10.5 and 19.5, or 30 for a head without a neck.
    Quaternion body = Body(), back = body.Inverse();
    if (joints.neck) joints.neck.Turn(body * (turned * 0.35f).Rotation() * back);
    joints.head.Turn(body * (turned * (joints.neck ? 0.65f : 1)).Rotation() * back);
    for (auto* joint : {&joints.neck, &joints.head})
        if (*joint) joint->End();
}

void EyesAndHead::Gaze::RestEyes(float seconds) {
    untilFlick -= seconds;
    if (untilFlick <= 0) {
        float widest = 0.7f + 1.3f * owner.nervousness;
        flick = {Random::Range(-widest, widest), Random::Range(-widest, widest * 0.5f)};
        untilFlick = Random::Range(0.4f, 2.4f) * (1.3f - owner.nervousness);
    }
    bool isHeld = (target == Target::Object || target == Target::Player) && !isAround;
    // Both timers run together. Even at confidence 0 the next aversion is at least 3 * 0.4 = 1.2
    // seconds away and this one lasts at most 1.1, so the eyes return in between.
    avertedFor -= seconds;
    untilAverted -= seconds;
    if (isHeld && untilAverted <= 0 && owner.confidence < 1) {
        float side = Random::Range(0, 2) ? 1.0f : -1.0f;
        averted = {side * Random::Range(7.0f, 14.0f), Random::Range(-8.0f, 3.0f)};
        avertedFor = Random::Range(0.4f, 1.1f);
        untilAverted = Random::Range(3.0f, 9.0f) * (0.4f + 1.6f * owner.confidence);
    }
}

void EyesAndHead::Gaze::TurnEyes(const std::optional<LookAngles>& wanted, float seconds) {
    Quaternion head = joints.head.Facing(), body = Body();
    constexpr Vector3 ahead{0, 0, 1};
    LookAngles aimed = flick + (wanted ? *wanted : LookAngles::Of(body.Inverse() * (head * ahead)));
    if (wanted && avertedFor > 0) aimed = aimed + averted;
    // Measured before the gaze moves, while the jump is still at its full size. A blink started
    // here shows in the same frame, because Blink runs after this.
    LookAngles way = aimed - gaze;
    // Lids close while the eyes jump far.
    if (std::abs(way.right) + std::abs(way.up) > 18 && blinking > 1 && Random::Range(0.0f, 1.0f) < 0.5f) untilBlink = 0;
    gaze = gaze + way * (1 - std::exp(-seconds / 0.025f));
    // Whatever the head does meanwhile, they stay there.
    LookAngles eyes = ForEyes(LookAngles::Of(head.Inverse() * (body * (gaze.Rotation() * ahead))));
    lowered = Clamp01(-eyes.up / 14);
    auto place = Place();
    for (auto& eye : joints.eyes) {
        if (!eye) continue;
        // Both meet at what is near.
        Vector3 side = head.Inverse() * (eye.Position() - Eyes());
        // An eye 0.03 to the right of the middle turns about 3.4 degrees left for a target 0.5
        // away. The floor of 0.3 keeps eyes from crossing hard at something very close, and a mere
        // direction leaves them parallel.
        float inward = place ? ToDegrees(std::atan2(-side.x, std::max(0.3f, Distance(*place, Eyes())))) : 0;
        eye.Begin();
        eye.SetFacing(head * LookAngles{eyes.right + inward, eyes.up}.Rotation());
        eye.End();
    }
}

void EyesAndHead::Gaze::Blink(float seconds) {
    constexpr float down = 0.06f, up = 0.1f;
    untilBlink -= seconds;
    blinking += seconds;
    if (untilBlink <= 0) {
        blinking = 0;
        untilBlink = Random::Range(2.0f, 6.0f) * (1.3f - 0.6f * owner.nervousness);
    }
    // Half closed after 0.03 seconds, shut at 0.06, half open at 0.11 and open from 0.16 on. The
    // initial infinity clamps to open.
    float closed = blinking < down ? blinking / down : Clamp01(1 - (blinking - down) / up);
    // They also follow eyes that look down.
    closed = std::max(closed, 0.25f * lowered);
    lids.Set(closed);
}

}
