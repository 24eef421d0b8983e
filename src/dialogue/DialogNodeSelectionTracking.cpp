/*
 * Reports each choice of the player together with the best one that was open. When NodeSelected
 * arrives, the chosen node and its siblings are each summed up as a Choice, the highest total
 * wins, and both go out as one analytics event. Nothing is heard until SetActive subscribes the
 * handler.
 */
#include "dialogue/DialogNodeSelectionTracking.h"

#include "dialogue/DialogEvents.h"
#include "foundation/events/EventBus.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

using Tracking = DialogNodeSelectionTracking;

void Tracking::NamedScore::Describe(TypeBuilder<NamedScore>& type) {
    type.Field("Name", &NamedScore::name).Field("Value", &NamedScore::value);
}

void Tracking::DialogNodeSelectionEventData::Describe(TypeBuilder<DialogNodeSelectionEventData>& type) {
    type.Field("NodeId", &DialogNodeSelectionEventData::nodeId)
        .Field("ParentNodeId", &DialogNodeSelectionEventData::parentNodeId)
        .Field("Color", &DialogNodeSelectionEventData::color)
        .Field("Scores", &DialogNodeSelectionEventData::scores)
        .Field("BestSiblingId", &DialogNodeSelectionEventData::bestSiblingId)
        .Field("BestSiblingScores", &DialogNodeSelectionEventData::bestSiblingScores);
}

namespace {

// Sums up a node across all its scoring definitions, while the single scores are kept for the
// report.
struct Choice {
    explicit Choice(const DialogNode& node) : name(node.GetName()) {
        for (auto& definition : DialogNodeUtils::GetScoringDefinitions(node)) {
            scores.push_back({{definition->Id(), definition->Value()}});
            total += definition->Value();
        }
    }
    std::string name;
    std::vector<Tracking::NamedScore> scores;
    int total = 0;
};

void HandleSelection(const DialogEvent::NodeSelected& message) {
    auto& node = *message.GetDialogNode();
    if (!node.isPlayer) return;
    // The best starts as a copy of the chosen one, and only a higher total replaces it. With 3
    // chosen and siblings of 5 and 5 the first 5 is reported; with siblings of 3 and 1 the chosen
    // node stays its own best.
    Choice chosen(node), best = chosen;
    for (auto* sibling : node.siblings)
        if (Choice other(*sibling); other.total > best.total) best = std::move(other);

    auto data = New<Tracking::DialogNodeSelectionEventData>();
    data->nodeId = chosen.name;
    if (node.Parent()) data->parentNodeId = node.Parent()->GetName();
    if (!node.meta.color.empty()) data->color = node.meta.color;
    // Can be moved because best has its own copy, even where both are the same node.
    data->scores = std::move(chosen.scores);
    data->bestSiblingId = std::move(best.name);
    data->bestSiblingScores = std::move(best.scores);
    Analytics::FireScheduleEvent("DialogNodeSelection", data);
}

}

void DialogNodeSelectionTracking::SetActive(bool isActive) {
    EventBus::SetSubscribed<DialogEvent::NodeSelected>(isActive, &HandleSelection);
}

// Without analytics settings nothing is subscribed.
void DialogNodeSelectionTracking::AutoInit() {
    auto settings = Settings::TryGet<AnalyticsSettings>();
    if (settings && settings->trackDialogNodeSelection) SetActive(true);
}

}
