/*
 * Opens links to scenarios, talks and quizzes in an app signed in to a demo server, and checks
 * where the learner ends up. SignIn brings the app to a ready menu, Open raises the platform's
 * link event and returns at once, and SeesScenario, Hears, Told and IsBackInTheMenu run frames
 * until the outcome shows or time runs out. The server's list of requests tells which runs were
 * reported, and Publish or server.Write changes content between two links. The setting
 * bringNewContent separates authors from learners; the fixture switches it on, and tests about
 * learners switch it off.
 */
#include <fstream>

#include "ShellTest.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/shell/UiEvent.h"
#include "app/shell/client/PlayTime.h"
#include "app/shell/overlays/PopupPanel.h"
#include "app/shell/overlays/TutorialViewManager.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "engine/device/AppLinks.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "flow/nodes/Location.h"
#include "foundation/events/Requests.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "npc/characters/Character.h"
#include "services/backend/DataStore.h"
#include "services/config/Deeplink.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/ResourceProvider.h"
#include "services/content/VersionHandler.h"
#include "ui/components/LoadingScreen.h"

namespace merivo {

namespace {

/// An author who looks at what was just written, and answers each question of a quiz at once.
struct ContentLinkTest : ShellTest {
    DemoServer server;
    // Counts the quiz elements answered by the fixture; a test that wants a fresh count sets it
    // back itself.
    int quizzes = 0;

    ContentLinkTest() {
        Resources::AddFolder(server.ConfigFolder());
        Settings::Get<DeveloperSettings>().bringNewContent = true;
        Clock::SetRealTime([] { return 1000; }); // the app's patience with a slow server doesn't end
        using Quiz = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
        EventBus::Subscribe<Quiz>([this](Quiz& message) {
            // Talks are left unhandled, so that the app's own player takes them and Hears can find
            // them.
            if (As<DialogueMinigameElement>(message.Input())) return;
            // The request is claimed first and completed in the same call with 100 percent, so a
            // quiz runs through without waiting for input.
            message.HandlingRequest();
            message.Complete(New<MinigameElementResult>(nullptr, message.Input(), 100, false));
            quizzes++;
        });
    }
    // Ends with the menu ready, which Open relies on in these tests. Settings such as the content
    // server or bringNewContent are set before this call where a test needs them. A failed ASSERT
    // leaves this function but not the test that called it.
    void SignIn() {
        Scenes::Load("Language");
        Step();
        auto signedIn = User::Initialize(server.SignIn("kari"));
        ASSERT_TRUE(RunUntil([&] { return signedIn.IsResolved(); }));
        auto content = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn); // as the way to the menu waits for it
        ASSERT_TRUE(RunUntil([&] { return content.IsResolved(); }));
        // Set before Boot loads, so that the menu starts as it does for somebody who has been
        // through the tutorial.
        LocalPlayerSettings::SetHasSeenTutorial(true);
        Scenes::Load("Boot");
        ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
    }
    static std::string Frame() { return Storyboard::Instance()->CurrentFrame()->Name(); }
    static void Open(const std::string& content) { AppLinks::Activated().Invoke("acme-demo://open?" + content); }
    // Compares the name and not the id, because that is what Publish changes: it tells a newly
    // fetched scenario from an older copy. There may be no module while one run gives way to the
    // next, hence the check for null.
    bool SeesScenario(std::string_view name) {
        return RunUntil([&] {
            auto run = ModuleManager::CurrentModule();
            return run && run->Scenario()->GetName() == name && !LoadingScreen::IsShown();
        });
    }
    bool Hears(int dialog) {
        return RunUntil([&] {
            auto& heard = DialogManager::Instance()->Controller()->GetDialogContext();
            return heard && heard->GetDialog()->id == dialog && !LoadingScreen::IsShown();
        });
    }
    /// Names the first scenario anew.
    void Publish(const std::string& name) {
        // Reads the demo product afresh on each call and not what was published last, so "First
        // day" is still found at the third call. Were it missing, find would give npos and replace
        // would throw.
        std::ifstream file(DemoServer::DemoProduct() / "content/Scenarios.xml");
        std::string text(std::istreambuf_iterator<char>(file), {});
        // 9 is the length of "First day"; the new name may be longer or shorter. The first
        // occurrence alone is renamed.
        text.replace(text.find("First day"), 9, name);
        server.Write("content/Scenarios.xml", text);
    }
    bool IsBackInTheMenu() {
        return RunUntil([] { return Frame() == "MainMenu" && IsMenuReady(); });
    }
    /// What the learner is told or asked.
    Ref<PopupPanel> Told() {
        // Stays null if no popup becomes active in time, so a caller who uses the result has to
        // check it. With several active popups the last one found is returned.
        Ref<PopupPanel> told;
        RunUntil([&] {
            for (auto& popup : Scenes::FindAllActive<PopupPanel>())
                if (popup->IsActive()) told = popup;
            return told != nullptr;
        });
        return told;
    }
    // Looks at the requests since the last ForgetRequests, so a test that has already played a
    // counting run must forget them first.
    size_t CountRuns() {
        return std::ranges::count_if(server.Requests(), [](auto& request) {
            return request["method"] == "POST" && request["path"].template get<std::string>().ends_with("playthroughs");
        });
    }
};

TEST_F(ContentLinkTest, LeadsPastTheMenuToWhatWasPublishedLast) {
    SignIn();
    Publish("Another day");
    Open("scenario=intro");
    ASSERT_TRUE(SeesScenario("Another day"));
    EXPECT_EQ(Frame(), "Scenario");

    ModuleManager::ExitToMainMenu(true, 0);
    ASSERT_TRUE(IsBackInTheMenu());
    // Also while the app waits for the list of an earlier moment.
    server.Fail({.path = "*/Versions.xml", .times = 1, .delay = 0.3});
    VersionHandler::FetchServerVersions();
    // Gives the request for the list time to get under way before the next name is published, so
    // the list being waited for is older than the content the link has to show.
    for (int i = 0; i < 5; i++) {
        Step();
        DemoServer::LetAllCatchUp();
    }
    Publish("A third day");
    Open("scenario=intro");
    ASSERT_TRUE(SeesScenario("A third day"));

    Publish("A fourth day");
    server.ForgetRequests();
    // A restart keeps the content of the running scenario: "A fourth day" is already on the
    // server, yet "A third day" must come again. The requests were forgotten just before, so the
    // check below sees those of the restart alone.
    ModuleManager::RestartCurrentModule();
    Run(1);
    ASSERT_TRUE(SeesScenario("A third day"));
    EXPECT_TRUE(std::ranges::none_of(server.Requests(), [](auto& request) {
        return request["path"].template get<std::string>().ends_with("Versions.xml");
    })) << "who plays again doesn't wait for the content server";

    // A run that counts isn't left without a question.
    Open("talk=12");
    Run(1);
    EXPECT_EQ(ModuleManager::CurrentModule()->Scenario()->GetName(), "A third day");
    // Leaving the run settles the open question, and the link that has waited leads on to talk 12
    // instead of staying in the menu.
    ModuleManager::ExitToMainMenu(true, 0);
    ASSERT_TRUE(Hears(12));
    EXPECT_TRUE(Character::Tracker::TryGet("Mia"));
    // The scenario played before was a run that counts; without this its report could turn up in
    // CountRuns below.
    server.ForgetRequests();

    Open("talk=14"); // a try doesn't count, and the backend never hears of it
    ASSERT_TRUE(Hears(14));
    Run(2);
    EXPECT_EQ(CountRuns(), 0u);
    auto tips = Scenes::FindActive<DialogueFeedbackPanel>();
    tips->ShowFeedback("Ask first");
    // The canvas with the higher sorting order is drawn on top, so the tips need a higher one than
    // the page of the talk.
    EXPECT_GT(tips->Host().FindAbove<Canvas>()->SortingOrder(),
              Scenes::FindActive<portrait::VerticalMinigameHandlerPanel>()->Host().FindAbove<Canvas>()->SortingOrder())
        << "the page of the talk hides what one is told";

    Open("scenario=fish"); // which is locked
    EXPECT_TRUE(Told());
    EXPECT_TRUE(IsBackInTheMenu());
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("'fish' is locked.")));
}

TEST_F(ContentLinkTest, WhoStaysInARunComesToTheMenuWhenItIsOver) {
    SignIn();
    Open("scenario=intro");
    ASSERT_TRUE(SeesScenario("First day"));
    Open("talk=12");
    auto question = Told();
    ASSERT_TRUE(question);
    // Declining drops the link for good: the exit that follows must end in the menu and not in
    // talk 12, and Deeplink must hold nothing that a later start could follow.
    question->DeclineButtonClicked();
    Run(1);
    ModuleManager::ExitToMainMenu(true, 0);
    EXPECT_TRUE(IsBackInTheMenu());
    EXPECT_FALSE(Deeplink::LeadsToContent());
    LogsOnly(FlowLines);
}

TEST_F(ContentLinkTest, NoLinkLeadsIntoAClosedShop) {
    SignIn();
    // The budget of zero has to be in the settings before the tracker is added, so that the
    // tracker finds the play time used up from its first frame.
    Settings::OnSettingsDownloaded(SettingsDocument({{"TotalPlayTime", 0}}));
    Object("Budget")->AddComponent<PlayTimeTracker>();
    Step();
    Open("scenario=intro");
    EXPECT_TRUE(Told());
    EXPECT_TRUE(RunUntil([] { return Frame() == "MainMenu" && !LoadingScreen::IsShown(); }));
    EXPECT_EQ(CountRuns(), 0u);
}

TEST_F(ContentLinkTest, ALinkForAnotherLearnerPlaysForNobody) {
    SignIn();
    // Signed in as "kari", but the token belongs to "olah", so the link is refused with a popup
    // and no run is reported.
    Open("scenario=intro&access=" + server.SignIn("olah"));
    EXPECT_TRUE(Told());
    EXPECT_TRUE(IsBackInTheMenu());
    EXPECT_THAT(TakeLog(), testing::Contains("The link can't be followed: it is for another learner."));
    EXPECT_EQ(CountRuns(), 0u);
    // Signing in at the server again yields a new token for the learner who is already in the app.
    // The link has to be judged by whom the token belongs to, not by comparing tokens.
    Open("scenario=intro&access=" + server.SignIn("kari"));
    EXPECT_TRUE(SeesScenario("First day")) << "another token of the same learner";
    LogsOnly(FlowLines);
}

TEST_F(ContentLinkTest, WhoOpensALockedScenarioAsATesterEarnsNothingInIt) {
    // Chosen before SignIn, so that content and user come from the test server. There the locked
    // "fish" opens, which the first test sees refused.
    DataStore::SetServer(ContentServer::Test);
    SignIn();
    Open("scenario=fish");
    ASSERT_TRUE(SeesScenario("Friday at the fish counter"));
    // Held here because the module is over by the time the player data is checked.
    const auto fish = ModuleManager::CurrentModule()->Scenario();
    ModuleManager::ExitToSummary();
    Run(1);
    EXPECT_EQ(CountRuns(), 0u);
    EXPECT_FALSE(fish->playerData.HasPlayed());
    TakeLog();
}

TEST_F(ContentLinkTest, WhoFollowsALinkOutOfAScenarioMeetsItsPeopleAgain) {
    Settings::Get<DeveloperSettings>().bringNewContent = false; // a learner, who waits for nothing
    SignIn();
    Open("scenario=intro");
    ASSERT_TRUE(SeesScenario("First day"));
    const auto first = ModuleManager::CurrentModule();
    Open("scenario=intro");
    ModuleManager::ExitToMainMenu(true, 0); // as the question is answered
    // Both runs carry the name "First day", so SeesScenario alone would be content with the old
    // one. This wait also ends when there is no module at all, which is why SeesScenario still
    // follows.
    ASSERT_TRUE(RunUntil([&] { return ModuleManager::CurrentModule() != first; }));
    ASSERT_TRUE(SeesScenario("First day"));
    Run(1);
    // The people of the first run leave with it, so being found here means that the second run has
    // brought them anew.
    for (auto name : {"Grace", "Mia", "Jonas"}) EXPECT_TRUE(Character::Tracker::TryGet(name)) << name;
    LogsOnly(FlowLines);
}

TEST_F(ContentLinkTest, NothingOfTheMenuStaysOverTheScenario) {
    SignIn();
    EventBus::Publish(New<UiEvent::ShowGameSettings>());
    Run(1);
    // Popups are overlays too, but they may ask or tell something at this point, so they don't
    // count as part of the menu.
    auto isOpen = [](auto& overlay) { return overlay->IsActive() && !As<PopupPanel>(overlay); };
    // Without this the check at the end would also pass if the settings had never opened.
    ASSERT_TRUE(std::ranges::any_of(Scenes::FindAllActive<OverlayPanel>(), isOpen));
    auto tutorial = Scenes::FindActive<TutorialViewManager>();
    tutorial->Show();
    Run(1);
    Open("scenario=intro");
    ASSERT_TRUE(SeesScenario("First day"));
    Run(1);
    EXPECT_FALSE(std::ranges::any_of(Scenes::FindAllActive<OverlayPanel>(), isOpen));
    EXPECT_FALSE(tutorial->GetComponent<XuiShowable>()->IsShown());
    LogsOnly(FlowLines);
}

TEST_F(ContentLinkTest, AuthorsSeeAtOnceWhereTheyHavePutAPlace) {
    DataStore::SetServer(ContentServer::Test);
    SignIn();
    Open("talk=12");
    ASSERT_TRUE(Hears(12));
    EXPECT_LT(Location::Resolve("Start")->Host().Position().x, 50);
    // Replaces the scene on the server while talk 12 is still open. The next link has to fetch it
    // and move "Start" from below 50 to exactly 50.
    server.Write("content/Scenes/Grocery.bundle",
                 R"({"name": "Grocery", "scene": {"path": "Scenes/Grocery", "objects": [
        {"name": "Start", "position": [50, 0, 0], "components": ["Location"]}]}})");
    Open("talk=14");
    ASSERT_TRUE(Hears(14));
    EXPECT_EQ(Location::Resolve("Start")->Host().Position().x, 50);
    TakeLog(); // nobody can stand or walk there
}

TEST_F(ContentLinkTest, ALinkNeedNotWaitForTheOneBefore) {
    DataStore::SetServer(ContentServer::Test);
    SignIn();
    TakeLog();
    int talks = 0;
    EventBus::Subscribe<ModuleEvent::Started>(
        [&](const ModuleEvent::Started& run) { talks += run.Scenario()->IsPart(); });
    // The first link has reached its scenario and no talk has replaced it yet. The order matters:
    // the module is looked at once the frame is "Scenario".
    auto isOnTheWay = [] { return Frame() == "Scenario" && !ModuleManager::CurrentModule()->Scenario()->IsPart(); };
    // A negative number counts steps from the first link itself: -20 skips the wait and steps 20
    // frames. Zero or more waits until the scenario is on its way first, so 3 means three frames
    // after that. Thus the second link meets the first at different stages of loading.
    for (int frames : {-20, 0, 1, 2, 3, 5}) { // since the first one came, or leads to its scenario
        SCOPED_TRACE(frames);
        talks = 0;
        Open("scenario=intro");
        if (frames >= 0) {
            ASSERT_TRUE(RunUntil(isOnTheWay));
        }
        for (int i = 0; i < std::abs(frames); i++) Step();
        Open("talk=14");
        ASSERT_TRUE(Hears(14));
        // Hears alone would miss a talk that was started twice; the subscription adds one for each
        // started run that is a part.
        EXPECT_EQ(talks, 1);
    }
    EXPECT_THAT(TakeLog(), testing::Not(testing::Contains("Current module was not set!")));
    Open("talk=777");
    EXPECT_TRUE(IsBackInTheMenu());
    // The log was emptied just before, so this message must be the sole line that the unknown talk
    // leaves.
    EXPECT_THAT(TakeLog(), testing::ElementsAre("There is no such talk or quiz."));
}

TEST_F(ContentLinkTest, AuthorsSeeAQuizAgainAndAgain) {
    SignIn();
    Open("quiz=hs-hazards");
    // Without a finger lifted, the quiz starts over after its result; a count of three shows that
    // it goes on.
    ASSERT_TRUE(RunUntil([&] { return quizzes == 3; }));
    EXPECT_EQ(Frame(), "Scenario");
    // Between two rounds there may be no module to leave, so this waits for one before the exit.
    ASSERT_TRUE(RunUntil([&] { return ModuleManager::CurrentModule() && !LoadingScreen::IsShown(); }));
    ModuleManager::ExitToMainMenu(true, 0);
    EXPECT_TRUE(IsBackInTheMenu());

    Settings::Get<DeveloperSettings>().bringNewContent = false;
    quizzes = 0;
    Open("quiz=hs-hazards");
    ASSERT_TRUE(RunUntil([&] { return quizzes == 1; }));
    EXPECT_TRUE(IsBackInTheMenu()) << "learners came for it once";
    EXPECT_EQ(quizzes, 1);
}

}

}
