/*
 * Puts scoring events into a scenario's on-screen display and checks what the bar, the stars and
 * the challenge views make of them. Each test builds a small scene from JSON, then feeds it
 * through the EventBus or by direct calls. Results are mostly read after Run has let time pass,
 * since the views change gradually. Where a check follows a call with no Run between, it tests
 * what must happen at once.
 */
#include "ScenarioTest.h"

#include "app/scenario/hud/ChallengeViews.h"
#include "app/scenario/hud/ScoreDisplay.h"
#include "engine/resources/Resources.h"
#include "model/scenarios/ScenarioChallenge.h"
#include "model/scoring/ScoreEventMessage.h"
#include "model/scoring/ScoringDefinition.h"
#include "ui/feedback/FloatyNotification.h"

namespace merivo {

namespace {

struct ScenarioHudTest : ScenarioTest {
    ScenarioHudTest() { Instantiate(Resources::Load<SceneObject>("Templates/UI/Bling"), &canvas->Host()); }
    // Publishes the notification alone, without a scoring definition or event; the bar takes its
    // points from this.
    static void Earn(int value) { EventBus::Publish(New<FloatyScoreNotification>("", value, std::nullopt)); }
    static void Select(const Ref<Scenario>& scenario) { EventBus::Publish(New<ModuleEvent::Selected>(scenario)); }
};

// The fill is score / maxScore, held to at most 1, but the score behind it is not held: 50 + 500 =
// 550 shows 1, and 450 less leaves 100 of 200, so 0.5. Had the score stopped at 200, the bar would
// now be empty.
TEST_F(ScenarioHudTest, TheBarFillsWithThePoints) {
    auto bar = Show<ScoreBar>(R"({"name": "Bar", "components": [{"type": "ScoreBar", "mask": "Mask", "bar": "Mask"}],
        "children": [{"name": "Mask", "components": ["Image"]}]})");
    // The bar needs time to reach its new width, so each reading waits first. The right anchor of
    // the mask is the filled fraction.
    auto filled = [&] {
        Run(0.6);
        return bar->Host().Find("Mask")->Rect()->AnchorMax().x;
    };
    auto scenario = New<Scenario>();
    scenario->maxScore = 200;
    Select(scenario);
    Earn(50);
    EXPECT_FLOAT_EQ(filled(), 0.25f);
    Earn(500);
    EXPECT_FLOAT_EQ(filled(), 1);
    Earn(-450);
    EXPECT_FLOAT_EQ(filled(), 0.5f);
    // Replaces the score instead of adding to it: 150 / 200 = 0.75.
    ScoreManager::SetScore(150);
    EXPECT_FLOAT_EQ(filled(), 0.75f) << "flows can set it";
    EXPECT_EQ(bar->CurrentScore(), 150);
    // Selecting a scenario empties the bar. This one is given no maxScore, so the fill jumps from
    // 0 to 1 with the first point.
    Select(New<Scenario>());
    EXPECT_FLOAT_EQ(filled(), 0);
    Earn(1);
    EXPECT_FLOAT_EQ(filled(), 1) << "nothing can be earned here";
}

TEST_F(ScenarioHudTest, StarsThatComeDuringAFlightFollowIt) {
    // The moving star has a preset named after each star it can land on.
    auto display = Show<ScoreStarDisplay>(R"({"name": "Stars", "components": [{"type": "ScoreStarDisplay",
        "stars": ["1", "2", "3"], "movingStar": "Moving"}], "children": [
        {"name": "1", "components": [{"type": "XuiShowable", "showOnStart": false}]},
        {"name": "2", "components": [{"type": "XuiShowable", "showOnStart": false}]},
        {"name": "3", "components": [{"type": "XuiShowable", "showOnStart": false}]},
        {"name": "Moving", "components": [{"type": "XuiMovable", "showOnStart": false, "movableType": "MultiState",
            "multiStatePresets": [{"name": "1"}, {"name": "2"}, {"name": "3"}, {"name": "Big"}]}]}]})");
    // Names are joined in child order, so one string tells exactly which children are visible.
    // Each child must yield a XuiShowable, as the pointer is not checked; for the moving star its
    // XuiMovable serves.
    auto shown = [&] {
        std::string names;
        for (auto& child : display->Host().Children())
            if (child->GetComponent<XuiShowable>()->IsShown()) names += child->Name();
        return names;
    };
    Run(0.5);
    display->SetStars(1);
    Run(0.2);
    EXPECT_EQ(shown(), "Moving");
    display->SetStars(2);
    // No time has passed since the second call: the first star takes its place at once and the
    // moving one is already on its way to the second.
    EXPECT_EQ(shown(), "1Moving");
    Run(4);
    EXPECT_EQ(shown(), "12");
    display->SetStars(0);
    Run(0.5);
    EXPECT_EQ(shown(), "");
}

/// One challenge, shown large: to earn points.
struct ChallengeTest : ScenarioHudTest {
    // Must come first in a test, since it sets the view the others read. The scenario names its
    // challenge by ResourceId, while the view is looked up by Identifier, and it exists only once
    // the scenario is selected.
    void Begin(int comboCount) {
        ScoringDefinition::Initialize(R"([{"resource_id": "b", "name": "Bonus", "category": "Service",
            "group": "Dialog", "value": 5}])");
        Challenges::ParseChallengeData("<Challenges><Challenge><ResourceId>c1</ResourceId><Identifier>points" +
                                       std::string("</Identifier><HasCombo>true</HasCombo><ComboCount>") +
                                       std::to_string(comboCount) +
                                       "</ComboCount><ComboBonusScoreDefinition>Bonus</ComboBonusScoreDefinition>"
                                       "<Trigger><ScoreCategoryChallengeTrigger/></Trigger></Challenge></Challenges>");
        Show(R"({"name": "Challenges", "children": [{"name": "Views", "components": [{"type": "ChallengeViewManager",
            "expandedTemplate": "View"}]},
            {"name": "View", "active": false, "components": [{"type": "ChallengeViewExpanded",
                "iconTemplate": "Icon"}], "children": [{"name": "Icon", "components": ["ChallengeViewIcon"],
                "children": [{"name": "Active", "components": ["XuiShowable"]}]}]}]})");
        // A bonus is recognised only by its 5 points, the value defined above, so no test may
        // score 5 itself.
        EventBus::Subscribe<ScoreEventMessage>(
            [this](const ScoreEventMessage& message) { bonuses += message.Score() == 5; });
        auto scenario = New<Scenario>();
        scenario->challenges.push_back(New<ScenarioChallenge>());
        scenario->challenges.front()->challengeResourceId = "c1";
        Select(scenario);
        view = ChallengeViewManager::TryGetView("points");
        ASSERT_TRUE(view) << ::testing::PrintToString(TakeLog());
    }
    // A value above 0 counts as a success, and 0 breaks the row.
    void Score(int value) {
        EventBus::Publish(New<ScoringDefinition>("x", "Service", "Dialog", value)->CreateEvent());
        LogsOnly({"Creating a ScoringDefinition '"});
    }
    Ref<ChallengeView> view;
    int bonuses = 0;
};

// The break clears the current count but not the total: 2 successes, then 3, then the bonus make
// 6.
TEST_F(ChallengeTest, SuccessesInARowMakeACombo) {
    Begin(3);
    Score(10);
    Score(10);
    Run(1.5);
    EXPECT_EQ(view->CurrentCount(), 2);
    Score(0);
    Run(1);
    EXPECT_EQ(view->CurrentCount(), 0);
    for (int i = 0; i < 3; i++) Score(1);
    Run(4);
    EXPECT_EQ(bonuses, 1);
    EXPECT_EQ(view->TotalCount(), 6) << "the bonus is a success, too";
}

// The bonus is held back until the icons have moved. Settling pays it at once, and the wait
// afterwards shows that it is not paid a second time. The total is 3 successes + 1 bonus = 4.
TEST_F(ChallengeTest, ARunThatEndsPaysTheBonusThatIsDue) {
    Begin(3);
    for (int i = 0; i < 3; i++) Score(1);
    Run(0.1);
    EXPECT_EQ(bonuses, 0) << "its icons still move";
    ChallengeViewManager::SettleAll();
    EXPECT_EQ(bonuses, 1);
    EXPECT_EQ(view->TotalCount(), 4);
    Run(4);
    EXPECT_EQ(bonuses, 1);
}

// With a combo of 1 each success completes a row, and a bonus counts as a success. Were it to earn
// another, bonuses would follow one another during these ten seconds.
TEST_F(ChallengeTest, ABonusNeverEarnsTheNext) {
    Begin(1);
    Score(10);
    Run(10);
    EXPECT_EQ(bonuses, 1);
}

}

}
