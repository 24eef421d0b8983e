/*
 * Goes the way of a learner through the whole app: sign-in, download, menu, scenario and summary,
 * then a second start without the server. Other tests take parts of that way where nothing can be
 * stored, where there is no network or where an answer is slow. Tap finds a part of the interface
 * by its path, and the waits in between hold each step back until the one before has had its
 * effect.
 */
#include "PlayTest.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/audio/AudioSource.h"
#include "engine/files/Files.h"
#include "engine/ui/Text.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/Playthrough.h"
#include "services/content/ResourceProvider.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

namespace {

/// From the first start on a new device. Each stage leaves a picture in the folder `pictures`, beside the test.
struct WholeRoadTest : PlayTest {
    // The last argument keeps a value that is already set, so a folder named from outside wins
    // over `pictures`.
    WholeRoadTest() { setenv("PICTURES", "pictures", 0); }
    void OpenMenu() {
        ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
        Run(1);
        Look();
    }
    // A part that isn't there gives an empty text, so a wait can ask for it before it has
    // appeared.
    static std::string TextOf(const std::string& path) {
        auto part = Part(path);
        return part ? part->GetComponent<TextGraphic>()->GetText() : "";
    }
    static constexpr const char* FirstCard = "Cards/Row/ScenarioCard";
};

TEST_F(WholeRoadTest, LeadsFromTheFirstStartToTheSecondWithoutANetwork) {
    Scenes::Load(0);
    Tap("Sheet/NorthAmerica");
    Tap("Choice/UserCredentials");
    Tap("DemoLearners/kari");
    Tap("KeepSignedIn/Switch");
    Look();
    Tap("Password/Submit");
    Tap("ConfirmPanel/Side/Sheet/Accept");
    ASSERT_TRUE(HurryUntil([] { return static_cast<bool>(Part("Items/Language")); }, 120));
    Run(1); // it stands where the button was
    Tap("Items/Language");
    OpenMenu();
    // With the menu open, nothing may be left to download except what is marked norwegian. The
    // path in the message tells which version was forgotten.
    for (auto& version : VersionHandler::ServerVersions().All())
        EXPECT_TRUE(version.language == "norwegian" || !VersionHandler::ShouldDownload(version)) << version.path;
    while (Ui("Overlays/Tutorial")->GetComponent<XuiShowable>()->IsShown()) Tap("Tutorial/Page/Side/Foot/Next");
    Run(1);
    Look();

    Tap(FirstCard);
    // The clip is checked before its name is read, since a source may have none.
    ASSERT_TRUE(PlayUntil([] {
        return std::ranges::any_of(Scenes::FindAllActive<AudioSource>(), [](auto& source) {
            return source->IsPlaying() && source->Clip() && source->Clip()->Name().starts_with("ding_");
        });
    })) << "points can be heard";
    ASSERT_TRUE(PlayUntil([&] { return !talks.empty(); }));
    Look();
    ASSERT_TRUE(PlayUntil([&] { return !quizzes.empty(); }));
    Look();
    ASSERT_TRUE(PlayToSummary());
    Run(3);
    Look();
    // Kept for two comparisons: with the points on the summary and, after the second start, with
    // the stored highscore.
    int score = ScoreManager::GetCurrentScore();
    EXPECT_EQ(TextOf("SummaryPanel/Card/Score/Points"), std::to_string(score));
    Tap("SummaryPanel/Foot/Menu");
    OpenMenu();
    // The server may stop only after this. The second start has nothing but what has reached the
    // device by then.
    auto content = ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin);
    ASSERT_TRUE(RunUntil([&] { return content.IsResolved(); })) << "it is on the device from then on";
    LogsOnly(FlowLines);

    server.Stop();
    StartAgain();
    // No credentials are asked for this time: one answer leads to the menu, since the learner
    // chose to stay signed in.
    Tap("Question/Accept");
    OpenMenu();
    EXPECT_EQ(ScenarioData::Data()->GetScenario("intro")->playerData.highscore, score);
    LogsOnly({"Failed to download '", "VersionHandler ~ Operating with no '", "CheckApiService", "CheckContentService",
              "Something went wrong while trying to download the logo or background: EngineWebException: [",
              "EngineWebException: [", "UserGlobalVariablesClient.Load(", "UserScheduleVariablesClient.Load(",
              "Cant update: [", "Using local UTC for now", "Failed leaderboard request!", "ApiRequestException<"});
}

TEST_F(WholeRoadTest, LeadsToTheSummaryWhereNothingCanBeStored) {
    // A plain file now stands where the folder for data belongs, so nothing can be created below
    // that path. It has to be there before the first scene loads.
    Files::Write(Files::DataFolder(), "no folder");
    Scenes::Load(0);
    Tap("Sheet/NorthAmerica");
    Tap("Choice/UserCredentials");
    Tap("DemoLearners/kari");
    Tap("KeepSignedIn/Switch");
    Tap("Password/Submit");
    Tap("ConfirmPanel/Side/Sheet/Accept");
    // The panel that was just accepted must be gone first. Otherwise the next wait would find it
    // still standing and take it for the news of the failed download.
    ASSERT_TRUE(HurryUntil([] { return !Part("ConfirmPanel/Side/Sheet"); }, 2));
    ASSERT_TRUE(HurryUntil([] { return static_cast<bool>(Part("ConfirmPanel/Side/Sheet")); }, 120));
    Tap("ConfirmPanel/Side/Sheet/Decline"); // since the download has failed
    Tap("Items/Language");
    OpenMenu();
    while (Ui("Overlays/Tutorial")->GetComponent<XuiShowable>()->IsShown()) Tap("Tutorial/Page/Side/Foot/Next");
    Run(1);
    Tap(FirstCard);
    ASSERT_TRUE(PlayToSummary());
    Run(1);
    Look();
    // Although nothing can be stored, the score must not stay behind as unreported.
    EXPECT_TRUE(RunUntil([] { return Playthrough::GetUnreportedPlaythroughScoreInfos().empty(); }));
    EndEngine();
    // Every problem that was logged has to be of one of these four kinds, all about storing,
    // deleting or fetching. Anything else fails the test and is shown.
    for (auto& line : TakeProblems())
        EXPECT_THAT(line,
                    testing::AnyOf(testing::HasSubstr("Can't write "), testing::StartsWith("Can't delete "),
                                   testing::EndsWith("can't be stored."), testing::EndsWith("couldn't be fetched.")));
}

TEST_F(WholeRoadTest, SaysInTheChosenLanguageThatThereIsNoNetwork) {
    // Chosen before the first scene loads and without a sign-in, so the headline below must take
    // its language from the settings.
    LocalPlayerSettings::SetLanguage("norwegian");
    Scenes::Load(0);
    ASSERT_TRUE(RunUntil([] { return TextOf("Choice/Side/Sheet/Headline") == "Hvor jobber du?"; }));
    // The notice and its translation must be on the device before the server stops, or the second
    // start could not show them.
    auto content = ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin);
    ASSERT_TRUE(RunUntil([&] { return content.IsResolved(); })) << "it is on the device from then on";
    LogsOnly(FlowLines);

    server.Stop();
    StartAgain();
    ASSERT_TRUE(RunUntil([] { return static_cast<bool>(Part("Notice/Body/Message")); }));
    EXPECT_THAT(TextOf("Notice/Body/Message"), testing::StartsWith("Du må være på nett"));
    LogsOnly(
        {"Failed to download '", "VersionHandler ~ Operating with no '", "CheckApiService", "CheckContentService"});
}

TEST_F(WholeRoadTest, SaysInTheLearnersLanguageWhatIsAwaited) {
    Scenes::Load("Language");
    Step();
    // Here the language is set in the app's state before the sign-in, and not in the settings as
    // in the test above.
    App::State::SetLanguage("norwegian");
    SignIn();
    // The picture's answer gets stuck on its way, so there is something to wait for while the
    // loading screen's text is read.
    server.Fail({.path = "*bg_till*", .stallAfter = 3000});
    VersionedTexture::Cache("bg_till");
    LoadingScreen::Show();
    EXPECT_TRUE(RunUntil([] { return TextOf("LoadingScreen [TemplateSingleton]/Text") == "Et øyeblikk …"; }));
    EndEngine();
    LogsOnly({"VersionHandler ~ "});
}

}

}
