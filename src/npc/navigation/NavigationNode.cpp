/*
 * Holds the graph of places that NPCs walk between, the queues at some of them, and the search for
 * a way through it. A node enters a list shared for the run when it is created, and when it starts
 * it links itself to the nodes it sees; it adds no link back. NavigationNodes picks nodes from
 * that list by alias, and NavigationPathFinder follows the links, keeping its steps in a second
 * shared table. A queue takes its order from the visitors of its node and turns an agent's number
 * into a place to stand.
 */
#include "npc/navigation/NavigationNode.h"

#include <unordered_map>
#include <unordered_set>

#include "engine/core/PerRun.h"
#include "engine/navigation/NavAgent.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/solid/MeshRenderer.h"
#include "foundation/extensions/Sequences.h"
#include "npc/NpcEvents.h"
#include "npc/behaviour/AIAgent.h"

namespace merivo {

static PerRun<std::vector<Ref<NavigationNode>>> allNodes;

namespace {
/// The last one on the way to a node.
struct Step {
    float cost = 0;
    Ref<NavigationNode> cameFrom;
};
// One table for all searches: Search empties it first, so what GetCost and GetCameFrom tell
// belongs to the latest one. The keys are bare addresses, so a node that goes must not stay in it.
PerRun<std::unordered_map<const NavigationNode*, Step>> steps;
}

NpcEvent::QueueEntered::QueueEntered(Ref<Character> character, Ref<QueueNavigationNode> queueNode)
    : NpcEvent(std::move(character)), queueNode(std::move(queueNode)) {}
NpcEvent::QueueExited::QueueExited(Ref<Character> character, Ref<QueueNavigationNode> queueNode)
    : NpcEvent(std::move(character)), queueNode(std::move(queueNode)) {}

void NavigationNode::Describe(TypeBuilder<NavigationNode>& type) {
    type.Field("radius", &NavigationNode::radius)
        .Field("stoppable", &NavigationNode::stoppable)
        .Field("blue", &NavigationNode::blue)
        .Field("red", &NavigationNode::red)
        .Field("ignore", &NavigationNode::ignore)
        .Field("alias", &NavigationNode::alias)
        .Field("maxVisitors", &NavigationNode::maxVisitors)
        .Refers(&NavigationNode::visitingAgents)
        .Refers(&NavigationNode::activeAgents)
        .Refers(&NavigationNode::links)
        .Refers(&NavigationNode::renderer)
        .Method("AddTag", &NavigationNode::AddTag, {"tag"})
        .Method("RemoveTag", &NavigationNode::RemoveTag, {"tag"})
        .Method("HasTag", &NavigationNode::HasTag, {"tag"})
        .Method("GetNumVisitingAgents", &NavigationNode::GetNumVisitingAgents)
        .Method("GetNumAgents", &NavigationNode::GetNumAgents)
        .Method("Process", &NavigationNode::Process, {"force"});
}

void NavigationNode::Created() { NavigationNodes::Register(this); }
void NavigationNode::Destroyed() { NavigationNodes::Unregister(this); }

void NavigationNode::Started() {
    Process(true);
    if (Renderer()) renderer->SetEnabled(false);
}

const Ref<MeshRenderer>& NavigationNode::Renderer() {
    if (!renderer) renderer = GetComponent<MeshRenderer>();
    return renderer;
}

// The ray starts at the other node and ends short of this one by its radius: 4 long at a distance
// of 5 with a radius of 1. Closer than the radius the difference is negative, and the absolute
// value keeps the length usable.
bool NavigationNode::Sees(const NavigationNode& other, float height) const {
    Vector3 here = Host().Position(), there = other.Host().Position();
    here.y += height;
    there.y += height;
    Vector3 way = here - there;
    return !Physics::RayCast({there, way.Normalized()}, std::abs(way.Length() - radius));
}

void NavigationNode::Process(bool force) {
    if (!force) return;
    if (auto& material = stoppable ? red : blue; material && Renderer()) renderer->ShareMaterials({material});
    Host().SetLocalScale({radius, 0.3f, radius});
    // Links are only added here, so a second call keeps the old ones and adds none twice. An entry
    // in ignore works by position: another node at that same spot is passed over too. The view
    // must be free at both heights.
    for (auto& other : NavigationNodes::Nodes()) {
        if (other == this) continue;
        bool isIgnored = std::ranges::any_of(
            ignore, [&](auto& node) { return node && node->Host().Position() == other->Host().Position(); });
        const bool isLinked = std::ranges::find(links, other) != links.end();
        if (!isIgnored && !isLinked && Sees(*other, 0.2f) && Sees(*other, 0.5f)) links.push_back(other);
    }
}

// A repeated call leaves the agent where it is in the list, which matters since a queue reads its
// order from it.
void NavigationNode::AddAgent(const Ref<AIAgent>& agent) {
    if (!HasAgent(*agent)) visitingAgents.push_back(agent);
}

void NavigationNode::RemoveAgent(const AIAgent& agent) {
    std::erase_if(visitingAgents, [&](auto& known) { return known == &agent; });
}

bool NavigationNode::HasAgent(const AIAgent& agent) const {
    return std::ranges::any_of(visitingAgents, [&](auto& known) { return known == &agent; });
}

void NavigationNode::RemoveAgent(const Ref<NavAgent>& agent) {
    if (auto found = std::ranges::find(activeAgents, agent); found != activeAgents.end()) activeAgents.erase(found);
}

bool NavigationNode::HasAgent(const Ref<NavAgent>& agent) const {
    return std::ranges::find(activeAgents, agent) != activeAgents.end();
}

void NavigationNode::AddTag(const std::string& tag) {
    if (!HasTag(tag)) tags.push_back(tag);
}

bool NavigationNode::HasTag(const std::string& tag) const { return std::ranges::find(tags, tag) != tags.end(); }

void QueueNavigationNode::Describe(TypeBuilder<QueueNavigationNode>& type) {
    type.Refers(&QueueNavigationNode::agentInFront);
}

void QueueNavigationNode::Forget(const AIAgent& agent) {
    BaseClass::Forget(agent);
    if (agentInFront == &agent) agentInFront = {};
}

// Takes one step for each agent ahead, from the node backwards. On ground with two lanes that end
// 3 steps back, number 3 stands 3 back, number 4 beside it, and number 5 only 2 back in the second
// lane. An agent who is not in the queue gets the place behind the last.
Vector3 QueueNavigationNode::GetNextQueuePositionFor(const AIAgent& agent) const {
    auto& queue = VisitingAgents();
    auto number = std::ranges::find_if(queue, [&](auto& known) { return known == &agent; }) - queue.begin();
    auto hasGround = [](Vector3 place) { return Navigation::Sample(place, 0.3f).has_value(); };
    Vector3 place = Host().Position(), back = -Host().Forward(), aside = Host().Rotation() * Vector3{-1, 0, 0};
    // If the node itself has no ground near it, the queue runs straight back, whatever the tests
    // below say.
    const bool canWind = hasGround(place);
    for (; number > 0; number--) {
        Vector3 next = place + back;
        // A next place that has ground, but none behind or beside it, ends the lane as well, since
        // the queue could not go on from there.
        bool ends = !hasGround(next) || (!hasGround(next + back) && !hasGround(next + aside));
        if (canWind && ends && hasGround(place + aside)) {
            place += aside; // the queue turns round while there is room for it
            back = -back;
        } else {
            place = next;
        }
    }
    // Where one can really stand: otherwise who has come as near as possible may still be told to go on.
    auto ground = Navigation::Sample(place, 0.5f);
    return ground ? Vector3{ground->x, place.y, ground->z} : place;
}

void QueueNavigationNode::OvertakeWhoIsStuck(const AIAgent& agent) {
    constexpr float lead = 0.2f;
    auto& queue = VisitingAgents();
    const size_t number = std::ranges::find_if(queue, [&](auto& known) { return known == &agent; }) - queue.begin();
    // The first has nobody to overtake, and the number equals the size for an agent who is not in
    // the queue.
    if (number == 0 || number == queue.size()) return;
    auto& before = queue[number - 1];
    if (!before || before == agentInFront) return;
    const Vector3 place = GetNextQueuePositionFor(*before);
    auto distance = [&](const AIAgent& each) {
        Vector3 way = each.Host().Position() - place;
        return std::hypot(way.x, way.z);
    };
    // The lead keeps two agents from changing places back and forth: with the other 1.5 from the
    // place, an agent at 1.2 overtakes, one at 1.4 does not.
    if (distance(agent) + lead < distance(*before)) Swap(number, number - 1);
}

// Measured from the node itself, the front of the queue, and without the height.
bool QueueNavigationNode::PosMatchesLastPos(Vector3 place) const {
    Vector3 way = place - Host().Position();
    return way.x * way.x + way.z * way.z < 0.4f * 0.4f;
}

const std::vector<Ref<NavigationNode>>& NavigationNodes::Nodes() { return *allNodes; }
void NavigationNodes::Register(const Ref<NavigationNode>& node) { allNodes->push_back(node); }
void NavigationNodes::Unregister(const Ref<NavigationNode>& node) {
    std::erase(*allNodes, node);
    if (steps.Exists()) steps->clear(); // ways may have led over it
}

std::vector<Ref<NavigationNode>> NavigationNodes::FindNodesByAlias(std::string_view alias) {
    std::vector<Ref<NavigationNode>> found;
    for (auto& node : Nodes())
        if (node->Alias() == alias) found.push_back(node);
    return found;
}

Ref<NavigationNode> NavigationNodes::FindNodeByAlias(std::string_view alias) {
    auto found = FindNodesByAlias(alias);
    return found.empty() ? nullptr : found.front();
}

Ref<NavigationNode> NavigationNodes::FindRandomNodeByAlias(std::string_view alias, const Ref<AIAgent>& agent) {
    auto free = FindNodesByAlias(alias);
    std::erase_if(free, [&](auto& node) { return node->IsFull() || (agent && node->HasAgent(*agent)); });
    return free.empty() ? nullptr : RandomElement(free);
}

// Squared lengths favour short hops: two of length 1 cost 2, a single one of length 2 costs 4.
float NavigationPathFinder::CalculateGraphEdgeCost(const NavigationNode& from, const NavigationNode& to) {
    return (to.Host().Position() - from.Host().Position()).SquaredLength();
}

// Asking for an unknown node enters it, with cost 0 and no origin.
float NavigationPathFinder::GetCost(const NavigationNode& node) { return (*steps)[&node].cost; }
void NavigationPathFinder::SetCost(const NavigationNode& node, float cost) { (*steps)[&node].cost = cost; }
Ref<NavigationNode> NavigationPathFinder::GetCameFrom(const NavigationNode& node) { return (*steps)[&node].cameFrom; }
void NavigationPathFinder::SetCameFrom(const NavigationNode& node, const Ref<NavigationNode>& from) {
    (*steps)[&node].cameFrom = from;
}

// Goes on from the open node that was entered at the lowest cost, and returns the way with both
// its ends. Without a start, or when the end is null or out of reach, the result is empty.
std::vector<Ref<NavigationNode>> NavigationPathFinder::Search(const Ref<NavigationNode>& start,
                                                              const Ref<NavigationNode>& end) {
    steps->clear();
    if (!start) return {};
    std::unordered_set<NavigationNode*> closed, queued;
    std::multimap<float, Ref<NavigationNode>> open{{0, start}};
    while (!open.empty()) {
        auto node = open.begin()->second;
        open.erase(open.begin());
        if (node == end) {
            std::vector<Ref<NavigationNode>> path;
            for (auto step = node; step; step = GetCameFrom(*step)) path.insert(path.begin(), step);
            return path;
        }
        // The start is closed before its links are followed, so it gets no origin, and the walk
        // back above ends there.
        closed.insert(node.Get());
        for (auto& next : node->Links()) {
            if (!next || closed.contains(next.Get())) continue;
            const float cost = GetCost(*node) + CalculateGraphEdgeCost(*node, *next);
            const bool isNew = queued.insert(next.Get()).second;
            if (!isNew && GetCost(*next) <= cost) continue;
            SetCameFrom(*next, node);
            SetCost(*next, cost);
            if (isNew) open.emplace(cost, next); // it keeps its turn when a cheaper way to it is found
        }
    }
    return {};
}

}
