/*
 * Walks an NPC to a target and into and out of queues. One step sets the agent's navigation
 * target; the walking step copies it on entering, so a target has to be set before, and then ticks
 * until the NPC is near enough. The queue step plans its place again and again while others come
 * and go, and ends when the NPC stands there facing along the queue. The exit step takes the NPC
 * off the queue's list.
 */
#include "npc/behaviour/tasks/MovementTasks.h"

#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/navigation/NavAgent.h"
#include "engine/time/Clock.h"
#include "engine/time/Tween.h"
#include "foundation/events/EventBus.h"
#include "npc/NpcEvents.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/NavigationNode.h"
#include "world/player/Player.h"

namespace merivo {

// The shortest time between two plans of the queue step.
constexpr double MaxTimeToEnterQueueFromAnyDistance = 0.5;
// Nearer than this to its place, an NPC is put on the queue's list.
constexpr float JoiningDistance = 1.2f;

// Leaves height out, so a goal above or below doesn't seem farther away: from (0, 0, 0) to (3, 5,
// 4) it is 5.
static float GroundDistance(Vector3 from, Vector3 to) { return std::hypot(to.x - from.x, to.z - from.z); }

void AINodeTask::Describe(TypeBuilder<AINodeTask>& type) { type.Field("NavigationNode", &AINodeTask::navigationNode); }

// Several nodes can share an alias. This finds the queue that already lists the agent, and nothing
// if there is none.
Ref<QueueNavigationNode> AINodeTask::FindOwnQueue() const {
    for (auto& node : NavigationNodes::FindNodesByAlias(navigationNode))
        if (auto queue = As<QueueNavigationNode>(node); queue && queue->HasAgent(Agent())) return queue;
    return {};
}

void AITaskSetNavigationTarget::Describe(TypeBuilder<AITaskSetNavigationTarget>& type) {
    type.Field("Align", &AITaskSetNavigationTarget::align);
}

AISequenceItem::Status AITaskSetNavigationTarget::Tick() {
    return Agent().SetNavigationTarget(navigationNode, align) ? Status::Success : Status::Failed;
}

void AITaskMoveToTarget::Describe(TypeBuilder<AITaskMoveToTarget>& type) {
    type.Field("MinStopDistance", &AITaskMoveToTarget::minStopDistance)
        .Field("MaxStopDistance", &AITaskMoveToTarget::maxStopDistance)
        .Field("Precise", &AITaskMoveToTarget::precise);
}

void AITaskMoveToTarget::Enter() {
    // Kept as a copy, because other tasks may change the agent's target during a pause; Resume
    // puts this one back.
    target = Agent().CurrentNavigationTarget();
    auto walker = Agent().GetComponent<NavAgent>();
    float shortest =
        walker ? walker->StoppingDistance() + 0.05f : AIConstants::NavigationShortestStoppingDistanceAllowed;
    // Never less than the walker can reach: if it stops at 0.5, a draw of 0.2 becomes 0.55.
    stopDistance = std::max(Random::Range(minStopDistance, maxStopDistance), shortest);
    Agent().MoveToNavigationTarget();
}

void AITaskMoveToTarget::Resume() {
    Agent().RestoreNavigationTarget(target);
    Agent().MoveToNavigationTarget();
}

// Also true for a walker that has almost come to rest within the navigator's stopping distance, as
// it would otherwise wait for ever for a smaller stopDistance.
bool AITaskMoveToTarget::HasArrived(Vector3 goal) const {
    float distance = GroundDistance(Agent().Host().Position(), goal);
    if (distance <= stopDistance) return true;
    // The navigator goes no nearer by itself.
    auto walker = Agent().GetComponent<NavAgent>();
    return walker && distance < AIConstants::NavigationStoppingDistance && walker->Velocity().Length() < 0.05f;
}

AISequenceItem::Status AITaskMoveToTarget::Tick() {
    if (target.object) target.position = target.object->Position(); // where it was, should it be taken away
    const Vector3 goal = target.position;
    // A moving player leaves the old path behind, so the walk is ordered anew.
    if (Player::Exists() && target.object == &Player::Instance()->Host() &&
        Player::Instance()->WorldDelta() != Vector3())
        Agent().MoveToNavigationTarget();
    auto feet = Agent().GetComponent<NPCNavigator>();
    // A place found taken ends the walk as well, and counts as Success.
    if (!HasArrived(goal) && !(feet && feet->HasFoundPlaceTaken())) return Status::InProgress;
    if (target.node) {
        // Only an arrival is entered at the node, not the intention to go there.
        target.node->SetCollisionCount(target.node->CollisionCount() + 1);
        target.node->AddAgent(&Agent());
    }
    // The last bit is a short glide that keeps the body's own height. It is still under way when
    // the step reports Success.
    Ref<SceneObject> body = &Agent().Host();
    if (precise && Agent().GetComponent<NavAgent>())
        Tweens::To(body, &SceneObject::Position, &SceneObject::SetPosition, {goal.x, body->Position().y, goal.z}, 0.1f);
    return Status::Success;
}

void AITaskEnterQueueAtNode::Describe(TypeBuilder<AITaskEnterQueueAtNode>& type) {
    type.Refers(&AITaskEnterQueueAtNode::queue);
}

void AITaskEnterQueueAtNode::Enter() {
    // Zero means not planned yet, so the first Tick plans without delay.
    plannedAt = 0;
    queue = FindOwnQueue();
    if (queue) return; // it kept its place
    if (Agent().SetNavigationTarget(navigationNode)) queue = As<QueueNavigationNode>(Agent().CurrentNavigationNode());
    if (!queue) return;
    queue->RemoveAgent(Agent()); // places are for those who have come
    Agent().SetPlaceAtNode(queue->GetNextQueuePositionFor(Agent()), {});
    Agent().MoveToNavigationTarget();
    EventBus::Publish(New<NpcEvent::QueueEntered>(GetCharacter(), queue));
}

// Starts a turn if needed and answers false; a later plan checks whether it was enough.
bool AITaskEnterQueueAtNode::FacesAlongQueue() {
    Ref<SceneObject> body = &Agent().Host();
    if (std::abs(NPCNavigator::AngleToPosition(*body, body->Position() + queue->Host().Forward())) < 3) return true;
    // The navigator stops turning earlier.
    Tweens::To(body, &SceneObject::Rotation, &SceneObject::SetRotation, queue->Host().Rotation(), 0.3f);
    return false;
}

AISequenceItem::Status AITaskEnterQueueAtNode::Tick() {
    if (!queue) {
        Console::Log("EnterQueueAtNode failed because node does not exist: " + navigationNode);
        return Status::Failed;
    }
    // Planned at 10, it does nothing more until 10.5.
    if (plannedAt != 0 && Clock::Time() - plannedAt < MaxTimeToEnterQueueFromAnyDistance) return Status::InProgress;
    plannedAt = Clock::Time();
    queue->OvertakeWhoIsStuck(Agent());
    Vector3 here = Agent().Host().Position(), place = queue->GetNextQueuePositionFor(Agent());
    // Who is about to join has its place: otherwise all that come would push each other away from the same one.
    if (GroundDistance(here, place) < JoiningDistance) queue->AddAgent(&Agent());
    if (GroundDistance(here, place) >= AIConstants::NavigationStoppingDistance) {
        place.y = queue->Host().Position().y;
        Agent().SetPlaceAtNode(place, queue->Host().Forward());
        Agent().MoveToNavigationTarget();
        return Status::InProgress;
    }
    Agent().StopMoving();
    // The turn begins only once the place is accepted. Until both hold, each new plan asks for the
    // place again, so the NPC moves along if it changes.
    if (!queue->PosMatchesLastPos(place) || !FacesAlongQueue()) return Status::InProgress;
    queue->SetAgentInFront(&Agent());
    return Status::Success;
}

void AITaskExitQueueFromNode::Enter() {
    // Its own queue comes first, since the alias alone could lead to another node.
    auto queue = FindOwnQueue();
    if (!queue && !Agent().SetNavigationTarget(navigationNode))
        return Console::Warning("AITaskExitQueueFromNode: Failed to find node", &Agent().Host());
    if (!queue) queue = As<QueueNavigationNode>(Agent().CurrentNavigationNode());
    // A node that isn't a queue has no list to leave, so no event is published either.
    if (!queue) return;
    queue->Forget(Agent());
    EventBus::Publish(New<NpcEvent::QueueExited>(GetCharacter(), queue));
}

}
