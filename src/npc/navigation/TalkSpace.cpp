#include "npc/navigation/TalkSpace.h"

#include "engine/core/PerRun.h"
#include "engine/navigation/NavAgent.h"
#include "engine/navigation/Navigation.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

Vector3 Flat(Vector3 way) { return {way.x, 0, way.z}; }

/// What the camera sees of the ground, as far as somebody there would take the eye off the one who talks.
struct Picture {
    Vector3 camera, ahead;
    float speaker = 0, depth = 0; ///< how far away
    float halfWidth = 0;          ///< in each metre

    Vector3 Right() const { return {ahead.z, 0, -ahead.x}; }
    /// How far it is out of it for who is in it, to the right, or to the left below 0. The shorter way is the first.
    std::optional<std::pair<float, float>> WaysOut(Vector3 place, float within) const {
        constexpr float Shoulders = 0.45f;
        const Vector3 from = Flat(place - camera);
        const float distance = Dot(from, ahead), aside = Dot(from, Right()), edge = distance * halfWidth + Shoulders;
        if (distance <= 0 || distance > within || std::abs(aside) >= edge) return {};
        return aside < 0 ? std::pair(-edge - aside, edge - aside) : std::pair(edge - aside, -edge - aside);
    }
};

struct State {
    Vector3 middle;
    float radius = 0; ///< 0 while nobody talks
    std::vector<Ref<SceneObject>> talkers;
    unsigned number = 0; ///< of the talk
    Picture picture;
};
PerRun<State> space;

bool IsOpen() { return space->radius > 0; }

bool HasGround(Vector3 place) { return Navigation::Sample(place, 0.25f).has_value(); }

/// Sideways: there is ground on the other side of a shelf, too.
bool IsWayFree(Vector3 from, Vector3 way) {
    const int steps = static_cast<int>(std::ceil(way.Length() / 0.25f));
    for (int i = 1; i <= steps; i++)
        if (!HasGround(from + way * (static_cast<float>(i) / static_cast<float>(steps)))) return false;
    return true;
}

bool TakesPart(const SceneObject& person) {
    return std::ranges::find(space->talkers, Ref(&person)) != space->talkers.end();
}

bool IsTaken(Vector3 place, const SceneObject& walker) {
    constexpr float Room = 0.7f;
    auto isNear = [&](const SceneObject& other) {
        return !other.IsBelow(walker) && Flat(other.Position() - place).Length() < Room;
    };
    return (Player::Exists() && isNear(Player::Instance()->Host())) ||
           std::ranges::any_of(Character::Tracker::All(), [&](auto& other) { return isNear(other->Host()); });
}

/// Beside the picture, for somebody who is in it.
std::optional<Vector3> FindPlaceBeside(const SceneObject& walker) {
    const Vector3 place = walker.Position();
    auto ways = space->picture.WaysOut(place, space->picture.depth);
    if (!ways) return {};
    for (float more = 0; more <= 2; more += 0.5f)
        for (float way : {ways->first, ways->second}) {
            const Vector3 beside = place + space->picture.Right() * (way + std::copysign(more, way));
            if (Flat(beside - space->middle).Length() > space->radius && HasGround(beside) && !IsTaken(beside, walker))
                return Navigation::Sample(beside, 0.25f);
        }
    return {};
}

}

void TalkSpace::Open(Vector3 middle, float radius, std::vector<Ref<SceneObject>> talkers) {
    *space = {middle, radius, std::move(talkers), space->number + 1, space->picture};
}

void TalkSpace::Close() { *space = {{}, 0, {}, space->number + 1, {}}; }

bool TalkSpace::MayHoldUp(const SceneObject& walker) { return IsOpen() && !TakesPart(walker); }

bool TalkSpace::Frame(Vector3 camera, Vector3 speaker, float halfWidth, const std::vector<Ref<NavAgent>>& passersBy) {
    constexpr float Behind = 2.5f;
    const Vector3 sight = Flat(speaker - camera);
    if (sight == Vector3()) return false;
    bool hasMoved = false;
    space->picture = {camera, sight.Normalized(), sight.Length(), sight.Length() + Behind, halfWidth};
    for (auto& legs : passersBy) {
        auto place = TakesPart(legs->Host()) ? std::nullopt : FindPlaceBeside(legs->Host());
        if (!place) continue;
        legs->SetEnabled(false);
        legs->Host().SetPosition(*place);
        legs->SetEnabled(true);
        hasMoved = true;
    }
    return hasMoved;
}

std::optional<Vector3> TalkSpace::Detour::StayOutOfPicture(const SceneObject& walker, Vector3 wish) {
    constexpr float Step = 0.4f, Farthest = 9;
    auto& picture = space->picture;
    const Vector3 place = walker.Position();
    // Who was sent away keeps so far away that they don't come again and again.
    const float within = isSentAway ? Farthest : picture.depth;
    const bool isSeen = picture.WaysOut(place, within).has_value();
    if (!isSeen && !picture.WaysOut(place + wish.Normalized() * Step, within)) return {};
    waits = true;
    // Who would get into it stops before.
    auto ways = picture.WaysOut(place, Farthest);
    if (!ways) return Vector3();
    // Who is in it leaves by the shorter side, or by the other one,
    isSentAway = true;
    for (float way : {ways->first, ways->second}) {
        const Vector3 aside = picture.Right() * way;
        if (IsWayFree(place, aside) && !IsTaken(place + aside, walker)) return aside.Normalized() * wish.Length();
    }
    // between shelves backwards, behind the one who talks,
    const bool isBehind = Dot(place - picture.camera, picture.ahead) > picture.speaker;
    if (isBehind && HasGround(place + picture.ahead * Step)) return picture.ahead * wish.Length();
    // and else goes on as they were: that is over sooner than standing there.
    waits = false;
    return {};
}

Vector3 TalkSpace::Detour::Follow(const SceneObject& walker, Vector3 wish, Vector3 goal) {
    waits = false;
    if (std::exchange(talk, space->number) != space->number) side = 0, tries = 0, isSentAway = false;
    if (TakesPart(walker) || wish == Vector3()) return wish;
    if (auto beside = StayOutOfPicture(walker, wish)) return *beside;
    return IsOpen() ? GoRound(walker, wish, goal) : wish;
}

Vector3 TalkSpace::Detour::GoRound(const SceneObject& walker, Vector3 wish, Vector3 goal) {
    constexpr float Manners = 0.5f; // so far from the edge they begin to go round
    const Vector3 way = Flat(space->middle - walker.Position());
    const float distance = way.Length();
    if (distance == 0 || distance >= space->radius + Manners) {
        side = 0; // another time they may choose the other one
        return wish;
    }
    const Vector3 inwards = way * (1 / distance);
    if (Dot(wish, inwards) <= 0) return wish; // on their way out of it
    waits = true;
    if (Flat(goal - space->middle).Length() < space->radius) return {}; // their place is where the others talk

    const Vector3 right{inwards.z, 0, -inwards.x};
    if (side == 0) {
        side = Dot(wish, right) < 0 ? -1.0f : 1.0f;
        tries++;
    }
    const float out = distance < space->radius ? 0.5f : 0; // who was in the middle of it when it began
    // The way round can lead back to the same place. Who went on would go to and fro.
    constexpr int Patience = 2;
    for (; tries <= Patience; tries++, side = -side) {
        const Vector3 round = (right * side - inwards * out).Normalized();
        if (!HasGround(walker.Position() + round * 0.5f)) continue;
        waits = false;
        return round * wish.Length();
    }
    return {};
}

}
