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
};

/// Those of the product that the backend has told of; without it the address can't be made.
class GetDetailedSchedules : public ApiRequest<std::vector<backend::ScheduleDetail>> {
    TYPE(GetDetailedSchedules, ApiRequest<std::vector<backend::ScheduleDetail>>)
public:
    GetDetailedSchedules();
};

/// The parameters that all leaderboards share.
template <class T>
class LeaderboardsRequest : public ApiRequest<T> {
    using Base = ApiRequest<T>;
    TYPE(LeaderboardsRequest, Base)
public:
    std::optional<std::string> scenario;
    backend::LeaderboardScope scope = backend::LeaderboardScope::Company;
    std::vector<std::string> scenarioIds;
    int limit = 0;

protected:
    explicit LeaderboardsRequest(std::string path)
        : Base({std::move(path), HttpMethod::Get, TokenRequirement::AccessAndApi},
               {RequestParameter::Query("scenario", [this] { return scenario; }),
                RequestParameter::Query("length", [this] { return std::to_string(limit); }),
                RequestParameter::Query("scenario_ids", [this] { return Join(",", scenarioIds); }),
                RequestParameter::Query("scope", [this] { return ToLower(Value(scope).ToText()); })}) {}
};

class RequestLeaderboardsAll : public LeaderboardsRequest<std::vector<backend::Leaderboard>> {
    TYPE(RequestLeaderboardsAll, LeaderboardsRequest<std::vector<backend::Leaderboard>>)
public:
    RequestLeaderboardsAll() : LeaderboardsRequest("/leaderboards") {}
};

class RequestLeaderboardsExperience : public LeaderboardsRequest<backend::Leaderboard> {
    TYPE(RequestLeaderboardsExperience, LeaderboardsRequest<backend::Leaderboard>)
public:
    RequestLeaderboardsExperience() : LeaderboardsRequest("/leaderboards/experience") {}
};

class RequestLeaderboardsHighscore : public LeaderboardsRequest<backend::Leaderboard> {
    TYPE(RequestLeaderboardsHighscore, LeaderboardsRequest<backend::Leaderboard>)
public:
    RequestLeaderboardsHighscore() : LeaderboardsRequest("/leaderboards/high_score") {}
};

}
