#include "app/shell/boot/MerivoConfig.h"

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "services/content/VersionedResources.h"

namespace merivo {

namespace {

struct State {
    MerivoProjectConfig delivered;
    std::optional<MerivoProjectConfig> fetched;
};
PerRun<State> state;

MerivoProjectConfig Read(const std::string& text) {
    auto config = JsonConverter::Deserialize<MerivoProjectConfig>(text);
    if (!config) throw FormatException("The project configuration is empty.");
    return *config;
}

}

void LeaderboardConfig::Describe(TypeBuilder<LeaderboardConfig>& type) {
    type.Field("name_display_format", &LeaderboardConfig::nameDisplayFormat)
        .Field("show_country", &LeaderboardConfig::showCountry)
        .Field("show_department", &LeaderboardConfig::showDepartment)
        .Field("num_entries", &LeaderboardConfig::numEntries)
        .Field("leaderboards", &LeaderboardConfig::leaderboards)
        .Field("show_leaderboards", &LeaderboardConfig::showLeaderboards);
}

void MerivoProjectConfig::Describe(TypeBuilder<MerivoProjectConfig>& type) {
    type.Field("languages", &MerivoProjectConfig::languages)
        .Required()
        .Field("leaderboard_config", &MerivoProjectConfig::leaderboardConfig);
}

Promise<MerivoProjectConfig> MerivoProjectConfig::Get() {
    if (state->fetched) return Promise<MerivoProjectConfig>::Resolved(*state->fetched);
    return VersionedText::Get("MerivoProjectConfig").Then([](const std::string& text) {
        state->fetched = Read(text);
        return *state->fetched;
    });
}

Promise<> MerivoConfig::HandleConfigReady(const std::string& configData) {
    SetConfig(Read(configData));
    return Promise<>::Resolved();
}

const MerivoProjectConfig& MerivoConfig::Config() { return state->delivered; }
void MerivoConfig::SetConfig(MerivoProjectConfig value) { state->delivered = std::move(value); }

}
