#include "engine/navigation/Crowd.h"

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourCrowd.h>

#include "engine/core/PerRun.h"
#include "engine/navigation/NavGround.h"
#include "engine/navigation/Navigation.h"

namespace merivo {

static PerRun<Crowd> everybody;
Crowd& Crowd::Get() { return *everybody; }

Crowd::Crowd() : crowd(nullptr, dtFreeCrowd) {}

/// Nearer than this, an agent has arrived.
static constexpr float Nearness = 0.05f;
static constexpr float Endless = std::numeric_limits<float>::infinity();

static bool IsFinite(Vector3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

void Crowd::Add(NavAgent& agent) { agents.push_back(&agent); }

void Crowd::Remove(NavAgent& agent) {
    std::erase(agents, &agent);
    if (crowd && agent.number >= 0) crowd->removeAgent(agent.number);
    agent.number = -1;
    agent.hasPath = false;
    agent.velocity = agent.desiredVelocity = {};
}

void Crowd::Forget(const NavAgent& agent) {
    if (crowd && agent.number >= 0) crowd->resetMoveTarget(agent.number);
}

bool Crowd::Prepare() {
    auto& ground = NavGround::Get();
    dtNavMesh* mesh = ground.Mesh();
    if (std::exchange(groundVersion, ground.Version()) != ground.Version()) {
        crowd = nullptr;
        for (auto& agent : agents) agent->number = -1;
        if (mesh) {
            crowd.reset(dtAllocCrowd());
            if (!crowd || !crowd->init(128, 0.6f, mesh)) crowd = nullptr;
            else crowd->getEditableFilter(OnlyWhereGuestsGo)->setExcludeFlags(NavGround::StaffOnly);
        }
    }
    return crowd && mesh;
}

Crowd::Place Crowd::Find(Vector3 point, Vector3 reach, Rights rights) {
    Place place;
    if (IsFinite(point) && Prepare())
        crowd->getNavMeshQuery()->findNearestPoly(&point.x, &reach.x, crowd->getFilter(rights), &place.polygon,
                                                  &place.position.x);
    return place;
}

bool Crowd::Enter(NavAgent& agent) {
    Vector3 position = agent.Host().Position();
    auto distance = [&](Rights rights) {
        auto place = Find(position, {agent.radius * 2, 1.5f, agent.radius * 2}, rights);
        return place.polygon ? std::hypot(place.position.x - position.x, place.position.z - position.z) : Endless;
    };
    const float way = distance(Everywhere);
    if (way == Endless) return false;
    constexpr float edge = 0.15f; // who stands on it is still a guest
    agent.isStaff = distance(OnlyWhereGuestsGo) > way + edge;
    dtCrowdAgentParams params{};
    params.queryFilterType = static_cast<uint8_t>(RightsOf(agent));
    params.radius = agent.radius;
    params.height = agent.height;
    params.pathOptimizationRange = agent.radius * 30;
    agent.number = crowd->addAgent(&position.x, &params);
    agent.leftAt = position;
    agent.progress.Begin();
    return agent.number >= 0;
}

// Others in its way make an agent less polite by and by, after so many seconds.
static constexpr float ShovesAfter = 1;      ///< it passes them on the right, a shoulder ahead
static constexpr float SlimAfter = 3;        ///< it takes less room than its body has
static constexpr float AsksForRoomAfter = 4; ///< it is let near those who keep others away, such as the learner
static constexpr float GoesThroughAfter = 6; ///< it goes through whoever stands there alone

/// Somebody has found no way round, such as through a door that it stands in.
bool Crowd::IsInTheWay(const NavAgent& agent) const {
    return std::ranges::any_of(agents, [&](auto& other) {
        return other->squeezesSeconds > 0 &&
               Distance(other->Host().Position(), agent.Host().Position()) < 1.5f * agent.berth;
    });
}

void Crowd::Before(NavAgent& agent) {
    if (agent.number >= 0 && Distance(agent.Host().Position(), agent.leftAt) > 1e-3f)
        crowd->removeAgent(std::exchange(agent.number, -1));
    if (agent.number < 0 && !Enter(agent)) {
        agent.isPathPending = false;
        return;
    }

    dtCrowdAgent& walker = *crowd->getEditableAgent(agent.number);
    if (agent.hasGoal && walker.targetState == DT_CROWDAGENT_TARGET_NONE) {
        auto target = Find(agent.Destination(), {0.5f, 1, 0.5f}, agent);
        agent.isPathPending =
            target.polygon && crowd->requestMoveTarget(agent.number, target.polygon, &target.position.x);
    }
    const bool walks = agent.hasGoal && !agent.isStopped;
    walker.params.maxSpeed = walks ? agent.speed : 0;
    walker.params.maxAcceleration = agent.acceleration;
    const bool isStuck = agent.stuckSeconds > SlimAfter;
    float room = agent.berth - agent.radius;
    // The crowd slows down on its last two radii, and room for others is no reason to.
    if (walks) room = std::min(room, agent.remainingDistance / 2);
    if (isStuck || (agent.berth > 0 && IsInTheWay(agent))) room = 0;
    room = std::max(room, agent.radius);
    // Who must pass others turns a shoulder.
    walker.params.radius = isStuck || agent.shovesSeconds > 0 ? room * 0.8f : room;
    // Two touch when the sum of their radii says so.
    if (agent.ghostSeconds > 0) walker.params.radius = -agent.radius;
    // Of more than 32 people in this range it sees any 32, not the nearest, and walks through the others.
    walker.params.collisionQueryRange = agent.radius * (agents.size() > 32 ? 4 : 12);
    // Those who stand don't step aside.
    walker.params.updateFlags = walks ? DT_CROWD_ANTICIPATE_TURNS | DT_CROWD_OPTIMIZE_VIS | DT_CROWD_OPTIMIZE_TOPO : 0;
    if (walks && agent.avoidsOthers && agent.shovesSeconds <= 0 && agent.ghostSeconds <= 0)
        walker.params.updateFlags |= DT_CROWD_OBSTACLE_AVOIDANCE;
    if (agent.writtenVelocity) {
        walker.params.maxAcceleration = 0; // otherwise the crowd has its own idea of it
        dtVcopy(walker.vel, &agent.writtenVelocity->x);
    }
}

/// To the last corner that is known, and from there as the crow flies.
float Crowd::RemainingWay(const dtCrowdAgent& walker) {
    float way = 0;
    const float* from = walker.npos;
    for (int i = 0; i < walker.ncorners; i++) {
        way += dtVdist(from, walker.cornerVerts + 3 * i);
        from = walker.cornerVerts + 3 * i;
    }
    return way + dtVdist(from, walker.corridor.getTarget());
}

/// Whether somebody comes towards it, close before it.
bool Crowd::MeetsSomebody(const dtCrowdAgent& walker) const {
    constexpr float Near = 1.4f;
    const Vector3 wish = Vector3(walker.dvel[0], 0, walker.dvel[2]).Normalized();
    return std::any_of(walker.neis, walker.neis + walker.nneis, [&](const dtCrowdNeighbour& neighbour) {
        const dtCrowdAgent& other = *crowd->getAgent(neighbour.idx);
        const Vector3 way{other.npos[0] - walker.npos[0], 0, other.npos[2] - walker.npos[2]};
        return way.Length() < Near && Dot(way.Normalized(), wish) > 0.6f &&
               Dot(Vector3(other.dvel[0], 0, other.dvel[2]).Normalized(), wish) < -0.5f;
    });
}

/// Who keeps a polite distance from everybody may never find a way between them, and steps back from whoever comes the
/// other way. So people pass each other on the right, and after a moment squeeze past those who stand.
void Crowd::PassOthers(NavAgent& agent, const dtCrowdAgent& walker, float seconds) const {
    constexpr float Effort = 1.5f, Passing = 0.3f;
    const bool isHeldUp = agent.hasPath && !agent.isStopped && agent.desiredVelocity.Length() < agent.speed * 0.2f;
    agent.heldUpSeconds = isHeldUp ? agent.heldUpSeconds + seconds : 0;
    agent.shovesSeconds = agent.heldUpSeconds > ShovesAfter ? Effort : std::max(agent.shovesSeconds - seconds, 0.0f);
    if (agent.berth == 0 && MeetsSomebody(walker)) agent.shovesSeconds = std::max(agent.shovesSeconds, Passing);
    if (agent.shovesSeconds > 0) agent.desiredVelocity = Quaternion::Euler({0, 30, 0}) * agent.desiredVelocity;
}

/// Also somebody who was stopped on the way, and keeps their path: the learner when a talk begins.
static bool Stands(const dtCrowdAgent& walker) {
    return walker.targetState == DT_CROWDAGENT_TARGET_NONE || walker.params.maxSpeed == 0;
}

/// The learner may stand where somebody needs to pass, and wait for just that.
void Crowd::GoThroughOthers(NavAgent& agent, const dtCrowdAgent& walker, float seconds) const {
    constexpr float Passing = 4, Effort = 2;
    agent.ghostSeconds = std::max(agent.ghostSeconds - seconds, 0.0f);
    if (agent.hasPath && !agent.isStopped) agent.progress.Follow(agent.remainingDistance);
    else agent.progress.Begin();
    if (agent.progress.Seconds() > GoesThroughAfter) {
        // In a crowd, each would soon stand in somebody else, and who stands at its goal is waited for.
        constexpr float Touch = 0.2f, Beyond = 1.5f;
        auto isClose = [&](auto& other) {
            const float touch = walker.params.radius + crowd->getAgent(other.idx)->params.radius + Touch;
            return other.dist < touch * touch;
        };
        const auto* end = walker.neis + walker.nneis;
        const auto* other = std::find_if(walker.neis, end, isClose);
        const bool isBarred = agent.remainingDistance > Beyond && other != end &&
                              std::none_of(other + 1, end, isClose) && Stands(*crowd->getAgent(other->idx));
        if (isBarred) agent.ghostSeconds = Effort;
        agent.progress.ForgetTime();
    }
    const bool asksForRoom = agent.progress.Seconds() > AsksForRoomAfter;
    agent.squeezesSeconds = asksForRoom ? Passing : std::max(agent.squeezesSeconds - seconds, 0.0f);
}

void Crowd::After(NavAgent& agent, float seconds) {
    dtCrowdAgent& walker = *crowd->getEditableAgent(agent.number);
    if (walker.state == DT_CROWDAGENT_STATE_INVALID) return;

    // While it looks for a new way, because the ground has changed, the old one says nothing about the distance.
    if (agent.hasGoal && walker.targetState == DT_CROWDAGENT_TARGET_VALID) {
        agent.isPathPending = false;
        agent.hasPath = true;
        agent.remainingDistance = walker.partial ? Endless : RemainingWay(walker);
        if (agent.remainingDistance <= std::max(Nearness, agent.stoppingDistance)) {
            if (agent.remainingDistance <= Nearness) agent.remainingDistance = 0;
            agent.hasPath = agent.hasGoal = false;
            crowd->resetMoveTarget(agent.number);
        }
    } else if (walker.targetState == DT_CROWDAGENT_TARGET_FAILED) {
        agent.isPathPending = agent.hasPath = false;
    }
    agent.velocity = {walker.vel[0], walker.vel[1], walker.vel[2]};
    agent.desiredVelocity =
        agent.hasPath && !agent.isStopped ? Vector3(walker.nvel[0], walker.nvel[1], walker.nvel[2]) : Vector3();

    PassOthers(agent, walker, seconds);
    GoThroughOthers(agent, walker, seconds);
    const float way = std::hypot(walker.npos[0] - agent.leftAt.x, walker.npos[2] - agent.leftAt.z);
    const bool isStuck = agent.hasPath && !agent.isStopped && way < 0.2f * agent.speed * seconds;
    agent.stuckSeconds = std::max(agent.stuckSeconds + (isStuck ? seconds : -seconds), 0.0f);
    if (isStuck && agent.stuckSeconds > SlimAfter) agent.stuckSeconds = SlimAfter + 2; // time to get through

    // Others push those who are in their way. People who stand would slide on their feet, which is only better than
    // standing in each other.
    if (!agent.writtenVelocity && agent.desiredVelocity == Vector3() && agent.velocity == Vector3()) {
        constexpr float Shoulders = 0.4f, StepAside = 0.5f;
        Vector3 stood = agent.leftAt + Vector3(0, NavGround::Height, 0);
        auto isTooClose = [](const dtCrowdNeighbour& other) { return other.dist < Shoulders * Shoulders; };
        if (std::any_of(walker.neis, walker.neis + walker.nneis, isTooClose)) {
            const Vector3 push = Vector3(walker.npos[0], walker.npos[1], walker.npos[2]) - stood;
            stood += push.Normalized() * std::min(push.Length(), StepAside * seconds);
        }
        walker.corridor.movePosition(&stood.x, const_cast<dtNavMeshQuery*>(crowd->getNavMeshQuery()),
                                     crowd->getFilter(0));
        dtVcopy(walker.npos, walker.corridor.getPos());
    }
    const bool isLed = std::exchange(agent.writtenVelocity, std::nullopt).has_value();

    auto& host = agent.Host();
    host.SetPosition({walker.npos[0], walker.npos[1] - NavGround::Height, walker.npos[2]});
    agent.leftAt = host.Position();
    Vector3 ahead{agent.velocity.x, 0, agent.velocity.z};
    if (agent.turnSpeed > 0 && ahead.Length() > 0.1f && !isLed) {
        Quaternion goal = Quaternion::Looking(ahead);
        float angle = AngleBetween(host.Rotation(), goal);
        if (angle > 0.01f) host.SetRotation(Slerp(host.Rotation(), goal, agent.turnSpeed * seconds / angle));
    }
}

void Crowd::Step(float seconds) {
    auto& ground = NavGround::Get();
    ground.Settle();
    const bool isAnybodyWaiting = std::ranges::any_of(agents, [](auto& agent) { return agent->isPathPending; });
    if (ground.IsNew() && !isAnybodyWaiting) return;
    if (!Prepare()) {
        for (auto& agent : agents) agent->isPathPending = false;
        return;
    }
    if (!(seconds > 0)) return;
    for (auto& agent : agents) Before(*agent);
    // Corners are cut when a step is long.
    const int parts = static_cast<int>(std::ceil(seconds / 0.05f));
    for (int i = 0; i < parts; i++) crowd->update(seconds / static_cast<float>(parts), nullptr);
    for (auto& agent : agents)
        if (agent->number >= 0) After(*agent, seconds);
}

// Questions

std::optional<Vector3> Navigation::Sample(Vector3 point, float distance) {
    auto place = Crowd::Get().Find(point, {distance, distance, distance});
    place.position.y -= NavGround::Height;
    if (!place.polygon || Distance(place.position, point) > distance) return {};
    return place.position;
}

void Navigation::Step(float seconds) { Crowd::Get().Step(seconds); }

// The component

void NavAgent::Describe(TypeBuilder<NavAgent>& type) {
    type.AtMostOnePerObject()
        .Field("speed", &NavAgent::speed)
        .Field("acceleration", &NavAgent::acceleration)
        .Field("radius", &NavAgent::radius)
        .Field("height", &NavAgent::height)
        .Field("stoppingDistance", &NavAgent::stoppingDistance)
        .Field("avoidsOthers", &NavAgent::avoidsOthers)
        .Field("isGuest", &NavAgent::isGuest)
        .Field("berth", &NavAgent::berth)
        .Field("turnSpeed", &NavAgent::turnSpeed);
}

void NavAgent::Enabled() { Crowd::Get().Add(*this); }

void NavAgent::Disabled() { Crowd::Get().Remove(*this); }

Vector3 NavAgent::Destination() const { return destination.value_or(Host().Position()); }

Vector3 NavAgent::FindPlace(Vector3 point) const {
    auto place = Crowd::Get().Find(point, {2, 0.5f, 2}, *this); // not up on a counter
    if (!place.polygon) place = Crowd::Get().Find(point, {2, 4, 2}, *this);
    return place.polygon ? place.position - Vector3(0, NavGround::Height, 0) : point;
}

void NavAgent::SetDestination(Vector3 value) {
    destination = FindPlace(value);
    hasGoal = isPathPending = true;
    hasPath = false;
    remainingDistance = Endless;
    progress.Begin();
    Crowd::Get().Forget(*this);
}

void NavAgent::SetVelocity(Vector3 value) {
    if (!IsFinite(value)) return;
    velocity = value;
    writtenVelocity = value;
}

}
