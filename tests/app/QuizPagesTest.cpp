/*
 * Quizzes are played in the middle of a scenario, to see how their pages and the shop behind them
 * get along. MinigameManager::Play gives a promise that is pending until the elements are over,
 * while the helpers of PlayTest drive the app and fill talks, choices and quizzes. Most tests
 * begin with EnterShop, which empties talks and choices, so that a count of 1 means the first one
 * since then. The size of the screen has a say in whether a quiz gets pages or panels.
 */
#include "PlayTest.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "dialogue/DialogManager.h"
#include "engine/animation/Animator.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/solid/Light.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RawImage.h"
#include "flow/engine/nodes/EventNodes.h"
#include "foundation/extensions/Rects.h"
#include "gui/Fader.h"
#include "minigames/framework/Minigame.h"
#include "minigames/kinds/dialogue/CompetenceDialogPlayer.h"
#include "minigames/kinds/info/InfoMinigameElement.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "npc/characters/Character.h"
#include "ui/feedback/FloatyNotification.h"
#include "world/cameras/VirtualCameraManager.h"

namespace merivo {

namespace {

struct QuizPagesTest : PlayTest {
    // The promise is handed back after a second in which the page can open; a test then plays on
    // until it is no longer pending.
    Promise<bool> Play(const std::vector<std::string>& elements) {
        auto played = MinigameManager::Play(elements);
        Run(1);
        return played;
    }
    /// The shop, once Grace has said hello.
    void EnterShop() {
        // The hello is over once talks has an entry. Both lists are emptied after it, otherwise it
        // would count among the talks and choices of the quiz.
        SignIn();
        Begin("intro");
        ASSERT_TRUE(PlayUntil([&] { return !talks.empty(); }, 2));
        Run(2);
        talks.clear();
        choices.clear();
    }
    static bool IsPageShown() {
        // The host may be active without a question, so a page counts as shown only with both.
        auto host = Scenes::FindActive<portrait::VerticalMinigameHandlerPanel>();
        return host && host->CurrentQuestionPanel();
    }
};

TEST_F(QuizPagesTest, APhoneHasPagesInTheMiddleOfAScenario) {
    SignIn();
    Begin("intro");
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    Run(5);
    auto played = Play({"tf-fish-week", "in-allergens"});
    ASSERT_TRUE(IsPageShown());
    Look();
    ASSERT_TRUE(PlayUntil([&] { return !played.IsPending(); }, 1));
    EXPECT_TRUE(played.Value());
    EXPECT_EQ(quizzes.size(), 2u);
    Run(1);
    EXPECT_FALSE(IsPageShown());
    Look();

    // The same two again, but left through the button at the top, which leads out of the whole
    // scenario and not just out of the quiz.
    auto brokenOff = Play({"tf-fish-week", "in-allergens"});
    Tap("Top/Leave");
    Run(0.5);
    Look();
    ASSERT_TRUE(PlayUntil([] { return Frame() == "MainMenu"; }, 1)) << "the way out isn't covered";
    Run(2);
    Look();
    EXPECT_FALSE(IsPageShown());
    LogsOnly(FlowLines);
}

TEST_F(QuizPagesTest, TheEndOfARunWaitsForAQuizThatWasJustBegun) {
    SignIn();
    Begin("complaint");
    ASSERT_TRUE(PlayUntil([&] { return talks.size() == 4; }));
    Tap("Room/AnyQuiz");
    ASSERT_TRUE(RunUntil([] { return Minigamer::HasActiveGame(); }));
    // Published by hand while the quiz is open, as though the flow had ended just then. The
    // summary has to come nevertheless, and by then no game may be active.
    EventBus::Publish(New<FlowFinishedEvent>());
    ASSERT_TRUE(PlayToSummary());
    EXPECT_FALSE(Minigamer::HasActiveGame());
    TakeLog();
}

TEST_F(QuizPagesTest, PointsFloatOverTheAnswersThatTheyAreFor) {
    EnterShop();
    std::vector<float> heights;
    auto note = [&](const FloatyScoreNotification& message) { heights.push_back(message.Location()->Position().y); };
    EventBus::Subscribe<FloatyScoreNotification>(note);
    auto played = Play({"rk-broken"});
    ASSERT_TRUE(PlayUntil([&] { return !played.IsPending(); }, 1));
    // Has to stop the test when it fails, because the loop reads up to heights[3].
    ASSERT_EQ(heights.size(), 4u);
    // The answers lie below each other, so the heights fall by more than 20 from one to the next,
    // over 60 in total. Points over one common button would share the same height.
    for (int i = 0; i < 3; i++) EXPECT_GT(heights[i], heights[i + 1] + 20) << "not over the button that checks them";
    TakeLog();
}

TEST_F(QuizPagesTest, NothingShinesThroughTheVeilOfAWideOne) {
    Screen::Resize(1280, 800);
    SignIn();
    Begin("intro");
    // A part that isn't there can't shine through and passes; one that is there needs an alpha of
    // exactly 0.
    auto expectVeil = [this] {
        Look();
        for (const char* path : {"ScenarioHud/Under/Row", "ScenarioHud/Streak"}) {
            auto part = Part(path);
            EXPECT_TRUE(!part || part->GetComponent<CanvasGroup>()->Alpha() == 0) << path;
        }
    };
    // Two quizzes of the scenario itself. Each is waited out, otherwise the second round would
    // find the first game still active.
    for (int i = 0; i < 2; i++) {
        ASSERT_TRUE(PlayUntil([] { return Minigamer::HasActiveGame(); }));
        Run(1);
        expectVeil();
        ASSERT_TRUE(PlayUntil([] { return !Minigamer::HasActiveGame(); }));
    }
    // Begun directly, this one comes in a page on the same screen. Nobody looks at its result,
    // hence MarkHandled.
    Play({"co-oranges"}).MarkHandled();
    EXPECT_TRUE(IsPageShown());
    expectVeil();
    TakeProblems();
}

TEST_F(QuizPagesTest, ATabletPlaysVideosAndVoicesInAPage) {
    Screen::Resize(1280, 800);
    EnterShop();
    auto stage = [](const char* id) { return MinigamePlayers::ChooseStage({Minigame::Elements::Get(id)}); };
    EXPECT_EQ(stage("mc-fish-video"), MinigameStage::Pages);
    EXPECT_EQ(stage("mc-fridge-two"), MinigameStage::Panels);
    EXPECT_EQ(stage("in-allergens"), MinigameStage::Panels);
    // The element is changed in place and looked up again below, so its voice alone moves it from
    // panels to pages.
    Minigame::Elements::Get<InfoMinigameElement>("in-allergens")->info.audio = "D11F1";
    EXPECT_EQ(stage("in-allergens"), MinigameStage::Pages);
    Screen::Resize(740, 360);
    EXPECT_EQ(stage("mc-fridge-two"), MinigameStage::Pages) << "a phone on its side";
    TakeLog();
}

TEST_F(QuizPagesTest, ATabletShowsInAPageWhoOnlyComesToQuizzes) {
    Screen::Resize(1280, 800);
    EnterShop();
    auto played = Play({"dl-carrots"});
    // Stopping at the first choice leaves the talk open, so that Ingrid can be examined while she
    // is there.
    ASSERT_TRUE(PlayUntil([&] { return choices.size() == 1; }, 1));
    EXPECT_TRUE(IsPageShown());
    Look();
    auto person = Character::Tracker::Get("Ingrid");
    EXPECT_TRUE(person->Host().FindBelow<SkinnedMesh>());
    EXPECT_EQ(person->Host().FindBelow<Animator>()->Float("ShowsRightSide"), 1) << "her right hand would hide her face";
    ASSERT_TRUE(PlayUntil([&] { return !played.IsPending(); }, 2));
    EXPECT_THAT(talks, testing::ElementsAre(94));
    TakeLog();
}

TEST_F(QuizPagesTest, AnswersLeaveTheFaceFreeWhereAPhoneLies) {
    Screen::Resize(360, 640);
    EnterShop();
    // With the turn during each talk the screens are 360x640, 640x360, 568x320, 320x568, 360x640
    // and 640x360.
    for (Vector2 size : {Vector2{360, 640}, Vector2{568, 320}, Vector2{360, 640}}) {
        Screen::Resize(static_cast<int>(size.x), static_cast<int>(size.y));
        auto played = Play({"dl-bag"});
        ASSERT_TRUE(RunUntil([] { return static_cast<bool>(Character::Tracker::TryGet("Walter")); }));
        // It is turned since the last talk, and during this one.
        for (Vector2 now : {size, Vector2{size.y, size.x}}) {
            Screen::Resize(static_cast<int>(now.x), static_cast<int>(now.y));
            Run(1);
            Look();
            auto& stage = Scenes::FindActive<portrait::CompetenceDialogPlayer>()->Host();
            auto walter = Character::Tracker::Get("Walter");
            // Compares two yes-or-no answers: at 640 by 360 Walter's x has to exceed the stage's
            // by more than 0.2, at 360 by 640 it must not.
            EXPECT_EQ(walter->Host().Position().x > stage.Position().x + 0.2f, now.x > now.y)
                << "the answers stand at the right";

            auto& page = Scenes::FindActive<portrait::VerticalMinigameHandlerPanel>()->CurrentQuestionPanel()->Host();
            const Rect picture = GetScreenRect(page.FindBelow<RawImage>()->Rect());
            // A point 0.2 above the head stands for the forehead. The camera gives its height as a
            // share of the picture, which is then turned into a place on the screen: with
            // picture.y = 200, a height of 400 and a share of 0.9 it lies at 560, still below an
            // upper edge at 640.
            const Vector3 forehead = walter->Head()->Position() + Vector3{0, 0.2f, 0};
            const float height = stage.Find("Eye")->GetComponent<Camera>()->WorldToViewport(forehead).y;
            EXPECT_LT(picture.y + picture.height * height, now.y);
        }
        ASSERT_TRUE(PlayUntil([&] { return !played.IsPending(); }, 2));
    }
    TakeLog();
}

TEST_F(QuizPagesTest, NobodyComesToATalkThatWasLeftMeanwhile) {
    EnterShop();
    auto isThere = [] { return static_cast<bool>(Character::Tracker::TryGet("Ingrid")); };
    MinigameManager::Play({"dl-carrots"}).MarkHandled();
    ASSERT_TRUE(RunUntil([&] { return isThere(); })) << "what they are made of is there from now on";
    // Leaves at moments from at once to a second later. The three seconds afterwards give whatever
    // is still under way the time to show up where it must not.
    for (double seconds : {0.0, 0.1, 0.2, 0.25, 0.3, 1.0}) {
        SCOPED_TRACE(seconds);
        MinigameManager::Play({"dl-carrots"}).MarkHandled();
        Run(seconds);
        Scenes::FindActive<portrait::VerticalMinigameHandlerPanel>()->ForceQuit();
        Run(3);
        EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
        EXPECT_FALSE(isThere());
        EXPECT_FALSE(Fader::IsFadedOut());
        EXPECT_FALSE(IsPageShown());
    }
    Look();
    TakeLog();
}

TEST_F(QuizPagesTest, ATalkInAPageIsWorthWhatItHasEarned) {
    EnterShop();
    answersWell = false;
    auto played = Play({"dl-tired"});
    ASSERT_TRUE(PlayUntil([&] { return !played.IsPending(); }, 2));
    ASSERT_EQ(quizzes.size(), 1u);
    // The talk was played to its end, but with the poorest answers, so the result that arrives is
    // 0.
    EXPECT_EQ(quizzes[0].second, 0);
    TakeLog();
}

TEST_F(QuizPagesTest, WhoTalksInAPageStaysInTheShop) {
    EnterShop();
    auto mia = Character::Tracker::Get("Mia");
    const Vector3 place = mia->Host().Position();
    const auto view = VirtualCameraManager::GetCurrentActiveVirtualCamera();
    auto played = Play({"dl-tired", "tf-fish-week"});
    ASSERT_TRUE(PlayUntil([&] { return choices.size() == 1; }, 1));
    Look();
    // While the page is open the name leads to another Mia, who stands on the page's stage.
    // Afterwards it has to lead back to the one in the shop, who must not have moved.
    auto another = Character::Tracker::Get("Mia");
    EXPECT_NE(another, mia);
    const Color normal{1, 0.95f, 0.89f, 1};
    EXPECT_EQ(another->Host().Root().Find("Lamps/Primary")->GetComponent<Light>()->GetColor(), normal);
    ASSERT_TRUE(PlayUntil([&] { return !played.IsPending(); }, 2));
    EXPECT_THAT(talks, testing::ElementsAre(91));
    EXPECT_EQ(quizzes.size(), 2u);
    Run(2);
    Look();
    EXPECT_EQ(Character::Tracker::Get("Mia"), mia);
    EXPECT_LT(Distance(mia->Host().Position(), place), 0.1f);
    EXPECT_EQ(VirtualCameraManager::GetCurrentActiveVirtualCamera(), view);

    auto brokenOff = Play({"dl-tired", "tf-fish-week"});
    // The choices of the first play are still in the list, so the count goes on from there instead
    // of starting at 1.
    ASSERT_TRUE(PlayUntil([&] { return choices.size() == 3; }, 1));
    Tap("Top/Leave");
    ASSERT_TRUE(PlayUntil([] { return Frame() == "MainMenu"; }, 1));
    Run(2);
    EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
    TakeLog();
}

}

}
