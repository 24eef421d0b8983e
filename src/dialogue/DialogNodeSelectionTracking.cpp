#include "dialogue/DialogNodeSelectionTracking.h"

#include "foundation/events/EventBus.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/backend/Analytics.h"

namespace merivo {

namespace {

struct NamedScore {
    static void Describe(TypeBuilder<NamedScore>& type) {
        type.Field("Name", &NamedScore::name).Field("Value", &NamedScore::value);
    }
    std::string name;
    int value = 0;
};

class DialogNodeSelectionEventData final : public Analytics::EventData {
    TYPE(DialogNodeSelectionEventData, Analytics::EventData)
    static void Describe(TypeBuilder<DialogNodeSelectionEventData>& type) {
        type.Field("NodeId", &DialogNodeSelectionEventData::nodeId)
            .Field("ParentNodeId", &DialogNodeSelectionEventData::parentNodeId)
            .Field("Color", &DialogNodeSelectionEventData::color)
            .Field("Scores", &DialogNodeSelectionEventData::scores)
            .Field("BestSiblingId", &DialogNodeSelectionEventData::bestSiblingId)
            .Field("BestSiblingScores", &DialogNodeSelectionEventData::bestSiblingScores);
    }

public:
    std::string nodeId;
    std::optional<std::string> parentNodeId, color;
    std::vector<NamedScore> scores;
    std::string bestSiblingId;
    std::vector<NamedScore> bestSiblingScores;
};

struct Choice {
    explicit Choice(const DialogNode& node) : name(node.GetName()) {
        for (auto& definition : DialogNodeUtils::GetScoringDefinitions(node)) {
            scores.push_back({definition->Id(), definition->Value()});
            total += definition->Value();
        }
    }
    std::string name;
    std::vector<NamedScore> scores;
    int total = 0;
};

void HandleSelection(const DialogEvent::NodeSelected& message) {
    auto& node = *message.GetDialogNode();
    if (!node.isPlayer) return;
    Choice chosen(node), best = chosen;
    for (auto* sibling : node.siblings)
        if (Choice other(*sibling); sibling != &node && other.total > best.total) best = std::move(other);

    auto data = New<DialogNodeSelectionEventData>();
    data->nodeId = chosen.name;
    if (node.Parent()) data->parentNodeId = node.Parent()->GetName();
    if (!node.meta.color.empty()) data->color = node.meta.color;
    data->scores = std::move(chosen.scores);
    data->bestSiblingId = std::move(best.name);
    data->bestSiblingScores = std::move(best.scores);
    Analytics::FireScheduleEvent("DialogNodeSelection", data);
}

}

void DialogNodeSelectionTracking::SetActive(bool isActive) {
    EventBus::SetSubscribed<DialogEvent::NodeSelected>(isActive, &HandleSelection);
}

void DialogNodeSelectionTracking::AutoInit() {
    auto settings = Settings::TryGet<AnalyticsSettings>();
    if (settings && settings->trackDialogNodeSelection) SetActive(true);
}

}
