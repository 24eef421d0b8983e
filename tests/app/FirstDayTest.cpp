/*
 * Plays the scenario "intro" well, badly, with a missing guest and with runs broken off, and
 * compares what the app shows with what reached the demo server. The main fixture signs in and
 * then listens on the event bus, so completed goals, greetings and wrong answers pile up while the
 * inherited play helpers drive the run. Scores are read from the score manager, from the saved
 * progress and from the server's requests; the last two are worth reading only once the end of the
 * run has been processed. The counters live as long as one test, across all of its runs.
 */
#include "PlayTest.h"
#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "dialogue/DialogManager.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/files/Files.h"
#include "flow/nodes/Location.h"
#include "foundation/events/EventBus.h"
#include "minigames/framework/Minigamer.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoreEventMessage.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "services/backend/Playthrough.h"
#include "ui/components/LoadingScreen.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using Json = DemoServer::Json;

/// The scenario "First day", played in several ways. What each answer is worth stands in the manuscript.
struct FirstDayTest : PlayTest {
    // Subscribes after signing in, so events published during the sign-in are not recorded. Both
    // handlers write into this fixture and go on doing so through replays.
    FirstDayTest() {
        SignIn();
        EventBus::Subscribe<ObjectiveEvent::Completed>(
            [this](const ObjectiveEvent::Completed& message) { objectives.push_back(message.Identifier()); });
        EventBus::Subscribe<ScoreEventMessage>([this](const ScoreEventMessage& message) {
            // A comparison adds 1 or 0, so one message raises at most one of the two counters, and
            // other score events leave both alone.
            greeted += message.Definition()->Id() == "Eyecontact";
            wrongAnswers += message.Definition()->Id() == "Quiz.Wrong";
        });
    }

    // Returns a reference into the loaded scenario data, not a copy, so call it again after a run
    // instead of keeping values from before. The token has to name an existing scenario.
    static const ScenarioPlayerData& Progress(const char* token = "intro") {
        return ScenarioData::Data()->GetScenario(token)->playerData;
    }
    // Asks the server directly with the learner's own token, so the answer shows what the server
    // has stored and not what the app believes. The path starts with a slash, as it is appended to
    // the version prefix.
    Json Ask(const std::string& path) {
        return server
            .Send("GET", "/api/v1" + path, "",
                  {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + User::AccessToken()})
            .Content();
    }
    /// What the server knows of the learner in this scenario, once all runs are reported.
    Json Known() {
        // Reports are sent while the engine runs, so the question has to wait until none is left;
        // asked earlier, the server could still answer with the numbers from before the run.
        EXPECT_TRUE(RunUntil([] { return Playthrough::GetUnreportedPlaythroughScoreInfos().empty(); }));
        return Ask("/applications/current")["status"]["scenarios"]["intro"];
    }
    /// The scores of the last report of an end, by category.
    std::map<std::string, int> LastReport() {
        // Walks through the requests in the order they are held and starts over at each accepted
        // report of a stopped run. Without such a report the map stays empty, and reading "Total"
        // from it gives 0.
        std::map<std::string, int> totals;
        for (auto& request : server.Requests()) {
            if (request["method"] != "PATCH" || request["status"] != 200) continue;
            // The body is kept as text inside the request's own JSON and has to be parsed a second
            // time. This happens after the filter, so other requests need not have a body of this
            // form.
            Json run = Json::parse(request["body"].get<std::string>())["playthrough"];
            if (run["state"] != "stopped") continue;
            // Keeps reports from mixing: if a first run reported 80 and a second 95, only 95
            // remains, and categories that only the first one had are gone.
            totals.clear();
            for (auto& score : run["scores"]) totals[score["token"]] = score["total"];
        }
        return totals;
    }
    /// The way out over the screen, and "yes".
    void Leave() {
        Look();
        Tap("ScenarioHud/Top/Leave");
        // A failed ASSERT returns from this helper but not from the test that called it, so the
        // caller has to look at HasFatalFailure before it goes on.
        ASSERT_TRUE(PlayUntil([] { return Frame() == "MainMenu"; }, 1));
        ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
    }
    /// The one beside the splinters.
    static bool IsSignUp() { return SceneContent::TryGetSceneObject("WetSign")->IsActiveInHierarchy(); }
    /// Who and what there is when a run begins.
    static std::string Beginning() {
        // Puts the whole state into one text, so that two beginnings can be compared with a single
        // check and a failure shows which part differs. Points, places, default talks, goals, an
        // open talk or quiz and the sign all count; virtual characters are left out.
        std::string text = std::to_string(ScoreManager::GetCurrentScore()) + " points, ";
        for (auto& each : Character::Tracker::All())
            if (!each->Virtual())
                text += each->Archetype() + " at " + Value(each->Host().Position()).ToText() + " with " +
                        (each->DefaultDialog() ? each->DefaultDialog()->name : "nothing") + ", ";
        text += "learner at " + Value(Player::Instance()->Host().Position()).ToText();
        if (ObjectivesManager::HasObjectives()) text += " with something to do";
        if (DialogManager::Instance()->IsInDialog()) text += " in a talk";
        if (Minigamer::HasActiveGame()) text += " at a quiz";
        if (IsSignUp()) text += " beside a sign";
        return text;
    }

    // Identifiers in the order of completion. A new run doesn't empty the list, so a test that
    // plays twice and compares it has to clear it in between.
    std::vector<std::string> objectives;
    int greeted = 0; ///< strollers go where they like, so not all of them meet the learner
    int wrongAnswers = 0;
};

// The best possible run: each goal, talk and quiz is done, and the same score has to turn up in
// the app, in the saved progress, in the server's scenario status, in the last report and on the
// leaderboard.
TEST_F(FirstDayTest, IsPerfectForWhoDoesAllThereIsToDo) {
    Begin("intro");
    ASSERT_TRUE(PlayToSummary());
    Tap(Part("ScenarioHud/Top/Leave")); // on its way out
    Run(0.5);
    EXPECT_FALSE(Part("Dialog/StayOrGo/Decline")) << "who is done is asked whether to do without the points";
    EXPECT_FALSE(IsSignUp()) << "the splinters are gone";
    EXPECT_FALSE(SceneContent::TryGetSceneObject("BrokenJam")->IsActiveInHierarchy())
        << "one would hear it break again";
    // The talks may end in any order but each exactly once, while the goals on the next line have
    // to be completed in just this order.
    EXPECT_THAT(talks, testing::UnorderedElementsAre(11, 12, 13, 14, 15));
    EXPECT_THAT(objectives, ElementsAre("colleagues", "customer", "jam-glass", "grace"));
    EXPECT_THAT(quizzes, testing::Each(testing::Pair(testing::_, 100)));
    const int drawn = WorthOfDrawn("Know your goods");
    EXPECT_GT(drawn, 0) << "the one at the fridge";
    // Bounds the deduction below. With one stroller greeted, (2 - 1) * 10 = 10 points come off the
    // maximum; with both, nothing does. A third greeting would turn the deduction into extra
    // points.
    EXPECT_LE(greeted, 2);
    // All there is, but for who wasn't met; and what comes on top, with a row of talks.
    const int score = FindScenario("intro")->maxScore - (2 - greeted) * 10 + drawn + 50 + WorthOfRows();
    EXPECT_EQ(ScoreManager::GetCurrentScore(), score);
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_EQ(Progress().highscore, score);
    EXPECT_EQ(Progress().maxPercentCorrect, 100);
    EXPECT_FALSE(Progress("rush").isLocked);
    EXPECT_FALSE(Progress("complaint").isLocked);
    // Has to come before the last report and the leaderboard are read, because it waits until the
    // run has been reported.
    auto known = Known();
    EXPECT_EQ(known["high_score"], score);
    EXPECT_EQ(known["stars"], 5);
    EXPECT_EQ(known["play_count"], 1);
    EXPECT_EQ(LastReport()["Total"], score);
    EXPECT_EQ(Ask("/leaderboards/high_score?scenario=intro")["my_entry"]["value"], score);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

// Two runs in one session: the first with everything done badly, the second played well and in
// haste. The second has to begin exactly like the first and still reach five stars.
TEST_F(FirstDayTest, LeavesNoStarToWhoAnswersBadlyAndAllToWhoPlaysAgain) {
    answersWell = tidiesUp = greets = false;
    std::vector<std::string> ways; // of the arrow, but for things that can wait
    habit = [&] {
        auto task = FindTaskManager::GetHighestPriorityTaskOnNavmesh();
        // Notes a target only when it differs from the last one noted, so Mia, Mia, Jonas becomes
        // Mia, Jonas, although a target that returns after another is noted again. The test for an
        // empty list has to stand before back(), which needs an element.
        if (FindTaskManager::CanFindTask() && task && task->PriorityLevel() >= 0 &&
            (ways.empty() || ways.back() != task->Identifier()))
            ways.push_back(task->Identifier());
        return false;
    };
    Begin("intro");
    // Taken before anything is played, as the measure for the replay further down.
    const std::string beginning = Beginning();
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(ways, ElementsAre("Mia", "Jonas", "Walter", "jam-glass")) << "what the goals need";
    EXPECT_GT(wrongAnswers, 0);
    // Wrong quiz answers cost 5 points each on top of the choices: choices worth -10 and three
    // wrong answers make -25. The running score and the report keep the negative number, while the
    // high score stays at 0 in the app and on the server.
    const int score = WorthOfChoices() - wrongAnswers * 5;
    EXPECT_LT(score, 0);
    EXPECT_EQ(ScoreManager::GetCurrentScore(), score);
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_EQ(Progress().highscore, 0);
    EXPECT_FALSE(Progress("rush").isLocked) << "it was played";
    EXPECT_TRUE(Progress("complaint").isLocked);
    EXPECT_EQ(Known()["high_score"], 0);
    EXPECT_EQ(LastReport()["Total"], score);

    // The next run knows nothing of this one, and is also perfect for who can't wait.
    habit = {};
    answersWell = tidiesUp = greets = true;
    secondsBetweenTaps = 0.03;
    // The subscription keeps appending, so goals completed in the first run would otherwise stand
    // in front of the four expected below.
    objectives.clear();
    Tap("SummaryPanel/Foot/Replay");
    // Pressed a second time at once, as somebody impatient would; it must not disturb the run that
    // the first press starts.
    Tap(Part("SummaryPanel/Foot/Replay"));
    ASSERT_TRUE(RunUntil([&] {
        TapAt({180, 250}); // the floor of the shop, behind the loading screen
        return Frame() == "Scenario" && !LoadingScreen::IsShown();
    }));
    // The taps during loading were aimed at the floor. Had one of them sent the learner walking,
    // the position in this text would differ.
    EXPECT_EQ(Beginning(), beginning);
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(objectives, ElementsAre("colleagues", "customer", "jam-glass", "grace"));
    EXPECT_THAT(talks, testing::UnorderedElementsAre(11, 12, 13, 14, 15));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

// Places Amira where she is in the way when the talk with Grace begins, and checks that she has
// been moved by the first step and that the camera doesn't blend at that moment.
TEST_F(FirstDayTest, NobodyIsSeenToJumpOutOfThePictureWhenATalkBegins) {
    Begin("intro");
    auto coming = CharacterManager::InstantiateByName({"Amira"});
    // The character arrives asynchronously, and the lookup on the next line is used without a
    // check, so it has to wait for this.
    ASSERT_TRUE(RunUntil([&] { return coming.IsResolved(); }));
    auto amira = Character::Tracker::Get("Amira")->GetComponent<NPCNavigator>();
    amira->SetEnabled(true);
    const Vector3 grace = Character::Tracker::Get("Grace")->Host().Position();
    auto behind = SceneObject::Create("Behind");
    // A point 1.2 beyond Grace on the line from the learner through her: with the learner at x = 1
    // and Grace at x = 3 it lies at x = 4.2.
    behind->SetPosition(grace + (grace - Player::Instance()->Host().Position()).Normalized() * 1.2f);
    amira->Teleport(behind);
    ASSERT_TRUE(PlayUntil([] { return DialogManager::Instance()->IsInDialog(); }, 1));
    Step();
    EXPECT_GT(Distance(amira->Host().Position(), behind->Position()), 0.3f);
    EXPECT_FALSE(CameraBrain::Active().front()->IsBlending()) << "the view glides past her";
    ASSERT_TRUE(PlayUntil([&] { return talks.size() == 1; }, 2));
    Run(1);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(FirstDayTest, WhoComesOutOfTheAisleGetsPastGrace) {
    Begin("intro");
    auto player = Player::Instance();
    ASSERT_TRUE(PlayUntil([&] { return talks.size() == 1 && player->CanMove(); }, 2));
    PlayerExtensions::Teleport(player, Location::Get("Bread2")->Position());
    Run(0.5);
    auto walk = PlayerExtensions::WalkToObject(player, &Character::Tracker::Get("Mia")->Host(), 2.5f).MarkHandled();
    // Gives up after 600 steps, so a blocked walk fails at the check below instead of hanging the
    // test.
    for (int i = 0; i < 60 * 10 && walk.IsPending(); i++) Step();
    EXPECT_FALSE(walk.IsPending()) << "it takes seven seconds";
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

/// The rest of their part of the flow is lost with them.
struct MissingGuestTest : PlayTest {
    MissingGuestTest() {
        std::string flow = *Files::Read(DemoServer::DemoProduct() / "content/Flows/Intro.json");
        // Both names have 11 characters, and the new one doesn't contain the old, so the search
        // finds one occurrence fewer each time and ends. The flow is changed before the sign-in,
        // so the app meets only the altered one.
        for (size_t at; (at = flow.find("role-petter")) != flow.npos;) flow.replace(at, 11, "role-nobody");
        server.Write("content/Flows/Intro.json", flow);
        SignIn();
    }
};

TEST_F(MissingGuestTest, SomebodyWhoCantComeKeepsNobodyFromTheEnd) {
    Begin("intro");
    ASSERT_TRUE(PlayToSummary());
    // The missing character has to be reported as a problem, yet the talks and stars below must
    // come out as in a full run.
    EXPECT_THAT(TakeProblems(), testing::Contains(testing::HasSubstr("role-nobody")));
    EXPECT_THAT(talks, testing::UnorderedElementsAre(11, 12, 13, 14, 15));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
}

// Leaves four runs in a row within one session, so whatever one of them leaves behind shows in the
// beginning of the next.
TEST_F(FirstDayTest, WhoLeavesAtAnyMomentBeginsAnewTheNextTime) {
    std::string first;
    const std::pair<const char*, std::function<bool()>> moments[] = {
        {"splinters on the floor", [] { return IsSignUp(); }},
        {"a talk", [&] { return choices.size() == 2; }},
        {"a quiz", [&] { return Minigamer::HasActiveGame(); }},
        {"a walk", [&] { return talks.size() == 1 && PlayerExtensions::IsNavigating(Player::Instance()); }}};
    for (auto& [name, moment] : moments) {
        SCOPED_TRACE(name);
        Begin("intro");
        // Set in the first round only; that round compares the text with itself, and the later
        // ones compare with it.
        if (first.empty()) first = Beginning();
        EXPECT_EQ(Beginning(), first);
        ASSERT_TRUE(PlayUntil(moment));
        Leave();
        ASSERT_FALSE(HasFatalFailure());
        EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
        EXPECT_FALSE(Minigamer::HasActiveGame());
        EXPECT_FALSE(IsSignUp());
        EXPECT_FALSE(Progress("rush").isLocked) << "a run that was left counts as played";
        // Exactly one category may be in the report of a run that was left: its time, and no
        // points.
        EXPECT_THAT(LastReport(), ElementsAre(testing::Key("TimeData")));
        EXPECT_EQ(Progress().highscore, 0);
    }
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
