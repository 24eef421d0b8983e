/*
 * Tests what goes on in a scenario: tasks that appear and are walked to, props with two states,
 * holds on the player, and runs from selection to their end. Task tests work on a small shop and
 * call its tasks directly. Run tests publish module events or call ModuleManager, then compare the
 * events told and the scenes entered, in order. Taking one of these lists also empties it, so each
 * check covers only what came since the last.
 */
#include "ScenarioTest.h"

#include "app/scenario/scene/TwoStateObject.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/TaskSpawner.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Collider.h"
#include "model/scoring/ScoreEventMessage.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// A shop with spills, which one tap clears.
struct TaskTest : ScenarioTest {
    // The place is a JSON array given as text. All spills share one identifier, which is how a
    // spawner finds them.
    static std::string Spill(const std::string& name, const std::string& place) {
        return R"({"name": ")" + name + R"(", "position": )" + place + R"(, "components": ["TwoStateObject",
            {"type": "Disorder", "identifier": "spill"}]})";
    }
    // The floor is 1 high and centred at -0.5, so its top is at 0, where the spills stand. It
    // reaches from -15 to 15, which also covers the fire placed at 12 later. A, B and C lie ever
    // farther along x, and the tests rely on that order.
    Ref<SceneObject> shop =
        scene.Load(R"({"name": "Shop", "components": ["SceneRegion", "NavSurface"], "children": [
        {"name": "Floor", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [30, 1, 30]}]}, )" +
                   Spill("A", "[2, 0, 0]") + ", " + Spill("B", "[6, 0, 0]") + ", " + Spill("C", "[9, 0, 0]") + "]}");
    Ref<ITask> Task(const std::string& name) { return shop->Find(name)->GetComponent<ITask>(); }
    // Looks up all three spills without checking that they exist, so it is not for use once one
    // has been destroyed.
    int Ready() {
        int count = 0;
        for (auto* name : {"A", "B", "C"}) count += Task(name)->CurrentState() == TaskState::Ready;
        return count;
    }
    // A limit of 0 means no limit. The settings go in before the activity starts.
    Ref<TaskSpawner> Spawner(int cooldown, int limit) {
        auto settings = New<ModuleTaskSettings>();
        settings->spawnSettings = {"spill", TaskSpawnLogic::OnCooldown, cooldown, 0, {}, limit};
        auto spawner = Object("Spawner")->AddComponent<TaskSpawner>();
        spawner->ApplyTaskSettings(settings);
        spawner->StartActivity();
        return spawner;
    }
};

// The first spill comes at once, the second after the cooldown of 3 seconds, and the limit of 2
// holds back the third.
TEST_F(TaskTest, SpillsComeOneByOneAndAgainOnceTheyAreGone) {
    Step();
    auto spawner = Spawner(3, 2);
    Run(0.1);
    EXPECT_EQ(Ready(), 1);
    Run(3);
    EXPECT_EQ(Ready(), 2);
    Run(20);
    EXPECT_EQ(Ready(), 2) << "no more at once";
    // Destroyed tasks no longer count towards the limit. Whichever two were ready, C is the only
    // one left, so the check does not depend on the order of spawning.
    DestroyNow(shop->Find("A"));
    DestroyNow(shop->Find("B"));
    Run(10);
    EXPECT_EQ(Task("C")->CurrentState(), TaskState::Ready);
    spawner->ResetController();
    EXPECT_EQ(Task("C")->CurrentState(), TaskState::Inactive);
}

// Finished tasks may be spawned again. With a cooldown of 1 second and no limit, all three are
// ready after about 3 seconds.
TEST_F(TaskTest, WhatWasTidiedUpBeforeComesAgain) {
    Step();
    for (auto* name : {"A", "B", "C"}) Task(name)->SetCurrentState(TaskState::Finished); // in the run before
    Spawner(1, 0);
    Run(0.1);
    EXPECT_EQ(Ready(), 1);
    Run(3);
    EXPECT_EQ(Ready(), 3);
}

TEST_F(TaskTest, TheMostImportantTaskIsFoundThenTheNearest) {
    Step();
    // Tasks that exist but have not been spawned are not found.
    EXPECT_FALSE(FindTaskManager::GetHighestPriorityTaskOnNavmesh());
    Task("B")->Spawn();
    Task("C")->Spawn();
    EXPECT_EQ(FindTaskManager::GetHighestPriorityTaskOnNavmesh(), Task("B"));
    // The fire is the farthest at 12 and the litter the nearest at 3, so only the priority can put
    // the fire first.
    auto fire = scene.Load<Disorder>(R"({"name": "Fire", "position": [12, 0, 0], "components": ["TwoStateObject",
        {"type": "Disorder", "identifier": "fire", "priorityLevel": 2}]})");
    auto litter = scene.Load<Disorder>(Spill("D", "[3, 0, 0]"));
    Step();
    fire->Spawn();
    litter->Spawn();
    EXPECT_EQ(FindTaskManager::GetHighestPriorityTaskOnNavmesh(), fire);
    // The lookup ignores case, and unlike the search above it also returns a task that was never
    // spawned.
    EXPECT_EQ(FindTaskManager::TryGetTask("SPILL"), Task("A"));
}

// The player sets out for C at 9 while A at 2 is not yet ready. Once A is, a new search would turn
// to it, so getting past 5.5 proves that the first goal was kept.
TEST_F(TaskTest, AskingForTheWayAgainDoesNotChangeIt) {
    player->Host().AddComponent<NavAgent>();
    Object("Finder")->AddComponent<FindTaskManager>();
    Step();
    Task("C")->Spawn();
    FindTaskManager::FindAndWalkToClosestTask();
    ASSERT_TRUE(HurryUntil([&] { return player->Host().Position().x > 1; }));
    Task("A")->Spawn(); // right here
    FindTaskManager::FindAndWalkToClosestTask();
    EXPECT_TRUE(HurryUntil([&] { return player->Host().Position().x > 5.5f; }));
    ASSERT_TRUE(HurryUntil([&] { return !PlayerExtensions::IsNavigating(player); }));
    Run(0.1);
    // With C gone and the walk over, the same call picks a new goal, and the player turns back
    // towards A.
    DestroyNow(shop->Find("C"));
    FindTaskManager::FindAndWalkToClosestTask();
    EXPECT_TRUE(HurryUntil([&] { return player->Host().Position().x < 5.2f; })) << "then comes the next one";
}

// The door is asked to move at 0, 0.6, 0.8 and 1.0 seconds, each move taking 1 second. At 2.1 all
// of them would have ended, so an earlier one still at work would have shown in the position or
// the collider.
TEST_F(ScenarioTest, PropsHaveTwoLooksHoweverFastTheyChange) {
    auto door = scene.Load<TwoStateObject>(R"({"name": "Door", "components": ["BoxCollider", {"type": "TwoStateObject",
        "useReposition": true, "positions": {"defaultValue": [0, 0, 0], "activeValue": [2, 0, 0]},
        "transitionTime": {"defaultValue": 1, "activeValue": 1}}]})");
    auto collider = door->GetComponent<Collider>();
    door->MoveToDefaultState();
    Run(0.6);
    // The collider is off while the door moves and comes back when it arrives.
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

// Holds are kept by reason: releasing one leaves the player frozen while another remains. Finding
// tasks, allowed at the start, is possible again after the last release.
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

// Only points between Started and Ended count: the first 10 are dropped, and 85 - 5 = 80 of 100
// gives 4 stars.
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
    // A second Ended is still told to listeners but must not count the play again.
    EventBus::Publish(New<ModuleEvent::Ended>(scenario, 12, false));
    EXPECT_EQ(TakeTold(), "Certified Ended Ended ");
    EXPECT_EQ(scenario->playerData.maxPercentCorrect, 80);
    EXPECT_EQ(scenario->playerData.playCount, 1) << "once";
    earn(10);
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 80);
    EventBus::Publish(New<ModuleEvent::Started>(scenario));
    earn(90);
    // The last argument marks a run that was left. Its 90 points would beat the best of 80, yet
    // the best stays as it was.
    EventBus::Publish(New<ModuleEvent::Ended>(scenario, 3, true));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0) << "who leaves has earned nothing";
    EXPECT_EQ(scenario->playerData.maxPercentCorrect, 80);

    auto almost = MakeScenario(true);
    almost->maxScore = 1000;
    EventBus::Publish(New<ModuleEvent::Started>(almost));
    // 795 of 1000 is 79.5 percent. Rounded up to 80 it would earn 4 stars, so both the score and
    // the stored data must stay at 3.
    earn(795);
    EventBus::Publish(New<ModuleEvent::Ended>(almost, 12, false));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 3);
    EXPECT_EQ(almost->playerData.GetNumStars(), 3) << "the menu shows what the summary showed";
    LogsOnly({"Creating a ScoringDefinition '", "Texts.TryGet(",
              "No suitable display name found, using raw category. Tried '",
              "The previous playthrough was not closed/finished"});
}

// Without a flow the selection is refused at once: an error is logged, no module is created and no
// scene is entered.
TEST_F(RunTest, AScenarioWithoutAFlowLeavesTheLearnerInTheMenu) {
    EventBus::Publish(New<ModuleEvent::Selected>(MakeScenario(false)));
    Run(1);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Cannot start scenario 7 - no Flow Step was found!")));
    EXPECT_FALSE(ModuleManager::CurrentModule());
    EXPECT_EQ(TakeEntered(), "");
}

TEST_F(RunTest, ARunThatWasLeftWhileItLoadedNeverStarts) {
    // Starts at -1 so that a missing Ended event differs from a play time of 0. The wait in the
    // menu would show up if time were counted from before the run.
    int seconds = -1;
    EventBus::Subscribe<ModuleEvent::Ended>(
        [&](const ModuleEvent::Ended& message) { seconds = message.playTimeInSeconds; });
    Run(5); // in the menu
    EventBus::Publish(New<ModuleEvent::Selected>(MakeScenario(true)));
    Run(1);
    ModuleManager::ExitToSummary();
    // The run was already left, so this late start must do nothing: no Started is told.
    ModuleManager::StartCurrentModule();
    Run(1);
    EXPECT_EQ(TakeEntered(), "Scenario Summary ");
    EXPECT_EQ(TakeTold(), "Selected Ended ");
    EXPECT_EQ(seconds, 0);
}

// The restart has to use the scenario of the run itself, and the last check compares for that very
// object.
TEST_F(RunTest, AScenarioThatIsInNoCatalogueCanBePlayedAgain) {
    auto scenario = MakeScenario(true);
    EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    Run(1);
    ModuleManager::ExitToSummary();
    TakeTold();
    ModuleManager::RestartCurrentModule();
    Run(1);
    EXPECT_EQ(TakeTold(), "Reset Selected ");
    ASSERT_TRUE(ModuleManager::CurrentModule());
    EXPECT_EQ(ModuleManager::CurrentModule()->Scenario(), scenario);
}

// Here the scenario passes selection and its scene is entered; the flow is missed only on
// starting. The run is then ended and reset, so that no module stays behind in the menu.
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
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("Could not find scenario flow!")));
}

}

}
