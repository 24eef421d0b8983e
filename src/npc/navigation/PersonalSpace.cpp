#include "npc/navigation/PersonalSpace.h"

#include "engine/navigation/Navigation.h"
#include "engine/time/Clock.h"
#include "npc/navigation/TalkSpace.h"
#include "world/player/Player.h"

namespace merivo {

constexpr float FaceRoom = 1; // in metres

static Vector3 WayToLearner(Vector3 place) {
    const Vector3 way = Player::Instance()->Host().Position() - place;
    return {way.x, 0, way.z};
}

bool PersonalSpace::Contains(Vector3 place, float margin) {
    return Player::Exists() && !TalkSpace::IsOpen() && WayToLearner(place).Length() < FaceRoom + margin;
}

Vector3 PersonalSpace::Follow(const SceneObject& walker, Vector3 wish) {
    constexpr float Manners = 0.9f; // so far from the edge they begin to go round: bodies turn slowly
    constexpr float Patience = 4;   // in seconds: there may be no other way
    const Vector3 place = walker.Position();
    // Who passes by during a talk would be in the learner's face at its end.
    const bool mayComeNearer = !Player::Exists() || (TalkSpace::IsOpen() && !TalkSpace::MayHoldUp(walker));
    if (mayComeNearer || WayToLearner(place).Length() >= FaceRoom + Manners) {
        side = seconds = 0;
        return wish;
    }
    const Vector3 way = WayToLearner(place), inwards = way.Normalized(), right{inwards.z, 0, -inwards.x};
    const float push = Dot(wish, inwards);
    if (push > 0 && (seconds += Clock::DeltaTime()) > Patience) return wish;
    // Who still faces the learner turns first, or their next steps would lead there.
    constexpr float AtEdge = 0.3f, Facing = 0.4f, WhileTurning = 0.2f;
    const bool turns = way.Length() < FaceRoom + AtEdge && Dot(walker.Forward(), inwards) > Facing;
    const float pace = turns ? WhileTurning : 1;
    if (push <= 0) return wish * pace;
    auto hasRoom = [&](float aside) { return Navigation::Sample(place + right * (aside * 0.5f), 0.25f).has_value(); };
    if (side == 0) side = Dot(wish, right) < 0 ? -1.0f : 1.0f;
    if (!hasRoom(side)) side = -side;
    if (!hasRoom(side)) return wish;
    // The nearer they are, the more of their way leads round.
    const float share = std::min((FaceRoom + Manners - way.Length()) / Manners, 1.0f);
    return (wish + (right * side - inwards) * (push * share)).Normalized() * (wish.Length() * pace);
}

}
