#pragma once

#include "services/backend/ApiRequestDefinition.h"
#include "services/backend/replies/PlaythroughData.h"

namespace merivo {

/// A run has begun.
class CreatePlaythroughRequest : public ApiRequest<PlaythroughData> {
    TYPE(CreatePlaythroughRequest, ApiRequest<PlaythroughData>)
    static void Describe(TypeBuilder<CreatePlaythroughRequest>& type);

public:
    struct PlaythroughCreation {
        static void Describe(TypeBuilder<PlaythroughCreation>& type);
        std::string scenarioToken, state = "started";
        std::optional<PlaythroughTags> tags;
        PlaythroughData::Time clientCreatedAt;
    };
    /// The key is the run's own, the same at each attempt.
    CreatePlaythroughRequest(std::string scenarioToken, std::optional<PlaythroughTags> tags, std::string key = {});
    std::string IdempotencyKey() const override { return key; }
    bool IsAwaited() const override { return false; }

private:
    PlaythroughCreation playthrough;
    std::string key;
};

/// A run has earned something, or ended.
class ModifyPlaythroughRequest : public ApiRequest<PlaythroughModifiedResponse> {
    TYPE(ModifyPlaythroughRequest, ApiRequest<PlaythroughModifiedResponse>)
    static void Describe(TypeBuilder<ModifyPlaythroughRequest>& type);

public:
    using Scores = std::optional<std::vector<PlaythroughScore>>;
    struct PlaythroughModification {
        static void Describe(TypeBuilder<PlaythroughModification>& type);
        PlaythroughData::LifetimeState state;
        Scores scores;
        std::optional<PlaythroughTags> tags;
        PlaythroughData::Time clientStoppedAt;
    };
    /// The id is the one that the backend gave the run.
    ModifyPlaythroughRequest(int id, PlaythroughData::LifetimeState state, Scores scores,
                             std::optional<PlaythroughTags> tags);
    explicit ModifyPlaythroughRequest(const PlaythroughData& run)
        : ModifyPlaythroughRequest(run.id, run.state, run.scores, run.tags) {}
    bool IsAwaited() const override { return false; }
    std::string playthroughId;

private:
    PlaythroughModification playthrough;
};

}
