#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Free notes on a run, by name.
struct PlaythroughTags {
    static void Describe(TypeBuilder<PlaythroughTags>& type);
    PlaythroughTags() = default;
    /// Throws when a name stands there twice.
    explicit PlaythroughTags(const std::vector<std::pair<std::string, Value>>& pairs);
    std::map<std::string, Value> tags;

    /// All of them without a predicate.
    void DiscardTags(const std::function<bool(const std::string&)>& predicate = {});
    bool operator==(const PlaythroughTags&) const = default;
};

/// What a run earned in one category.
struct PlaythroughScore {
    static void Describe(TypeBuilder<PlaythroughScore>& type);
    std::optional<std::string> scoreCategory; ///< it must have one to be written
    bool affectsHighScore = false, affectsPercentage = false, affectsNone = false;
    int max = 0, total = 0;
    std::map<std::string, int> subValues;
};

/// A run as the backend knows it.
struct PlaythroughData {
    enum class LifetimeState { Created = 0, Started = 1, Updated = 2, Stopped = 3 };
    using Time = std::chrono::system_clock::time_point;

    static void Describe(TypeBuilder<PlaythroughData>& type);
    LifetimeState state = LifetimeState::Created;
    std::optional<std::vector<PlaythroughScore>> scores;
    std::optional<PlaythroughTags> tags;
    std::string scenarioToken;
    int id = 0, scenarioId = 0, scheduleId = 0, userId = 0;
    Time createdAt, updatedAt;
};

/// The backend has taken a change; it says nothing more.
struct PlaythroughModifiedResponse {
    static void Describe(TypeBuilder<PlaythroughModifiedResponse>&) {}
};

}
