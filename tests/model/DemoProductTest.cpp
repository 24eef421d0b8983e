#include "engine/files/Files.h"
#include "model/Model.h"
#include "model/SceneIndex.h"
#include "model/challenges/Challenges.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "model/variables/GameVariables.h"
#include "services/config/App.h"
#include "services/config/Texts.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct DemoProductTest : EngineTest {
    DemoProductTest() {
        AddModel();
        Texts::HandleTextsReady(Read("Texts.xml"));
        ScoringDefinition::Initialize(Read("ScoringDefinitions.json"));
        Challenges::Initialize(Read("Challenges.xml"));
        SceneIndex::Initialize(Read("Scenes.xml"));
        GameVariables::LoadVariables(Read("GameVariables.json"));
        ScenarioData::ParseScenarioData(Read("Scenarios.xml"));
    }
    static std::string Read(const std::string& file) {
        return *Files::Read(DemoServer::DemoProduct() / "content" / file);
    }
};

TEST_F(DemoProductTest, ItsDocumentsFitTogether) {
    auto& data = *ScenarioData::Data();
    EXPECT_EQ(data.GetCategory(0)->scenarios, data.scenarios);
    for (auto& scenario : data.scenarios) {
        EXPECT_FALSE(scenario->steps.empty()) << scenario->scenarioToken;
        for (int stars = 0; stars <= 5; stars++) EXPECT_NE(scenario->GetFeedbackForStars(stars), "") << stars;
        for (auto& challenge : scenario->challenges) EXPECT_NE(challenge->GetFeedbackForChallengeCount(0), "");
        for (auto& alternative : scenario->dependencies)
            for (auto& dependency : alternative.dependencies)
                EXPECT_TRUE(data.GetScenarioByResourceId(dependency.scenarioId)) << dependency.scenarioId;
    }
    EXPECT_TRUE(ScoringDefinition::TryGet(Challenges::TryGetByIdentifier("talk")->comboBonusScoreDefinition));
    App::State::SetLanguage("norwegian");
    for (auto& definition : ScoringDefinition::GetAll()) EXPECT_NE(definition->DisplayName(), "");
    EXPECT_EQ(data.GetScenario("rush")->GetName(), "Morgenrushet");
}

TEST_F(DemoProductTest, LearnersWorkTheirWayThroughIt) {
    auto& data = *ScenarioData::Data();
    auto locked = [&] {
        std::string tokens;
        for (auto& scenario : data.scenarios)
            if (scenario->IsLocked()) tokens += scenario->scenarioToken + " ";
        return tokens;
    };
    for (auto& scenario : data.scenarios) scenario->playerData.CheckScenarioLock();
    EXPECT_EQ(locked(), "rush complaint ");
    data.GetScenario("intro")->UpdatePlayerData(0, 0, 500, 50);
    EXPECT_EQ(locked(), "complaint ");
    data.GetScenario("intro")->UpdatePlayerData(0, 0, 800, 80);
    EXPECT_EQ(locked(), "");
}

}

}
