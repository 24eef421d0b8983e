#pragma once

#include "foundation/extensions/Strings.h"
#include "services/backend/ApiRequestDefinition.h"
#include "services/backend/replies/UserInfo.h"

namespace merivo {

class ProductInfoRequest : public ApiRequest<backend::Product> {
    TYPE(ProductInfoRequest, ApiRequest<backend::Product>)
public:
    ProductInfoRequest() : ApiRequest({"/products/current", HttpMethod::Get, TokenRequirement::ApiToken}) {}
    bool IsCachingEnabled() const override { return true; }
};

class CompanyInfoRequest : public ApiRequest<backend::Company> {
    TYPE(CompanyInfoRequest, ApiRequest<backend::Company>)
public:
    CompanyInfoRequest() : ApiRequest({"/companies/current", HttpMethod::Get, TokenRequirement::ApiToken}) {}
    bool IsCachingEnabled() const override { return true; }
};

class ApplicationInfoRequest : public ApiRequest<backend::ApplicationInfo> {
    TYPE(ApplicationInfoRequest, ApiRequest<backend::ApplicationInfo>)
public:
    ApplicationInfoRequest() : ApiRequest({"/applications/current", HttpMethod::Get, TokenRequirement::ApiToken}) {}
    bool IsCachingEnabled() const override { return true; }
};

/// How the learner stands in each scenario.
class UserStateRequest : public ApiRequest<backend::UserStatusWrapper> {
    TYPE(UserStateRequest, ApiRequest<backend::UserStatusWrapper>)
public:
    UserStateRequest() : ApiRequest({"/applications/current", HttpMethod::Get, TokenRequirement::AccessAndApi}) {}
};

/// Which scenarios the learner may play.
class ApplicationScenarioAccessRequest : public ApiRequest<std::vector<backend::ScenarioAccessItem>> {
    TYPE(ApplicationScenarioAccessRequest, ApiRequest<std::vector<backend::ScenarioAccessItem>>)
public:
    ApplicationScenarioAccessRequest()
        : ApiRequest({"/applications/current/access", HttpMethod::Get, TokenRequirement::AccessAndApi}) {}
};

/// The schedule of the product that the app was built as.
class ScheduleIdRequest : public ApiRequest<backend::ScheduleIdContainer> {
    TYPE(ScheduleIdRequest, ApiRequest<backend::ScheduleIdContainer>)
public:
    ScheduleIdRequest();
    std::string ProductToken() const;
};

/// Those of the product that the backend has told of; without it the address can't be made.
class GetDetailedSchedules : public ApiRequest<backend::DetailedSchedules> {
    TYPE(GetDetailedSchedules, ApiRequest<backend::DetailedSchedules>)
public:
    GetDetailedSchedules();
    std::string ProductId() const;
};

/// The parameters that all leaderboards share.
template <class T>
class LeaderboardsRequestDefinition : public ApiRequest<T> {
    using Base = ApiRequest<T>;
    TYPE(LeaderboardsRequestDefinition, Base)
public:
    std::optional<std::string> scenario;
    backend::LeaderboardScope scope = backend::LeaderboardScope::Company;
    std::vector<std::string> scenarioIds;
    int limit = 0;

    std::string GetScenarioIdsParam() const { return Join(",", scenarioIds); }
    std::string GetScopeParam() const { return ToLower(Value(scope).ToText()); }

protected:
    explicit LeaderboardsRequestDefinition(std::string path)
        : Base({std::move(path), HttpMethod::Get, TokenRequirement::AccessAndApi},
               {RequestParameter::Query("scenario", [this] { return scenario; }),
                RequestParameter::Query("length", [this] { return std::to_string(limit); }),
                RequestParameter::Query("scenario_ids", [this] { return GetScenarioIdsParam(); }),
                RequestParameter::Query("scope", [this] { return GetScopeParam(); })}) {}
};

class RequestLeaderboardsAll : public LeaderboardsRequestDefinition<backend::Leaderboards> {
    TYPE(RequestLeaderboardsAll, LeaderboardsRequestDefinition<backend::Leaderboards>)
public:
    RequestLeaderboardsAll() : LeaderboardsRequestDefinition("/leaderboards") {}
};

class RequestLeaderboardsExperience : public LeaderboardsRequestDefinition<backend::ExperienceLeaderboard> {
    TYPE(RequestLeaderboardsExperience, LeaderboardsRequestDefinition<backend::ExperienceLeaderboard>)
public:
    RequestLeaderboardsExperience() : LeaderboardsRequestDefinition("/leaderboards/experience") {}
};

class RequestLeaderboardsHighscore : public LeaderboardsRequestDefinition<backend::HighscoreLeaderboard> {
    TYPE(RequestLeaderboardsHighscore, LeaderboardsRequestDefinition<backend::HighscoreLeaderboard>)
public:
    RequestLeaderboardsHighscore() : LeaderboardsRequestDefinition("/leaderboards/high_score") {}
};

}
