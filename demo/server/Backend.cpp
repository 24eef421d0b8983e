/*
 * Answers the app's requests as JSON, out of the product's documents and the database. Answer
 * opens a transaction and lets CarryOut find the first route that fits; CarryOut checks the
 * tokens, builds a Call and hands it to the route's function, which belongs to Accounts, Progress
 * or Backend itself. A null result becomes an empty body, and a Refusal thrown on the way becomes
 * its own status and content.
 */
#include "Backend.h"

#include <algorithm>
#include <charconv>
#include <functional>

#include "Secrets.h"

namespace demo {

// A missing or null member counts as empty. A member that isn't a string throws a Json exception,
// which Answer turns into 422.
std::string Text(const Json& body, const char* name) {
    auto member = body.find(name);
    return member == body.end() || member->is_null() ? "" : member->get<std::string>();
}

static int64_t ScheduleOf(const Call& call) {
    // Stays 0 when the name doesn't begin with a number or the number is too large. 0 has to be
    // refused, since it is the key for a learner's own variables.
    int64_t schedule = 0;
    std::from_chars(call.names[0].data(), call.names[0].data() + call.names[0].size(), schedule);
    if (schedule < 1) throw Refusal(404, "No such schedule");
    return schedule;
}

Backend::Backend(Database& database, const Product& product, Accounts& accounts, const Settings& settings)
    : database(database),
      product(product),
      accounts(accounts),
      settings(settings),
      progress(database, product, accounts) {
    // The product's own variables belong to learner 0, a learner's own to schedule 0.
    database.Run(R"(CREATE TABLE IF NOT EXISTS variables (
        learner INTEGER NOT NULL,
        schedule INTEGER NOT NULL,
        content TEXT NOT NULL,
        PRIMARY KEY (learner, schedule)) STRICT)");

    auto document = [&](const char* name) { return [&product, name](const Call&) { return product.Document(name); }; };
    // The routes keep pointers to `accounts`, to `progress` and to this object, so Backend must
    // stay where it was built, and the objects passed in must outlive it.
    auto accountsDo = [&](Json (Accounts::*work)(const Call&)) { return std::bind_front(work, &accounts); };
    auto progressDoes = [&](Json (Progress::*work)(const Call&)) { return std::bind_front(work, &progress); };

    using enum Needs;
    // The first route that fits answers, so fixed paths have to come before forms that would take
    // them too: PATCH `/users/password` would otherwise go to `/users/{}` and ask for a signed-in
    // learner.
    routes = {
        {"GET", "/products/current", ApiToken, document("product")},
        {"GET", "/products/{}/schedules", Learner, document("schedules")},
        {"GET", "/products/token/{}", ApiToken, std::bind_front(&Backend::Schedule, this)},
        {"GET", "/companies/current", ApiToken, document("company")},
        {"GET", "/country_codes", ApiToken, document("country_codes")},
        {"GET", "/avatars", Learner, document("avatars")},
        {"GET", "/applications/current", ApiToken, std::bind_front(&Backend::Application, this)},
        {"GET", "/applications/current/access", Learner, std::bind_front(&Backend::AccessList, this)},

        {"POST", "/oauth/token", ApiToken, accountsDo(&Accounts::SignIn)},
        {"POST", "/oauth/revoke", ApiToken, accountsDo(&Accounts::SignOut)},
        {"POST", "/signin", ApiToken, accountsDo(&Accounts::SendSignInCode)},
        {"POST", "/authorize/azure_ad_oauth2", ApiToken, accountsDo(&Accounts::SignInThroughDirectory)},
        {"POST", "/authorize/azure_adfs_openid_connect", ApiToken, accountsDo(&Accounts::SignInThroughDirectory)},
        {"POST", "/users/register/email", ApiToken, accountsDo(&Accounts::Register)},
        {"POST", "/users/register/phone", ApiToken, accountsDo(&Accounts::Register)},
        {"POST", "/users/confirm/email", ApiToken, accountsDo(&Accounts::ConfirmRegistration)},
        {"POST", "/users/confirm/phone", ApiToken, accountsDo(&Accounts::ConfirmRegistration)},
        {"POST", "/users/password/new", ApiToken, accountsDo(&Accounts::SendPasswordCode)},
        {"PATCH", "/users/password", ApiToken, accountsDo(&Accounts::SetPasswordWithCode)},

        {"GET", "/users/me", Learner, [&](const Call& call) { return accounts.Profile(call.learner); }},
        {"GET", "/users/usernameavailable/{}", Learner, accountsDo(&Accounts::CheckUsername)},
        {"PATCH", "/users/{}", Learner, accountsDo(&Accounts::ChangeProfile)},

        {"GET", "/users/me/prefs", Learner, [&](const Call& call) { return ReadVariables(call.learner, 0); }},
        {"POST", "/users/me/prefs", Learner, [&](const Call& call) { return StoreVariables(call, call.learner, 0); }},
        {"GET", "/users/me/prefs/{}", Learner,
         [&](const Call& call) { return ReadVariables(call.learner, ScheduleOf(call)); }},
        {"POST", "/users/me/prefs/{}", Learner,
         [&](const Call& call) { return StoreVariables(call, call.learner, ScheduleOf(call)); }},
        {"GET", "/products/current/prefs", Learner, [&](const Call&) { return ReadVariables(0, 0); }},
        {"POST", "/products/current/prefs", Learner, [&](const Call& call) { return StoreVariables(call, 0, 0); }},

        {"POST", "/playthroughs", Learner, progressDoes(&Progress::StartPlaythrough)},
        {"PATCH", "/playthroughs/{}", Learner, progressDoes(&Progress::ChangePlaythrough)},
        {"GET", "/leaderboards", Learner,
         [&](const Call& call) { return Json::array({progress.Highscores(call), progress.Experience(call)}); }},
        {"GET", "/leaderboards/high_score", Learner, progressDoes(&Progress::Highscores)},
        {"GET", "/leaderboards/experience", Learner, progressDoes(&Progress::Experience)},
    };
}

Response Backend::Answer(const Request& request) {
    Transaction transaction(database);
    try {
        Json content = CarryOut(request);
        transaction.Commit();
        return {.body = content.is_null() ? "" : content.dump()};
    } catch (const Refusal& refusal) {
        // A wrong code counts even though it is refused.
        transaction.Commit();
        return {.status = refusal.status, .body = refusal.content.dump()};
    } catch (const Json::exception& problem) {
        // Leaves without Commit, unlike a refusal. The message can quote bytes that aren't valid
        // UTF-8, at which `dump` would throw without `replace`.
        return {.status = 422,
                .body = Json{{"message", problem.what()}}.dump(-1, ' ', true, Json::error_handler_t::replace)};
    }
}

/// What stands in the place of each "{}", or nothing when the path has another form.
static std::optional<std::vector<std::string>> Fit(const std::string& form, const std::string& path) {
    std::vector<std::string> names;
    size_t at = 0;
    for (size_t i = 0; i < form.size(); ++i) {
        if (form[i] == '{') {
            // Takes everything up to the next slash or the end: `/users/{}` on `/users/me` gives
            // "me". Decoded only after the cut, so a slash that comes out of it stays in the name.
            // `++i` then skips the closing brace.
            size_t end = std::min(path.find('/', at), path.size());
            names.push_back(Decode(path.substr(at, end - at)));
            at = end;
            ++i;
        } else if (at == path.size() || path[at++] != form[i]) {
            return {};
        }
    }
    // The form is used up, so a path that goes on is another request.
    if (at != path.size()) return {};
    return names;
}

Json Backend::CarryOut(const Request& request) {
    static const std::string root = "/api/v1";
    for (const Route& route : routes) {
        if (route.method != request.method) continue;
        auto names = Fit(root + route.path, request.path);
        if (!names) continue;

        // Every route needs this token. It is checked after the method and path, so an unknown
        // path gets 404 whatever the token is.
        if (!SameSecret(request.Header("API-Token"), settings.ApiToken())) throw Refusal(401, "Invalid api-token");
        Call call{request, *names, Json::object(), accounts.LearnerOf(request)};
        bool isSignedIn = call.learner != 0;
        // An access token that is sent but unknown is refused even where none is needed, which
        // tells the app that it has to sign in again.
        if (!isSignedIn && (route.needs == Needs::Learner || !request.Header("Authorization").empty())) {
            throw Refusal(401, "Invalid access token");
        }
        // Without a body the call keeps an empty object, in which Text finds empty strings. Broken
        // JSON throws and ends as 422 in Answer.
        if (!request.body.empty()) call.body = Json::parse(request.body);
        return route.answer(call);
    }
    throw Refusal(404, "No such request");
}

Json Backend::Schedule(const Call& call) {
    Json details = product.Document("product");
    if (details["token"] != call.names[0]) throw Refusal(404, "Unknown product");
    return {{"schedule", {{"id", details["schedule"]["id"]}}}};
}

/// With an access token also the learner's progress.
Json Backend::Application(const Call& call) {
    Json details = product.Document("product");
    Json application = {{"id", details["id"]},
                        {"name", details["title"]},
                        {"product", details},
                        {"company", product.Document("company")},
                        {"scenarios", details["scenarios"]}};
    if (call.learner) application["status"] = progress.Scorecard(call.learner);
    return application;
}

/// A scenario with "roles" is only for learners who have one of them.
Json Backend::AccessList(const Call& call) {
    // A profile without roles gives null here, which is searched like an empty list, so such
    // learners get only the scenarios that are open to all.
    const Json roles = accounts.Profile(call.learner)["roles"];
    Json list = Json::array();
    for (const Json& scenario : product.Scenarios()) {
        const Json allowed = scenario.value("roles", Json::array());
        bool isOpen = allowed.empty() ||
                      std::find_first_of(roles.begin(), roles.end(), allowed.begin(), allowed.end()) != roles.end();
        if (!isOpen) continue;
        progress.Offer(scenario);
        list.push_back({{"id", scenario["id"]}, {"token", scenario["token"]}, {"title", scenario["title"]}});
    }
    return list;
}

Json Backend::ReadVariables(int64_t learner, int64_t schedule) {
    auto rows = database.Run("SELECT content FROM variables WHERE learner = ? AND schedule = ?", learner, schedule);
    // Has the members of a stored table with nothing in them, so the first read needs no special
    // case in the app.
    if (rows.empty()) return {{"timeStamp", ""}, {"names", Json::array()}, {"values", Json::array()}};
    return Json::parse(rows[0]["content"].get<std::string>());
}

Json Backend::StoreVariables(const Call& call, int64_t learner, int64_t schedule) {
    // The table comes as JSON text inside the JSON body. A missing `Names` or `Values` throws at
    // `at` and ends as 422.
    Json table = Json::parse(Text(call.body, "data"));
    if (table.at("Names").size() != table.at("Values").size()) throw Refusal(422, "Each name needs a value");
    Json content;
    // Tables arrive with capitals and are read back without: `Names` becomes `names` and `Values`
    // becomes `values`, as in the empty table of ReadVariables.
    for (auto& [name, value] : table.items())
        content[std::string(1, static_cast<char>(std::tolower(name[0]))) + name.substr(1)] = value;
    // Replaces the whole table, so variables that aren't in the new one are gone.
    database.Run("REPLACE INTO variables (learner, schedule, content) VALUES (?, ?, ?)", learner, schedule, content);
    return nullptr;
}

}
