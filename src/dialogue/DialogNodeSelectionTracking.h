#pragma once

#include "dialogue/model/DialogNode.h"
#include "services/backend/Analytics.h"

namespace merivo {

/// Tells the event service what the learner chose, and what would have been best.
class DialogNodeSelectionTracking {
public:
    /// Which the event service knows by other keys than dialogues do.
    struct NamedScore : DialogScore {
        static void Describe(TypeBuilder<NamedScore>& type);
    };
    class DialogNodeSelectionEventData final : public Analytics::EventData {
        TYPE(DialogNodeSelectionEventData, Analytics::EventData)
        static void Describe(TypeBuilder<DialogNodeSelectionEventData>& type);

    public:
        std::string nodeId;
        std::optional<std::string> parentNodeId, color;
        std::vector<NamedScore> scores;
        std::string bestSiblingId; ///< its own where none is better
        std::vector<NamedScore> bestSiblingScores;
    };

    static void SetActive(bool isActive);
    /// Where the analytics settings ask for it.
    static void AutoInit();
};

}
