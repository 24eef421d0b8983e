#pragma once

#include "engine/navigation/NavAgent.h"

class dtCrowd;
class dtNavMesh;
struct dtCrowdAgent;

namespace merivo {

/// Moves all agents over the ground.
class Crowd {
public:
    static Crowd& Get();
    Crowd();

    void Add(NavAgent& agent);
    void Remove(NavAgent& agent);
    /// Its way leads somewhere else now.
    void Forget(const NavAgent& agent);
    void Step(float seconds);

    /// The nearest place of the ground in a box of this size, and its polygon; 0 when there is none.
    struct Place {
        Vector3 position;
        unsigned polygon = 0;
    };
    Place Find(Vector3 point, Vector3 reach) { return Find(point, reach, Everywhere); }
    Place Find(Vector3 point, Vector3 reach, const NavAgent& agent) { return Find(point, reach, RightsOf(agent)); }

private:
    enum Rights { Everywhere, OnlyWhereGuestsGo }; ///< numbers of the crowd's filters
    static Rights RightsOf(const NavAgent& agent) {
        return agent.isGuest && !agent.isStaff ? OnlyWhereGuestsGo : Everywhere;
    }
    Place Find(Vector3 point, Vector3 reach, Rights rights);

    /// The crowd walks on one mesh; when there is another one, everybody moves over.
    bool Prepare();
    /// False while it isn't near the ground.
    bool Enter(NavAgent& agent);
    void Before(NavAgent& agent);
    void After(NavAgent& agent, float seconds);
    bool IsInTheWay(const NavAgent& agent) const;
    bool MeetsSomebody(const dtCrowdAgent& walker) const;
    void PassOthers(NavAgent& agent, const dtCrowdAgent& walker, float seconds) const;
    void GoThroughOthers(NavAgent& agent, const dtCrowdAgent& walker, float seconds) const;
    static float RemainingWay(const dtCrowdAgent& walker);

    std::vector<Ref<NavAgent>> agents;
    std::unique_ptr<dtCrowd, void (*)(dtCrowd*)> crowd;
    unsigned groundVersion = 0;
};

}
