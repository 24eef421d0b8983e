/*
 * Answers surveys in their dialog and checks what reaches a demo server. The fixture signs a
 * learner in before each test, because the answers are read back from the requests that the server
 * has recorded. Tests play a series, go from question to question with GoOn, and then look at the
 * percents and at the events that were sent. Others skip or break off a survey, or call the
 * ranking panel directly with places beyond its ends.
 */
#include "engine/records/XmlConverter.h"
#include "engine/ui/Selectable.h"
#include "foundation/extensions/Rects.h"
#include "minigames/LongTexts.h"
#include "minigames/PageFinger.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/survey/SurveyMinigameOverlay.h"
#include "minigames/kinds/survey/SurveyPanels.h"
#include "services/backend/User.h"
#include "services/content/ServiceMonitor.h"

namespace merivo::portrait {

namespace {

struct SurveyPageTest : PortraitTest {
    SurveyPageTest() {
        // The order matters: the server's configuration has to be found before the service check
        // starts, and the sign-in waits until that check is done.
        Resources::AddFolder(server.ConfigFolder());
        ServiceMonitor::Initialize();
        while (!ServiceMonitor::HasCheckedContentServiceAvailability()) Step();
        auto signedIn = User::Initialize(server.SignIn("kari"));
        signedIn.MarkHandled();
        while (signedIn.IsPending()) Step();
        // Drops the requests of the set-up, so that a test sees only its own.
        server.ForgetRequests();
    }

    // Paths are relative to the dialog of the overlay.
    Ref<SceneObject> Dialog(const std::string& path) { return Part("SurveyOverlay/Room/Dialog/" + path); }
    bool IsAsking() { return Part("SurveyOverlay")->IsActiveInHierarchy(); }
    bool CanGoOn() { return Dialog("Buttons/Next/Button")->GetComponent<Selectable>()->TakesInput(); }
    void GoOn() {
        Look();
        // A failed assertion leaves only this method, not the test that called it.
        ASSERT_TRUE(CanGoOn());
        const Vector2 place = Middle(Dialog("Buttons/Next/Button")->Rect());
        // The button has to stand in the same place on each panel. On the first call there is no
        // earlier place, so it is compared with itself and passes.
        EXPECT_LT((place - lastPlace.value_or(place)).Length(), 1) << "a second tap would skip the questions";
        lastPlace = place;
        Click(place);
        Run(1.1); // or the next tap there would be meant for this one
    }
    template <class T>
    Ref<T> Shown() {
        return Dialog("Words/View/All")->FindBelow<T>();
    }
    /// What the server has got.
    std::vector<std::string> Answers() {
        std::vector<std::string> answers;
        // Requests go out and arrive while frames run, so some are let through before the list is
        // read.
        for (int i = 0; i < 50; i++) Step();
        for (auto& request : server.Requests()) {
            if (request["path"].get<std::string>().find("scheduleevent") == std::string::npos) continue;
            // The body is JSON inside a string and is parsed a second time. Events with another
            // name are passed over, and the data is returned as text.
            auto event = DemoServer::Json::parse(request["body"].get<std::string>());
            if (event["EventName"] == "PellamSurvey") answers.push_back(event["EventData"].dump());
        }
        return answers;
    }

    DemoServer server;
    std::optional<Vector2> lastPlace; ///< of the button that goes on
};

TEST_F(SurveyPageTest, AGroupGoesFromItsIntroToItsOutro) {
    PlaySeries({"sv-help", "sv-hardest", "sv-angry", "sv-tomorrow"});
    EXPECT_TRUE(Shown<SurveyIntroMinigamePanel>());
    GoOn();
    EXPECT_FALSE(CanGoOn()) << "nothing was chosen";
    auto answers = Shown<SurveyMultipleChoiceMinigamePanel>()->Host().FindAllBelow<SurveyMinigameRadioButton>();
    ASSERT_EQ(answers.size(), 4u);
    Click(answers[0]->Host().Rect());
    // The second choice replaces the first, so only the id of answers[1] may be sent.
    Click(answers[1]->Host().Rect());
    GoOn();
    auto rows = Shown<RankList>()->Buttons();
    // Remembered before the drag. The row goes from the last place to the first, so this id must
    // come right after the opening bracket of what is sent.
    const std::string dragged = rows[3]->Answer()->AnswerResourceId();
    QuizTest::Drag(rows[3], Middle(rows[0]));
    Run(0.5);
    GoOn();
    EXPECT_FALSE(CanGoOn());
    auto handle =
        Dialog("Words/View/All")->FindBelow<SurveySliderMinigamePanel>()->Host().Find("Way/Slider/Way/Handle");
    // A tap on the handle that doesn't move it is enough to count as an answer.
    Click(handle->Rect());
    EXPECT_TRUE(CanGoOn()) << "the middle is an opinion too";
    // Moves the handle from the middle to somewhat above 0.7, which is checked below by the first
    // digits only.
    QuizTest::Drag(handle->Rect(), Middle(handle->Rect()) + Vector2{80, 0});
    GoOn();
    Click(Shown<SurveyFreeTextMinigamePanel>()->Host().Find("Field")->Rect());
    keys.Type("Listen \xE2\x80\x93 twice");
    Step();
    GoOn();
    EXPECT_TRUE(Shown<SurveyOutroMinigamePanel>());
    EXPECT_FALSE(Dialog("Buttons/Skip/PlainButton")->IsActive()) << "there is nothing left to skip";
    // The last answer has been given, but the series goes on until the closing panel is left too.
    EXPECT_FALSE(IsOver());
    GoOn();
    EXPECT_EQ(Percents(), (std::vector<float>{100, 100, 100, 100}));
    EXPECT_FALSE(IsAsking());

    const auto sent = Answers();
    ASSERT_EQ(sent.size(), 4u);
    auto help = Minigame::Elements::Get<SurveyMultipleChoiceMinigame>("sv-help");
    // Compares the whole text, so the order of the two keys matters as well.
    EXPECT_EQ(sent[0], R"({"MinigameResourceId":"sv-help","Answer":[")" + help->answers[1]->resourceId + R"("]})");
    EXPECT_EQ(sent[1].find("\"" + dragged + "\""), sent[1].find('[') + 1) << sent[1];
    EXPECT_NE(sent[2].find("\"0.7"), std::string::npos) << sent[2];
    EXPECT_NE(sent[3].find("Listen"), std::string::npos) << sent[3];
    EXPECT_TRUE(help->HasSpawnedOnlyOnce());
}

TEST_F(SurveyPageTest, AScriptedLearnerHasAnOpinionToo) {
    PortraitHand hand{*this};
    PageFinger finger(hand, true);
    PlaySeries({"sv-help", "sv-hardest", "sv-angry", "sv-tomorrow"});
    // At most 100 turns of half a second, so a page that the finger can't get past makes the test
    // fail instead of run on.
    for (int i = 0; i < 100 && !IsOver(); i++) {
        finger.Play(*host);
        Run(0.5);
    }
    EXPECT_TRUE(IsOver());
    EXPECT_EQ(Answers().size(), 4u);
}

TEST_F(SurveyPageTest, WhoSkipsTheQuestionsSkipsTheWholeGroup) {
    PlaySeries({"sv-hardest", "sv-angry", "sv-help", "tf-unknown"});
    GoOn();
    // Only the first question has been reached. The other two surveys are skipped with it, and the
    // series goes on with the element behind them.
    Click(Dialog("Buttons/Skip/PlainButton")->Rect());
    Run(2.5);
    Look();
    EXPECT_FALSE(IsAsking());
    ASSERT_TRUE(Page());
    EXPECT_EQ(Page()->Minigame(), Minigame::Elements::Get("tf-unknown"));
    Tap("Answers/True");
    Continue();
    // The three that were skipped still count as played, which makes four with the last one. None
    // of them may have sent an answer.
    EXPECT_EQ(Percents().size(), 4u);
    EXPECT_TRUE(Answers().empty());
}

TEST_F(SurveyPageTest, LongWordsAndSmallScreensLeaveTheButtonsAndTheScoreInSight) {
    for (auto [question, answer] : longtexts::Longest)
        for (auto [kind, width, height] : {std::tuple("SurveyMultipleChoiceMinigame", 360, 480),
                                           {"SurveyRankingMinigame", 360, 480},
                                           {"SurveyRankingMinigame", 740, 360}}) {
            // Resized before the element is played, so the dialog is laid out for this size from
            // the start.
            Screen::Resize(width, height, 1);
            auto container = XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer><Elements>" +
                                                                          longtexts::Element(kind, question, answer) +
                                                                          "</Elements></MinigameContainer>");
            PlayElements({container->elements.at(0)});
            Look();
            const Rect dialog = GetScreenRect(*Part("SurveyOverlay/Room/Dialog")->Rect());
            constexpr float belowTheScore = 0.89f;
            // Heights count from the bottom, so the upper limit keeps the score free: at a height
            // of 480 the dialog must end at 427, at 360 at 320.
            EXPECT_TRUE(dialog.Min().y >= 0 && dialog.Max().y <= belowTheScore * static_cast<float>(height)) << kind;
            for (auto& text : Part("SurveyOverlay")->FindAllBelow<TextGraphic>())
                EXPECT_FALSE(text->GetLayout().IsOverflowing()) << kind << " " << text->Host().Path();
            EventBus::Publish(New<MinigameQuitMessage>());
            Run(0.5);
        }
}

TEST_F(SurveyPageTest, ARankingCanBeTheFirstThingThatIsAsked) {
    LoadQuizzes();
    auto ranking = Minigame::Elements::Get<SurveyRankingMinigame>("sv-hardest");
    // Changed on the loaded element before it is played, as the panel to start with depends on it.
    ranking->hasIntro = false;
    PlayElements({ranking});
    ASSERT_TRUE(Shown<RankList>());
    EXPECT_EQ(Shown<RankList>()->Buttons().size(), 4u);
    // Works without a drag: the order in which the rows appear is already an answer, unlike a
    // choice or a slider that nobody has touched.
    GoOn();
    EXPECT_EQ(Answers().size(), 1u);
}

TEST_F(SurveyPageTest, RowsMoveToTheEndWhenTheirPlaceIsBeyondIt) {
    PlaySeries({"sv-hardest"});
    GoOn();
    auto panel = Shown<SurveyRankingMinigamePanel>();
    // Builds the rows anew, so they have to be read from the list after this call and not before.
    panel->CreateElements(2);
    auto rows = Shown<RankList>()->Buttons();
    // Only the places 0 and 1 exist, so the row goes to 1 instead of 5 and the other one moves up.
    panel->MoveButtons(0, 5);
    EXPECT_EQ(Shown<RankList>()->Buttons(), (std::vector{rows[1], rows[0]}));
    EXPECT_EQ(rows[0]->Index(), 1);
    // Heights beyond either end give the nearest row: far above the first, far below the last.
    EXPECT_EQ(panel->GetIndexOfY(1000), 0);
    EXPECT_EQ(panel->GetIndexOfY(-1000), 1);
    panel->CreateElements(1);
    EXPECT_EQ(panel->GetIndexOfY(102.5f), 0);
    // The height asked for last matches no place, so it falls back to 0 and logs this. It is the
    // only line, so the calls before it were answered without a complaint.
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("Unable to determine position")));
}

TEST_F(SurveyPageTest, NothingIsLeftOfASurveyThatWasBrokenOff) {
    PlaySeries({"sv-help", "sv-angry"});
    // Quits while the first survey is still open. The next series must start with its own
    // question, not with something kept from here.
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(0.5);
    EXPECT_FALSE(IsAsking());
    PlaySeries({"sv-angry"});
    EXPECT_TRUE(Shown<SurveySliderMinigamePanel>()) << "it has no intro";
    Click(Dialog("Buttons/Skip/PlainButton")->Rect());
    Run(1);
    // A survey that is skipped gives full marks.
    EXPECT_EQ(Percents(), std::vector{100.0f});
}

}

}
