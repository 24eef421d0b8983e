#include "services/backend/requests/PlaythroughRequests.h"

#include "engine/time/Clock.h"

namespace merivo {

CreatePlaythroughRequest::CreatePlaythroughRequest(std::string scenarioToken, std::optional<PlaythroughTags> tags,
                                                   std::string key)
    : ApiRequest({"/playthroughs", HttpMethod::Post, TokenRequirement::AccessAndApi}),
      playthrough{std::move(scenarioToken), "started", std::move(tags), Clock::Now()},
      key(std::move(key)) {}

void CreatePlaythroughRequest::Describe(TypeBuilder<CreatePlaythroughRequest>& type) {
    type.Field("playthrough", &CreatePlaythroughRequest::playthrough);
}

void CreatePlaythroughRequest::PlaythroughCreation::Describe(TypeBuilder<PlaythroughCreation>& type) {
    type.Field("scenario", &PlaythroughCreation::scenarioToken)
        .Field("state", &PlaythroughCreation::state)
        .Field("tags", &PlaythroughCreation::tags)
        .Field("client_created_at", &PlaythroughCreation::clientCreatedAt);
}

ModifyPlaythroughRequest::ModifyPlaythroughRequest(int id, PlaythroughData::LifetimeState state, Scores scores,
                                                   std::optional<PlaythroughTags> tags)
    : ApiRequest({"/playthroughs/{playthrough_id}", HttpMethod::Patch, TokenRequirement::AccessAndApi},
                 {RequestParameter::Segment("playthrough_id", [this] { return playthroughId; })}),
      playthroughId(std::to_string(id)),
      playthrough{state, std::move(scores), std::move(tags), {}} {
    if (id < 1) throw ArgumentOutOfRangeException("id", "value must be non-zero", std::to_string(id));
    if (state == PlaythroughData::LifetimeState::Stopped) playthrough.clientStoppedAt = Clock::Now();
}

void ModifyPlaythroughRequest::Describe(TypeBuilder<ModifyPlaythroughRequest>& type) {
    type.Field("playthrough", &ModifyPlaythroughRequest::playthrough);
}

void ModifyPlaythroughRequest::PlaythroughModification::Describe(TypeBuilder<PlaythroughModification>& type) {
    type.Field("state", &PlaythroughModification::state)
        .AsWord()
        .Field("scores", &PlaythroughModification::scores)
        .Field("tags", &PlaythroughModification::tags)
        .Field("client_stopped_at", &PlaythroughModification::clientStoppedAt);
}

}
