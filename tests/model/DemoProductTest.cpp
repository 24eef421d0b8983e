/*
 * Checks that the content of the demo product can be delivered and that its documents agree with
 * each other. One test takes the whole way through the demo server, sign-in and download; the
 * others parse the files straight from the content folder with Load(). Both ways end in the same
 * shared data, such as ScenarioData::Data(), which is then examined for broken references, missing
 * texts and the order in which scenarios open.
 */
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "model/Model.h"
#include "model/SceneIndex.h"
#include "model/challenges/Challenges.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "model/surveys/Surveys.h"
#include "model/variables/GameVariables.h"
#include "services/Services.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct DemoProductTest : EngineTest {
    DemoProductTest() { AddModel(); }

    // Does without server and services, so a failure after it points to the documents themselves.
    static void Load() {
        Texts::HandleTextsReady(Read("Texts.xml"));
        ScoringDefinition::Initialize(Read("ScoringDefinitions.json"));
        Challenges::Initialize(Read("Challenges.xml"));
        SceneIndex::Initialize(Read("Scenes.xml"));
        GameVariables::LoadVariables(Read("GameVariables.json"));
        ScenarioData::ParseScenarioData(Read("Scenarios.xml"));
    }
    // The result is dereferenced unchecked, so the file has to exist in the content folder.
    static std::string Read(const std::string& file) {
        return *Files::Read(DemoServer::DemoProduct() / "content" / file);
    }
};

TEST_F(DemoProductTest, ItIsThereAfterSignIn) {
    DemoServer server;
    // The configuration of the server is made available before the services are added and started.
    Resources::AddFolder(server.ConfigFolder());
    AddServices();
    ResourceProvider::Start();
    ServiceMonitor::Initialize();
    VersionHandler::SelfInit();
    // Signing in needs the server, so the test waits for the connection first and stops here if it
    // doesn't come.
    ASSERT_TRUE(RunUntil([] { return !App::State::IsOffline(); }));
    User::Initialize(server.SignIn("kari"));
    auto delivered = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn);
    // Waits for any outcome, so a failed delivery ends the wait too; the next check tells it from
    // a success.
    ASSERT_TRUE(RunUntil([&] { return !delivered.IsPending(); }));
    EXPECT_TRUE(delivered.IsResolved());
    EXPECT_GE(ScenarioData::Data()->scenarios.size(), 5u);
    EXPECT_TRUE(ScenarioData::Data()->GetScenario("rush")->IsLocked());
    EXPECT_NE(GameVariables::Get<std::string>("currentlanguage")->GetValue(), "");
    EXPECT_EQ(Surveys::GetAllSurveys().size(), 1u);
}

TEST_F(DemoProductTest, ItsDocumentsFitTogether) {
    Load();
    auto& data = *ScenarioData::Data();
    // Category 0 must hold the same scenarios in the same order as the whole product.
    EXPECT_EQ(data.GetCategory(0)->scenarios, data.scenarios);
    for (auto& scenario : data.scenarios) {
        EXPECT_FALSE(scenario->steps.empty()) << scenario->scenarioToken;
        // Each number of stars from 0 to 5 needs a feedback, so a gap between the ranges of a
        // scenario shows up here.
        for (int stars = 0; stars <= 5; stars++) EXPECT_NE(scenario->GetFeedbackForStars(stars), "") << stars;
        for (auto& challenge : scenario->challenges) EXPECT_NE(challenge->GetFeedbackForChallengeCount(5), "");
        // Dependencies come as alternatives with a list each, and every scenario named in them
        // must exist.
        for (auto& alternative : scenario->dependencies)
            for (auto& dependency : alternative.dependencies)
                EXPECT_TRUE(data.GetScenarioByResourceId(dependency.scenarioId)) << dependency.scenarioId;
    }
    EXPECT_TRUE(ScoringDefinition::TryGet(Challenges::TryGetByIdentifier("talk")->comboBonusScoreDefinition));
    // The language changes after loading, so the names must follow it without parsing the
    // documents again.
    App::State::SetLanguage("norwegian");
    for (auto& definition : ScoringDefinition::GetAll()) EXPECT_NE(definition->DisplayName(), "");
    EXPECT_EQ(data.GetScenario("rush")->GetName(), "Morgenrushet");
}

TEST_F(DemoProductTest, LearnersWorkTheirWayThroughIt) {
    Load();
    auto& data = *ScenarioData::Data();
    // Lists the tokens of the locked scenarios in document order, each followed by a space.
    auto locked = [&] {
        std::string tokens;
        for (auto& scenario : data.scenarios)
            if (scenario->IsLocked()) tokens += scenario->scenarioToken + " ";
        return tokens;
    };
    // The locks are worked out once for a learner without results; afterwards UpdatePlayerData
    // alone must keep them up to date.
    for (auto& scenario : data.scenarios) scenario->playerData.CheckScenarioLock();
    EXPECT_EQ(locked(), "rush complaint fish petter ");
    // A result of 50 in "intro" opens "rush" but not yet "complaint", which opens with the 80
    // below.
    data.GetScenario("intro")->UpdatePlayerData(0, 0, 500, 50);
    EXPECT_EQ(locked(), "complaint fish petter ");
    data.GetScenario("intro")->UpdatePlayerData(0, 0, 800, 80);
    EXPECT_EQ(locked(), "fish petter ");
    // Having played these two is enough to open the rest, even with a result of zero.
    for (auto token : {"rush", "complaint"}) data.GetScenario(token)->UpdatePlayerData(0, 0, 0, 0);
    EXPECT_EQ(locked(), "");
}

}

}
