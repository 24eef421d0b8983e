/*
 * A scenario is begun again in the same app, after its summary or after it was left, to see that
 * nothing of the earlier run disturbs the next. PlayUntil drives the learner of PlaythroughTest up
 * to a moment that the test chooses. What was collected in talks has to be emptied by hand between
 * runs.
 */
#include "PlaythroughTest.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

/// A learner who comes back to a scenario.
struct ReplayTest : PlaythroughTest {
    // Takes at most 27000 steps, a quarter of an hour. Asking once more at the end tells success
    // from having run out of time.
    bool PlayUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 30 * 900 && !isDone(); i++) {
            Act();
            Step(1 / 30.0);
        }
        return isDone();
    }
    static bool IsOver() { return Frame() == "Summary"; }
    void TapAt(Vector2 place) {
        pointer.Press(place);
        Step();
        pointer.Release();
        Step();
    }
    void Tap(const std::string& path) {
        // Aims 20 units away from the first corner, to hit the part itself and not its edge.
        for (auto& root : Scenes::Find("MainScene")->RootObjects())
            if (root->Name() == "Ui") TapAt(root->Find(path)->Rect()->WorldCorners()[0].Flat() + Vector2{20, 20});
    }
    static void Choose(const Ref<Scenario>& scenario) { EventBus::Publish(New<ModuleEvent::Selected>(scenario)); }
};

TEST_F(ReplayTest, TheSecondRunIsLikeTheFirst) {
    SignIn();
    Choose(ScenarioData::Data()->scenarios.front());
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario" && !LoadingScreen::IsShown(); }));
    Vector3 start = Player::Instance()->Host().Position();
    ASSERT_TRUE(PlayUntil(&IsOver));
    int score = ScoreManager::GetCurrentScore();
    // Emptied also for the sake of Act, which passes over the talks it finds here: with the old
    // ones left, nobody would be talked to in the second run.
    auto firstTalks = std::exchange(talks, {});
    auto firstObjectives = std::exchange(objectives, {});
    Run(2);

    for (int i = 0; i < 2; i++) Tap("Menu/Area/SummaryPanel/Foot/Replay");
    EXPECT_TRUE(RunUntil([&] {
        TapAt({180, 250}); // impatiently, with the floor of the shop behind the loading screen
        return Frame() == "Scenario" && !LoadingScreen::IsShown();
    }));
    EXPECT_EQ(Player::Instance()->Host().Position(), start);
    ASSERT_TRUE(PlayUntil(&IsOver));
    EXPECT_EQ(ScoreManager::GetCurrentScore(), score);
    EXPECT_EQ(talks, firstTalks);
    EXPECT_EQ(objectives, firstObjectives);
    TakeLog(); // of the flow
}

TEST_F(ReplayTest, WhoLeavesInTheMiddleOfATalkCanPlayTheNext) {
    SignIn();
    for (auto& scenario : ScenarioData::Data()->scenarios) {
        Choose(scenario);
        ASSERT_TRUE(PlayUntil([] { return DialogManager::Instance()->IsInDialog(); })) << scenario->scenarioToken;
        Run(1.5);
        // The second call comes while the first is already leaving, and must not upset it.
        for (int i = 0; i < 2; i++) ModuleManager::ExitToMainMenu(true, 0);
        ASSERT_TRUE(RunUntil([] { return ScenarioView::CanBeClicked() && !LoadingScreen::IsShown(); }));
        EXPECT_EQ(Frame(), "MainMenu");
        EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
        talks.clear();
    }
    Choose(ScenarioData::Data()->scenarios.front());
    EXPECT_TRUE(PlayUntil(&IsOver));
    EXPECT_EQ(talks, (std::set{11, 12, 13, 14, 15}));
    TakeLog(); // of the flow
}

}

}
