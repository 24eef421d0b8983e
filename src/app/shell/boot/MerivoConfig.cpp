/*
 * Reads the project configuration from JSON and keeps it for the run. It arrives in two ways,
 * delivered by the content reader before login or fetched on demand, and each has its own copy.
 * Both go through the same tolerant reading, which insists only on the languages.
 */
#include "app/shell/boot/MerivoConfig.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "services/content/VersionedResources.h"

namespace merivo {

namespace {

struct State {
    // Neither stands in for the other: Config looks only at the delivered one, Get only at the
    // fetched one.
    std::optional<MerivoProjectConfig> delivered, fetched;
};
PerRun<State> state;

// The part without which the app can't start, used for a second reading when the first one fails.
struct Necessities {
    std::vector<std::string> languages;
    static void Describe(TypeBuilder<Necessities>& type) {
        type.Field("languages", &Necessities::languages).Required();
    }
};

// If num_entries can't be read but languages is ["german"], the result is "german" with default
// rankings, such as 10 entries. If the languages can't be read either, the second JsonException
// reaches the caller. A text that yields no value ends in the FormatException.
MerivoProjectConfig Read(const std::string& text) {
    try {
        if (auto config = JsonConverter::Deserialize<MerivoProjectConfig>(text)) return *config;
    } catch (const JsonException& fault) {
        // A slip in what is said about the rankings keeps nobody out.
        if (auto config = JsonConverter::Deserialize<Necessities>(text)) {
            Console::Error(std::string("MerivoProjectConfig: ") + fault.what());
            return {config->languages, {}};
        }
    }
    throw FormatException("The project configuration is empty.");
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
    // Only a successful reading is kept, so a call after a failure fetches again.
    if (state->fetched) return Promise<MerivoProjectConfig>::Resolved(*state->fetched);
    return VersionedText::Get("MerivoProjectConfig").Then([](const std::string& text) {
        state->fetched = Read(text);
        return *state->fetched;
    });
}

Promise<> MerivoConfig::HandleConfigReady(const std::string& configData) {
    // Read throws before anything is stored, so a bad document leaves the earlier configuration in
    // place.
    SetConfig(Read(configData));
    return Promise<>::Resolved();
}

const std::optional<MerivoProjectConfig>& MerivoConfig::Config() { return state->delivered; }
void MerivoConfig::SetConfig(std::optional<MerivoProjectConfig> value) { state->delivered = std::move(value); }

}
