#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

class AIAgent;
class Material;
class MeshRenderer;
class NavAgent;

/// A place that NPCs go to, found by its alias. Nodes that see each other are linked.
class NavigationNode : public Component {
    TYPE(NavigationNode, Component)
    static void Describe(TypeBuilder<NavigationNode>& type);

public:
    const std::string& Alias() const { return alias; }
    /// 0: as many as like.
    int MaxVisitors() const { return maxVisitors; }
    bool IsFull() const { return maxVisitors != 0 && static_cast<int>(visitingAgents.size()) >= maxVisitors; }

    // Who is there, or on the way.
    const std::vector<Ref<AIAgent>>& VisitingAgents() const { return visitingAgents; }
    void AddAgent(const Ref<AIAgent>& agent);
    void RemoveAgent(const AIAgent& agent);
    bool HasAgent(const AIAgent& agent) const;
    int GetNumVisitingAgents() const { return static_cast<int>(visitingAgents.size()); }
    /// It is gone.
    virtual void Forget(const AIAgent& agent) { RemoveAgent(agent); }

    void AddAgent(const Ref<NavAgent>& agent) { activeAgents.push_back(agent); }
    void RemoveAgent(const Ref<NavAgent>& agent);
    bool HasAgent(const Ref<NavAgent>& agent) const;
    int GetNumAgents() const { return static_cast<int>(activeAgents.size()); }

    // To the letter.
    void AddTag(const std::string& tag);
    void RemoveTag(const std::string& tag) { std::erase(tags, tag); }
    bool HasTag(const std::string& tag) const;

    const std::vector<Ref<NavigationNode>>& Links() const { return links; }
    void SetLinks(std::vector<Ref<NavigationNode>> value) { links = std::move(value); }
    int CollisionCount() const { return collisionCount; }
    void SetCollisionCount(int value) { collisionCount = value; }
    /// Links the nodes that can be seen from here. While the app runs that is done once, unless somebody insists.
    void Process(bool force);
    /// What shows the node to authors; none when it has none.
    const Ref<MeshRenderer>& Renderer();

protected:
    void Created() override;
    void Started() override;
    void Destroyed() override;

    void Swap(size_t visitor, size_t other) { std::swap(visitingAgents[visitor], visitingAgents[other]); }

private:
    bool Sees(const NavigationNode& other, float height) const;

    float radius = 1;
    bool stoppable = false;
    Ref<Material> blue, red; ///< red where one may stop
    Ref<MeshRenderer> renderer;
    std::vector<Ref<NavigationNode>> ignore;
    std::string alias;
    int maxVisitors = 0;
    std::vector<Ref<AIAgent>> visitingAgents;
    std::vector<Ref<NavAgent>> activeAgents;
    std::vector<std::string> tags;
    std::vector<Ref<NavigationNode>> links;
    int collisionCount = 0;
};

/// The head of a queue. Those behind it stand a unit apart, in the order of their coming.
class QueueNavigationNode final : public NavigationNode {
    TYPE(QueueNavigationNode, NavigationNode)
    static void Describe(TypeBuilder<QueueNavigationNode>& type);

public:
    const Ref<AIAgent>& AgentInFront() const { return agentInFront; }
    void SetAgentInFront(Ref<AIAgent> value) { agentInFront = std::move(value); }
    void Forget(const AIAgent& agent) override;

    /// One metre behind the one before. Where the ground ends, the queue turns round to its left.
    Vector3 GetNextQueuePositionFor(const AIAgent& agent) const;
    /// Who can't get past those who wait already lets them go first: it comes after the agent, which is nearer.
    void OvertakeWhoIsStuck(const AIAgent& agent);
    /// Whether that is the place in front, whatever its height.
    bool PosMatchesLastPos(Vector3 place) const;

private:
    Ref<AIAgent> agentInFront;
};

/// The nodes of all loaded scenes. Aliases are matched to the letter.
class NavigationNodes {
public:
    static const std::vector<Ref<NavigationNode>>& Nodes();
    static void Register(const Ref<NavigationNode>& node);
    static void Unregister(const Ref<NavigationNode>& node);
    static Ref<NavigationNode> FindNodeByAlias(std::string_view alias);
    static std::vector<Ref<NavigationNode>> FindNodesByAlias(std::string_view alias);
    /// One that has room and where the agent isn't yet; none when there is no such.
    static Ref<NavigationNode> FindRandomNodeByAlias(std::string_view alias, const Ref<AIAgent>& agent);
};

/// A cheap way over the links, where many short ones are cheaper than a long one. What the last search has found out
/// about the nodes stays until the next one.
class NavigationPathFinder {
public:
    /// Both ends included; empty when nothing leads there.
    static std::vector<Ref<NavigationNode>> Search(const Ref<NavigationNode>& start, const Ref<NavigationNode>& end);
    static float CalculateGraphEdgeCost(const NavigationNode& from, const NavigationNode& to);

    /// From the start; 0 when it isn't known.
    static float GetCost(const NavigationNode& node);
    static void SetCost(const NavigationNode& node, float cost);
    /// The node before it, if there is one.
    static Ref<NavigationNode> GetCameFrom(const NavigationNode& node);
    static void SetCameFrom(const NavigationNode& node, const Ref<NavigationNode>& from);
};

}
