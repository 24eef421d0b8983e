#include "app/scenario/Scenarios.h"
#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/PlayerFreeze.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/scene/TwoStateObject.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "app/scenario/tasks/TaskSpawner.h"
#include "binding/BindingTypes.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/Dialogue.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Collider.h"
#include "flow/engine/FlowEngine.h"
#include "foundation/events/EventBus.h"
#include "gui/Gui.h"
#include "model/Model.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/Npc.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"
#include "world/player/Player.h"
#include "world/scenes/LoadingScreen.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class TestFrame final : public StoryboardFrame {
    TYPE(TestFrame, StoryboardFrame)
public:
    static inline std::string entered;
    void Enter() override {
        StoryboardFrame::Enter();
        entered += Name() + " ";
    }

protected:
    void OnSubState(const std::string&) override {}
};

struct ScenarioTest : ScreenTest {
    ScenarioTest() {
        AddBindingTypes();
        AddModel();
        AddFlowEngine();
        AddGui();
        AddUi();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddScenarios();
        Types::Add<TestFrame>();
        TestFrame::entered.clear();
        scene.Load(R"({"name": "Sounds", "template": "Templates/World/Sounds"})");
        player = Object("Player")->AddComponent<Player>();
        player->Host().AddComponent<Camera>();
        player->Host().SetTag("MainCamera");
    }
    ~ScenarioTest() override { EndEngine(); }

    std::string TakeEntered() { return std::exchange(TestFrame::entered, {}); }
    Ref<Player> player;
};

/// A shop with spills, which one tap clears.
struct TaskTest : ScenarioTest {
    static std::string Spill(const std::string& name, const std::string& place) {
        return R"({"name": ")" + name + R"(", "position": )" + place + R"(, "components": ["TwoStateObject",
            {"type": "Disorder", "identifier": "spill"}]})";
    }
    Ref<SceneObject> shop =
        scene.Load(R"({"name": "Shop", "components": ["SceneRegion", "NavSurface"], "children": [
        {"name": "Floor", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [30, 1, 30]}]}, )" +
                   Spill("A", "[2, 0, 0]") + ", " + Spill("B", "[6, 0, 0]") + ", " + Spill("C", "[9, 0, 0]") + "]}");
    Ref<ITask> Task(const std::string& name) { return shop->Find(name)->GetComponent<ITask>(); }
    int Ready() {
        int count = 0;
        for (auto* name : {"A", "B", "C"}) count += Task(name)->CurrentState() == TaskState::Ready;
        return count;
    }
    Ref<TaskSpawner> Spawner(int cooldown, int limit) {
        auto settings = New<ModuleTaskSettings>();
        settings->spawnSettings = {"spill", TaskSpawnLogic::OnCooldown, cooldown, 0, {}, limit};
        auto spawner = Object("Spawner")->AddComponent<TaskSpawner>();
        spawner->ApplyTaskSettings(settings);
        spawner->StartActivity();
        return spawner;
    }
};

TEST_F(TaskTest, SpillsComeOneByOneAndAgainOnceTheyAreGone) {
    Step();
    auto spawner = Spawner(3, 2);
    Run(0.1);
    EXPECT_EQ(Ready(), 1);
    Run(3);
    EXPECT_EQ(Ready(), 2);
    Run(20);
    EXPECT_EQ(Ready(), 2) << "no more at once";
    DestroyNow(shop->Find("A"));
    DestroyNow(shop->Find("B"));
    Run(10);
    EXPECT_EQ(Task("C")->CurrentState(), TaskState::Ready);
    spawner->ResetController();
    EXPECT_EQ(Task("C")->CurrentState(), TaskState::Inactive);
}

TEST_F(TaskTest, TheMostImportantTaskIsFoundThenTheNearest) {
    Step();
    EXPECT_FALSE(FindTaskManager::GetHighestPriorityTaskOnNavmesh());
    Task("B")->Spawn();
    Task("C")->Spawn();
    EXPECT_EQ(FindTaskManager::GetHighestPriorityTaskOnNavmesh(), Task("B"));
    EXPECT_EQ(FindTaskManager::TryGetTask("SPILL"), Task("A"));
}

TEST_F(ScenarioTest, PropsHaveTwoLooksHoweverFastTheyChange) {
    auto door = scene.Load<TwoStateObject>(R"({"name": "Door", "components": ["BoxCollider", {"type": "TwoStateObject",
        "useReposition": true, "positions": {"defaultValue": [0, 0, 0], "activeValue": [2, 0, 0]},
        "transitionTime": {"defaultValue": 1, "activeValue": 1}}]})");
    auto collider = door->GetComponent<Collider>();
    door->MoveToDefaultState();
    Run(0.6);
    EXPECT_FALSE(collider->IsEnabled());
    door->MoveToActiveState();
    Run(0.2);
    door->MoveToDefaultState();
    Run(0.2);
    door->MoveToActiveState();
    Run(1.1);
    EXPECT_NEAR(door->Host().Position().x, 2, 0.01);
    EXPECT_TRUE(collider->IsEnabled()) << "what came before is forgotten";
}

TEST_F(ScenarioTest, TheLastOneToLetGoGivesThePlayerBack) {
    using enum PlayerFreeze::Reason;
    PlayerFreeze::SetCanFindTask(true);
    PlayerFreeze::Hold(Dialogue);
    PlayerFreeze::Hold(LoadingScreen);
    EXPECT_FALSE(player->CanMove());
    PlayerFreeze::Release(Dialogue);
    EXPECT_FALSE(player->CanMove());
    PlayerFreeze::Release(LoadingScreen);
    EXPECT_TRUE(player->CanMove());
    EXPECT_TRUE(FindTaskManager::CanFindTask());
}

/// A whole run, from the card to the menu.
struct RunTest : ScenarioTest {
    RunTest() {
        scene.Load(R"({"name": "Board", "components": [{"type": "Storyboard", "startFrame": "MainMenu"}], "children": [
            {"name": "MainMenu", "components": ["TestFrame"]}, {"name": "Scenario", "components": ["TestFrame"]},
            {"name": "Summary", "components": ["TestFrame"]}]})");
        scene.Load(R"({"name": "Manager", "components": ["ModuleManager"]})");
        EventBus::Subscribe<ModuleEvent>(
            [this](const ModuleEvent& message) { told += message.GetType().Name() + " "; });
        Run(0.1);
        TakeEntered();
    }
    static Ref<Scenario> MakeScenario(bool hasFlow) {
        auto scenario = New<Scenario>();
        scenario->id = 7;
        scenario->scenarioToken = "intro";
        if (hasFlow) {
            auto step = New<ScenarioFlow>();
            step->flowId = "flow-a";
            scenario->steps.push_back(step);
        }
        return scenario;
    }
    std::string TakeTold() { return std::exchange(told, {}); }
    std::string told;
};

TEST_F(RunTest, PointsCountWhileTheRunGoesOn) {
    auto scores = Object("Score")->AddComponent<ScoreManager>();
    auto scenario = MakeScenario(true);
    scenario->maxScore = 100;
    auto earn = [](int value) {
        auto definition = New<ScoringDefinition>("d" + std::to_string(value), "Service", "Dialog", value);
        EventBus::Publish(definition->CreateEvent());
    };
    earn(10);
    EXPECT_EQ(scores->CurrentScore(), 0);
    EventBus::Publish(New<ModuleEvent::Started>(scenario));
    earn(85);
    earn(-5);
    EXPECT_EQ(scores->CurrentScore(), 80);
    EXPECT_EQ(scores->CurrentStars(), 4);
    TakeTold();
    EventBus::Publish(New<ModuleEvent::Ended>(scenario, 12, false));
    EventBus::Publish(New<ModuleEvent::Ended>(scenario, 12, false));
    EXPECT_EQ(TakeTold(), "Certified Ended Ended ");
    EXPECT_EQ(scenario->playerData.maxPercentCorrect, 80);
    EXPECT_EQ(scenario->playerData.playCount, 1) << "once";
    earn(10);
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 80);
    EventBus::Publish(New<ModuleEvent::Started>(scenario));
    earn(90);
    EventBus::Publish(New<ModuleEvent::Ended>(scenario, 3, true));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0) << "who leaves has earned nothing";
    EXPECT_EQ(scenario->playerData.maxPercentCorrect, 80);
    TakeLog();
}

TEST_F(RunTest, AScenarioWithoutAFlowLeavesTheLearnerInTheMenu) {
    EventBus::Publish(New<ModuleEvent::Selected>(MakeScenario(false)));
    Run(1);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Cannot start scenario 7 - no Flow Step was found!")));
    EXPECT_FALSE(ModuleManager::CurrentModule());
    EXPECT_EQ(TakeEntered(), "");
}

TEST_F(RunTest, ARunWhoseFlowIsMissingGoesBackToTheMenu) {
    EventBus::Publish(New<ModuleEvent::Selected>(MakeScenario(true)));
    Run(1);
    EXPECT_EQ(TakeEntered(), "Scenario ");
    Look();
    ModuleManager::StartCurrentModule();
    Run(1);
    EXPECT_EQ(TakeEntered(), "MainMenu ");
    EXPECT_EQ(TakeTold(), "Selected Started Ended Reset ");
    EXPECT_FALSE(ModuleManager::CurrentModule());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Could not find scenario flow!")));
}

}

}
