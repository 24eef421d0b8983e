#pragma once

#include "services/backend/replies/Company.h"

namespace merivo::backend {

/// The profile of a learner, for those who only read it. What is set stays in memory.
class IUserInfo {
public:
    virtual ~IUserInfo() = default;
    virtual int Id() const = 0;
    virtual const std::string& Username() const = 0;
    virtual const std::string& FirstName() const = 0;
    virtual const std::string& LastName() const = 0;
    virtual const std::string& Department() const = 0;
    virtual const std::string& Position() const = 0;
    virtual const std::string& Email() const = 0;
    virtual int Level() const = 0;
    virtual const std::string& Locale() const = 0;
    virtual bool IsAnonymous() const = 0;
    virtual void SetIsAnonymous(bool value) = 0;
    virtual const std::string& AvatarImageUrl() const = 0;
    virtual void SetAvatarImageUrl(std::string value) = 0;
    virtual const std::vector<std::string>& RequiredOnboardingSteps() const = 0;
    virtual const std::vector<std::string>& Roles() const = 0;
};

/// As the backend sends it.
struct UserInfo final : IUserInfo {
    static void Describe(TypeBuilder<UserInfo>& type);
    static constexpr bool IsUsableInPart = true; ///< one odd member keeps nobody out
    /// The same for one learner under one name, during a run of the app.
    uint32_t GetHashCode() const;

    int Id() const override { return id; }
    const std::string& Username() const override { return username; }
    const std::string& FirstName() const override { return firstName; }
    const std::string& LastName() const override { return lastName; }
    const std::string& Department() const override { return department; }
    const std::string& Position() const override { return position; }
    const std::string& Email() const override { return email; }
    int Level() const override { return level; }
    const std::string& Locale() const override { return locale; }
    bool IsAnonymous() const override { return isAnonymous; }
    void SetIsAnonymous(bool value) override { isAnonymous = value; }
    const std::string& AvatarImageUrl() const override { return avatarImageUrl; }
    void SetAvatarImageUrl(std::string value) override { avatarImageUrl = std::move(value); }
    const std::vector<std::string>& RequiredOnboardingSteps() const override { return requiredOnboardingSteps; }
    const std::vector<std::string>& Roles() const override { return roles; }

    int id = 0, level = 0;
    std::string firstName, lastName, username, department, email, position, locale, avatarImageUrl;
    bool isAnonymous = false;
    std::vector<std::string> requiredOnboardingSteps, roles;
};

/// How a learner stands, over all scenarios or in one.
struct Scorecard {
    static void Describe(TypeBuilder<Scorecard>& type);
    int playCount = 0, experience = 0, totalScore = 0, highScore = 0, percentage = 0, stars = 0;
};

struct ScenarioScorecard : Scorecard {
    static void Describe(TypeBuilder<ScenarioScorecard>& type) { type.Extends<Scorecard>(); }
};

struct UserScorecard : Scorecard {
    static void Describe(TypeBuilder<UserScorecard>& type);
    /// By scenario token, in the order of the backend.
    std::vector<std::pair<std::string, ScenarioScorecard>> scenarios;
};

struct UserStatusWrapper {
    static void Describe(TypeBuilder<UserStatusWrapper>& type);
    static constexpr bool IsUsableInPart = true; ///< the progress in the other scenarios stays
    /// None without a status.
    const std::vector<std::pair<std::string, ScenarioScorecard>>* Scenarios() const {
        return status ? &status->scenarios : nullptr;
    }
    operator const std::optional<UserScorecard>&() const { return status; }
    std::optional<UserScorecard> status;
};

struct ScenarioAccessItem {
    static void Describe(TypeBuilder<ScenarioAccessItem>& type);
    int id = 0;
    std::string token, title;
};

enum class LeaderboardScope { Company = 0, Country = 1, Region = 2, District = 3, Department = 4 };

struct LeaderboardUserEntry {
    static void Describe(TypeBuilder<LeaderboardUserEntry>& type);
    /// "kari : 900 [3]"
    std::string ToText() const;
    int rank = 0, value = 0;
    UserInfo user;
};

struct Leaderboard {
    static void Describe(TypeBuilder<Leaderboard>& type);
    std::string category;
    std::vector<std::string> scenarioIds;
    int scheduleId = 0, totalEntries = 0;
    LeaderboardScope scope = LeaderboardScope::Company;
    std::optional<CompanyStub> company;
    std::optional<LeaderboardUserEntry> myEntry;
    std::vector<LeaderboardUserEntry> entries;
};

struct HighscoreLeaderboard : Leaderboard {
    static void Describe(TypeBuilder<HighscoreLeaderboard>& type) { type.Extends<Leaderboard>(); }
};

struct ExperienceLeaderboard : Leaderboard {
    static void Describe(TypeBuilder<ExperienceLeaderboard>& type) { type.Extends<Leaderboard>(); }
};

using Leaderboards = std::vector<Leaderboard>;

struct LoginResponseData {
    static void Describe(TypeBuilder<LoginResponseData>& type);
    std::string accessToken, tokenType;
};

struct LoginFlowRequestResponse {
    static void Describe(TypeBuilder<LoginFlowRequestResponse>& type);
    /// "(success):sent"
    std::string ToText() const { return (success ? "(success):" : "(failure):") + state; }
    bool success = false;
    std::string state;
};

}
