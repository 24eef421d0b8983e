/*
 * Talks to a demo server over HTTP and checks the status and JSON of its answers, from signing in
 * to runs, scores and leaderboards. Ask sends a request with the API token and, if given, a
 * learner's token; Get builds on it for requests that must succeed. Play starts and finishes a
 * run, and Intro reads the scorecard that results. Tests that need other headers or a broken body
 * go to the server directly, and some rewrite its files or restart it. Each test gets a fixture,
 * and so a server object, of its own.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>

#include "support/DemoServer.h"

using namespace merivo;
using testing::ElementsAre;
using testing::HasSubstr;
using Json = DemoServer::Json;

class BackendTest : public testing::Test {
protected:
    DemoServer server;

    // A null body is sent as an empty one, and an empty token leaves out the Authorization header,
    // which is how a test asks as nobody in particular.
    DemoServer::Answer Ask(const std::string& method, const std::string& path, const Json& body = nullptr,
                           const std::string& token = "") {
        std::vector<std::string> headers = {"API-Token: " + server.ApiToken(), "Content-Type: application/json"};
        if (!token.empty()) headers.push_back("Authorization: Bearer " + token);
        return server.Send(method, "/api/v1" + path, body.is_null() ? "" : body.dump(2), headers);
    }

    // A wrong status is reported with path and body but doesn't end the test, so the content is
    // parsed even then.
    Json Get(const std::string& path, const std::string& token = "") {
        auto answer = Ask("GET", path, nullptr, token);
        EXPECT_EQ(answer.status, 200) << path << ": " << answer.body;
        return answer.Content();
    }

    // The server gives the id when the run starts, and finishing needs it. It is returned so that
    // a test can report the same run again.
    int Play(const std::string& token, int score, const std::string& scenario = "intro") {
        Json start = {{"playthrough", {{"scenario", scenario}, {"state", "started"}, {"tags", nullptr}}}};
        int id = Ask("POST", "/playthroughs", start, token).Content()["id"];
        EXPECT_EQ(Finish(token, id, score).status, 200);
        return id;
    }

    // The status is left to the caller, since some tests expect a refusal. Of the two scores, the
    // total counts towards high score and percentage, so 790 of 1000 makes 79 percent; the time is
    // marked as affecting neither.
    DemoServer::Answer Finish(const std::string& token, int id, int score) {
        Json total = {{"token", "Total"},
                      {"affects_high_score", true},
                      {"affects_percentage", true},
                      {"affects_none", false},
                      {"max", 1000},
                      {"total", score},
                      {"sub_values", Json::object()}};
        Json time = {{"token", "TimeData"}, {"affects_none", true}, {"max", 90}, {"total", 90}};
        return Ask("PATCH", "/playthroughs/" + std::to_string(id),
                   {{"playthrough", {{"state", "stopped"}, {"scores", {total, time}}, {"tags", nullptr}}}}, token);
    }

    // A learner without a run of this scenario has no entry for it and gets an empty object here
    // instead of an exception.
    Json Intro(const std::string& token) {
        return Get("/applications/current", token)["status"]["scenarios"].value("intro", Json::object());
    }
};

TEST_F(BackendTest, OnlyRequestsWithValidTokensAreAnswered) {
    std::string token = server.SignIn("kari");
    EXPECT_EQ(server.Send("GET", "/api/v1/products/current").status, 401);
    EXPECT_EQ(server.Send("GET", "/api/v1/products/current", "", {"API-Token: wrong"}).status, 401);
    // A learner's valid token doesn't make up for a missing API token.
    EXPECT_EQ(server.Send("GET", "/api/v1/users/me", "", {"Authorization: Bearer " + token}).status, 401);
    EXPECT_EQ(Ask("GET", "/users/me").status, 401);
    EXPECT_EQ(Ask("GET", "/users/me", nullptr, "wrong").status, 401);
    EXPECT_EQ(Ask("GET", "/applications/current", nullptr, "wrong").status, 401);
    EXPECT_EQ(Get("/users/me", token)["username"], "kari");

    Ask("POST", "/oauth/revoke", {{"token_type_hint", "access_token"}, {"token", token}});
    // The same token was good a moment ago, so the refusal comes from its being revoked.
    EXPECT_EQ(Ask("GET", "/users/me", nullptr, token).status, 401);
}

TEST_F(BackendTest, DamagedFilesAreNamedAndTheServerGoesOn) {
    std::string token = server.SignIn("kari");
    // The group lacks its list of avatars. Requests that can do without it still work, with a null
    // image, while the one that needs it names the file and the place in it.
    server.Write("backend/avatars.json", R"([{"title": "Animals"}])");
    EXPECT_EQ(Get("/users/me", token)["image"], nullptr);
    EXPECT_THAT(Ask("GET", "/avatars", nullptr, token).body, HasSubstr("avatars.json: avatars[0].avatars must be"));

    server.Write("backend/learners.json", "{}");
    for (std::string file : {"settings.json", "learners.sqlite"}) {
        server.Stop();
        // The files are overwritten while the server is down, so it meets the damage on starting.
        // A row of opening braces is neither complete JSON nor a SQLite database.
        std::ofstream(server.ConfigFolder() + "/" + file) << std::string(200, '{');
        server.Start();
        EXPECT_EQ(Ask("GET", "/companies/current").status, 200);
    }
}

TEST_F(BackendTest, AWrongPasswordOrCompanyIsNotFound) {
    Json login = {
        {"grant_type", "password"}, {"company_name_key", "Acme"}, {"username", "kari"}, {"password", "guessed!"}};
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 404);
    login["password"] = server.Password("kari");
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 200);
    login["company_name_key"] = "Other";
    // A wrong company with the right password gets the same status as a wrong password, so the
    // status doesn't tell which of them was wrong.
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 404);
}

TEST_F(BackendTest, PeopleAreFoundByWhatTheyCallThemselves) {
    Json login = {{"grant_type", "password"}, {"company_name_key", "Acme"}, {"password", server.Password("kari")}};
    // Outer spaces and case don't matter, and an email address or phone number will do for the
    // username. The number may come without a country code, with +47 or with 0047: each form
    // stands for +4740000001.
    for (auto name :
         {"kari ", " Kari", "KARI@acme.example ", "40000001", "400 00 001", "+47 400 00 001", "004740000001"}) {
        login["username"] = name;
        EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 200) << name;
    }
    // The end of a number isn't enough; it has to match as a whole.
    login["username"] = "00 001";
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 404);
    Ask("POST", "/users/password/new", {{"login", "07700 900001"}}); // from another country than the company
    // A code on record for her shows that the number in its national form led to her account.
    EXPECT_NE(server.Code("grace"), "");
}

TEST_F(BackendTest, ACodeThatWasSentSignsInOnce) {
    EXPECT_EQ(Ask("POST", "/signin", {{"email", "nobody@acme.example"}, {"resend", false}}).Content()["success"],
              false);

    Json phone = {{"country_code", "+47"}, {"phone_number", "400 00 001"}, {"resend", false}};
    EXPECT_EQ(Ask("POST", "/signin", phone).Content()["success"], true);
    // The fields join those of the first request, because the server needs the phone number again
    // to know whose code is meant.
    phone.update({{"grant_type", "verification"}, {"code", "12"}});
    EXPECT_EQ(Ask("POST", "/oauth/token", phone).Content()["status"], "code_not_valid");
    // Codes are kept under the joined number without spaces: "+47" and "400 00 001" become
    // "+4740000001".
    phone["code"] = server.Code("+4740000001") + " "; // as it was copied
    std::string token = Ask("POST", "/oauth/token", phone).Content()["access_token"];
    EXPECT_EQ(Get("/users/me", token)["username"], "kari");
    // The code worked one request earlier, so this refusal shows that using it has spent it.
    EXPECT_EQ(Ask("POST", "/oauth/token", phone).status, 422);
}

TEST_F(BackendTest, ACodeCannotBeGuessedByTryingThemAll) {
    Ask("POST", "/signin", {{"email", "kari@acme.example"}, {"resend", false}});
    Json login = {{"grant_type", "verification"}, {"email", "kari@acme.example"}, {"token", "wrong"}};
    // Five wrong tries use the code up, so that even the right one is refused afterwards.
    for (int i = 0; i < 5; ++i) Ask("POST", "/oauth/token", login);
    login["token"] = server.Code("kari@acme.example");
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 422);
}

TEST_F(BackendTest, ADirectoryGivesACodeForItsOwnLearnersAndTheAppOnly) {
    std::string redirect = server.Address() + "/api/redirect";
    std::string form = "username=olah&password=" + server.Password("olah");
    // The address ends with an open parameter, so each request below can append its own place to
    // return to.
    std::string page = "/directory/acme/oauth2/authorize?client_id=app&response_type=code&redirect_uri=";
    // The password is right here, so the refusal is due to the foreign address alone. Otherwise a
    // code could be sent to somebody else's site.
    EXPECT_EQ(server.Send("POST", page + "http://elsewhere.example", form).status, 400);
    EXPECT_THAT(server.Send("POST", page + redirect, "username=olah&password=wrong").body, HasSubstr("<form"));

    std::string location = server.Send("POST", page + redirect, form).headers["location"];
    // The test must end here if no code came, because the next line cuts the code out after the
    // equals sign.
    ASSERT_THAT(location, HasSubstr(redirect + "?code="));
    Json login = {{"authorization_code", location.substr(location.find('=') + 1)}, {"redirect_uri", redirect}};
    std::string token = Ask("POST", "/authorize/azure_ad_oauth2", login).Content()["access_token"];
    EXPECT_EQ(Get("/users/me", token)["username"], "olah");
}

TEST_F(BackendTest, ARegisteredLearnerGoesThroughOnboarding) {
    Json person = {{"first_name", "Siri"}, {"last_name", "Berg"}, {"email", "siri@acme.example"}};
    EXPECT_EQ(Ask("POST", "/users/register/email", person).status, 200);
    Json proof = {{"email", "siri@acme.example"}, {"token", server.Code("siri@acme.example")}};
    // Confirming the address also signs the learner in, so no separate login is needed for the
    // steps that follow.
    std::string token = Ask("POST", "/users/confirm/email", proof).Content()["access_token"];
    EXPECT_EQ(Ask("POST", "/users/register/email", person).status, 422);

    EXPECT_THAT(Get("/users/me", token)["required_onboarding_steps"],
                ElementsAre("username", "position_and_department", "privacy"));
    EXPECT_EQ(Get("/users/usernameavailable/KARI", token)["message"], "taken");
    // The second name is "åse" in URL encoding: three characters but four bytes in UTF-8. It is
    // too short because characters count.
    for (auto name : {"bo", "%C3%A5se"})
        EXPECT_EQ(Get("/users/usernameavailable/" + std::string(name), token)["message"], "too_short");
    // Asking whether a name is free is just a help for the learner; the change itself checks again
    // and refuses a taken one.
    EXPECT_EQ(Ask("PATCH", "/users/me", {{"username", "kari"}, {"anonymous", false}}, token).status, 422);
    EXPECT_EQ(Get("/users/usernameavailable/siri%20b", token)["available"], true);
    Ask("PATCH", "/users/me", {{"username", "siri b"}, {"anonymous", false}}, token);
    // The fields may stand at the top, as in the request before, or inside "user". Both forms have
    // to work.
    Ask("PATCH", "/users/me", {{"user", {{"department", "Sales"}, {"position", "Clerk"}}}}, token);
    EXPECT_THAT(Get("/users/me", token)["required_onboarding_steps"], ElementsAre("privacy"));
    Ask("PATCH", "/users/me", {{"user", {{"onboarded_privacy", true}, {"anonymous", true}}}}, token);

    Json profile = Get("/users/me", token);
    EXPECT_TRUE(profile["required_onboarding_steps"].empty());
    // Each change named only some of the fields, so the earlier ones must still be there.
    EXPECT_EQ(profile["username"], "siri b");
    EXPECT_EQ(profile["department"], "Sales");
    EXPECT_EQ(profile["anonymous"], true);
}

TEST_F(BackendTest, AForgottenPasswordIsReplacedWithTheCodeOnly) {
    // An unknown login gets the same status as a known one, so the status doesn't reveal who has
    // an account.
    EXPECT_EQ(Ask("POST", "/users/password/new", {{"login", "nobody"}}).status, 200);
    EXPECT_EQ(Ask("POST", "/users/password/new", {{"login", "kari"}}).status, 200);
    Json change = {{"reset_password_token", "wrong"}, {"password", "a new one"}};
    EXPECT_EQ(Ask("PATCH", "/users/password", change).status, 422);
    // Blanks and line breaks around a code are ignored, as they easily come along when it is
    // copied.
    change["reset_password_token"] = " " + server.Code("kari") + "\n";
    EXPECT_EQ(Ask("PATCH", "/users/password", change).status, 200);

    Json login = {
        {"grant_type", "password"}, {"company_name_key", "Acme"}, {"username", "kari"}, {"password", "a new one"}};
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 200);
    // This is the password from before the change, which must no longer open the account.
    login["password"] = server.Password("kari");
    EXPECT_EQ(Ask("POST", "/oauth/token", login).status, 404);
}

TEST_F(BackendTest, ALearnerChangesOnlyTheOwnAccount) {
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    // The id is a number in the JSON and is turned into text for the path.
    std::string id = Get("/users/me", kari)["id"].dump();
    Json change = {
        {"username", "kari2"}, {"anonymous", true}, {"password", nullptr}, {"password_confirmation", nullptr}};
    // The token is valid but belongs to another learner, hence 403 and not 401. The owner sends
    // the very same change below and succeeds, null passwords included.
    EXPECT_EQ(Ask("PATCH", "/users/" + id, change, ola).status, 403);
    EXPECT_EQ(Get("/users/me", kari)["username"], "kari");
    EXPECT_EQ(Ask("PATCH", "/users/" + id, change, kari).status, 200);
    EXPECT_EQ(Get("/users/me", kari)["username"], "kari2");

    Json avatar = Get("/avatars", kari)[0]["avatars"][1];
    Ask("PATCH", "/users/me", {{"user", {{"avatar_id", avatar["id"]}}}}, kari);
    EXPECT_EQ(Get("/users/me", kari)["image"], avatar["url"]);
    // The URL starts with the server's address, which is cut off because Send takes a path. The
    // picture is listed as SVG but can be had as PNG under the same name; "PNG" stands in the
    // signature at the start of such a file.
    std::string picture = avatar["url"];
    picture.replace(picture.find(".svg"), 4, ".png");
    EXPECT_THAT(server.Send("GET", picture.substr(server.Address().size())).body, HasSubstr("PNG"));
}

TEST_F(BackendTest, EachTableOfVariablesIsKeptForItsOwner) {
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    // The table travels as text inside the JSON, so it is dumped once here and again with the
    // body. Its keys are capitalised on the way in and come back with a small first letter.
    auto store = [&](const std::string& path, const std::string& value) {
        Json table = {{"TimeStamp", "01/02/2024 10:00:00.000"}, {"Names", {"a"}}, {"Values", {value}}};
        EXPECT_EQ(Ask("POST", path, {{"data", table.dump()}}, kari).status, 200);
    };
    store("/users/me/prefs", "own");
    store("/users/me/prefs/7", "schedule");
    store("/products/current/prefs", "product");

    EXPECT_THAT(Get("/users/me/prefs", kari)["values"], ElementsAre("own"));
    EXPECT_THAT(Get("/users/me/prefs/7", kari)["values"], ElementsAre("schedule"));
    // A number without a table gives an empty one, not an error, and so does a learner who has
    // stored nothing.
    EXPECT_TRUE(Get("/users/me/prefs/8", kari)["values"].empty());
    EXPECT_TRUE(Get("/users/me/prefs", ola)["values"].empty());
    EXPECT_TRUE(Get("/users/me/prefs/7", ola)["values"].empty());
    // The product's table was stored by one learner and is read by another, as it belongs to all
    // who use the product.
    EXPECT_THAT(Get("/products/current/prefs", ola)["values"], ElementsAre("product"));
    EXPECT_EQ(Get("/products/current/prefs", ola)["timeStamp"], "01/02/2024 10:00:00.000");
}

TEST_F(BackendTest, FinishedRunsMakeTheScorecardAndCountOnceHoweverOftenTheyAreReported) {
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    int id = Play(kari, 790);
    // Play has already finished this run, so this reports it a second time. Neither this nor the
    // late update below may add to the scorecard.
    Finish(kari, id, 790);
    Ask("PATCH", "/playthroughs/" + std::to_string(id), {{"playthrough", {{"state", "updated"}, {"scores", nullptr}}}},
        kari);
    Play(kari, 300);
    Ask("POST", "/playthroughs", {{"playthrough", {{"scenario", "intro"}, {"state", "started"}}}}, kari);

    // The runs of 790 and 300 add up to 1090, while high score and percentage come from the better
    // one. The third run was started but not finished and isn't counted.
    EXPECT_EQ(Intro(kari), Json::parse(R"({"play_count": 2, "experience": 1090, "total_score": 1090, "high_score": 790,
        "percentage": 79, "stars": 3})"));
    EXPECT_TRUE(Intro(ola).empty());
    int left = Ask("POST", "/playthroughs", {{"playthrough", {{"scenario", "intro"}, {"state", "started"}}}}, ola)
                   .Content()["id"];
    // This run ends with a time but no total, so it counts as played and earns no stars.
    Json time = {{"token", "TimeData"}, {"affects_none", true}, {"max", 9}, {"total", 9}};
    Ask("PATCH", "/playthroughs/" + std::to_string(left), {{"playthrough", {{"state", "stopped"}, {"scores", {time}}}}},
        ola);
    EXPECT_EQ(Intro(ola)["play_count"], 1) << "a run that was left is one, too";
    EXPECT_EQ(Intro(ola)["stars"], 0);
    // The run exists but is another learner's, and is answered as if there were none.
    EXPECT_EQ(Finish(ola, id, 1000).status, 404);
    EXPECT_EQ(Ask("POST", "/playthroughs", {{"playthrough", {{"scenario", "unknown"}}}}, kari).status, 422);

    Play(ola, 1150);
    // 1150 of 1000 would be 115 percent, so the percentage stops at 100.
    EXPECT_EQ(Intro(ola)["percentage"], 100);
    EXPECT_EQ(Intro(ola)["stars"], 5);
}

TEST_F(BackendTest, RunsOfAScenarioThatWasTakenOutSinceStillCount) {
    std::string kari = server.SignIn("kari");
    // Both requests come before the file is rewritten, so the server has met the product with the
    // scenario still in it.
    Get("/applications/current/access", kari);
    Json product = Get("/products/current", kari);
    product["scenarios"].clear();
    server.Write("backend/product.json", product.dump());
    // The server wasn't restarted, so it must notice the changed file by itself.
    EXPECT_TRUE(Get("/applications/current/access", kari).empty());
    Play(kari, 790);
    EXPECT_EQ(Intro(kari)["high_score"], 790);
}

TEST_F(BackendTest, LeaderboardsRankTheLearnersOfAScopeAndHideWhoWantsToBeAnonymous) {
    // The colleague's scores add up to 700 over both scenarios, which puts them second in the
    // company: 900, 700, 500, 300.
    server.Write("backend/colleagues.json", R"([{"id": 900, "scores": {"intro": 400, "rush": 300}}])");
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah"), grace = server.SignIn("grace");
    Play(kari, 300);
    Play(ola, 500);
    Play(grace, 900);
    Ask("PATCH", "/users/me", {{"anonymous", true}}, grace);
    Ask("PATCH", "/users/me", {{"department", "Majorstuen"}}, ola); // where Kari works

    Json company = Get("/leaderboards/high_score?length=2&scenario_ids=&scope=company", kari);
    EXPECT_EQ(company["total_entries"], 4);
    // The entries are read by index below, so the test ends here if there are fewer.
    ASSERT_EQ(company["entries"].size(), 2u);
    EXPECT_EQ(company["entries"][0]["value"], 900);
    // Who is anonymous keeps the rank and the value, but the name is left out.
    EXPECT_FALSE(company["entries"][0]["user"].contains("first_name"));
    EXPECT_EQ(company["entries"][1]["user"]["id"], 900) << "with the sum of both scenarios";
    // The page holds two entries, yet the learner's own comes along with its rank in the whole
    // list of four.
    EXPECT_EQ(company["my_entry"]["rank"], 4);

    Json intro = Get("/leaderboards/high_score?length=2&scenario=intro&scope=company", kari);
    // For this scenario alone the colleague has 400 and falls behind the 500, so the second place
    // changes hands.
    EXPECT_EQ(intro["entries"][1]["user"]["username"], "olah");
    EXPECT_FALSE(intro["entries"][1]["user"].contains("email"));

    Json department = Get("/leaderboards/high_score?length=10&scenario_ids=&scope=department", kari);
    EXPECT_EQ(department["total_entries"], 2);
    // The department was changed above to match, so the list has two learners, 500 before 300.
    EXPECT_EQ(department["my_entry"]["rank"], 2);
}

TEST_F(BackendTest, SomeScenariosAreForOneRoleOnly) {
    Json product = Json::parse(R"({"id": 5, "token": "Demo", "schedule": {"id": 7}, "scenarios": [
        {"id": 1, "token": "intro", "title": "First day"},
        {"id": 2, "token": "budget", "title": "The budget", "roles": ["manager"]}]})");
    server.Write("backend/product.json", product.dump());
    // A scenario without roles is open to both learners; the second one needs the manager's role.
    EXPECT_EQ(Get("/applications/current/access", server.SignIn("kari")).size(), 1u);
    EXPECT_EQ(Get("/applications/current/access", server.SignIn("grace")).size(), 2u);
}

TEST_F(BackendTest, WhatWasAnsweredSurvivesASuddenEnd) {
    std::string kari = server.SignIn("kari");
    for (int i = 1; i <= 5; ++i) {
        Play(kari, i * 100);
        // The server is killed right after its answer, with no chance to save on the way out. The
        // token from before the first kill has to work after each restart, too.
        server.Kill();
        server.Start();
        EXPECT_EQ(Intro(kari)["play_count"], i);
        EXPECT_EQ(Intro(kari)["high_score"], i * 100);
    }
}

TEST_F(BackendTest, MalformedRequestsAreRefusedAndHarmNothing) {
    std::string kari = server.SignIn("kari");
    std::vector<std::string> headers = {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + kari};
    for (std::string path : {"/playthroughs", "/users/me/prefs", "/oauth/token", "/users/register/email"}) {
        // Broken JSON, valid JSON of the wrong kind, fields of the wrong type and a byte that
        // isn't UTF-8. They go out through Send as plain text, because Ask takes parsed JSON and
        // couldn't carry the broken ones.
        for (std::string body :
             {"{", "[]", "7", "\"text\"", R"({"playthrough": 7, "data": [], "email": {}})", "\xff"}) {
            int status = server.Send("POST", "/api/v1" + path, body, headers).status;
            EXPECT_TRUE(status == 400 || status == 422) << path << " " << body << ": " << status;
        }
    }
    // The id has twenty digits and doesn't fit into 64 bits, so it must be treated as unknown and
    // not wrap round to some other run.
    EXPECT_EQ(
        Ask("PATCH", "/playthroughs/99999999999999999999", {{"playthrough", {{"state", "stopped"}}}}, kari).status,
        404);
    EXPECT_EQ(Ask("GET", "/users/me/prefs/seven", nullptr, kari).status, 404);
    EXPECT_EQ(Ask("GET", "/nothing").status, 404);
    // After all these requests the server still answers, and the learner is still signed in.
    EXPECT_EQ(Get("/users/me", kari)["username"], "kari");
}

TEST_F(BackendTest, EventsNeedTheirKey) {
    // Events lie outside the API's path and have a header and key of their own, so Ask can't be
    // used for them.
    EXPECT_EQ(server.Send("POST", "/prod/scheduleevent", "{}").status, 401);
    EXPECT_EQ(server.Send("POST", "/prod/scheduleevent", "{}", {"x-api-key: " + server.EventKey()}).status, 200);
}
