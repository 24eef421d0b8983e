#include "services/backend/replies/UserInfo.h"

namespace merivo::backend {

void UserInfo::Describe(TypeBuilder<UserInfo>& type) {
    type.Field("id", &UserInfo::id)
        .Field("first_name", &UserInfo::firstName)
        .Field("last_name", &UserInfo::lastName)
        .Field("username", &UserInfo::username)
        .Field("department", &UserInfo::department)
        .Field("email", &UserInfo::email)
        .Field("position", &UserInfo::position)
        .Field("locale", &UserInfo::locale)
        .Field("level", &UserInfo::level)
        .Field("anonymous", &UserInfo::isAnonymous)
        .Field("image", &UserInfo::avatarImageUrl)
        .Field("required_onboarding_steps", &UserInfo::requiredOnboardingSteps)
        .Field("roles", &UserInfo::roles);
}

uint32_t UserInfo::GetHashCode() const {
    constexpr uint32_t offset = 2166136261, prime = 16777619;
    const uint32_t ofId = (offset * prime) ^ static_cast<uint32_t>(id);
    return (ofId * prime) ^ static_cast<uint32_t>(std::hash<std::string>()(username));
}

void Scorecard::Describe(TypeBuilder<Scorecard>& type) {
    type.Field("play_count", &Scorecard::playCount)
        .Field("experience", &Scorecard::experience)
        .Field("total_score", &Scorecard::totalScore)
        .Field("high_score", &Scorecard::highScore)
        .Field("percentage", &Scorecard::percentage)
        .Field("stars", &Scorecard::stars);
}

void UserScorecard::Describe(TypeBuilder<UserScorecard>& type) {
    type.Extends<Scorecard>().Field("scenarios", &UserScorecard::scenarios);
}

void UserStatusWrapper::Describe(TypeBuilder<UserStatusWrapper>& type) {
    type.Field("status", &UserStatusWrapper::status);
}

void ScenarioAccessItem::Describe(TypeBuilder<ScenarioAccessItem>& type) {
    type.Field("id", &ScenarioAccessItem::id)
        .Field("token", &ScenarioAccessItem::token)
        .Field("title", &ScenarioAccessItem::title);
}

void LeaderboardUserEntry::Describe(TypeBuilder<LeaderboardUserEntry>& type) {
    type.Field("rank", &LeaderboardUserEntry::rank)
        .Field("value", &LeaderboardUserEntry::value)
        .Field("user", &LeaderboardUserEntry::user);
}

std::string LeaderboardUserEntry::ToText() const {
    return user.username + " : " + std::to_string(value) + " [" + std::to_string(rank) + "]";
}

void Leaderboard::Describe(TypeBuilder<Leaderboard>& type) {
    type.Field("category", &Leaderboard::category)
        .Field("scenario_ids", &Leaderboard::scenarioIds)
        .Field("schedule_id", &Leaderboard::scheduleId)
        .Field("scope", &Leaderboard::scope)
        .AsWord()
        .Field("company", &Leaderboard::company)
        .Field("my_entry", &Leaderboard::myEntry)
        .Field("total_entries", &Leaderboard::totalEntries)
        .Field("entries", &Leaderboard::entries);
}

void LoginResponseData::Describe(TypeBuilder<LoginResponseData>& type) {
    type.Field("access_token", &LoginResponseData::accessToken).Field("token_type", &LoginResponseData::tokenType);
}

void LoginFlowRequestResponse::Describe(TypeBuilder<LoginFlowRequestResponse>& type) {
    type.Field("success", &LoginFlowRequestResponse::success).Field("state", &LoginFlowRequestResponse::state);
}

}
