#include "npc/navigation/TalkSpace.h"

#include "engine/core/PerRun.h"
#include "engine/navigation/Navigation.h"

namespace merivo {

namespace {

struct State {
    Vector3 middle;
    float radius = 0; ///< 0 while nobody talks
    std::vector<Ref<SceneObject>> talkers;
    unsigned number = 0; ///< of the talk
};
PerRun<State> space;

Vector3 Flat(Vector3 way) { return {way.x, 0, way.z}; }

bool HasGround(Vector3 place) { return Navigation::Sample(place, 0.25f).has_value(); }

}

void TalkSpace::Open(Vector3 middle, float radius, std::vector<Ref<SceneObject>> talkers) {
    *space = {middle, radius, std::move(talkers), space->number + 1};
}

void TalkSpace::Close() { *space = {{}, 0, {}, space->number + 1}; }

Vector3 TalkSpace::Detour::Follow(const SceneObject& walker, Vector3 wish, Vector3 goal) {
    constexpr float Manners = 0.5f; // so far from the edge they begin to go round
    waits = false;
    if (std::exchange(talk, space->number) != space->number) side = 0, tries = 0;
    const Vector3 way = Flat(space->middle - walker.Position());
    const float distance = way.Length();
    const bool isNear = space->radius > 0 && distance > 0 && distance < space->radius + Manners;
    if (!isNear || std::ranges::find(space->talkers, Ref(&walker)) != space->talkers.end()) {
        side = 0;
        return wish;
    }
    const Vector3 inwards = way * (1 / distance);
    const float push = Dot(wish, inwards);
    if (push <= 0) return wish; // on their way out of it
    waits = true;
    if (Flat(goal - space->middle).Length() < space->radius) return {};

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
