#include "services/backend/replies/PlaythroughData.h"

namespace merivo {

void PlaythroughTags::Describe(TypeBuilder<PlaythroughTags>& type) {
    type.Transparent().Field("tags", &PlaythroughTags::tags);
}

PlaythroughTags::PlaythroughTags(const std::vector<std::pair<std::string, Value>>& pairs) {
    for (auto& [name, value] : pairs)
        if (!tags.emplace(name, value).second) throw ArgumentException("The tag " + name + " is given twice.", "pairs");
}

void PlaythroughTags::DiscardTags(const std::function<bool(const std::string&)>& predicate) {
    std::erase_if(tags, [&](auto& tag) { return !predicate || predicate(tag.first); });
}

void PlaythroughScore::Describe(TypeBuilder<PlaythroughScore>& type) {
    type.Field("token", &PlaythroughScore::scoreCategory)
        .Required()
        .Field("affects_high_score", &PlaythroughScore::affectsHighScore)
        .Field("affects_percentage", &PlaythroughScore::affectsPercentage)
        .Field("affects_none", &PlaythroughScore::affectsNone)
        .Field("max", &PlaythroughScore::max)
        .Field("total", &PlaythroughScore::total)
        .Field("sub_values", &PlaythroughScore::subValues);
}

void PlaythroughData::Describe(TypeBuilder<PlaythroughData>& type) {
    type.Field("state", &PlaythroughData::state)
        .AsWord()
        .Field("scores", &PlaythroughData::scores)
        .Field("tags", &PlaythroughData::tags)
        .Field("scenario", &PlaythroughData::scenarioToken)
        .Field("id", &PlaythroughData::id)
        .Field("scenario_id", &PlaythroughData::scenarioId)
        .Field("schedule_id", &PlaythroughData::scheduleId)
        .Field("user_id", &PlaythroughData::userId)
        .Field("created_at", &PlaythroughData::createdAt)
        .Field("updated_at", &PlaythroughData::updatedAt);
}

}
