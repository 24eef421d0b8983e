/*
 * Checks the feedback a player sees for a result: floating texts, particle bursts, rows of streak
 * icons and the punch of a size. Fixtures put model, world and UI in place; a test then publishes
 * events or calls the components, moves time on with Step and Run, and reads the outcome from the
 * scene objects. Timing carries much of the meaning, since the waits are chosen to fall just
 * before or after a cool-down, a lifetime or a celebration.
 */
#include "engine/resources/Resources.h"
#include "engine/ui/Text.h"
#include "foundation/events/EventBus.h"
#include "model/Model.h"
#include "model/scoring/ScoreColors.h"
#include "model/scoring/ScoreEventMessage.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/config/Settings.h"
#include "services/texts/Texts.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/feedback/BlingMaster.h"
#include "ui/feedback/FloatyNotificationHandler.h"
#include "ui/feedback/PunchTween.h"
#include "ui/feedback/StreakBonus.h"
#include "world/World.h"

namespace merivo {

namespace {

struct FeedbackTest : ScreenTest {
    FeedbackTest() {
        AddModel();
        AddWorld();
        AddUi();
        Instantiate(Resources::Load<SceneObject>("Templates/World/Sounds"));
    }
};

struct FloatingTextTest : FeedbackTest {
    FloatingTextTest() {
        // A horizontal range of 0 keeps x fixed so that it can be computed. The prototype of 80 by
        // 20 gives half sizes of 40 and 10, and the cool-down of 0.15 s spaces texts that are
        // published together.
        handler = Show<FloatyNotificationHandler>(R"({"name": "Texts", "components": [
            {"type": "FloatyNotificationHandler", "defaultPrototype": "Text", "coolDown": 0.15, "defaultAnimationSettings": {
                "applyRotation": false, "applyScalePunch": false, "movement": {"horizontalRange": 0}}}], "children": [
            {"name": "Text", "rect": {"sizeDelta": [80, 20]}, "components": ["Text"]}]})");
        handler->Initialize();
        // Get returns a reference, so these assignments change the shared settings, and the colour
        // tags expected below depend on them.
        auto& colors = Settings::Get<ScoreColors>();
        colors.positive = Color::Green();
        colors.neutral = Color::Yellow();
        colors.negative = Color::Red();
    }
    // Searches anew on each call because texts come and go. The prototype has a Text as well, yet
    // the counts below are of floating texts alone.
    std::vector<Ref<Text>> Shown() { return handler->Host().FindAllBelow<Text>(); }
    Ref<FloatyNotificationHandler> handler;
};

TEST_F(FloatingTextTest, NoneFloatsOverAPageThatComes) {
    for (const char* text : {"seen", "next"}) EventBus::Publish(New<FloatyNotification>(text, std::nullopt));
    Run(0.1);
    // At 0.1 s the second text still waits for the cool-down, so Clear has to drop the waiting one
    // along with the visible one. The next 0.3 s would bring it out otherwise.
    handler->Clear();
    Run(0.3);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(FloatingTextTest, TextsComeOneAfterAnotherAndStayOnTheScreen) {
    for (const char* text : {"a", "b", "c"})
        EventBus::Publish(New<FloatyNotification>(text, EventLocation::Screen(Vector2{395, 2})));
    Step();
    ASSERT_EQ(Shown().size(), 1u);
    EXPECT_EQ(Shown()[0]->GetText(), "a");
    // The requested point lies too near the corner, so the text is pushed inwards: 400 wide, less
    // a margin of 15, less half its width of 40, makes 345.
    EXPECT_NEAR(Shown()[0]->Host().Position().x, 400 - 15 - 40, 0.01);
    EXPECT_NEAR(Shown()[0]->Host().Position().y, 15 + 10, 7);
    Run(0.1);
    EXPECT_EQ(Shown().size(), 1u);
    // The texts start about 0.15 s apart, so the third is there after some 0.45 s while the first
    // has not yet gone.
    Run(0.35);
    EXPECT_EQ(Shown().size(), 3u);
    EXPECT_EQ(Shown()[2]->GetText(), "c");
    Run(0.6);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(FloatingTextTest, ALossGoesBeforeItSinksOntoTheNextText) {
    auto say = [](const char* text, int value, float height) {
        EventBus::Publish(New<FloatyScoreNotification>(text, value, EventLocation::Screen(Vector2{200, height})));
    };
    say("Loss", -5, 150);
    say("Next", 5, 90);
    // Asks for exactly one text in every frame: two would overlap, as the loss sinks towards the
    // text 60 below it, and none would be a gap. The 600 frames only bound the wait.
    for (int frame = 0; frame < 600; frame++) {
        Step();
        ASSERT_EQ(Shown().size(), 1u);
        // The text is wrapped in a colour tag, so it is searched for and not compared.
        if (Shown()[0]->GetText().find("Next") != std::string::npos) return;
    }
    FAIL() << "the next text never came";
}

TEST_F(FloatingTextTest, ALossSinksInItsColour) {
    ScoringDefinition::Initialize(R"([{"name": "Talk.gain.x", "value": -5, "resource_id": "1"},
                                      {"name": "Talk", "value": 0, "resource_id": "2"}])");
    auto gain = ScoringDefinition::Get("Talk.Gain.X");
    // The definition was stored as "Talk.gain.x", so letter case does not matter. It gets the
    // positive colour despite its value of -5, which shows that the sign does not decide here.
    EXPECT_EQ(ScoreExtensions::GetColor(*gain), Color::Green());
    EXPECT_EQ(ScoreExtensions::GetColor(*ScoringDefinition::Get("Talk")), Color::Yellow());
    ScoreEventMessage message(gain, "Oops", EventLocation::ScreenCenter());
    auto floating = New<FloatyScoreNotification>(message);
    EXPECT_EQ(floating->TextContent(), "<color=#00FF00>Oops -5</color>");
    // Without a definition the number decides: 10 gets a plus and the positive colour, 0 gets no
    // sign and the neutral one.
    EXPECT_EQ(FloatyScoreNotification::CreateScoreText("Well", 10), "<color=#00FF00>Well +10</color>");
    EXPECT_EQ(FloatyScoreNotification::CreateScoreText("Hm", 0), "<color=#FFEB04>Hm 0</color>");
    EventBus::Publish(floating);
    // No frame has passed yet, so the message is used up within Publish itself, before its text
    // has moved.
    EXPECT_TRUE(floating->IsExpired());
    Run(0.2);
    ASSERT_EQ(Shown().size(), 1u);
    EXPECT_LT(Shown()[0]->Host().Position().y, 140);
}

TEST_F(FeedbackTest, BurstsFlyByNameAndAreGoneWhenTheyAreOver) {
    auto master = Show<BlingMaster>(R"({"name": "Bling", "components": ["BlingMaster"], "children": [
        {"name": "Dots", "active": false, "components": [
            {"type": "Particles", "playAtStart": false, "burst": 10, "lifetime": [0.3, 0.3]}]},
        {"name": "One", "components": [{"type": "Particles", "burst": 1, "lifetime": [0.3, 0.3]}]}]})");
    auto image = ShowImage("Answer", {}, {30, 0}, {40, 20});
    Step();
    auto burst = BlingExtensions::BlingMe(image->Host(), "dots", BlingMaster::EmitType::EllipseEdge,
                                          BlingMaster::ScaleMethod::HeightBased, true, 5);
    ASSERT_TRUE(burst);
    // The height of 20 plus the 5 passed in makes 25 both ways; the width of 40 plays no part.
    EXPECT_EQ(burst->System()->shape.scale, Vector3(25, 25, 0));
    EXPECT_EQ(burst->System()->shape.kind, EmitterKind::Circle);
    EXPECT_EQ(burst->System()->Host().Position(), image->Host().Position());
    auto single = BlingMaster::PlayParticle("One", {10, 20, 0}, false, BlingMaster::EmitType::BoxEdge, Color::Red());
    EXPECT_EQ(single->System()->StartColor(), Color::Red());
    Run(0.2);
    EXPECT_EQ(burst->System()->Count(), 10);
    // Two authored children and one playing copy of each.
    EXPECT_EQ(master->Host().Children().size(), 4u);
    single->Kill(); // bursts that never have two particles stay
    Run(0.3);
    // The handle outlives its particle system and then yields null, so callers have to check
    // System once a burst may be over.
    EXPECT_FALSE(burst->System());
    EXPECT_EQ(master->Host().Children().size(), 2u);
    EXPECT_FALSE(BlingMaster::PlayParticle("Stars"));
    EXPECT_EQ(TakeLog().size(), 2u);
    Object("Stars", &master->Host())->AddComponent<Particles>();
    // A child added later is made known by collecting again.
    BlingMaster::CollectChildParticles();
    EXPECT_TRUE(BlingMaster::PlayParticle("Stars"));
    Show(R"({"name": "Of a scene that comes on top", "components": ["BlingMaster"]})");
    Step();
    EXPECT_EQ(TakeLog().size(), 1u) << "it has taken over";
    // The new master has no child called "Stars", yet the name still plays, so a takeover must not
    // lose what was collected before.
    EXPECT_TRUE(BlingMaster::PlayParticle("Stars"));
}

TEST_F(FeedbackTest, AFullRowIsCelebratedAndBeginsAnew) {
    Texts::HandleTextsReady(R"(<Texts><Text id="perfect"><english>Perfect talks</english></Text></Texts>)");
    Instantiate(Resources::Load<SceneObject>("Templates/UI/Bling"), &canvas->Host());
    Show(R"({"name": "Rows", "rect": {}, "components": [{"type": "StreakBonusViewManager",
        "streakBonusViewPrefab": "Templates/UI/StreakRow", "content": "Rows"}]})");
    std::string reached;
    EventBus::Subscribe([&](const StreakBonusEvent::BonusReached& message) { reached += message.Identifier(); });
    auto row = StreakBonusViewManager::CreateView("perfect", "perfect", {});
    auto icons = row->Host().FindAllBelow<StreakBonusIcon>();
    ASSERT_EQ(icons.size(), 3u);
    // Draws the row as one sign per icon. White counts as lit, which is why the row's first colour
    // is set to white below.
    auto lit = [&] {
        std::string states;
        for (auto& icon : icons) states += icon->Circle()->GetColor() == Color::White() ? '*' : '.';
        return states;
    };
    row->SetColors(Color::White(), {});
    for (int i = 0; i < 2; i++) row->Progress();
    Run(1);
    EXPECT_EQ(lit(), "**.");
    row->Rewind(true);
    // Comes while the row is still being emptied, so it has to wait: nothing is lit after 1 s, and
    // one icon after 3 s.
    row->Progress();
    Run(1);
    EXPECT_EQ(lit(), "...");
    Run(2);
    EXPECT_EQ(lit(), "*..") << "the success that came meanwhile";
    // One icon is lit already, so two of these fill the row and the third is left over for the
    // next one.
    for (int i = 0; i < 3; i++) row->Progress();
    Run(2.4);
    EXPECT_EQ(reached, "");
    EXPECT_TRUE(StreakBonusViewManager::IsWaitingForBling());
    Run(0.2);
    EXPECT_EQ(reached, "perfect");
    // Keeps what was seen in the last frame before HasNews turned false; the row must still look
    // full then.
    std::string last;
    while (row->HasNews()) last = lit(), Step();
    EXPECT_EQ(last, "***") << "nobody sees how it is emptied";
    Run(2);
    EXPECT_EQ(lit(), "*..");
    EXPECT_TRUE(row->HasNews());
    // Counts each success, 2 + 1 + 3, whatever was rewound in between.
    EXPECT_EQ(row->TotalCount(), 6);

    StreakBonusViewManager::RewindAndResetAll();
    StreakBonusViewManager::SetQuietMode(true);
    for (int i = 0; i < 4; i++) row->Progress();
    // In quiet mode the event comes within the third Progress, without any wait, and the fourth
    // begins the next row.
    EXPECT_EQ(reached, "perfectperfect");
    Run(0.3);
    EXPECT_EQ(lit(), "*..");
    EXPECT_FALSE(StreakBonusViewManager::TryGetView("Perfect"));
}

TEST_F(FeedbackTest, APunchSwingsTenTimesAndNeverStartsFromAPunchedSize) {
    auto punch = Show<PunchTweenBehaviour>(R"({"name": "Answer", "components": [
        {"type": "PunchTweenBehaviour", "punchTweenPreset": {"punchSettings": {"duration": 0.5}}}]})");
    punch->Stop();
    punch->Play();
    Run(0.1);
    EXPECT_NE(punch->Host().LocalScale(), Vector3(1, 1, 1));
    punch->Play();
    // Playing again first restores the size. Otherwise the punched size would become the new base
    // and the object would drift with each press.
    EXPECT_EQ(punch->Host().LocalScale(), Vector3(1, 1, 1));
    Run(0.6);
    EXPECT_EQ(punch->Host().LocalScale(), Vector3(1, 1, 1));

    punch->Play();
    int swings = 0;
    bool isGrowing = false;
    float last = 1;
    // 520 steps of 1 ms outlast the 0.5 s punch, and a swing of about 50 ms gets enough samples to
    // show its turn.
    for (int i = 0; i < 520; i++) {
        Step(0.001);
        const float now = punch->Host().LocalScale().x;
        // Counts changes of direction. As isGrowing starts false, the first growth is swing one,
        // and frames without change are skipped.
        if (now != last && (now > last) != isGrowing) {
            isGrowing = !isGrowing;
            swings++;
        }
        last = now;
    }
    EXPECT_EQ(swings, 10) << "however short it is";
}

}

}
