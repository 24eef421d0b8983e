/*
 * Follows a signed-in learner through the scene that offers to download the content: accepting,
 * declining, wrong sizes in the manifest and a server that fails halfway. Visit brings each test
 * there by exchanging the file of the first scene, and may be called again to come back with what
 * the device has kept meanwhile. What the server offers is changed by writing files into its
 * content folder before a visit, as the offer is worked out from the manifest.
 */
#include "engine/device/Device.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Texture.h"
#include "engine/promises/Promise.h"
#include "services/content/VersionHandler.h"
#include "startup/SignInTest.h"
#include "startup/content/VersionedResourceCache.h"
#include "startup/login/LoginServiceLogic.h"

namespace merivo {

namespace {

/// The scene after the sign-in that offers to fetch everything.
struct ContentDownloadTest : SignInTest {
    // Signs in with a token and then opens the download scene, both under the name of the first
    // scene. Can be repeated within a test.
    void Visit() {
        std::string scene = Files::DataFolder() + "/package/Scenes/SignIn.json";
        // An empty scene, so that no sign-in screen gets in the way of the token below.
        Files::Write(scene, "[]");
        Open();
        auto signIn = LoginServiceLogic::LoginWithAccessToken(server.SignIn("kari"), false);
        ASSERT_TRUE(RunUntil([&] { return signIn.IsResolved(); }));
        // The download scene takes the place of the sign-in's file, and loading scene 0 now leads
        // there.
        Files::Write(scene, *Resources::LoadText("Scenes/Download"));
        Scenes::Load(0);
        Step();
    }
};

TEST_F(ContentDownloadTest, AllIsFetchedOnceAndThenTheLearnerGoesOn) {
    Visit();
    ASSERT_TRUE(Sees("ConfirmPanel/Side/Sheet/Accept"));
    Run(0.5);
    Look();
    Tap("ConfirmPanel/Side/Sheet/Accept");
    ASSERT_TRUE(Sees("ProgressPanel/Skip"));
    // The device must stay awake while it loads, and gets its own setting back at the end.
    EXPECT_EQ(Screen::GetSleepTimeout(), SleepTimeout::Never);
    Run(0.3);
    Look();
    ASSERT_TRUE(HurryUntil([&] { return IsInside(); }, 120));
    EXPECT_EQ(Screen::GetSleepTimeout(), SleepTimeout::SystemSetting);

    // Nothing is left to offer.
    Visit();
    // No button is tapped this time: with nothing to fetch the scene passes the learner on by
    // itself.
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));

    // They are asked for a single changed picture, too.
    server.Write("content/Pictures/salmon.jpg", New<Texture>(20, 10)->EncodeJpeg());
    Visit();
    // One picture of 20 by 10 pixels is far below a megabyte, and the sheet has a wording of its
    // own for that.
    EXPECT_TRUE(Sees("ConfirmPanel/Side/Sheet/SmallSize"));
    Look();
    Tap("ConfirmPanel/Side/Sheet/Accept");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_FALSE(VersionHandler::ShouldDownloadResource("salmon"));
}

TEST_F(ContentDownloadTest, WhoWantsNoDownloadStillGetsThePlacesToPlayIn) {
    server.Write("content/Town.bundle", R"({"name": "Town", "scene": {"path": "Scenes/Town", "objects": []}})");
    // Three kinds of scene: one without a bundle, one whose bundle was written above, and one
    // whose bundle doesn't exist.
    server.Write("content/Scenes.xml", R"(<Scenes>
        <EngineScene><Name>Of the package</Name></EngineScene>
        <EngineScene><Name>Town</Name><AssetBundleName>Town</AssetBundleName></EngineScene>
        <EngineScene><Name>Nowhere</Name><AssetBundleName>Nowhere</AssetBundleName></EngineScene></Scenes>)");
    // The list is split at the comma and the blanks around it are dropped. The names get the
    // platform's ending, so the log speaks of Attic_ios and Cellar_ios, while Nowhere from the
    // list of scenes keeps its name.
    server.Write("content/Settings.xml", R"(<ArrayOfLocalizedSettingsCategory><LocalizedSettingsCategory><Settings>
        <LocalizedSettings><Name>Bundles</Name><Languages><LocalizedSetting><Language>default</Language>
        <OptionalDataString><Name>Bundles</Name><Value>Attic , Cellar</Value></OptionalDataString>
        </LocalizedSetting></Languages></LocalizedSettings></Settings></LocalizedSettingsCategory>
        </ArrayOfLocalizedSettingsCategory>)");
    Device::SetPlatform(Platform::Ios);
    Visit();
    Tap("ConfirmPanel/Side/Sheet/Decline");
    // A second tap jumps over no scene.
    pointer.Press();
    // The press spans a step, so it is seen as held before it is released.
    Step();
    pointer.Release();
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
    // A jump caused by the second tap would happen within this second.
    Run(1);
    EXPECT_TRUE(IsInside());
    // Declining leaves out the sounds, but the one scene that exists was fetched.
    EXPECT_THAT(VersionedResourceCache::CachedScenes(), testing::ElementsAre("Scenes/Town"));
    EXPECT_EQ(CountRequests("/content/data-prod/Acme/Demo/Sounds/english/D11F1.ogg"), 0);
    auto log = TakeLog();
    for (std::string bundle : {"Nowhere", "Attic_ios", "Cellar_ios"})
        EXPECT_THAT(log, testing::Contains("The scenes of " + bundle + " aren't there: " + bundle));

    // The next learner may want it.
    Visit();
    EXPECT_TRUE(Sees("ConfirmPanel/Side/Sheet/Decline"));
    LogsOnly({"Using Scene Bundle binaries is deprecated"});
}

TEST_F(ContentDownloadTest, AFileOfAnImpossibleSizeCountsAsNone) {
    // Makes a new visit and reads the total in megabytes that the offer is based on.
    auto total = [&] {
        Visit();
        EXPECT_TRUE(Sees("ConfirmPanel/Side/Sheet/Accept"));
        return Scenes::FindActive<VersionedResourceCache>()->DownloadTotal();
    };
    const int megabytes = total();
    std::string manifest = server.Send("GET", "/content/data-prod/Acme/Demo/Versions.xml").body;
    for (auto size : {"9000000000000000000", "-9000000000000000000"}) {
        // Looks for the size that follows the first .ogg file; 6 is the length of size=" including
        // the quote. The second round overwrites the number of the first.
        const size_t sound = manifest.find(".ogg\""), place = manifest.find("size=\"", sound) + 6;
        manifest.replace(place, manifest.find('"', place) - place, size);
        server.Write("content/Versions.xml", manifest);
        // Both numbers fit into 64 bits with a sign, so reading them succeeds. The file has to
        // count as nothing, which changes the total by less than a megabyte.
        EXPECT_NEAR(total(), megabytes, 1);
        EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr(size)));
    }
}

TEST_F(ContentDownloadTest, ADownloadThatBroughtLittleSaysSoAndCanBeTriedAgain) {
    Visit();
    // Without a number of times this lasts until the server is healed, so every sound fails.
    server.Fail({.path = "*/Sounds/*", .status = 503});
    Tap("ConfirmPanel/Side/Sheet/Accept");
    EXPECT_TRUE(Sees("ProgressPanel/Skip"));
    // Both conditions are needed: the progress has gone and the offer is back.
    ASSERT_TRUE(HurryUntil([&] { return !Part("ProgressPanel/Skip") && Part("ConfirmPanel/Side/Sheet/Accept"); }, 120));
    Run(0.5);
    Look();
    EXPECT_THAT(TextOf("Sheet/Message"), testing::StartsWith("Not everything could be fetched."));
    EXPECT_FALSE(IsInside());
    server.Heal();
    Tap("ConfirmPanel/Side/Sheet/Accept");
    EXPECT_TRUE(HurryUntil([&] { return IsInside(); }, 120));
    for (auto& line : TakeLog()) EXPECT_THAT(line, testing::ContainsRegex("503|files couldn't be fetched"));
}

}

}
