/*
 * Checks how the catalogue is joined with what the backend knows of a learner: which scenarios are
 * open to them and how their runs went. A demo server runs beside the engine; tests prepare its
 * answers for the access list and the application state, then load a fixed catalogue and compare.
 * Access decides which scenarios remain, and progress is then laid over those. Later tests add
 * runs the backend has not heard of, changes of learner and failed requests. Answers must be
 * prepared before the load that asks for them.
 */
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "foundation/events/EventBus.h"
#include "model/Model.h"
#include "model/notifications/Notification.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scenarios/ScenariosSettings.h"
#include "services/backend/Api.h"
#include "services/backend/Playthrough.h"
#include "services/backend/User.h"
#include "services/texts/Texts.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct ScenarioProgressTest : EngineTest {
    DemoServer server;
    ScenarioProgressTest() {
        AddModel();
        Resources::AddFolder(server.ConfigFolder());
        Texts::HandleTextsReady("<Texts><Text id=\"btn_ok\"><english>OK</english></Text></Texts>");
        SignInAs("kari");
    }

    void SignInAs(const std::string& name) {
        // The session pairs the sign-in with a data folder named after the learner, so what is
        // stored for one is kept apart from the others.
        API::SetSession({server.SignIn(name), Files::DataFolder() + "/" + name + "/"});
    }
    // Fail also serves for success: it makes the server give a prepared answer, here with status
    // 200 unless told otherwise.
    void Answer(const std::string& path, const std::string& body, int status = 200) {
        server.Fail({.path = "/api/v1/applications/current" + path, .status = status, .body = body});
    }
    void AnswerAccess(const std::vector<std::string>& tokens) {
        std::string items;
        // The comma goes in front of each item but the first, which keeps the JSON list valid for
        // one token and for none.
        for (auto& token : tokens) items += (items.empty() ? "" : ",") + ("{\"token\":\"" + token + "\"}");
        Answer("/access", "[" + items + "]");
    }
    // The empty path is the application itself. Progress sits under its status, keyed by scenario
    // token.
    void AnswerState(const std::string& scenarios) { Answer("", R"({"status": {"scenarios": {)" + scenarios + "}}}"); }
    template <class T>
    void Wait(const Promise<T>& promise) {
        // The promise is expected to resolve even where a test makes the backend fail, so loading
        // has to absorb such failures.
        EXPECT_TRUE(RunUntil([&] { return !promise.IsPending(); }));
        EXPECT_TRUE(promise.IsResolved());
    }
    /// Scenarios 1 and 2 in categories of their own, the second below an empty one; 2 needs 1 to be played.
    void Load() {
        // Scenario 3 has no token and shares a category with scenario 1. Category 5 has no
        // scenarios of its own, just a subcategory with scenario 2, so losing that one empties two
        // levels.
        Wait(ScenarioData::Initialize(R"(<ScenarioData><ScenarioConfig/><Scenarios>
            <Scenario><ResourceId>s1</ResourceId><Id>1</Id><ScenarioToken>one</ScenarioToken></Scenario>
            <Scenario><ResourceId>s2</ResourceId><Id>2</Id><ScenarioToken>two</ScenarioToken><Dependencies>
              <ScenarioDependencyContainer><Dependencies><ScenarioDependency><ScenarioId>s1</ScenarioId>
              </ScenarioDependency></Dependencies></ScenarioDependencyContainer></Dependencies></Scenario>
            <Scenario><ResourceId>s3</ResourceId><Id>3</Id></Scenario></Scenarios>
            <Categories><ScenarioCategory><ScenarioIds><int>1</int><int>3</int></ScenarioIds></ScenarioCategory>
            <ScenarioCategory><Id>5</Id><SubCategories><ScenarioCategory><ScenarioIds><int>2</int></ScenarioIds>
            </ScenarioCategory></SubCategories></ScenarioCategory></Categories></ScenarioData>)"));
    }
    static std::vector<std::string> Tokens() {
        std::vector<std::string> tokens;
        for (auto& scenario : ScenarioData::Data()->scenarios) tokens.push_back(scenario->scenarioToken);
        return tokens;
    }
    using List = std::vector<std::string>;
};

TEST_F(ScenarioProgressTest, TheBackendSaysWhatTheLearnerMayPlayAndHowItWent) {
    AnswerAccess({"one", "two", "elsewhere"});
    // "gone" matches no scenario and costs a log line. "two" comes with 104 percent, to show that
    // more than 100 counts as perfect.
    AnswerState(
        R"("gone": {}, "one": {"play_count": 2, "high_score": 500, "total_score": 900, "percentage": 50, "stars": 3},
           "two": {"play_count": 1, "percentage": 104})");
    int updates = 0;
    ScenarioData::ScenariosUpdated().AddListener([&updates] { updates++; });
    Load();
    EXPECT_EQ(Tokens(), (List{"one", "two"}));
    EXPECT_FALSE(ScenarioData::Data()->HasNonAccessibleScenarios()) << "one without a token is nobody's";
    auto& progress = ScenarioData::Data()->GetScenario("one")->playerData;
    EXPECT_EQ(progress.highscore, 500);
    EXPECT_EQ(progress.stars, 3);
    EXPECT_EQ(progress.GetNumStars(), 3);
    auto second = ScenarioData::Data()->GetScenario("two");
    // Scenario 1 was played according to the backend, which is enough to open scenario 2.
    EXPECT_FALSE(second->IsLocked());
    EXPECT_TRUE(ScenarioPlayerData::CheckScenarioDependency(*second, DependencyType::Perfected)) << "more than all";
    // Listeners hear once of the finished update, not once for each scenario.
    EXPECT_EQ(updates, 1);
    EXPECT_TRUE(ScenarioData::DataHasBeenUpdatedBefore());
    EXPECT_EQ(TakeLog(), List{"No data found for: gone"});
}

TEST_F(ScenarioProgressTest, EmptyCategoriesGoWithTheirScenarios) {
    AnswerAccess({"one"});
    AnswerState("");
    Load();
    EXPECT_TRUE(ScenarioData::Data()->HasNonAccessibleScenarios());
    // Scenario 2 is not granted, so its category goes and then category 5, which held nothing
    // else. The remaining category also loses id 3 from its list.
    EXPECT_EQ(ScenarioData::Data()->GetAllCategories().size(), 1u);
    EXPECT_EQ(ScenarioData::Data()->categories[0]->scenarioIds, std::vector{1});
}

TEST_F(ScenarioProgressTest, TheNextLearnerSeesNothingOfTheOneBefore) {
    AnswerAccess({"one"});
    AnswerState(R"("one": {"play_count": 2, "high_score": 500})");
    Load();
    server.Heal();
    SignInAs("olah");
    AnswerAccess({"one", "two"});
    AnswerState("");
    // No new load takes place here. Scenario 2 was hidden from the first learner, so the full
    // catalogue must have been kept for it to come back.
    Wait(ScenarioData::ResolveUserScenarioAccessAndProgress());
    EXPECT_EQ(Tokens(), (List{"one", "two"}));
    EXPECT_EQ(ScenarioData::Data()->GetTotalHighscore(), 0);
    // Scenario 1 has no runs for this learner, so its dependent is locked again.
    EXPECT_TRUE(ScenarioData::Data()->GetScenario("two")->IsLocked());
}

TEST_F(ScenarioProgressTest, AnAnswerForALearnerWhoHasLeftIsDropped) {
    AnswerAccess({"one"});
    AnswerState(R"("one": {"high_score": 500})");
    Load();
    server.Heal();
    // The state request is held back for 0.3 seconds, which leaves time to change the learner
    // while it is under way.
    server.Fail({.path = "/api/v1/applications/current", .delay = 0.3});
    auto late = ScenarioData::ResolveUserScenarioAccessAndProgress();
    // Waiting until the server has received the request makes sure that the change of learner
    // falls between question and answer.
    ASSERT_TRUE(RunUntil([&] {
        return !server.Requests().empty() && server.Requests().back()["path"] == "/api/v1/applications/current";
    }));
    SignInAs("olah");
    // The 7 is a marker. Had the late answer been applied, it would have been overwritten, yet the
    // promise still has to resolve.
    ScenarioData::Data()->GetScenario("one")->playerData.highscore = 7;
    Wait(late);
    EXPECT_EQ(ScenarioData::Data()->GetTotalHighscore(), 7);
}

TEST_F(ScenarioProgressTest, WithoutAnAnswerNothingChangesAndNobodyIsTold) {
    Answer("/access", "", 500);
    std::string told;
    EventBus::Subscribe(Action<ErrorNotification&>([&told](ErrorNotification& note) { told = note.TextContent(); }));
    Load();
    // Without an access list all three scenarios stay, even the one without a token. The failure
    // goes to the log and not to the learner as a notification.
    EXPECT_EQ(Tokens().size(), 3u);
    EXPECT_FALSE(ScenarioData::DataHasBeenUpdatedBefore());
    EXPECT_EQ(told, "");
    EXPECT_FALSE(TakeLog().empty());

    server.Heal();
    AnswerAccess({"one", "two"});
    // Now access succeeds and the state request fails. That must not count as an update either.
    Answer("", "", 500);
    Load();
    EXPECT_FALSE(ScenarioData::DataHasBeenUpdatedBefore());
    EXPECT_THAT(TakeLog(), testing::Contains(testing::StartsWith("Could not find player data: ")));
}

TEST_F(ScenarioProgressTest, RunsThatTheBackendHasNotHeardOfCountToo) {
    Wait(User::Initialize(server.SignIn("kari")));
    AnswerAccess({"one", "two"});
    AnswerState(R"("one": {"play_count": 2, "high_score": 500, "percentage": 50, "stars": 3})");
    // These runs are stored before the catalogue loads, so Load has to merge them with the
    // prepared state.
    for (auto [token, score] : {std::pair{"one", 400}, {"one", 800}, {"two", 100}})
        Playthrough::Start(token)->Finish({{"Service", true, true, false, 1000, score, {}}});
    // Each run begins before the end of the last one was reported.
    LogsOnly({"The previous playthrough was not closed/finished"});
    Load();
    auto& progress = ScenarioData::Data()->GetScenario("one")->playerData;
    EXPECT_EQ(progress.highscore, 800);
    // The backend reports 2 plays, and the two waiting runs of this scenario add one play between
    // them. The best of them, 800 of 1000, is 80 percent and lifts the stars from 3 to 4.
    EXPECT_EQ(progress.playCount, 3);
    EXPECT_EQ(progress.stars, 4);
    EXPECT_EQ(ScenarioData::Data()->GetScenario("two")->playerData.highscore, 100) << "the backend has no card for it";
    // Scenario 2 opens because scenario 1 has been played.
    EXPECT_FALSE(ScenarioData::Data()->GetScenario("two")->IsLocked());
}

TEST_F(ScenarioProgressTest, WhatWasReportedCountsOnceAlsoWithoutANetwork) {
    Playthrough::Init();
    server.Write("backend/product.json", R"({"id": 5, "title": "Demo", "schedule": {"id": 7}, "scenarios": [
        {"id": 1, "token": "one", "title": "One"}, {"id": 2, "token": "two", "title": "Two"}]})");
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    auto& data = ScenarioData::Data();
    // Loads the catalogue anew each time, so the numbers come from the backend and the stored runs
    // and not from an earlier step.
    auto expect = [&](int highscore, int plays, bool isNextLocked) {
        Load();
        EXPECT_EQ(data->GetScenario("one")->playerData.highscore, highscore);
        EXPECT_EQ(data->GetScenario("one")->playerData.playCount, plays);
        EXPECT_EQ(data->GetScenario("two")->IsLocked(), isNextLocked);
    };
    Wait(User::Initialize(ola));
    expect(0, 0, true);
    Wait(User::Initialize(kari));
    expect(0, 0, true);
    // Lets the state request fail for this one load and restores the server afterwards, so that
    // finished runs can still be reported between the checks.
    auto expectAway = [&](int highscore, int plays, bool isNextLocked) {
        server.Fail({.path = "/api/v1/applications/current", .status = 500});
        expect(highscore, plays, isNextLocked);
        server.Heal();
    };
    auto isReported = [] { return Playthrough::GetUnreportedPlaythroughScoreInfos().empty(); };
    // Who leaves has played it, too, also before the backend has heard of that.
    Playthrough::Start("one")->Finish({{"TimeData", false, false, true, 9, 9, {}}});
    expectAway(0, 1, false);
    ASSERT_TRUE(RunUntil(isReported));
    expectAway(0, 1, false);
    // Each pair is a score and the best expected after it; 300 leaves the 800 standing. The play
    // count stays at 1 however many runs are added while no new state arrives.
    for (auto [score, best] : {std::pair(0, 0), {800, 800}, {300, 800}}) {
        Playthrough::Start("one")->Finish({{"Service", true, true, false, 1000, score, {}}});
        ASSERT_TRUE(RunUntil(isReported));
        expectAway(best, 1, false);
    }
    // The other learner must see none of these runs, even when the state request fails and stored
    // data has to serve.
    Wait(User::Initialize(ola));
    server.Fail({.path = "/api/v1/applications/current", .status = 500});
    expect(0, 0, true);
    server.Heal();

    Wait(User::Initialize(kari));
    // The backend now counts the abandoned run and the three finished ones, which makes 4. With
    // the request failing again the count stays 4, so runs already reported are not added a second
    // time.
    expect(800, 4, false);
    server.Fail({.path = "/api/v1/applications/current", .status = 500});
    expect(800, 4, false);
    LogsOnly({"Already logged in"});
}

TEST_F(ScenarioProgressTest, ABuildCanGiveEverybodyEverything) {
    // No access answer is prepared, and the scenario without a token stays too, so with this
    // setting the access list plays no part in what is shown.
    Settings::Get<ScenariosSettings>().ignoreScenarioAccess = true;
    AnswerState("");
    Load();
    EXPECT_EQ(Tokens().size(), 3u);
}

}

}
