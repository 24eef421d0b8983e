#pragma once

#include "engine/promises/Promise.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Which rankings the learner sees, and how.
struct LeaderboardConfig {
    enum class DisplayFormats { FirstLast = 0, LastFirst = 1, FirstOnly = 2, LastOnly = 3, Username = 4 };
    static void Describe(TypeBuilder<LeaderboardConfig>& type);

    DisplayFormats nameDisplayFormat = DisplayFormats::FirstLast;
    bool showCountry = false, showDepartment = false;
    int numEntries = 10;
    std::vector<std::string> leaderboards; ///< the scopes, one list for each
    bool showLeaderboards = true;
};

/// What the product's authors decide about the app. It comes with the content, as "MerivoProjectConfig".
struct MerivoProjectConfig {
    static void Describe(TypeBuilder<MerivoProjectConfig>& type);

    /// Fetched by the first who asks, for those who can't wait for the sign-in.
    static Promise<MerivoProjectConfig> Get();

    std::vector<std::string> languages; ///< such as "english"
    merivo::LeaderboardConfig leaderboardConfig;
};

/// The same, as it was delivered before the sign-in.
class MerivoConfig {
public:
    static constexpr std::string_view ConsumerId = "DF811DEC-019C-4956-A5D6-C27ACF9294FE";

    /// Throws when the document can't be read.
    static Promise<> HandleConfigReady(const std::string& configData);
    /// None until it was delivered.
    static const std::optional<MerivoProjectConfig>& Config();
    static void SetConfig(std::optional<MerivoProjectConfig> value);
};

}
