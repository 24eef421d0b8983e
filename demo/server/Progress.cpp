/*
 * Keeps the runs of learners in SQLite and works out scorecards and leaderboards from them. A run
 * is inserted as "started", may be reported as "updated" several times, and takes no more changes
 * once it's "stopped". Score and percentage are computed when a report arrives and stored with the
 * run, so that the later queries only add up and compare columns. Only stopped runs count there.
 * Scenarios, schedule and colleagues are read from the product for each call, while the database
 * remembers the ids of scenarios that were offered earlier.
 */
#include "Progress.h"

#include <algorithm>
#include <set>

namespace demo {

Progress::Progress(Database& database, const Product& product, Accounts& accounts)
    : database(database), product(product), accounts(accounts) {
    // Runs at each start, so it must do nothing when the table exists; a column added here doesn't
    // reach a database that was made before. `scores` and `tags` hold JSON as text, and STRICT
    // makes SQLite refuse values that don't fit a column's type.
    database.Run(R"(CREATE TABLE IF NOT EXISTS playthroughs (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        learner INTEGER NOT NULL REFERENCES learners,
        schedule INTEGER NOT NULL,
        scenario TEXT NOT NULL,
        state TEXT NOT NULL,
        scores TEXT NOT NULL DEFAULT '[]',
        tags TEXT NOT NULL,
        score INTEGER NOT NULL DEFAULT 0,
        percentage INTEGER NOT NULL DEFAULT 0,
        startedByClient TEXT,
        stoppedByClient TEXT,
        created TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ')),
        updated TEXT NOT NULL DEFAULT (strftime('%Y-%m-%dT%H:%M:%fZ'))) STRICT)");
    // Serves Scorecard, which picks the runs of one learner and groups them by scenario.
    database.Run("CREATE INDEX IF NOT EXISTS playthroughsOfLearners ON playthroughs (learner, scenario)");
    // The learner is part of the primary key, so two learners may send the same key without
    // getting each other's runs.
    database.Run(R"(CREATE TABLE IF NOT EXISTS playthroughKeys (
        learner INTEGER NOT NULL REFERENCES learners,
        key TEXT NOT NULL,
        playthrough INTEGER NOT NULL REFERENCES playthroughs,
        PRIMARY KEY (learner, key)) STRICT)");
    database.Run("CREATE TABLE IF NOT EXISTS offeredScenarios (token TEXT PRIMARY KEY, id INTEGER NOT NULL) STRICT");
}

void Progress::Offer(const Json& scenario) {
    // The token is the primary key, so offering a scenario again replaces its id instead of
    // failing.
    database.Run("REPLACE INTO offeredScenarios VALUES (?, ?)", scenario["token"], scenario["id"]);
}

// The current product comes first, so its id wins over a remembered one. The table only helps with
// tokens that the product no longer has; a token found in neither place is refused with 422.
Json Progress::IdOfScenario(const std::string& token) const {
    for (const Json& scenario : product.Scenarios())
        if (scenario["token"] == token) return scenario["id"];
    auto former = database.Run("SELECT id FROM offeredScenarios WHERE token = ?", token);
    if (former.empty()) throw Refusal(422, "Unknown scenario: " + token);
    return former[0]["id"];
}

Json Progress::StartPlaythrough(const Call& call) {
    const Json& run = call.body.at("playthrough");
    std::string token = Text(run, "scenario");
    // Looked up before anything is written, so a run with an unknown scenario leaves no row
    // behind.
    const Json scenario = IdOfScenario(token), schedule = product.Document("product")["schedule"]["id"];

    // Null stands for tags that are missing as well as for those sent as null; both are stored and
    // answered as an empty object.
    Json tags = run.value("tags", Json());
    // An app that never heard what became of a run's start reports it again, with the same key.
    const std::string key = call.request.Header("Idempotency-Key");
    // Finds the run that an earlier report with this key made. An empty key is never stored below,
    // so a report without one gets a new run each time.
    auto rows = database.Run(R"(SELECT id, created FROM playthroughs JOIN playthroughKeys ON playthrough = id
        WHERE playthroughKeys.learner = ? AND key = ?)",
                             call.learner, key);
    if (rows.empty()) {
        rows = database.Run(R"(INSERT INTO playthroughs (learner, schedule, scenario, state, tags, startedByClient)
            VALUES (?, ?, ?, 'started', ?, ?) RETURNING id, created)",
                            call.learner, schedule, token, tags.is_null() ? Json::object() : tags,
                            run.value("client_created_at", Json()));
        if (!key.empty())
            database.Run("INSERT INTO playthroughKeys VALUES (?, ?, ?)", call.learner, key, rows[0]["id"]);
    }
    // One row either way, found or just inserted. On a repeated report the id and the time are
    // those of the first one, and the other members are built from this call.
    const Json& row = rows[0];
    return {{"id", row["id"]},
            {"state", "started"},
            {"scenario", token},
            {"scenario_id", scenario},
            {"schedule_id", schedule},
            {"user_id", call.learner},
            {"scores", Json::array()},
            {"tags", tags.is_null() ? Json::object() : tags},
            {"created_at", row["created"]},
            {"updated_at", row["created"]}};
}

// Adds up `member` over the scores whose flag `effect` is true; a missing flag counts as false and
// a missing number as 0. With totals of 3 (flag set), 9 (not set) and 4 (set), the result is 7.
static int64_t Total(const Json& scores, const char* effect, const char* member) {
    int64_t total = 0;
    for (const Json& score : scores) {
        if (score.value(effect, false)) total += score.value(member, int64_t{0});
    }
    return total;
}

Json Progress::ChangePlaythrough(const Call& call) {
    // Asks for the learner too, so somebody else's run is answered like one that doesn't exist.
    auto rows = database.Run("SELECT state, scores FROM playthroughs WHERE id = ? AND learner = ?", call.names[0],
                             call.learner);
    if (rows.empty()) throw Refusal(404, "No such playthrough");
    // A report may come again when its answer got lost, or late, after the next one.
    if (rows[0]["state"] == "stopped") return Json::object();

    // Read only after the check for a stopped run, so a late report gets its empty answer whatever
    // its body holds.
    const Json& run = call.body.at("playthrough");
    std::string state = Text(run, "state");
    if (state != "updated" && state != "stopped") throw Refusal(422, "Unknown state: " + state);
    Json scores = run.value("scores", Json());
    // A report without scores keeps the stored ones. They are parsed again because score and
    // percentage below are computed anew each time.
    if (scores.is_null()) scores = Json::parse(rows[0]["scores"].get<std::string>());
    Json tags = run.value("tags", Json());
    int64_t reachable = Total(scores, "affects_percentage", "max");
    // Whole percents, rounded down: 2 of 3 gives 66. Without any reachable points it stays 0,
    // which also avoids a division by zero.
    int64_t percentage = reachable > 0 ? 100 * Total(scores, "affects_percentage", "total") / reachable : 0;

    // Null tags keep the stored ones through coalesce. The percentage is clamped since totals may
    // be negative or above their maximum; the score isn't, which is why the queries below limit it
    // to 0 themselves.
    database.Run(R"(UPDATE playthroughs SET state = ?, scores = ?, tags = coalesce(?, tags), score = ?, percentage = ?,
        stoppedByClient = ?, updated = strftime('%Y-%m-%dT%H:%M:%fZ') WHERE id = ?)",
                 state, scores, tags, Total(scores, "affects_high_score", "total"),
                 std::clamp<int64_t>(percentage, 0, 100),
                 state == "stopped" ? run.value("client_stopped_at", Json()) : Json(), call.names[0]);
    return Json::object();
}

// One star for each threshold reached: 0 gives none, 1 gives one, 49 gives two, 50 gives three and
// 100 gives five.
static int Stars(int64_t percentage) {
    int stars = 0;
    for (int needed : {1, 25, 50, 80, 100}) stars += percentage >= needed;
    return stars;
}

Json Progress::Scorecard(int64_t learner) {
    Json whole = {{"play_count", 0}, {"experience", 0}, {"total_score", 0}, {"high_score", 0}};
    Json scenarios = Json::object();
    int64_t percentages = 0;
    // One row for each scenario with a stopped run. max() with two arguments is SQLite's plain
    // function, with one it's the aggregate. Runs with scores of -5 and 3 give a total of -2, an
    // experience of 0 and a high score of 3.
    for (Json& row : database.Run(R"(SELECT scenario, count(*) AS play_count, max(0, sum(score)) AS experience,
            sum(score) AS total_score, max(0, max(score)) AS high_score, max(percentage) AS percentage
            FROM playthroughs WHERE learner = ? AND state = 'stopped' -- also those that were left
            GROUP BY scenario ORDER BY min(id))",
                                  learner)) {
        // The members of `whole` decide which columns are summed, so each needs a column of the
        // same name in the query. Percentage and stars are added after the loop because they
        // aren't sums.
        for (auto& [name, value] : whole.items()) value = value.get<int64_t>() + row[name].get<int64_t>();
        percentages += row["percentage"].get<int64_t>();
        row["stars"] = Stars(row["percentage"]);
        std::string token = row["scenario"];
        row.erase("scenario");
        scenarios[token] = row;
    }
    // The average of the best percentages, over the scenarios played and not over all that are
    // offered. Bests of 100 and 45 give 72, and so three stars.
    whole["percentage"] = scenarios.empty() ? 0 : percentages / static_cast<int64_t>(scenarios.size());
    whole["stars"] = Stars(whole["percentage"]);
    whole["scenarios"] = scenarios;
    return whole;
}

/// Those who have played already, so that new learners aren't alone.
void Progress::AddColleagues(std::vector<Json>& rows, const Json& scenarios, const std::string& scope,
                             const Json& learner) const {
    for (Json colleague : product.Document("colleagues")) {
        // A field that both lack is null on both sides and counts as equal, just as IS does in the
        // query of Leaderboard.
        if (scope != "company" && colleague.value(scope, Json()) != learner.value(scope, Json())) continue;
        // Null scenarios let every score count. With a list, a colleague who has none of them
        // still gets a row, with 0.
        int64_t value = 0;
        for (auto& [scenario, score] : colleague["scores"].items())
            if (scenarios.is_null() || std::ranges::find(scenarios, Json(scenario)) != scenarios.end())
                value += score.get<int64_t>();
        // Taken out before the colleague becomes the "user" of the row, so that the scores don't
        // end up in the answer.
        colleague.erase("scores");
        rows.push_back({{"id", colleague["id"]}, {"value", value}, {"user", colleague}});
    }
    // Highest first. The sort is stable, so on equal values learners stay ahead of the colleagues,
    // who were appended after them.
    std::ranges::stable_sort(rows, std::greater(), [](const Json& row) { return row["value"].get<int64_t>(); });
    // Replaces the ranks from the query, which didn't know the colleagues. Equal values share a
    // rank and the next one skips: 30, 20, 20, 10 get 1, 2, 2, 4.
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i]["rank"] = i > 0 && rows[i]["value"] == rows[i - 1]["value"] ? rows[i - 1]["rank"] : Json(i + 1);
}

// Values are summed over scenarios. With scores of 5 and 8 in one scenario and 3 in another,
// "high_score" gives 8 + 3 = 11 and "experience" gives 16. Learners without stopped runs stay in
// the list with 0.
Json Progress::Leaderboard(const Call& call, const std::string& category) {
    std::string scope = call.request.Parameter("scope");
    if (scope.empty()) scope = "company";
    // The scope names a member of the profiles, in the query and in AddColleagues, so only these
    // names may pass; "company" means no comparison at all.
    if (std::set<std::string>{"company", "country", "region", "district", "department"}.count(scope) == 0) {
        throw Refusal(422, "Unknown scope: " + scope);
    }

    Json tokens = Json::array();
    // Commas on both sides make whole entries match: "intro" and "4,17" become ",intro,4,17,", in
    // which 4 and 17 are found but 7 isn't. Either parameter may hold tokens or ids.
    std::string wanted = "," + call.request.Parameter("scenario") + "," + call.request.Parameter("scenario_ids") + ",";
    for (const Json& scenario : product.Scenarios()) {
        std::string token = scenario["token"], id = scenario["id"].dump();
        if (wanted.find("," + token + ",") != std::string::npos || wanted.find("," + id + ",") != std::string::npos) {
            tokens.push_back(token);
        }
    }
    // What is left when both parameters are empty. Asking only for unknown scenarios is different:
    // the tokens are empty then, and everybody gets 0.
    bool isForAll = wanted == ",,,";

    // All learners belong to the one company.
    auto rows = database.Run(R"(
        WITH results AS (
            SELECT learner, max(0, max(score)) AS high_score, max(0, sum(score)) AS experience FROM playthroughs
            WHERE state = 'stopped' AND (?1 OR scenario IN (SELECT value FROM json_each(?2)))
            GROUP BY learner, scenario)
        SELECT id, coalesce(sum(iif(?3 = 'high_score', high_score, experience)), 0) AS value,
            rank() OVER (ORDER BY coalesce(sum(iif(?3 = 'high_score', high_score, experience)), 0) DESC) AS rank
        FROM learners LEFT JOIN results ON learner = id
        WHERE ?4 = 'company' OR profile ->> ?4 IS (SELECT profile ->> ?4 FROM learners WHERE id = ?5)
        GROUP BY id ORDER BY rank, id)",
                             isForAll, tokens, category, scope, call.learner);

    // Null rather than an empty list, which would leave out every score of the colleagues.
    AddColleagues(rows, isForAll ? Json() : tokens, scope, accounts.Profile(call.learner));

    std::string length = call.request.Parameter("length");
    // A length that isn't a number becomes 0, which gives no entries but still the learner's own
    // one.
    size_t limit = length.empty() ? 10 : std::strtoul(length.c_str(), nullptr, 10);
    Json entries = Json::array(), own;
    for (const Json& row : rows) {
        Json entry = {{"rank", row["rank"]}, {"value", row["value"]}};
        // Comes before the check of the limit, and the loop goes on after it, so learners find
        // their own entry even when they rank below the last one listed.
        if (row["id"] == call.learner) {
            own = entry;
            own["user"] = accounts.Profile(call.learner);
        }
        if (entries.size() == limit) continue;
        // Rows of colleagues bring their user along; for learners the profile is looked up only if
        // the entry is listed.
        entry["user"] = row.contains("user") ? row["user"] : accounts.PublicProfile(row["id"]);
        entries.push_back(entry);
    }
    return {{"category", category},
            {"scenario_ids", tokens},
            {"schedule_id", product.Document("product")["schedule"]["id"]},
            {"scope", scope},
            {"my_entry", own},
            {"total_entries", rows.size()},
            {"entries", entries}};
}

}
