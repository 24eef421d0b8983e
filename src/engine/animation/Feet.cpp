/*
 * Keeps the feet of an animated body from sliding over the ground. Footfalls samples each clip
 * beforehand to learn when a foot stands in it. In each frame Feet weighs the clips that play; a
 * standing foot holds its place or takes a small step once the clip has gone too far from it, and
 * a lifted one lets go of what is left. The result is a shift, a turn and a lift on top of the
 * clip's pose, which Place applies through the leg.
 */
#include "engine/animation/Feet.h"

namespace merivo {

constexpr float SamplesPerSecond = 30;
constexpr float StepTime = 0.28f;

static float HeadingOf(const SceneObject& object) {
    Vector3 ahead = object.Forward();
    return ToDegrees(std::atan2(ahead.x, ahead.z));
}

// Brings a difference of headings to the short way round: 350 becomes -10, and 190 becomes -170.
static float Between180(float degrees) { return degrees - 360 * std::round(degrees / 360); }

// When they stand

Footfalls::Footfalls(const AnimationClip& clip, const std::array<Ref<SceneObject>, 2>& toes, std::string_view root) {
    struct Link {
        Vector3 position;
        const AnimationClip::Track* track;
    };
    for (size_t foot = 0; foot < 2; foot++) {
        std::vector<Link> chain; // from the toes up to the root
        for (auto* object = toes[foot].Get(); object; object = object->Parent()) {
            auto track = std::ranges::find(clip.tracks, object->Name(), &AnimationClip::Track::bone);
            chain.push_back({object->LocalPosition(), track != clip.tracks.end() ? &*track : nullptr});
            if (object->Name() == root) break;
        }
        // Carries the origin of the toes up the chain, from the space of each joint into that of
        // its parent. A joint whose position the clip leaves alone keeps the one it has now.
        auto placeAt = [&](float time) {
            Vector3 place;
            for (auto& [position, track] : chain) {
                if (track && !track->rotations.IsEmpty()) place = track->rotations.At(time) * place;
                place += track && !track->positions.IsEmpty() ? track->positions.At(time) : position;
            }
            return place;
        };
        // Longer clips are sampled for their first 60 seconds only. A clip of 1 second gives 31
        // samples but 32 places, as each speed needs the place after it.
        int count = static_cast<int>(std::min(clip.length, 60.0f) * SamplesPerSecond) + 1;
        std::vector<Vector3> places;
        for (int i = 0; i <= count; i++) places.push_back(placeAt(static_cast<float>(i) / SamplesPerSecond));
        // The lowest point of this foot in this clip is its ground, so clips may have their root
        // at different heights.
        float ground = std::ranges::min(places, {}, &Vector3::y).y;
        for (int i = 0; i < count; i++) {
            Vector3 way = places[i + 1] - places[i];
            // Low alone isn't enough, since a foot that swings through is low as well; it also has
            // to be nearly still.
            standing[foot].push_back(places[i].y < ground + 0.02f && way.Length() * SamplesPerSecond < 0.25f);
        }
    }
}

bool Footfalls::Stands(int foot, float time) const {
    auto& samples = standing[foot];
    // Times past the end use the last sample. They must not be negative, because the cast to an
    // unsigned number has no defined result then.
    return !samples.empty() && samples[std::min(static_cast<size_t>(time * SamplesPerSecond), samples.size() - 1)];
}

// Staying there

Feet::Feet(SceneObject& body, const AnimatorController& controller) : body(&body) {
    std::array<Ref<SceneObject>, 2> toes{FindJoint(body, "LeftToes"), FindJoint(body, "RightToes")};
    // Leaves `falls` empty, by which Step knows that there is nothing to do.
    if (controller.root.empty() || !toes[0] || !toes[1]) return;
    BodyJoints joints(body);
    for (int i = 0; i < 2; i++) {
        feet[i].leg = joints.legs[i];
        feet[i].toes = toes[i];
        feet[i].sole = toes[i]->Position().y - body.Position().y;
    }
    // In the order of PlayedClips, because Step finds them by a state's clipNumber. After another
    // Prepare of the controller these have to be made anew.
    for (auto& clip : controller.PlayedClips()) falls.emplace_back(*clip, toes, controller.root);
}

void Feet::Step(const LayerPlayback& layer, float seconds) {
    if (falls.empty()) return;
    for (int i = 0; i < 2; i++) {
        auto& foot = feet[i];
        if (!foot.toes || !foot.leg.IsComplete()) continue;
        float standing = 0;
        for (auto& playing : layer.All())
            if (int clip = playing.state->clipNumber; clip >= 0 && falls[clip].Stands(i, playing.time))
                standing += playing.weight;
        // Standing needs more than half of the weight: 0.6 of a clip that stands and 0.4 of one
        // that doesn't is enough. A step may begin only while the other foot stands and has
        // finished its own; the second foot already sees what the first did in this frame.
        Step(foot, standing > 0.5f, feet[1 - i].stands && feet[1 - i].stepped >= 1, seconds);
    }
}

void Feet::Step(Foot& foot, bool isToStand, bool canStep, float seconds) {
    Vector3 toes = foot.toes->Position();
    float heading = HeadingOf(*foot.leg.end.Object()), lift = 0;
    if (isToStand) {
        if (!foot.stands) {
            // Taken where the foot was shown, with the rest of its last shift, so that it doesn't
            // jump as it lands.
            foot.place = toes + foot.shift;
            foot.heading = heading + foot.turn;
            foot.stepped = 1;
            foot.calmFor = 0;
        }
        // Stay may set `stepped` to 0, and then the step begins in the same frame with the line
        // below.
        if (foot.stepped >= 1) Stay(foot, toes, heading, canStep, seconds);
        if (foot.stepped < 1) lift = Follow(foot, toes, heading, seconds);
    } else {
        // It is on its way already; only what is left of the last place has to go.
        float rest = std::exp(-seconds / 0.08f);
        // After 0.08 seconds 37 percent is left, whether in one frame or in several.
        foot.shift *= rest;
        foot.turn *= rest;
        lift = std::min(0.04f, foot.shift.Length() * 0.4f);
    }
    foot.stands = isToStand;

    // Between two clips that stand well a foot can sink into the ground.
    float ground = body->Position().y + foot.sole;
    foot.lift += (lift - foot.lift) * (1 - std::exp(-seconds / 0.03f));
    // The height is set here alone, after Stay and Follow have dealt with the ground plane. It
    // only raises toes that are below the height they rest at, never pulls them down.
    foot.shift.y = std::max(0.0f, ground - toes.y);
    if (foot.shift.Length() > 1e-3f || std::abs(foot.turn) > 0.2f || foot.lift > 1e-3f) Place(foot);
}

void Feet::Stay(Foot& foot, Vector3 toes, float heading, bool canStep, float seconds) {
    if (Distance(foot.place, toes) > 0.6f) foot.place = toes, foot.heading = heading; // the body was put elsewhere
    // The change of the shift since the last frame is how far the clip moved the foot meanwhile;
    // slower than 0.1 per second counts as calm.
    Vector3 shift = foot.place - toes, moved = shift - foot.shift;
    shift.y = moved.y = 0;
    foot.calmFor = moved.Length() < 0.1f * seconds ? foot.calmFor + seconds : 0;
    foot.shift = shift;
    foot.turn = Between180(foot.heading - heading);

    // Who has come to rest soon stands comfortably.
    float ease = foot.calmFor > 0.3f ? 0.4f : 1, far = shift.Length();
    // After 0.3 calm seconds the limits shrink to 0.4 of themselves: 0.12 becomes 0.048, and 35
    // degrees become 14.
    bool isTooFar = far > 0.12f * ease || std::abs(foot.turn) > 35 * ease;
    // Both feet in the air for a moment are better than a leg that is torn off.
    if (!isTooFar || !(canStep || far > 0.25f)) return;
    foot.stepped = 0;
    // Follow fades from these fixed values; fading the current ones would shrink them anew in
    // every frame.
    foot.stepShift = foot.shift;
    foot.stepTurn = foot.turn;
}

/// One small step to where the clip has the foot. Returns how high it is.
float Feet::Follow(Foot& foot, Vector3 toes, float heading, float seconds) {
    foot.stepped = std::min(1.0f, foot.stepped + seconds / StepTime);
    // Starts and ends gently: a quarter of the time covers about 0.16 of the way, half of it 0.5.
    float done = foot.stepped * foot.stepped * (3 - 2 * foot.stepped);
    foot.shift = foot.stepShift * (1 - done);
    foot.turn = foot.stepTurn * (1 - done);
    // The held place moves along, so that Stay goes on from where the step ended.
    foot.place = toes + foot.shift;
    foot.heading = heading + foot.turn;
    // Small steps stay low: a shift of 0.075 without a turn makes 0.5, so the foot rises to 0.025
    // halfway through.
    float far = foot.stepShift.Length() / 0.15f + std::abs(foot.stepTurn) / 60;
    return 0.05f * std::min(1.0f, far) * std::sin(Pi * foot.stepped);
}

void Feet::Place(Foot& foot) {
    auto& ankle = foot.leg.end;
    // Read before Reach, whose turns of the leg carry the ankle along; the last line gives it the
    // clip's rotation back, with the turn added.
    Quaternion turn = Quaternion::About({0, 1, 0}, foot.turn), rotation = ankle.Object()->Rotation();
    Vector3 toes = foot.toes->Position();
    // The foot turns about its toes, so the ankle swings round them and the toes stay where they
    // are held.
    Vector3 place = toes + foot.shift + Vector3(0, foot.lift, 0) + turn * (ankle.Position() - toes);
    Reach(foot.leg, place, 1);
    ankle.Object()->SetRotation(turn * rotation);
}

}
