/*
 * Keeps a table of routes, each pairing a method and a path pattern with the tokens it needs and
 * the function that answers it.
 */
#pragma once

#include "Accounts.h"
#include "Progress.h"

namespace demo {

/// The learning backend: what lies below `/api/v1`.
class Backend {
public:
    Backend(Database& database, const Product& product, Accounts& accounts, const Settings& settings);

    Response Answer(const Request& request);

private:
    enum class Needs { ApiToken, Learner };

    struct Route {
        std::string method;
        std::string path; // "{}" stands for any one name
        Needs needs;
        std::function<Json(const Call&)> answer;
    };

    Json CarryOut(const Request& request);
    Json Schedule(const Call& call);
    Json Application(const Call& call);
    Json AccessList(const Call& call);
    Json ReadVariables(int64_t learner, int64_t schedule);
    Json StoreVariables(const Call& call, int64_t learner, int64_t schedule);

    // These four are references, so the caller must keep the objects alive for as long as this
    // backend exists; only the progress and the routes belong to it.
    Database& database;
    const Product& product;
    Accounts& accounts;
    const Settings& settings;
    Progress progress;
    std::vector<Route> routes;
};

}
