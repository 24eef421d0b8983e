/*
 * Drives the client's first screens from outside: which company is chosen and remembered, what is
 * shown while texts or the network are missing, and how the language reaches a variable. The
 * CompanySelectionTest cases build a small app of two scenes in the data folder, so the build
 * index tells whether the question is still open (0) or has been passed (1). The PlayTest cases go
 * through the region screen or the sign-in instead. Scene changes and requests move on as frames
 * run, so the checks come after Run or inside HurryUntil.
 */
#include "PlayTest.h"
#include "app/shell/client/CompanySelection.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "model/variables/GameVariables.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/texts/Localizer.h"

namespace merivo {

namespace {

/// The client's first question, with the demo server behind it.
struct CompanySelectionTest : ShellTest {
    // Scenes/Inside holds one bare object and exists so that there is a scene to go on to. Folders
    // and the scene list must be in place before Scenes::Load(0), which resolves its index through
    // that list. A failure of the server that should hit the first load has to be set before this
    // call.
    void Visit() {
        Resources::AddFolder(server.ConfigFolder());
        Resources::AddFolder(Files::DataFolder() + "/package");
        Files::Write(Files::DataFolder() + "/package/Scenes/Inside.json", R"([{"name": "Inside"}])");
        Files::Write(Files::DataFolder() + "/package/Config/Scenes.json",
                     R"({"scenes": ["Scenes/Region", "Scenes/Inside"]})");
        Scenes::Load(0);
        Run(0.1);
    }
    DemoServer server;
};

TEST_F(CompanySelectionTest, WhoStaysSignedInIsAskedOnce) {
    Visit();
    EXPECT_EQ(Scenes::Active()->BuildIndex(), 0);
    CompanySelection::SetCompanyAndLoadNextScene("vornak_usa");
    // The load asked for above takes effect in the following Run, so the choice is saved while
    // scene 0 is still active.
    CompanySelectionLogic::SaveCompanyPref();
    Run(0.1);
    EXPECT_EQ(Scenes::Active()->BuildIndex(), 1);
    EXPECT_EQ(App::Info::CompanyName(), "vornak_usa");
    // The list ends at index 1, so from there the next scene would be index 2, which doesn't
    // exist.
    EXPECT_THROW(CompanySelection::SetCompanyAndLoadNextScene("vornak_usa"), IndexOutOfRangeException);

    // Who has signed out is asked again, and the choice is forgotten.
    Scenes::Load(0);
    Run(0.1);
    EXPECT_EQ(Scenes::Active()->BuildIndex(), 0);
    EXPECT_FALSE(CompanySelectionLogic::SavedCompany());

    // The visit before has forgotten the choice, so it is saved anew while the company name is
    // still "vornak_usa". The cached user makes the difference this time: with both present, scene
    // 0 passes on to scene 1 by itself.
    CompanySelectionLogic::SaveCompanyPref();
    User::OfflineUser::Cache("token", {}, 1);
    // Overwrites the name in memory, so that "vornak_usa" at the end can come from nowhere but the
    // saved choice.
    App::Info::SetCompanyName("other");
    Scenes::Load(0);
    Run(0.1);
    EXPECT_EQ(Scenes::Active()->BuildIndex(), 1);
    EXPECT_EQ(App::Info::CompanyName(), "vornak_usa");
}

TEST_F(CompanySelectionTest, TextsThatWereGivenUpAreAskedForAgain) {
    server.Fail({.path = "/content/*/Texts.xml", .silent = true});
    Visit();
    auto shows = [](std::string_view text) {
        return std::ranges::any_of(Scenes::FindAllActive<TextGraphic>(),
                                   [&](auto& each) { return each->GetText().starts_with(text); });
    };
    EXPECT_TRUE(HurryUntil([&] { return shows("The content can't be reached yet."); }, 10));
    // The condition can't become true, so this lets the whole span pass with the server still
    // failing. The result is of no interest.
    HurryUntil([] { return false; }, 20);
    server.Heal();
    // The test does nothing but heal the server; asking again for the texts is up to the app.
    EXPECT_TRUE(HurryUntil([&] { return shows("Where do you work?"); }, 20));
    LogsOnly({"MissingResourceException: Texts",
              "AccessMomentHandler ~ BeforeLogin failed: ", "ResourceProvider ~ Resetting AccessMoment:BeforeLogin"});
}

TEST_F(PlayTest, OverASilentNetworkTheReasonIsSaidAgainOnceTheTextsAreThere) {
    SignIn();
    server.Fail({.silent = true});
    StartAgain();
    // Counts where the test above asks for any match, because the reason has to stand on the
    // screen exactly once: two texts with this beginning would fail as well.
    auto reads = [](std::string_view text) {
        return std::ranges::count_if(Scenes::FindAllActive<TextGraphic>(),
                                     [&](auto& each) { return each->GetText().starts_with(text); });
    };
    EXPECT_TRUE(HurryUntil([&] { return reads("You need the internet to sign in.") == 1; }, 40));
    EXPECT_TRUE(HurryUntil([&] { return reads("You need to be connected") == 0; }, 2));
    TakeLog();
}

// Goes into one region, back, and into the other. The name must be that of the second, with
// nothing left of the first choice.
TEST_F(PlayTest, WhoTookTheWrongRegionGoesBack) {
    Scenes::Load("Region");
    Tap("Sheet/NorthAmerica");
    Tap("Choice/Head/Back");
    Tap("Sheet/World");
    Tap("Choice/UserCredentials");
    EXPECT_EQ(App::Info::CompanyName(), "vornak");
}

TEST_F(CompanySelectionTest, FlowsKnowTheLanguage) {
    Localizer::AutoInit();
    GameVariables::LoadVariables(
        R"({"Variables": [{"ResourceId": "1", "Token": "currentlanguage", "Type": "String", "DefaultValue": ""}]})");
    // The component is there before the language changes, and no frame is stepped between the
    // change and the check, so the variable has to follow within SetLanguage itself.
    Show(R"({"name": "Language", "components": ["CurrentLanguageVariable"]})");
    App::State::SetLanguage("norwegian");
    EXPECT_EQ(GameVariables::Get<std::string>("currentlanguage")->GetValue(), "norwegian");
}

}

}
