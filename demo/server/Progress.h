#pragma once

#include "Accounts.h"
#include "Call.h"
#include "Database.h"
#include "Product.h"

namespace demo {

/// The runs that learners report, and what follows from them: scorecards and leaderboards.
class Progress {
public:
    Progress(Database& database, const Product& product, Accounts& accounts);

    /// A learner may play it from now on. If it's taken out, runs may still be reported that were played before.
    void Offer(const Json& scenario);
    Json StartPlaythrough(const Call& call);
    Json ChangePlaythrough(const Call& call);

    /// Best results and totals, for each scenario and altogether.
    Json Scorecard(int64_t learner);

    Json Highscores(const Call& call) { return Leaderboard(call, "high_score"); }
    Json Experience(const Call& call) { return Leaderboard(call, "experience"); }

private:
    Json IdOfScenario(const std::string& token) const;
    Json Leaderboard(const Call& call, const std::string& category);
    void AddColleagues(std::vector<Json>& rows, const Json& scenarios, const std::string& scope,
                       const Json& learner) const;

    Database& database;
    const Product& product;
    Accounts& accounts;
};

}
