/*
 * Plays the app's shell as a learner does, from signing in through menu, scenario and summary and
 * back, with a demo server that can be told to fail, delay or change its content. SignIn brings a
 * test to a ready menu; what the server shall do differently while the menu loads has to be set
 * before it. Tests then tap scene objects by their paths, wait with RunUntil for things that take
 * their own time, and read texts and visibility from the same paths. Many end by accounting for
 * the log, with LogsOnly for expected lines or TakeLog to empty it. Further fixtures repeat this
 * on other screen sizes, and two tests do without the server.
 */
#include "ShellTest.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/shell/UiEvent.h"
#include "app/shell/client/Blockout.h"
#include "app/shell/client/TeamScreen.h"
#include "app/shell/menu/Frames.h"
#include "app/shell/menu/Leaderboards.h"
#include "app/shell/menu/MainMenu.h"
#include "app/shell/menu/ScenarioView.h"
#include "app/shell/menu/SummaryPanel.h"
#include "app/shell/overlays/TutorialViewManager.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "app/shell/settings/ServerPlayerSettings.h"
#include "binding/scene/Storyboard.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/particles/Particles.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Rects.h"
#include "minigames/framework/wiki/Wiki.h"
#include "model/notifications/Notification.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/DataStore.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/backend/OnlineVariablesClient.h"
#include "services/backend/Playthrough.h"
#include "services/config/App.h"
#include "services/config/Settings.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"
#include "support/ScriptedWeb.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiShowable.h"
#include "world/audio/AudioManager.h"
#include "world/player/Player.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

/// The app of a learner who is signed in, with the demo server beside it.
struct MenuTest : ShellTest {
    DemoServer server;
    // The default is an upright phone, and fixed positions such as 360 minus a corner or a tap at
    // 180, 600 count on that size. The folder can be added only here, since the server is a member
    // and comes after the base class.
    explicit MenuTest(int width = 360, int height = 640) : ShellTest(width, height) {
        Resources::AddFolder(server.ConfigFolder());
    }
    // Goes through the sign-in by hand and then loads Boot, which leads to the menu. A failed
    // assertion leaves this method only, so the test itself goes on. Tests that pass false get the
    // tutorial on top of the menu.
    void SignIn(bool hasBeenHere = true) {
        Scenes::Load("Language"); // whatever comes first
        Step();
        auto signedIn = User::Initialize(server.SignIn("kari"));
        ASSERT_TRUE(RunUntil([&] { return signedIn.IsResolved(); }));
        auto content = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn); // as the way to the menu waits for it
        ASSERT_TRUE(RunUntil([&] { return content.IsResolved(); }));
        // This has to be set before Boot is loaded, because the tutorial opens by itself for
        // whoever hasn't seen it.
        if (hasBeenHere) LocalPlayerSettings::SetHasSeenTutorial(true);
        Scenes::Load("Boot");
        ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
        Run(0.5);
    }

    // Gives the first match below a root called Ui and throws if there is none, so callers can use
    // the result without a check. That also means that a path which may be missing has to be
    // tested in another way first, as isGreeted does below.
    static Ref<SceneObject> Ui(const std::string& path) {
        for (auto& root : Scenes::Find("MainScene")->RootObjects())
            if (root->Name() == "Ui")
                if (auto found = root->Find(path)) return found;
        throw InvalidOperationException("There is no " + path);
    }
    static std::string TextOf(const std::string& path) { return Ui(path)->GetComponent<TextGraphic>()->GetText(); }
    static bool IsShown(const std::string& path) { return Ui(path)->GetComponent<XuiShowable>()->IsShown(); }
    // More than a second passes before this returns. Tests that look at what happens sooner press
    // and release the pointer themselves.
    void Tap(const std::string& path) {
        pointer.Press(Ui(path)->GetComponent<UiRect>());
        Step();
        pointer.Release();
        Run(1.1); // to read what has come
    }
    static std::string Frame() { return Storyboard::Instance()->CurrentFrame()->Name(); }

    // Leads to the card of "First day", the scenario whose token is intro. The tests rely on both
    // names meaning the same one.
    static constexpr const char* FirstCard = "Menu/Area/MainMenu/Scenarios/Cards/Row/ScenarioCard";
};

TEST_F(MenuTest, ACardLeadsThroughARunAndBack) {
    SignIn();
    EXPECT_EQ(TextOf(std::string(FirstCard) + "/Words/Name"), "First day");
    auto isMusicOn = [] { return AudioManager::Instance()->IsPlayingMusic(); };
    EXPECT_TRUE(RunUntil(isMusicOn));
    Look();
    Tap(FirstCard);
    // The first tap takes the permission to click away, so a second one can't select another run
    // while this one loads.
    EXPECT_FALSE(ScenarioView::CanBeClicked()) << "one tap, one run";
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    EXPECT_TRUE(RunUntil(std::not_fn(isMusicOn)));
    Run(1);
    // Set before the summary opens, which is to show this number of stars in its text about
    // certification.
    ScenarioData::Data()->GetScenario("intro")->overrideStarsToCertify = 3;
    ModuleManager::ExitToSummary();
    Run(1);
    EXPECT_TRUE(IsShown("Menu/Area/SummaryPanel"));
    EXPECT_EQ(TextOf("Menu/Area/SummaryPanel/Card/Name"), "First day");
    EXPECT_EQ(TextOf("Menu/Area/SummaryPanel/Card/GetCertified/Plate/Text"), "Stars that make you certified: 3");
    Look();
    // The click is invoked on the button itself, so it doesn't depend on where the button lies on
    // the screen.
    Ui("Menu/Area/SummaryPanel/Card/More/Feedback/Words/Read")->GetComponent<Button>()->Clicked().Invoke();
    Run(0.6);
    EXPECT_EQ(Ui("Overlays/Wiki/Sheet/View/Scroll/Articles")->Children().size(), 7u)
        << "two belong to other scenarios, but to quizzes of this one";
    Look();
    Tap("Overlays/Wiki/Sheet/Head/Close");

    Tap("Menu/Area/SummaryPanel/Foot/Menu");
    ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
    EXPECT_EQ(Frame(), "MainMenu");
    EXPECT_FALSE(ModuleManager::CurrentModule());
    EXPECT_FALSE(IsShown("Menu/Area/SummaryPanel"));
    LogsOnly(FlowLines);
}

TEST_F(MenuTest, ASummaryNeverShowsThePointsOfAnotherRun) {
    SignIn();
    Tap(FirstCard);
    auto points = [] { return std::stoi(TextOf("Menu/Area/SummaryPanel/Card/Score/Points")); };
    // The higher score comes first on purpose. If the 400 of the first run were still shown when
    // the second summary opens, the check against 100 would notice it.
    for (int score : {400, 100}) {
        ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario" && !LoadingScreen::IsShown(); }));
        ModuleManager::ExitToSummary();
        SummaryPanel::Initialize(ModuleManager::CurrentModule(), score, 1);
        // The points may count up, so the lambda is asked again and again: at no time may they be
        // above the score, and in the end they have to reach it.
        EXPECT_TRUE(RunUntil([&] {
            EXPECT_LE(points(), score);
            return points() == score;
        }));
        Run(1);
        // This also starts the run for the next round, whose wait at the top of the loop depends
        // on it.
        Tap("Menu/Area/SummaryPanel/Foot/Replay");
    }
    LogsOnly(FlowLines);
}

TEST_F(MenuTest, ASummaryGivesTheStarsOneAfterTheOther) {
    SignIn();
    Tap(FirstCard);
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario" && !LoadingScreen::IsShown(); }));
    // Nine tenths of the highest score give four stars and the certificate, but not the fifth
    // star. Multiplying first matters with whole numbers, as 9 / 10 alone would be 0.
    ScoreManager::SetScore(ScenarioData::Data()->GetScenario("intro")->maxScore * 9 / 10);
    ModuleManager::ExitToSummary();
    const std::string card = "Menu/Area/SummaryPanel/Card/";
    auto size = [&](const std::string& part) { return Ui(card + part)->LocalScale().x; };
    std::vector<std::string> order,
        parts{"Stars/Star1/Lit", "Stars/Star2/Lit", "Stars/Star3/Lit", "Stars/Star4/Lit", "Badges/Certified/Plate"};
    Step();
    for (auto& part : parts) EXPECT_EQ(size(part), 0) << part;
    // A hundred steps of 0.02 make two seconds. A part is noted in the first frame in which its
    // scale is above 0, and once only, so the list tells in which order they began to appear.
    for (int i = 0; i < 100; i++) {
        Step(0.02);
        for (auto& part : parts)
            if (size(part) > 0 && std::ranges::find(order, part) == order.end()) order.push_back(part);
    }
    EXPECT_EQ(order, parts);
    for (auto& part : parts) EXPECT_EQ(size(part), 1) << part;
    EXPECT_FALSE(Ui(card + "Stars/Star5/Lit")->IsActive());
    LogsOnly(FlowLines);
}

TEST_F(MenuTest, WhatARunNeedsLaterComesAtItsBeginning) {
    SignIn();
    Tap(FirstCard);
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario" && !LoadingScreen::IsShown(); }));
    // Neither has been asked for by the test, which only waits until both are found for the
    // learner's language.
    for (auto* name : {"D15F1", "hazard"}) // somebody's voice, and a picture of a quiz
        EXPECT_TRUE(RunUntil([&] { return bool(VersionHandler::FindFile(name, App::State::Language())); })) << name;
    TakeLog(); // of the flow
}

TEST_F(MenuTest, WhoHasNoNetworkHearsThatPointsAreKept) {
    SignIn();
    const std::string who = "Menu/Area/MainMenu/Scenarios/Me/Who/";
    EXPECT_FALSE(Ui(who + "Notice")->IsActive());
    server.Stop();
    EXPECT_TRUE(HurryUntil([&] { return Ui(who + "Notice")->IsActive(); }));
    EXPECT_FALSE(Ui(who + "Department")->IsActive());
    Look();

    // A folder takes the name under which the playthrough would be written, so writing fails as it
    // would on a full device. The learner is then asked to leave the app open, since the points
    // exist in memory only.
    const std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json.new";
    std::filesystem::create_directories(file); // nothing can be written beside the file
    Playthrough::Start("intro")->Finish({});
    Step();
    EXPECT_THAT(TextOf(who + "Notice"), testing::HasSubstr("leave the app open"));
    Look();
    // With the folder gone the points can be written, and the text has to change although the
    // server is still stopped.
    std::filesystem::remove(file);
    EXPECT_TRUE(HurryUntil([&] { return TextOf(who + "Notice").find("Go on playing") != std::string::npos; }));
    server.Start();
    EXPECT_TRUE(HurryUntil([&] { return !Ui(who + "Notice")->IsActive(); }));
    TakeLog(); // of what couldn't be had
}

TEST_F(MenuTest, CardsTellWhoHasNoTimeLeftWhyTheyStayClosed) {
    // The settings are read on the way to the menu, so they have to be in place before SignIn.
    server.Write("content/Settings.xml", SettingsDocument({{"TotalPlayTime", 60}}));
    SignIn();
    const std::string popup = "Overlays/Popups/Popup";
    Tap(popup + "/Dialog/Answers/Accept");
    // Stands in for the place of a run: a transient scene that is active while the run ends, with
    // the loading screen over it.
    auto place = SceneController::LoadTransient("Grocery", true);
    ASSERT_TRUE(RunUntil([&] { return place.IsResolved(); }));
    SceneController::SetActive("Grocery");
    LoadingScreen::Show();
    // The message about the time is called up while the shop is still the active scene. Unloading
    // that scene afterwards must not take the message along.
    EventBus::Publish(New<ModuleEvent::Ended>(ScenarioData::Data()->scenarios.front(), 60, true));
    auto left = SceneController::UnloadAllTransient();
    ASSERT_TRUE(RunUntil([&] { return left.IsResolved(); }));
    LoadingScreen::Hide();
    ASSERT_TRUE(RunUntil([&] { return IsShown(popup); })) << "the message doesn't go with the place of the run";
    EXPECT_FALSE(ScenarioView::CanBeClicked());
    Run(1.1);
    Tap(popup + "/Dialog/Answers/Accept");
    EXPECT_FALSE(IsShown(popup));
    // The card opens the same message again instead of a run, which is why the frame is still that
    // of the menu.
    Tap(FirstCard);
    EXPECT_TRUE(IsShown(popup));
    EXPECT_EQ(Frame(), "MainMenu");
}

TEST_F(MenuTest, NoScenarioStartsWhileTheShopIsClosed) {
    // The closed time begins an hour before midnight on Monday and lasts 170 hours, so it ends at
    // hour 169. A week has 168, so there is no moment outside it, whenever the test runs.
    server.Write("content/Settings.xml",
                 SettingsDocument({{"FromMidnightMondayInHours", -1}, {"BlockOutPeriodLengthInHours", 170}})); // always
    SignIn();
    ASSERT_TRUE(RunUntil(&Blockout::IsBlocked));
    Tap(FirstCard);
    const std::string dialog = "Overlays/Popups/Popup/Dialog";
    EXPECT_EQ(TextOf(dialog + "/Title"), "The shop is closed");
    Tap(dialog + "/Answers/Accept");
    EXPECT_EQ(Frame(), "MainMenu");
    EXPECT_TRUE(ScenarioView::CanBeClicked());
    // The same settings still hold here, and it is the choice of server alone that opens the shop.
    DataStore::SetServer(ContentServer::Test);
    EXPECT_FALSE(Blockout::IsBlocked()) << "testers work at any time";
    TakeLog(); // of the other server
}

TEST_F(MenuTest, ABadgeThatComesLateIsNotTakenForThatOfAnotherScenario) {
    server.Write("content/Fox.png", *Files::Read(DemoServer::DemoProduct() / "pages/avatars/fox.png"));
    ServiceMonitor::Initialize();
    VersionHandler::SelfInit();
    ASSERT_TRUE(RunUntil(&VersionHandler::HasFetchedVersions));
    // A panel with no more than its two buttons is enough here, as the badge is read from its
    // property and not from the screen.
    auto panel = scene.Load<SummaryPanel>(R"({"name": "Summary", "components": [
        {"type": "SummaryPanel", "replayButton": "Replay", "menuButton": "Menu"}], "children": [
        {"name": "Replay", "components": ["XuiButton"]}, {"name": "Menu", "components": ["XuiButton"]}]})");
    auto hasBadge = [&] {
        return panel->GetType().FindProperty("CertifyBadge")->get(*panel).Get<Ref<Sprite>>() != nullptr;
    };
    auto withBadge = New<Scenario>(), without = New<Scenario>();
    withBadge->certifiedBadge = "Fox";
    // Both are selected without a frame between them, so the picture for the first one is still to
    // come when the second takes its place.
    for (auto& scenario : {withBadge, without}) EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    // The test asks for the picture itself to learn when it has arrived. After that and another
    // 0.2 seconds, a late answer has had its chance to reach the panel.
    auto fox = VersionedSprite::Get("Fox");
    ASSERT_TRUE(RunUntil([&] { return fox.IsResolved(); }));
    Run(0.2);
    EXPECT_FALSE(hasBadge());
    // The counterpart: the same badge does show when its own scenario is selected, so the check
    // above isn't passed by a panel without badges.
    EventBus::Publish(New<ModuleEvent::Selected>(withBadge));
    EXPECT_TRUE(RunUntil(hasBadge));
}

TEST_F(ShellTest, ATabOpensItsPageAlsoForThoseWhoTapItAtOnce) {
    scene.Load(R"({"name": "Menu", "components": [
        {"type": "MainMenu", "buttonTemplate": "Templates/Menu/Tab", "buttonCollection": "Tabs"}], "children": [
        {"name": "Tabs", "components": ["XuiButtonCollection"], "children": [{"template": "Templates/Menu/Tab"}]}]})");
    Step();
    std::string pages;
    for (auto* page : {"team ", "news "}) MainMenu::AddButton({page, {}, [&pages, page] { pages += page; }, {}});
    // Position 1 is the first button added here and 2 the second, so position 0 belongs to
    // neither.
    MainMenu::ForceButtonSelection(1);
    Run(1.1);
    EXPECT_EQ(pages, "team ");
    // No time passes before the check: the page has to open within the call, even for a tab that
    // was chosen just now.
    MainMenu::ForceButtonSelection(2);
    EXPECT_EQ(pages, "team news ");
    LogsOnly({"Texts.TryGet("});
}

TEST_F(ShellTest, ADoubleTapOnACardStartsOneRun) {
    auto card = scene.Load<ScenarioView>(R"({"name": "Card", "components": ["XuiButton", "ScenarioView"]})");
    card->SetScenario(New<Scenario>());
    int runs = 0;
    EventBus::Subscribe<ModuleEvent::Selected>([&] { runs++; });
    // Three clicks in all, called directly. The first comes before clicking is allowed and is
    // ignored, the second selects the scenario and withdraws the permission, and the third finds
    // it withdrawn.
    card->HandleButtonClicked();
    EXPECT_EQ(runs, 0) << "the menu isn't ready";
    ScenarioView::SetCanBeClicked(true);
    for (int i = 0; i < 2; i++) card->HandleButtonClicked();
    EXPECT_EQ(runs, 1);
    LogsOnly({"Texts.TryGet("});
}

struct TabletMenuTest : MenuTest {
    TabletMenuTest() : MenuTest(1280, 800) {}
};

TEST_F(TabletMenuTest, HasRoomForTwoColumns) {
    SignIn();
    EXPECT_EQ(TextOf("Menu/Area/MainMenu/Top/Corner/Me/Who/Name"), "Kari Nordmann");
    Look();
    Tap(FirstCard);
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    Run(1);
    ModuleManager::ExitToSummary();
    Run(1);
    Look();
    const std::string summary = "Menu/Area/SummaryPanel/";
    // Corner 0 is the lower left one and corner 2 the upper right one. The side column therefore
    // begins 32 beyond the right edge of the card, and both keep at least 100 free on either side
    // of a screen of 1280.
    auto points = Ui(summary + "Card")->Rect()->WorldCorners(), rest = Ui(summary + "Side")->Rect()->WorldCorners();
    EXPECT_NEAR(rest[0].x, points[2].x + 32, 1);
    EXPECT_GT(points[0].x, 100);
    EXPECT_LT(rest[2].x, 1180);
    // On this width the foot belongs to the side column, so its path differs from the one used on
    // an upright phone.
    Tap(summary + "Side/Foot/Menu");
    EXPECT_TRUE(RunUntil([] { return Frame() == "MainMenu"; }));
    LogsOnly(FlowLines);
}

struct LyingPhoneMenuTest : MenuTest {
    LyingPhoneMenuTest() : MenuTest(800, 360) {}
};

TEST_F(LyingPhoneMenuTest, HasRoomForCardsAboveTheTabs) {
    SignIn();
    Look();
    // Compares the lower edge of the card with the upper edge of the tabs. On a screen only 360
    // high they would be the first to overlap.
    EXPECT_GT(Ui(FirstCard)->Rect()->WorldCorners()[0].y, Ui("Menu/Area/MainMenu/Tabs")->Rect()->WorldCorners()[1].y);
    Tap(FirstCard);
    EXPECT_FALSE(ScenarioView::CanBeClicked());
    LogsOnly(FlowLines);
}

TEST_F(LyingPhoneMenuTest, LeadsOutOfTheDrawer) {
    SignIn();
    const std::string menu = "Menu/Area/MainMenu/Top/Menu", drawer = "Overlays/PlayerMenu/Drawer";
    Tap(menu);
    EXPECT_GE(Ui(drawer + "/SignOut")->Rect()->WorldCorners()[0].y, 0) << "it is cut off";
    Tap(drawer + "/Head/Close"); // beside the face, which is a button, too
    EXPECT_FALSE(IsShown(drawer));
}

TEST_F(MenuTest, MusicThatComesLateStaysOutOfTheShop) {
    // The music arrives a second late, so the tap on the card comes before the menu could play it.
    server.Fail({.path = "*MenuMusic.ogg", .times = 1, .delay = 1});
    SignIn();
    Tap(FirstCard);
    // Only when no download is left has the music certainly come, and only then does silence say
    // anything.
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario" && VersionHandler::CurrentDownloadCount() == 0; }));
    Run(0.5);
    EXPECT_TRUE(RunUntil([] { return !AudioManager::Instance()->IsPlayingMusic(); }));
    LogsOnly(FlowLines);
}

TEST_F(MenuTest, WhoPlaysAgainCanWalkAgain) {
    SignIn();
    Tap(FirstCard);
    auto plays = [] { return Frame() == "Scenario" && Player::Exists() && Player::Instance()->CanMove(); };
    // Ui throws when there is no popup, so the list of children is asked first.
    auto isGreeted = [] { return !Ui("Overlays/Popups")->Children().empty() && IsShown("Overlays/Popups/Popup"); };
    ASSERT_TRUE(RunUntil(plays));
    ASSERT_TRUE(RunUntil(isGreeted));
    ModuleManager::ExitToSummary();
    Run(1);
    EXPECT_FALSE(Player::Instance()->CanMove());
    EXPECT_FALSE(isGreeted()) << "for a run that is over";
    auto finished = ModuleManager::CurrentModule();
    int starts = 0;
    // Subscribed after the first run has begun, so the count is that of the replay alone.
    EventBus::Subscribe<ModuleEvent::Started>([&](const ModuleEvent::Started&) { starts++; });
    Tap("Menu/Area/SummaryPanel/Foot/Replay");
    // The same button is pressed again while the replay is on its way. It must lead neither to a
    // second start nor back to the summary.
    Tap("Menu/Area/SummaryPanel/Foot/Replay"); // impatiently
    EXPECT_TRUE(RunUntil(plays));
    Run(1);
    EXPECT_EQ(starts, 1);
    // A replay gets a module of its own. Comparing with the finished one shows that the former
    // isn't simply taken up again.
    EXPECT_NE(ModuleManager::CurrentModule(), finished);
    EXPECT_FALSE(IsShown("Menu/Area/SummaryPanel"));
    ModuleManager::ExitToSummary();
    Run(1);
    LogsOnly(FlowLines);
}

TEST_F(MenuTest, LearnersFindTheirWayThroughTheMenu) {
    // The learner's own row is expected to have its name although the server stays silent about
    // the rankings.
    server.Fail({.path = "/api/v1/leaderboards/high_score", .silent = true});
    SignIn();
    Tap("Menu/Area/MainMenu/Tabs/Ranking");
    EXPECT_TRUE(IsShown("Menu/Area/MainMenu/Ranking"));
    EXPECT_FALSE(IsShown("Menu/Area/MainMenu/Scenarios"));
    EXPECT_EQ(TextOf("Menu/Area/MainMenu/Ranking/Lists/Row/RankList/Own/Who/Name"), "Kari Nordmann");
    Look();
    Run(1);
    Tap("Menu/Area/MainMenu/Tabs/Tab");
    Run(1);
    Look();

    Tap("Menu/Area/MainMenu/Top/Menu");
    Look();
    Tap("Overlays/PlayerMenu/Drawer/Who/Face");
    EXPECT_TRUE(IsShown("Overlays/PlayerSettings"));
    Tap("Overlays/PlayerSettings/Sheet/Head/Close");
    Tap("Menu/Area/MainMenu/Top/Menu");
    Tap("Overlays/PlayerMenu/Drawer/Entries/Settings");
    EXPECT_TRUE(IsShown("Overlays/GameSettings"));
    // The label is tapped and not the switch beside it, and it has to change the setting as well.
    Tap("Overlays/GameSettings/Sheet/Voices/Label");
    EXPECT_FALSE(LocalPlayerSettings::UseVoice());
    Tap("Overlays/GameSettings/Sheet/Version");
    EXPECT_EQ(TextOf("Overlays/About/Dialog/Version/Value"), App::Info::Version());
    Look();
    Tap("Overlays/About/Dialog/Close");
    Tap("Overlays/GameSettings/Sheet/Language");
    Look();
    Tap("Overlays/Languages/Sheet/List/Items/Language");
    EXPECT_FALSE(IsShown("Overlays/Languages")) << "the language stays, so nothing else happens";
    // Positions count from below, so 600 of 640 is near the upper edge of the screen, above the
    // sheet.
    pointer.Press(180, 600); // beside the sheet
    Step();
    pointer.Release();
    Run(0.5);
    EXPECT_FALSE(IsShown("Overlays/GameSettings"));

    Tap("Menu/Area/MainMenu/Top/Menu");
    Tap("Overlays/PlayerMenu/Drawer/SignOut");
    Tap("Overlays/Popups/Popup/Dialog/Answers/Accept");
    EXPECT_TRUE(Engine::IsQuitting());
}

TEST_F(MenuTest, WithoutRankingsTheOtherTabsShareTheRoom) {
    // Has to be written before the menu is built, which decides by it whether the tab for rankings
    // is active.
    server.Write("content/MerivoProjectConfig.json", R"({"languages": ["english", "norwegian"]})");
    SignIn();
    const std::string tabs = "Menu/Area/MainMenu/Tabs";
    EXPECT_FALSE(Ui(tabs + "/Ranking")->IsActive());
    auto all = Ui(tabs)->Rect()->Size(), team = Ui(tabs + "/Tab")->Rect()->Size();
    // Two tabs are left, so each is to take half of the width and not leave a gap where the third
    // was.
    EXPECT_NEAR(team.x, all.x / 2, 1);
    Look();
}

TEST_F(MenuTest, ANewPictureShowsInTheRankingAtOnce) {
    SignIn();
    auto own = Ui("Menu/Area/MainMenu/Ranking/Lists/Row/RankList/Own")->GetComponent<LeaderboardEntry>();
    // The entry has to have its rank first, so that the comparison at the end shows that a new
    // picture leaves it as it was.
    EXPECT_TRUE(RunUntil([&] { return own->Rank() > 0; }));
    const int rank = own->Rank();
    EXPECT_FALSE(own->HasAvatar());
    EventBus::Publish(New<UiEvent::ShowAvatarSelector>());
    Run(0.5);
    const std::string pictures = "Overlays/Avatars/Sheet/List/Items";
    const auto all = Ui(pictures)->FindAllBelow<XuiSelectableButton>();
    // The first picture counts as chosen until the learner has taken one, and no other may be
    // marked along with it.
    for (auto& picture : all) EXPECT_EQ(picture->IsSelected(), picture == all.front()) << "nobody has chosen one yet";
    Tap(pictures + "/Avatar");
    EXPECT_TRUE(RunUntil([&] { return own->HasAvatar(); }));
    EXPECT_EQ(own->Rank(), rank);
    TakeLog(); // which picture it is
}

TEST_F(MenuTest, TurnsRoundWithTheLearnersLanguage) {
    SignIn();
    const std::string menu = "Menu/Area/MainMenu/", drawer = "Overlays/PlayerMenu/Drawer";
    auto corners = [&](const std::string& part) { return Ui(part)->Rect()->WorldCorners(); };
    // Distances are kept from opposite edges: the card's from the left one, the button's from the
    // right one. After turning round each is measured from the other side, so a card that began at
    // 16 would have to end at 344.
    const float cardFromEdge = corners(FirstCard)[0].x, buttonFromEdge = 360 - corners(menu + "Top/Menu")[2].x;
    App::State::SetLanguage("arabic");
    Run(0.5);
    EXPECT_NEAR(360 - corners(FirstCard)[2].x, cardFromEdge, 1);
    EXPECT_NEAR(corners(menu + "Top/Menu")[0].x, buttonFromEdge, 1);
    Run(1);
    Tap("Overlays/Popups/Popup/Dialog/Answers/Accept"); // the shop keeps its language until the next start
    Tap(menu + "Top/Menu");
    // The drawer now lies against the left edge, on the side to which its button has moved.
    EXPECT_NEAR(corners(drawer)[0].x, 0, 1);
    Look();
    Tap(drawer + "/Head/Close");
    App::State::SetLanguage("english");
    Run(0.5);
    EXPECT_NEAR(corners(FirstCard)[0].x, cardFromEdge, 1);
    TakeLog(); // of texts that this product doesn't have
}

TEST_F(MenuTest, TheCardsSpeakTheNewLanguageAtOnce) {
    SignIn();
    auto card = Scenes::FindActive<ScenarioView>();
    EXPECT_EQ(card->HighScoreText(), "0 points");
    App::State::SetLanguage("norwegian");
    // A tenth of a second is all there is for name and points to change, so the cards can't wait
    // to be built anew.
    Run(0.1);
    EXPECT_EQ(card->ScenarioName(), "Første dag");
    EXPECT_EQ(card->HighScoreText(), "0 poeng");
}

TEST_F(MenuTest, LearnersLookThingsUp) {
    SignIn();
    EventBus::Publish(New<UiEvent::ShowWiki>(Wiki::Data().GetArticles("", 5)));
    Run(0.5);
    // This is a reference to the living list of children, so the sizes checked below are those
    // after each search without asking for it again.
    auto& articles = Ui("Overlays/Wiki/Sheet/View/Scroll/Articles")->Children();
    EXPECT_EQ(articles.size(), 1u) << "of the fish counter";
    // The articles and the search field are to begin at the same left edge.
    EXPECT_EQ(GetScreenRect(*articles[0]->Rect()).x,
              GetScreenRect(*Ui("Overlays/Wiki/Sheet/Question/Field")->Rect()).x);
    Tap("Overlays/Wiki/Sheet/Question/Field");
    keys.Type("allerg");
    Run(0.5);
    ASSERT_EQ(articles.size(), 1u);
    EXPECT_EQ(articles[0]->FindBelow<TextGraphic>()->GetText(), "Never guess about allergies");
    Look();
    // Sets the text without the keyboard, replacing the former question. The word doesn't have to
    // be in the article itself to find it.
    Ui("Overlays/Wiki/Sheet/Question/Field")->GetComponent<InputField>()->SetText("salads");
    Run(0.5);
    ASSERT_EQ(articles.size(), 1u) << "a card has the word";
}

TEST_F(MenuTest, RankingsWithoutANetworkSaySo) {
    server.Fail({.path = "/api/v1/leaderboards/high_score", .times = 5, .status = 503});
    SignIn();
    Tap("Menu/Area/MainMenu/Tabs/Ranking");
    const std::string list = "Menu/Area/MainMenu/Ranking/Lists/Row/RankList";
    EXPECT_TRUE(RunUntil([&] { return Ui(list + "/Problem")->IsActive(); }));
    // The view goes on asking while it tells of the problem, which is why it recovers below
    // without a tap.
    EXPECT_TRUE(Ui(list)->GetComponent<LeaderboardView>()->IsRequesting()) << "what it shows is still the former";
    Look();
    // The entry needs the number of whoever is signed in, for only then can the view know the
    // learner among the entries.
    const std::string kari = R"({"value": 5, "user": {"id": )" + std::to_string(User::Id()) + "}}";
    // The same means that makes requests fail also supplies an answer made to order: two entries
    // with status 200, which take the place of the server's own ranking.
    server.Fail({.path = "/api/v1/leaderboards/high_score",
                 .status = 200,
                 .body = R"({"entries": [{"value": 9, "user": {"id": 77}}, )" + kari + "]}"});
    EXPECT_TRUE(HurryUntil([&] { return !Ui(list + "/Problem")->IsActive(); }));
    auto rows = Ui(list)->FindAllBelow<LeaderboardEntry>();
    EXPECT_EQ(std::ranges::count_if(rows, [](auto& row) { return row->Host().IsActive(); }), 3)
        << "the other one, the learner among them, and once more below";
    LogsOnly({"Failed leaderboard request!", "ApiRequestException<"});
}

TEST_F(MenuTest, LearnersAskAgainForTheScenariosThatAServerKeptBack) {
    // Two refusals are enough for the popup to appear during SignIn. The request that follows its
    // answer is no longer affected and brings the cards.
    server.Fail({.path = "*/applications/current/access", .times = 2, .status = 500});
    SignIn();
    const std::string popup = "Overlays/Popups/Popup";
    EXPECT_TRUE(IsShown(popup));
    Run(0.5); // it has just come
    Tap(popup + "/Dialog/Answers/Accept");
    auto cards = [] { return Ui("Menu/Area/MainMenu/Scenarios/Cards/Row")->Children().size(); };
    EXPECT_TRUE(RunUntil([&] { return cards() > 1 && !LoadingScreen::IsShown(); }));
    EXPECT_FALSE(IsShown(popup));
    LogsOnly({"ApiRequestException<", "No listeners for type ErrorNotification"});
}

TEST_F(MenuTest, WhoMayPlayNothingYetCanLookAgain) {
    // Here the server answers properly, but with an empty list. That is no fault, so instead of a
    // popup there is a text in place of the cards, with a button to ask again.
    server.Fail({.path = "*/applications/current/access", .times = 2, .status = 200, .body = "[]"});
    SignIn();
    Look();
    const std::string cards = "Menu/Area/MainMenu/Scenarios/Cards";
    EXPECT_TRUE(Ui(cards + "/Nothing")->IsActive());
    Tap(cards + "/Nothing/Again");
    EXPECT_TRUE(RunUntil([&] { return Ui(cards + "/Row")->Children().size() > 1 && !LoadingScreen::IsShown(); }));
    EXPECT_FALSE(Ui(cards + "/Nothing")->IsActive());
    LogsOnly({"Cards.ScenarioViewManager ~ Scenario list was null or empty."});
}

TEST_F(MenuTest, TheTeamGrowsWithEachScenarioThatIsCertifiedForTheFirstTime) {
    SignIn();
    const std::string card = "Menu/Area/MainMenu/Team/Card";
    // Plays the end of a run without the run: it sets the points, announces the certificate and
    // then resets the module. The result is one character for each of the five marks, x if it is
    // set, or "closed" if the team isn't shown.
    auto certify = [&](const char* token, bool isFirst) {
        auto scenario = ScenarioData::Data()->GetScenario(token);
        scenario->UpdatePlayerData(0, 0, 850, 85);
        EventBus::Publish(New<ModuleEvent::Certified>(scenario, isFirst));
        EventBus::Publish(New<ModuleEvent::Reset>(scenario));
        auto checks = [&] {
            std::string shown;
            for (int i = 0; i < 5; i++)
                shown += Ui(card + "/Words/Progress/Blip" + std::to_string(i) + "/Check")->IsActive() ? "x" : "-";
            return IsShown(card) ? shown : "closed";
        };
        // TeamLevel is read once, after the events, and gives the place of the newest mark: level
        // 1 means the first character. While the card is hidden the text is "closed", which is
        // long enough for that index and has no x in it, so the wait goes on.
        if (isFirst) RunUntil([&, before = TeamScreen::TeamLevel() - 1] { return checks()[before] == 'x'; });
        else Run(4);
        return checks();
    };
    EXPECT_EQ(certify("intro", true), "x----");
    EXPECT_EQ(Ui(card + "/Words/Total/Points")->GetComponent<TextGraphic>()->GetText(), "850");
    Look();
    Tap(card + "/Words/Scenarios");
    EXPECT_TRUE(IsShown("Menu/Area/MainMenu/Scenarios"));
    // Time for a celebration that would begin after the learner has left, so that the check
    // doesn't simply come too early.
    Run(2.6);
    EXPECT_TRUE(std::ranges::none_of(Scenes::FindAllActive<Particles>(), [](auto& burst) {
        return burst->Count() > 0;
    })) << "the celebration follows who has left it";
    EXPECT_EQ(certify("intro", false), "closed") << "once more is no news";
    EXPECT_EQ(certify("fish", true), "xx---");
    EXPECT_EQ(certify("rush", true), "xxx--") << "a link led there while the team was shown";

    auto again = ScenarioData::Data()->GetScenario("intro");
    again->UpdatePlayerData(0, 0, 900, 90);
    // Without the event for a certificate the total still has to follow the better result: 900 for
    // intro and 850 each for fish and rush make 2600.
    EventBus::Publish(New<ModuleEvent::Reset>(again));
    Run(4);
    EXPECT_EQ(Ui(card + "/Words/Total/Points")->GetComponent<TextGraphic>()->GetText(), "2600");
}

TEST_F(MenuTest, WhoLeavesTheTeamBeforeItsCelebrationHasNone) {
    SignIn();
    auto scenario = ScenarioData::Data()->GetScenario("intro");
    scenario->UpdatePlayerData(0, 0, 850, 85);
    EventBus::Publish(New<ModuleEvent::Certified>(scenario, true));
    EventBus::Publish(New<ModuleEvent::Reset>(scenario));
    ASSERT_TRUE(RunUntil([] { return IsShown("Menu/Area/MainMenu/Team/Card"); }));
    Run(1); // before that, tabs take no taps
    Tap("Menu/Area/MainMenu/Tabs/Scenarios");
    ASSERT_TRUE(IsShown("Menu/Area/MainMenu/Scenarios"));
    // Forty steps of a tenth of a second cover four seconds. Looking in each of them also finds a
    // burst that is over before the end.
    for (int i = 0; i < 40; i++) {
        Run(0.1);
        for (auto& burst : Scenes::FindAllActive<Particles>()) ASSERT_EQ(burst->Count(), 0);
    }
}

TEST_F(MenuTest, ALockNamesEachWayToOpenIt) {
    SignIn();
    std::string told;
    Ref<Notification> notice;
    // The notification is taken as one that can be changed and kept beyond the call, because the
    // last lines ask what became of it.
    EventBus::Subscribe(Action<Notification&>([&](Notification& note) {
        told = note.TextContent();
        notice = &note;
    }));
    auto press = [](const char* scenario) {
        for (auto& card : Scenes::FindAllActive<ScenarioView>())
            if (card->Scenario()->scenarioToken == scenario) card->HandleButtonClicked();
    };
    press("complaint");
    EXPECT_EQ(told, "First get certified in “First day” or play “First day” and “The morning rush”.");
    // Ten percent are enough to have played the scenario but not to be certified. So "First day"
    // leaves the list of those to play and stays as the one to be certified in.
    ScenarioData::Data()->GetScenario("intro")->UpdatePlayerData(0, 0, 100, 10);
    press("complaint");
    EXPECT_EQ(told, "First get certified in “First day” or play “The morning rush”.");
    press("fish");
    EXPECT_EQ(told, "First play “The morning rush” and “An unhappy customer” and get certified in “First day”.");
    EXPECT_FALSE(notice->IsConsumed());
    // An open scenario needs no explanation. Starting it has to use up the notice about fish, the
    // last one told.
    press("intro");
    EXPECT_TRUE(notice->IsConsumed()) << "it would lie over the scenario";
}

TEST_F(MenuTest, WhatTheBackendRefusesIsNotShown) {
    User::OfflineUser::SetEnabled(true);
    SignIn();
    Tap("Menu/Area/MainMenu/Scenarios/Me");
    EXPECT_TRUE(IsShown("Overlays/PlayerSettings"));
    auto field = Ui("Overlays/PlayerSettings/Sheet/UserName/Field")->GetComponent<InputField>();
    // Goes the whole way through the panel, including the popup that asks for confirmation, so
    // each call sends one change of name.
    auto rename = [&](const char* name) {
        Tap("Overlays/PlayerSettings/Sheet/UserName/Field");
        field->SetText(name);
        keys.Tap(Key::Return);
        Run(0.5);
        Look();
        Tap("Overlays/Popups/Popup/Dialog/Answers/Accept");
    };
    server.Fail({.method = "PATCH", .path = "*", .times = 4, .status = 500});
    const std::string anonymous = "Overlays/PlayerSettings/Sheet/Anonymous/Switch";
    int faults = 0;
    EventBus::Subscribe<ErrorNotification>([&] { faults++; });
    // The switch moves with the tap, and once the server has refused, it has to stand as it did
    // before.
    Tap(anonymous);
    EXPECT_TRUE(RunUntil([&] { return faults == 1; }));
    EXPECT_TRUE(Ui(anonymous)->GetComponent<Toggle>()->IsOn());
    LocalPlayerSettings::SetUseAnonymity(true);
    // Two changes in quick succession end in one more fault and not in two. The value has to be
    // that which the server last accepted, whichever answer comes first.
    LocalPlayerSettings::SetUseAnonymity(false); // before the first has its answer
    EXPECT_TRUE(RunUntil([&] { return faults == 2; }));
    EXPECT_FALSE(User::Info()->isAnonymous);
    rename("kaja");
    // TakeLog also empties the log, so this waits for the refusal and at the same time clears its
    // lines away for the checks that follow.
    EXPECT_TRUE(RunUntil([&] { return !TakeLog().empty(); }));
    EXPECT_EQ(field->GetText(), "kari");
    EXPECT_EQ(faults, 3);
    std::string reason;
    EventBus::Subscribe([&](const ErrorNotification& error) { reason = error.TextContent(); });
    // This name is refused by the server's own rule and not by a scripted failure, so the learner
    // is told the reason.
    rename("grace");
    EXPECT_TRUE(RunUntil([&] { return reason == Texts::Get("username.invalid.taken"); }));
    LogsOnly({"PlayerSettingsPanel ~ "});
    rename("kaja");
    EXPECT_TRUE(RunUntil([&] { return field->GetText() == "kaja"; }));
    EXPECT_EQ(User::Info()->username, "kaja");
    EXPECT_EQ(User::OfflineUser::Retrieve().userInfo.username, "kaja") << "also without a network";

    // It was taken, but the answer got lost.
    server.Fail({.method = "PATCH", .times = 1, .cutAfter = 0});
    // The server carries out the change but its answer is cut off before the first byte. The app
    // has to end up with the new name all the same, as the server has it.
    rename("kari");
    EXPECT_TRUE(RunUntil([&] { return User::Info()->username == "kari"; }));
    EXPECT_EQ(field->GetText(), "kari");
    LogsOnly({"PlayerSettingsPanel ~ "});
}

TEST_F(MenuTest, TheBackendHearsAtEachStartWhoStaysAnonymous) {
    const std::string isAnonymous = R"({"anonymous": true})";
    server.Send("PATCH", "/api/v1/users/me", isAnonymous,
                {"API-Token: " + server.ApiToken(), "Content-Type: application/json",
                 "Authorization: Bearer " + server.SignIn("kari")});
    // The request sent above is itself a PATCH about anonymity. Unless it is forgotten, the search
    // below would find it and pass without the app having sent anything.
    server.ForgetRequests();
    SignIn();
    EXPECT_TRUE(RunUntil([&] {
        return std::ranges::any_of(server.Requests(), [](auto& request) {
            return request["method"] == "PATCH" && request["body"].dump().find("anonymous") != std::string::npos;
        });
    }));
    EXPECT_TRUE(User::Info()->isAnonymous);
}

TEST_F(MenuTest, WhoPressesTwiceOpensOnce) {
    SignIn();
    auto pressTwice = [&](const std::string& path) {
        pointer.Press(Ui(path)->GetComponent<UiRect>());
        Step();
        pointer.Release();
        Run(0.2);
        // Pressed without a position, the pointer stays where it was. Only 0.2 seconds have
        // passed, so whatever has just opened there gets the second press and must not act on it.
        pointer.Press(); // at the same place, where something else has come
        Step();
        pointer.Release();
        Run(0.6);
    };
    pressTwice("Menu/Area/MainMenu/Top/Menu");
    EXPECT_TRUE(IsShown("Overlays/PlayerMenu/Drawer"));
    pressTwice("Overlays/PlayerMenu/Drawer/Entries/Settings");
    EXPECT_TRUE(IsShown("Overlays/GameSettings"));
    pressTwice("Overlays/GameSettings/Sheet/Language");
    EXPECT_TRUE(IsShown("Overlays/Languages"));
}

TEST_F(MenuTest, LightColoursOfAClientStayReadable) {
    // A light main colour with a dark one for what stands on it. Where the main colour would be
    // used for text or lie below text, the dark one is expected instead.
    server.Write(
        "content/Theme.css",
        ".primary { background-color: #FFCC00; } .primary-content { background-color: #201000; color: #201000; }");
    SignIn();
    auto colourOf = [](const std::string& path) { return Ui(path)->GetComponent<Graphic>()->GetColor(); };
    const Color dark = *Color::Parse("#201000");
    EXPECT_EQ(colourOf("Menu/Area/MainMenu/Tabs/Scenarios/Chosen/Label"), dark);
    EXPECT_EQ(colourOf("Menu/Area/SummaryPanel/Card/GetCertified/Plate"), dark) << "below a text in the main colour";
    EventBus::Publish(New<UiEvent::ShowLanguageSelector>());
    Run(0.5);
    EXPECT_EQ(colourOf("Overlays/Languages/Sheet/List/Items/Language/Chosen/Label"), dark);
    LogsOnly({"Couldn't find rule for : surface", "Couldn't find rule for : positive-score",
              "Couldn't find rule for : negative-score", "Couldn't find rule for : neutral-score",
              "Couldn't find rule for : switch",
              "Couldn't find rule for : disabled-switch"}); // of the classes that are missing
}

TEST_F(MenuTest, CardsAreSwipedAndTheTutorialIsInTheLearnersMenu) {
    App::State::SetLanguage("spanish"); // of the device, not of the product
    SignIn();
    // Spanish isn't among the product's languages, so the app falls back to English and leaves one
    // line about it in the log.
    EXPECT_EQ(App::State::Language(), "english");
    EXPECT_TRUE(Ui("Menu/Area/MainMenu")->GetComponent<MainMenu>()->HasBackgroundImage());
    auto row = Ui("Menu/Area/MainMenu/Scenarios/Cards/Row");
    const float start = row->Children().back()->Position().x;
    auto left = [](const SceneObject& card) { return card.Rect()->WorldCorners()[0].x; };
    // Where the first card begins when the row is at rest. After the swipe some card has to begin
    // at the same place, to within a pixel.
    const float margin = left(*row->Children().front());
    pointer.Press(300, 300);
    Step();
    // From 290 down to 70 in steps of 10 the pointer makes 23 moves with a frame for each, so the
    // row sees a steady swipe over 230 pixels and not a jump.
    for (int x = 290; x > 60; x -= 10) {
        pointer.MoveTo(x, 300);
        Step();
    }
    pointer.Release();
    Run(1);
    EXPECT_LT(row->Children().back()->Position().x, start - 50);
    EXPECT_TRUE(std::ranges::any_of(row->Children(), [&](auto& card) { return std::abs(left(*card) - margin) < 1; }))
        << "no card rests half out of sight";
    Tap("Menu/Area/MainMenu/Top/Menu");
    Tap("Overlays/PlayerMenu/Drawer/Entries/Tutorial");
    EXPECT_TRUE(IsShown("Overlays/Tutorial"));
    EXPECT_FALSE(IsShown("Overlays/PlayerMenu/Drawer"));
    LogsOnly({"Couldn't parse texts! spanish"});
}

TEST_F(MenuTest, PopupsThatComeTogetherAreAnsweredApart) {
    SignIn();
    std::string answers;
    auto ask = [&](const std::string& name) {
        Popup::ShowPrompt(name, "Really?").Then([&answers, name](PopupAnswer answer) {
            answers += name + (answer == PopupAnswer::Accept ? "+" : "-");
        });
    };
    ask("A");
    ask("B");
    Run(0.5);
    Look();
    // A reference to the living list, so the last check also sees the popup that is added later.
    auto& popups = Ui("Overlays/Popups")->Children();
    ASSERT_EQ(popups.size(), 2u);
    // Pressed by hand, because Tap would wait until the popup is gone, and the moments before that
    // are what matters.
    pointer.Press(popups[1]->Find("Dialog/Answers/Decline")->GetComponent<UiRect>());
    Step();
    pointer.Release();
    Step();
    EXPECT_EQ(answers, "") << "not before it is gone";
    // The popup for B is still leaving and can't be used again yet, so C gets a third one. A and C
    // stay unanswered, which leaves "B-" as the whole text.
    ask("C"); // while B leaves
    Run(0.5);
    EXPECT_EQ(answers, "B-");
    EXPECT_EQ(popups.size(), 3u);
}

TEST_F(MenuTest, ALongMessageScrollsAboveItsButtons) {
    SignIn();
    std::string text;
    // Two hundred times eleven characters make 2200, far more than fits on a screen 640 high. The
    // dialogue then ends 20 below the upper edge, and the text scrolls within it.
    for (int i = 0; i < 200; i++) text += "And so on. ";
    auto answer = Popup::ShowPrompt("Long", text);
    Run(0.5);
    const std::string dialog = "Overlays/Popups/Popup/Dialog";
    EXPECT_EQ(Ui(dialog)->Rect()->WorldCorners()[1].y, 620);
    EXPECT_GT(Ui(dialog + "/View")->Rect()->Size().y, 300);
    auto view = Ui(dialog + "/View")->GetComponent<ScrollView>();
    // Position 1 is the beginning, so 0.5 leaves the text half read. The next message comes in the
    // same popup and would otherwise open in the middle.
    view->SetVerticalPosition(0.5f);
    Tap(dialog + "/Answers/Decline");
    EXPECT_TRUE(answer.IsResolved());
    Popup::ShowPrompt("Next", text).MarkHandled();
    Run(0.5);
    EXPECT_EQ(view->VerticalPosition(), 1) << "who reads the next message begins at its start";
}

TEST_F(MenuTest, TheTutorialHasASlideForEachPicture) {
    SignIn(false);
    Run(1);
    EXPECT_TRUE(TutorialViewManager::HasSlides());
    EXPECT_TRUE(IsShown("Overlays/Tutorial")) << "to whoever hasn't seen it";
    Look();
    Tap("Overlays/Tutorial/Page/Side/Foot/Next");
    // Next has led to the second slide, and Escape goes back by one instead of closing the
    // tutorial.
    keys.Tap(Key::Escape);
    Run(0.6);
    EXPECT_TRUE(IsShown("Overlays/Tutorial")) << "it leads back to the first slide";
    pointer.Press(300, 300);
    Step();
    // Dragging by 100 to the left turns to the second slide. The 5 upwards stand for a finger that
    // doesn't move quite straight.
    pointer.MoveTo(200, 305);
    Step();
    pointer.Release();
    Run(0.6);
    // The swipe has led to slide 2, so three more taps go to 3, to 4 and out. The tutorial counts
    // as seen only after the last of them, which is why the loop checks before it taps.
    for (int slide = 2; slide <= 4; slide++) {
        EXPECT_FALSE(LocalPlayerSettings::HasSeenTutorial());
        Tap("Overlays/Tutorial/Page/Side/Foot/Next");
    }
    EXPECT_FALSE(IsShown("Overlays/Tutorial"));
    EXPECT_TRUE(LocalPlayerSettings::HasSeenTutorial());
    EventBus::Publish(New<UiEvent::ShowTutorial>());
    Run(1);
    // On the first slide Back closes the tutorial, now that it counts as seen.
    Tap("Overlays/Tutorial/Page/Side/Foot/Back");
    Run(1);
    EXPECT_FALSE(IsShown("Overlays/Tutorial")) << "who knows it already needn't read all of it again";
}

TEST_F(MenuTest, TheTutorialCanBeReadOnPhonesThatLieOnTheirSide) {
    SignIn(false);
    Screen::Resize(844, 390);
    // Leaves 47 free on both sides of the 844 and 21 below, as on a phone with rounded corners.
    Screen::SetSafeArea({47, 21, 750, 369});
    Run(1);
    Look();
    auto place = [](const std::string& path) { return GetScreenRect(*Ui("Overlays/Tutorial/" + path)->Rect()); };
    // When the phone lies on its side, the words and buttons are on a plate beside the picture, so
    // their paths begin with Frame. The last check uses the upright path again, after the screen
    // has been turned back.
    const Rect picture = place("Frame/Card/Page/Pictures/Slides/Slide/Picture"), plate = place("Frame/Beside"),
               button = place("Frame/Beside/Side/Foot/Next");
    EXPECT_GT(picture.width, 260) << "its words are made for 360";
    EXPECT_FALSE(plate.Overlaps(picture));
    EXPECT_TRUE(plate.Contains(button.Min()) && plate.Contains(button.Max()));
    Screen::Resize(360, 640);
    Run(0.1);
    EXPECT_EQ(place("Page/Pictures/Slides").width, 360);
}

TEST_F(MenuTest, SurveysAreDueByTheirNamesAndThePlayTime) {
    SignIn();
    // Both numbers are minutes of play time: the third survey is due from 120 seconds on and, if
    // it has been declined, once more from 180.
    Settings::OnSettingsDownloaded(SettingsDocument({{"ThirdSurveyFirstShow", 2}, {"ThirdSurveySecondShow", 3}}));
    std::string surveys;
    for (auto* name : {"firstsurvey", "SecondSurvey", "ThirdSurvey"})
        surveys += CompositeFormat(R"(<ProjectSurvey><ResourceId>{0}</ResourceId><IsActive>true</IsActive>
            <Name><Elements><Element><Language>english</Language><Value>{0}</Value></Element></Elements></Name>
            <IsRejectable>true</IsRejectable></ProjectSurvey>)",
                                   {name});
    Surveys::Initialize("<Surveys>" + surveys + "</Surveys>");
    // Collects the names from the request that the menu publishes, without opening the survey
    // itself. The subscription serves for one request, so each call of due has its own.
    auto due = [] {
        std::string names;
        EventBus::SubscribeOnce(Action<UiEvent::ShowSurveys&>([&names](UiEvent::ShowSurveys& request) {
            for (auto& survey : request.surveys) names += survey->resourceId + " ";
        }));
        SurveyChecker::CheckSurveys();
        MainMenuStoryboard::ShowSurveys();
        return names;
    };
    // The first survey is found although its name is written in small letters. The second is in
    // the list too, but the settings give it no time and it isn't due in any of the checks.
    EXPECT_EQ(due(), "firstsurvey ");
    ServerPlayerSettings::SetPlayTimeInSeconds(120);
    EXPECT_EQ(due(), "firstsurvey ThirdSurvey ");
    User::Variables()->Schedule()->SetBool("ThirdSurvey.HasBeenDeclined", true);
    EXPECT_EQ(due(), "firstsurvey ");
    ServerPlayerSettings::SetPlayTimeInSeconds(180);
    // Marked as shown, the first survey drops out, while the third returns at its second time in
    // spite of having been declined.
    Surveys::GetAllSurveys().front()->MarkAsShown();
    EXPECT_EQ(due(), "ThirdSurvey ");
    Settings::OnSettingsDownloaded(SettingsDocument({}));
    EXPECT_THROW(SurveyChecker::CheckSurveys(), KeyNotFoundException);
}

TEST_F(MenuTest, SurveysComeOneAfterAnother) {
    SignIn();
    auto survey = [](const char* name) {
        auto made = New<ProjectSurvey>();
        made->resourceId = name;
        made->title.elements = made->name.elements = {{"english", name}};
        // This isn't the address of a web page, so taking the survey must open nothing and leave a
        // line in the log.
        made->link.elements = {{"english", "javascript:alert(1)"}};
        return made;
    };
    auto answer = EventBus::Promise::Publish(New<UiEvent::ShowSurveys>(std::vector{survey("One"), survey("Two")}));
    Run(0.5);
    EXPECT_EQ(TextOf("Overlays/Survey/Dialog/Title"), "One");
    Look();
    Tap("Overlays/Survey/Dialog/Decline");
    EXPECT_EQ(TextOf("Overlays/Survey/Dialog/Title"), "Two");
    // Whoever published the request waits for the whole list: declining the first survey only
    // brings the second, and the answer comes after that one.
    EXPECT_TRUE(answer.IsPending());
    Tap("Overlays/Survey/Dialog/Take");
    EXPECT_TRUE(answer.IsResolved());
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("Only web pages open")));

    ScriptedWeb web;
    auto taken = survey("Three");
    taken->link.elements = {{"english", "https://survey.example"}};
    auto replaced = EventBus::Promise::Publish(New<UiEvent::ShowSurveys>(std::vector{survey("Former")}));
    Run(0.5);
    EventBus::Publish(New<UiEvent::ShowSurveys>(std::vector{taken}));
    // A request that is pushed aside by another still gets its answer, else whatever waits for it
    // would wait for good.
    EXPECT_TRUE(replaced.IsResolved());
    Run(1.1);
    EXPECT_EQ(TextOf("Overlays/Survey/Dialog/Title"), "Three");
    EXPECT_FALSE(taken->HasBeenShown());
    Tap("Overlays/Survey/Dialog/Take");
    EXPECT_TRUE(web.IsOpen());
    EXPECT_TRUE(taken->HasBeenShown()) << "else it is offered again and again";
}

TEST_F(MenuTest, ASurveyWhoseIconIsLateWaitsForTheMenu) {
    SignIn();
    auto survey = New<ProjectSurvey>();
    survey->title.elements = {{"english", "Late"}};
    survey->icon = "Heart";
    // The server holds the icon back until Release, so the survey can't open before the card has
    // been tapped.
    server.Fail({.path = "*Heart*", .held = true});
    auto answer = EventBus::Promise::Publish(New<UiEvent::ShowSurveys>(std::vector{survey}));
    Tap(FirstCard);
    server.Release();
    // The answer comes even though nothing was shown, so nobody is kept waiting during the run.
    // The survey itself appears on the return to the menu.
    ASSERT_TRUE(RunUntil([&] { return answer.IsResolved(); }));
    EXPECT_FALSE(IsShown("Overlays/Survey"));
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    ModuleManager::ExitToMainMenu(true, 0);
    EXPECT_TRUE(RunUntil([] { return IsShown("Overlays/Survey"); }));
    LogsOnly(FlowLines);
}

TEST_F(MenuTest, NewLearnersChooseTheirLanguageOnce) {
    auto choose = [&] {
        Scenes::Load("Language");
        // While scenes change there may be no active one, so that is asked before its name.
        return RunUntil([&] { return Scenes::Active() && Scenes::Active()->Name() == "Language"; });
    };
    ASSERT_TRUE(choose());
    Ref<SceneObject> language;
    ASSERT_TRUE(RunUntil([&] {
        auto panel = Scenes::FindActive<XuiShowable>();
        // The button is looked for only once the panel has finished opening, so the press doesn't
        // fall into its movement.
        if (panel && panel->State() == TransitionState::Shown)
            language = panel->Host().Find("Side/Sheet/List/Items/Language");
        return static_cast<bool>(language);
    }));
    Run(0.3);
    Look();
    pointer.Press(language->GetComponent<UiRect>());
    Step();
    pointer.Release();
    EXPECT_TRUE(RunUntil([] { return Scenes::Active()->Name() == "Boot"; }));
    EXPECT_TRUE(LocalPlayerSettings::Language());
}

}

}
