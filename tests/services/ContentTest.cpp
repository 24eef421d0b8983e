/*
 * Runs the app's content services against a demo server and checks where a text, picture, sound,
 * video or bundle comes from: the server, the cache on the device or the package. A test typically
 * writes files to the server, starts the app, asks for content by name and compares the answer
 * with the requests the server has seen. The cache outlives a restart within one test, so a second
 * start shows what is kept and what is fetched again. Failures are set up on the server before the
 * request that is to meet them. The last test needs no server and checks how a manifest is
 * searched, written and changed.
 */
#include <filesystem>

#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/http/HttpRequest.h"
#include "engine/resources/Resources.h"
#include "foundation/execution/Execute.h"
#include "services/backend/DataStore.h"
#include "services/config/App.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"
#include "support/Sounds.h"

namespace merivo {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// The slash at the end matters: tests append file names directly, and Fetched cuts off exactly
// this many characters.
constexpr std::string_view Folder = "/content/data-prod/Acme/Demo/";

// GoogleTest builds a new fixture for each test, so the server object is not shared between tests.
// Within one test it stays the same across restarts of the app.
struct ContentTest : EngineTest {
    DemoServer server;

    /// The app starts, and its content is asked for once the manifests are there.
    void Start() {
        Begin();
        // This also turns true when the app stops waiting and goes on with the manifest from its
        // cache. Who needs to know that the server's own manifest has arrived must wait for
        // HasServerVersions.
        EXPECT_TRUE(RunUntil(&VersionHandler::HasFetchedVersions));
    }
    // Starts the app without waiting, for tests that ask for content before a manifest is there or
    // while it is held back. The folder with the server's configuration is added again after each
    // restart, before the services that need it start.
    void Begin() {
        Restart();
        Resources::AddFolder(server.ConfigFolder());
        // Done before the services start, so Fetched tells of this start alone and not of an
        // earlier one in the same test.
        server.ForgetRequests();
        ServiceMonitor::Initialize();
        VersionHandler::SelfInit();
    }

    // Waits for either outcome and returns the promise, so the caller still has to check whether
    // it was resolved or rejected. If it stays pending, the expectation here fails and the pending
    // promise is returned.
    template <class T>
    Promise<T> Settled(Promise<T> promise) {
        // Marked before the wait, since the rejection can come during it and would otherwise be
        // reported as unhandled.
        promise.MarkHandled();
        EXPECT_TRUE(RunUntil([&] { return !promise.IsPending(); }));
        return promise;
    }
    // A failure becomes the type name of its error, so one comparison covers both outcomes: a
    // missing text gives "MissingResourceException".
    std::string Text(const std::string& name) {
        auto text = Settled(VersionedText::Get(name));
        return text.IsResolved() ? text.Value() : TypeNameOf(text.Error());
    }

    /// The files that the app has fetched since its start, without the manifest.
    std::vector<std::string> Fetched() {
        // The order of the requests and repeated ones are kept, so a file fetched twice is listed
        // twice. A path such as Folder + "Sounds/norwegian/Hi.wav" is returned as
        // "Sounds/norwegian/Hi.wav".
        std::vector<std::string> files;
        for (auto& request : server.Requests()) {
            std::string path = request["path"];
            // Requests outside the content folder, such as those to other services, do not count.
            if (path.starts_with(Folder) && !path.ends_with("/Versions.xml"))
                files.push_back(path.substr(Folder.size()));
        }
        return files;
    }
    // The cache mirrors the folders of the server, so the same relative path names a file in both.
    // An empty name gives the folder itself, with its slash.
    static std::string Cached(const std::string& file) { return Files::DataFolder() + "/Acme/Demo/" + file; }
};

TEST_F(ContentTest, ASecondStartAsksOnlyForWhatHasChanged) {
    server.Write("content/A.txt", "a1");
    server.Write("content/B.txt", "b1");
    Start();
    EXPECT_EQ(Text("A") + Text("B"), "a1b1");
    EXPECT_THAT(Fetched(), UnorderedElementsAre("A.txt", "B.txt"));

    server.Write("content/B.txt", "b2, which is longer");
    Start();
    // The new manifest already tells that B is outdated. The answer turns false after the file has
    // arrived, as the end of the test checks.
    EXPECT_TRUE(VersionHandler::ShouldDownloadResource("B"));
    EXPECT_EQ(Text("A") + Text("B"), "a1b2, which is longer");
    EXPECT_THAT(Fetched(), ElementsAre("B.txt"));
    EXPECT_FALSE(VersionHandler::ShouldDownloadResource("B"));
}

TEST_F(ContentTest, WithoutANetworkTheCacheServes) {
    server.Write("content/A.txt", "a");
    Start();
    EXPECT_EQ(Text("A"), "a");
    server.Stop();
    Restart();
    Resources::AddFolder(server.ConfigFolder());
    ServiceMonitor::Initialize();
    VersionHandler::SelfInit();
    // Asked right after the start, without waiting for a manifest: A has to come from the cache,
    // and B, which was never published, has to fail instead of waiting for the server.
    EXPECT_EQ(Text("A"), "a");
    EXPECT_EQ(Text("B"), "MissingResourceException");
    EXPECT_THAT(TakeLog(), Contains("VersionHandler ~ Operating with no 'server versions'."));
    server.Start();
}

TEST_F(ContentTest, WhoHasContentDoesNotWaitUntilAWeakNetworkHasBroughtTheManifest) {
    server.Write("content/A.txt", "a");
    Start();
    EXPECT_EQ(Text("A"), "a");
    // The answer is held until Release, and for GET alone; a request with another method would
    // still be answered.
    server.Fail({.method = "GET", .path = std::string(Folder) + "Versions.xml", .held = true});
    Begin();
    // Within 12 seconds the app has to go on with its cached manifest. The request is not given up
    // by that: once released, the server's manifest is still taken in.
    EXPECT_TRUE(HurryUntil(&VersionHandler::HasFetchedVersions, 12));
    EXPECT_EQ(Text("A"), "a");
    server.Release();
    EXPECT_TRUE(RunUntil(&VersionHandler::HasServerVersions));
}

/// Reading the list fails, as it does while too many files are open.
TEST_F(ContentTest, WhatIsListedWhereNobodyCanReadForNowIsNotFetchedAgain) {
    server.Write("content/A.txt", "a");
    server.Write("content/B.txt", "b");
    Start();
    EXPECT_EQ(Text("A") + Text("B"), "ab");
    // Start restarts the app anyway, but this ends the first run before its list is swapped.
    Restart();
    const std::string list = Cached("Versions.xml");
    std::filesystem::rename(list, list + ".away");
    // A folder of the same name makes the path exist while reading it as a file fails, which is
    // another case than a list that is absent or broken. Texts already cached must be served
    // nevertheless.
    std::filesystem::create_directory(list);
    Start();
    // The folder has to go before the list can be moved back, and remove throws if anything was
    // written into it. With the old list in place again, the next start must find both files up to
    // date.
    std::filesystem::remove(list);
    std::filesystem::rename(list + ".away", list);
    EXPECT_EQ(Text("B"), "b");
    LogsOnly({"Can't read "});
    Start();
    EXPECT_EQ(Text("A") + Text("B"), "ab");
    EXPECT_THAT(Fetched(), IsEmpty());
}

TEST_F(ContentTest, TheFirstStartWaitsForTheServer) {
    server.Write("content/A.txt", "a");
    // Two bad answers await the app: an error status, then a success whose XML breaks off. With no
    // manifest in the cache there is nothing to go on with, so the request for A has to stay
    // pending until a good one comes.
    server.Fail({.path = std::string(Folder) + "Versions.xml", .times = 1, .status = 503});
    server.Fail(
        {.method = "GET", .path = std::string(Folder) + "Versions.xml", .times = 1, .status = 200, .body = "<Ver"});
    Begin();
    // Asked for before any manifest is there; the promise waits instead of being rejected.
    auto text = VersionedText::Get("A");
    EXPECT_TRUE(HurryUntil([&] { return !text.IsPending(); }));
    EXPECT_EQ(text.Value(), "a");
    EXPECT_TRUE(VersionedText::Get("A").IsResolved()) << "at once: who needs it so early asks again";
    EXPECT_THAT(TakeLog(), Contains("VersionHandler ~ Offline and no 'local versions'."));
}

TEST_F(ContentTest, ADownloadNeverReplacesAGoodFileWithABadOne) {
    std::string picture = *Files::Read(DemoServer::DemoProduct() / "pages/avatars/fox.png");
    server.Write("content/Notes.txt", "good");
    server.Write("content/Fox.png", picture);
    Start();
    Text("Notes");
    EXPECT_TRUE(Settled(VersionedTexture::Get("Fox")).IsResolved());

    server.Write("content/Notes.txt", "a newer text");
    // Two kinds of bad download: the picture arrives completely but is half an image, so its
    // content has to give it away, while the text is fine on the server and its transfer breaks
    // off.
    server.Write("content/Fox.png", picture.substr(0, picture.size() / 2));
    server.Fail({.path = std::string(Folder) + "Notes.txt", .times = 1, .cutAfter = 5});
    Start();
    EXPECT_EQ(Text("Notes"), "good") << "the older version is better than none";
    EXPECT_TRUE(Settled(VersionedTexture::Get("Fox")).IsResolved());
    EXPECT_EQ(Files::Read(Cached("Fox.png")), picture);
    // Exactly one line is logged, for the picture. The broken transfer of the text leaves none.
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("/Fox.png?version=")));
    // The failure was set up for one request and is used up, so this attempt gets the whole text.
    EXPECT_EQ(Text("Notes"), "a newer text") << "tried again";
}

TEST_F(ContentTest, AnAnswerThatIsNotTheFileIsNeverKept) {
    std::string html = "<!DOCTYPE html><html><body>Welcome to our hotel</body></html>", sound = Beep(1);
    server.Write("content/Notes.txt", "good");
    server.Write("content/Hi.wav", sound);
    // The empty version stands for the pass with the server's own manifest. The versions 2 and 3
    // come from a manifest without sizes, and each higher number makes the files of the pass
    // before outdated, so they are requested while the login page is served. The third page hides
    // its html behind an XML declaration and a comment.
    for (auto& [versionWithoutSize, login] :
         {std::pair(std::string(), html), {"2", html}, {"3", "<?xml version='1.0'?>\n<!-- Hotel -->" + html}}) {
        bool hasSizes = versionWithoutSize.empty();
        if (!hasSizes)
            server.Write("content/Versions.xml", "<Versions><Version name='Notes' path='Notes.txt' versionnumber='" +
                                                     versionWithoutSize +
                                                     "'/><Version name='Hi' path='Hi.wav' versionnumber='" +
                                                     versionWithoutSize + "'/></Versions>");
        Start();
        // Each file gets one wrong answer per pass. In the first pass nothing is cached yet, so
        // the text can only be right if it is requested a second time.
        server.Fail({.path = std::string(Folder) + "Notes.txt", .times = 1, .status = 200, .body = login});
        server.Fail({.path = std::string(Folder) + "Hi.wav", .times = 1, .status = 200, .body = login});
        VersionedAudioClip::Cache("Hi");
        EXPECT_EQ(Text("Notes"), "good") << "asked for again, or the one before";
        // The sound is being cached in the background; its wrong answer has to be dealt with
        // before the results are checked.
        EXPECT_TRUE(RunUntil([] { return VersionHandler::CurrentDownloadCount() == 0; }));
        EXPECT_EQ(Text("Notes"), "good");
        EXPECT_NEAR(Settled(VersionedAudioClip::Get("Hi")).Value()->Length(), 1, 0.01);
        for (auto& line : TakeLog()) EXPECT_THAT(line, HasSubstr("can't be used"));
    }
    Files::Write(Cached("Hi.wav"), sound.substr(0, sound.size() / 2));
    // Without the handwritten manifest the server's own is back, as in the first pass. The half
    // sound in the cache has to be noticed and replaced.
    server.Remove("content/Versions.xml");
    Start();
    EXPECT_NEAR(Settled(VersionedAudioClip::Get("Hi")).Value()->Length(), 1, 0.01);
}

// The manifest announces 8 characters. The first answer has 20 and the second, "half", has 4, so
// neither fits, yet the text is used rather than refused. The version number stays 1 throughout,
// so it is the size that makes the second start ask again. "half and" has 8, and the third start
// asks for nothing.
TEST_F(ContentTest, ATextThatIsNotAsAnnouncedIsUsedAndAskedForAgain) {
    server.Write("content/A.txt", "half");
    server.Write("content/Versions.xml",
                 "<Versions><Version name='A' path='A.txt' versionnumber='1' size='8'/></Versions>");
    server.Fail({.path = std::string(Folder) + "A.txt", .times = 1, .status = 200, .body = "half, served at nine"});
    Start();
    EXPECT_EQ(Text("A"), "half") << "the manifest can be wrong, too, and some servers add a line of their own";
    server.Write("content/A.txt", "half and");
    Start();
    EXPECT_EQ(Text("A"), "half and");
    Start();
    EXPECT_EQ(Text("A"), "half and");
    EXPECT_THAT(Fetched(), IsEmpty()) << "it is whole";
}

TEST_F(ContentTest, ALoginPageIsNoTextAlsoWhenItTellsTheTime) {
    server.Write("content/A.txt", "a");
    Start();
    // The pages differ from each other, as they would from one minute to the next. The first
    // request for the text uses up both and fails; the second one meets the real file.
    for (std::string time : {"9:41", "9:42"})
        server.Fail({.path = std::string(Folder) + "A.txt", .times = 1, .status = 200, .body = "<html>It's " + time});
    EXPECT_EQ(Text("A"), "MissingResourceException");
    EXPECT_EQ(Text("A"), "a");
    LogsOnly({server.ContentRoot()});
}

TEST_F(ContentTest, HalfASoundIsNotKeptWhenTheNextHalfIsAnotherOne) {
    const std::string sound = Beep(1);
    server.Write("content/Hi.wav", sound.substr(0, 9000));
    // The announced size is that of the whole sound, while the server at first has no more than a
    // part of it.
    server.Write("content/Versions.xml", "<Versions><Version name='Hi' path='Hi.wav' versionnumber='1' size='" +
                                             std::to_string(sound.size()) + "'/></Versions>");
    server.Fail({.path = std::string(Folder) + "Hi.wav", .times = 1, .held = true});
    Start();
    auto half = VersionedAudioClip::Get("Hi");
    // The request has to reach the server before the file is changed, otherwise there would be no
    // difference between the parts for the app to meet.
    EXPECT_TRUE(RunUntil([&] { return !Fetched().empty(); }));
    server.Write("content/Hi.wav", sound.substr(0, 5000));
    server.Release();
    EXPECT_TRUE(Settled(half).IsRejected());
    LogsOnly({server.ContentRoot()});
    server.Write("content/Hi.wav", sound);
    EXPECT_NEAR(Settled(VersionedAudioClip::Get("Hi")).Value()->Length(), 1, 0.01);
}

TEST_F(ContentTest, WhatComesCompressedIsKeptAsItIs) {
    const std::string picture = *Files::Read(DemoServer::DemoProduct() / "pages/avatars/fox.png");
    server.Write("content/A.txt", "a");
    server.Write("content/Fox.png", picture);
    server.Write("content/Clip.mp4", "frames");
    // No number of times is given, so all content is compressed in both passes, the manifest
    // included.
    server.Fail({.path = "/content/*", .encoding = "gzip"});
    // The first start fetches all three files, the second none. Were the size of the compressed
    // transfer compared with the announced one, the files would seem incomplete and be requested
    // again.
    for (auto fetched : {3u, 0u}) {
        Start();
        EXPECT_EQ(Text("A"), "a");
        EXPECT_TRUE(Settled(VersionedTexture::Get("Fox")).IsResolved());
        Settled(VersionedVideo::Cache("Clip"));
        EXPECT_EQ(Fetched().size(), fetched) << "none twice, as if it had another size than announced";
    }
    EXPECT_EQ(Files::Read(Cached("Fox.png")), picture);
    EXPECT_EQ(Files::Read(Cached("Clip.mp4")), "frames");
}

// The file moves after the manifest was read, so the known path leads nowhere. With
// bringNewContent the app looks for a newer manifest and finds the new path; without it the text
// is missing.
TEST_F(ContentTest, OnlyAuthorsGetWhatIsPublishedWhileTheAppRuns) {
    server.Write("content/Old/A.txt", "a");
    for (bool isAuthor : {false, true}) {
        Start();
        Settings::Get<DeveloperSettings>().bringNewContent = isAuthor;
        server.Remove("content/Old");
        server.Write("content/New/A.txt", "a, moved");
        EXPECT_EQ(Text("A"), isAuthor ? "a, moved" : "MissingResourceException");
        // Puts the old state back, so the next pass starts with the same manifest as this one.
        server.Remove("content/New");
        server.Write("content/Old/A.txt", "a");
    }
}

TEST_F(ContentTest, ThereIsOneManifestForTheWholeRun) {
    Start();
    server.Write("content/B.txt", "b");
    // The condition is never met, so this just lets 150 seconds pass. Neither time nor a call of
    // Refresh brings B into the manifest, as nothing was asked for in vain; the next test shows
    // what happens after that.
    HurryUntil([] { return false; }, 150);
    Settled(VersionHandler::Refresh());
    EXPECT_FALSE(VersionHandler::HasResourceVersion("B", ""));
}

TEST_F(ContentTest, AllThatWasMissedWaitsForANewManifestButNotForOneThatNeverComes) {
    constexpr double untilItIsAskedAgain = 6;
    auto pass = [&](double seconds) { HurryUntil([] { return false; }, seconds); };
    Start();
    // Names that were not found are what makes the app ask for the manifest again later.
    for (auto name : {"A", "B", "C"}) EXPECT_EQ(Text(name), "MissingResourceException");
    server.Write("content/A.txt", "a");
    server.Write("content/B.txt", "b");
    pass(untilItIsAskedAgain);
    // Both are requested before either is waited for, so they have to share the wait for the new
    // manifest.
    auto first = VersionedText::Get("A"), second = VersionedText::Get("B");
    EXPECT_EQ(Settled(first).Value() + Settled(second).Value(), "ab");

    // From here on the manifest request gets no answer at all, not even an error.
    server.Fail({.path = std::string(Folder) + "Versions.xml", .silent = true});
    pass(untilItIsAskedAgain);
    // C is never published, so both requests must fail. The first may take up to 20 seconds while
    // it waits for the silent server; the second gets 1 second, so that wait must not be repeated.
    for (double patience : {20, 1}) {
        auto missed = VersionedText::Get("C");
        missed.MarkHandled();
        EXPECT_TRUE(HurryUntil([&] { return !missed.IsPending(); }, patience)) << patience;
    }
    LogsOnly({"Resource '", "Failed to download 'versions'"});
}

/// It can take longer than the app waits until it asks again what there is.
TEST_F(ContentTest, ATextThatNobodyCanReadIsFetchedOnceHoweverSlowly) {
    Start();
    EXPECT_EQ(Text("A"), "MissingResourceException");
    server.Write("content/A.txt", "nonsense");
    // The package holds a good text under the same name, to be used when the server's version
    // turns out unreadable.
    Resources::AddFolder(Files::DataFolder() + "/package");
    Files::Write(Files::DataFolder() + "/package/Versioned/Texts/A.txt", "good");
    HurryUntil([] { return false; }, 6);
    // The reader decides by throwing whether a text is usable. Each reading takes 6 seconds:
    // "nonsense" from the server is refused, then "good" from the package is accepted. The
    // server's file must be requested once, even though the manifest may be asked for again during
    // the reading.
    auto read = VersionedText::Read("A", [](const std::string& text) {
        return Execute::Promise::Wait(6).Then([text] {
            if (text != "good") throw FormatException(text);
        });
    });
    EXPECT_TRUE(HurryUntil([&] { return read.IsResolved(); }, 60));
    EXPECT_THAT(Fetched(), ElementsAre("A.txt"));
    LogsOnly({"Resource '", "A.txt can't be read"});
}

TEST_F(ContentTest, ATextWhoseConnectionBreaksIsFetchedAgain) {
    server.Write("content/Rules.txt", "Wash your hands.");
    Start();
    // Two broken transfers in a row are survived and the third brings the text, whereas two login
    // pages in a row leave it missing.
    server.Fail({.path = "*/Rules.txt", .times = 2, .cutAfter = 4});
    EXPECT_EQ(Text("Rules"), "Wash your hands.");
    LogsOnly({"transfer closed"});
}

TEST_F(ContentTest, APictureThatFailedComesWithTheNetwork) {
    server.Write("content/Fox.png", *Files::Read(DemoServer::DemoProduct() / "pages/avatars/fox.png"));
    Start();
    server.Stop();
    auto fox = VersionedSprite::GetEventually("Fox");
    // Gives the download time to fail. The promise has to stay pending instead of being rejected.
    Run(0.5);
    EXPECT_TRUE(fox.IsPending());
    server.Start();
    EXPECT_TRUE(HurryUntil([&] { return fox.IsResolved(); }));
}

TEST_F(ContentTest, APictureThatComesLateIsInTheLanguageThatWasChosenMeanwhile) {
    const auto pictures = DemoServer::DemoProduct() / "content/Pictures";
    server.Write("content/english/Sign.png", *Files::Read(pictures / "Heart.png"));
    server.Write("content/norwegian/Sign.png", *Files::Read(pictures / "logo.png"));
    // Holding the English picture keeps the first request unfinished while the language changes
    // and the Norwegian one is loaded.
    server.Fail({.path = std::string(Folder) + "english/Sign.png", .held = true});
    Start();
    App::State::SetLanguage("english");
    auto first = VersionedSprite::GetEventually("Sign");
    App::State::SetLanguage("norwegian");
    auto second = Settled(VersionedSprite::GetEventually("Sign"));
    EXPECT_TRUE(first.IsPending());
    server.Release();
    // The first request was made in English but must end with the Norwegian picture. The sizes
    // tell them apart as long as Heart.png and logo.png have different ones.
    EXPECT_EQ(Settled(first).Value()->GetTexture()->Size(), second.Value()->GetTexture()->Size());
}

TEST_F(ContentTest, FilesMayHaveAnyName) {
    // These characters have a meaning in URLs: unescaped, the question mark would start a query,
    // the hash would cut off the rest and %41 would be read as the letter A.
    server.Write("content/100% #1?&%41+.txt", "here");
    Start();
    EXPECT_EQ(Text("100% #1?&%41+"), "here");
}

TEST_F(ContentTest, AfterAStartWithoutANetworkTheContentComesWithIt) {
    server.Write("content/A.txt", "a");
    Start();
    Text("A");
    server.Stop();
    Restart();
    Resources::AddFolder(server.ConfigFolder());
    ServiceMonitor::Initialize();
    VersionHandler::SelfInit();
    EXPECT_EQ(Text("A"), "a");
    server.Start();
    // B is published before the wait for the manifest, so the one that arrives already lists it.
    server.Write("content/B.txt", "b");
    EXPECT_TRUE(HurryUntil(&VersionHandler::HasServerVersions));
    EXPECT_EQ(Text("B"), "b");
    LogsOnly({"Failed to download '", "VersionHandler ~ Operating with no '", "CheckApiService"});
}

TEST_F(ContentTest, AFinishedDownloadIsForgotten) {
    server.Write("content/A.txt", "a");
    Start();
    // Find returns a pointer that is null for an unknown entry; A is in the manifest that Start
    // has waited for.
    auto request = VersionHandler::CreateRequest(*VersionHandler::ServerVersions().Find("A", ""));
    Settled(VersionHandler::Download(request));
    // One more step lets the download manager drop its reference. After it, the test's own pointer
    // has to be the last one.
    Step();
    EXPECT_TRUE(request->IsHeldOnce());
}

TEST_F(ContentTest, ABrokenFileInTheCacheIsFetchedAgain) {
    server.Write("content/Fox.png", *Files::Read(DemoServer::DemoProduct() / "pages/avatars/fox.png"));
    server.Write("content/Empty.txt", "text");
    Start();
    Text("Empty");
    Settled(VersionedTexture::Get("Fox"));
    const std::string picture = *Files::Read(Cached("Fox.png"));
    std::string damaged = picture;
    // Overwrites 100 bytes in the middle with zeros. The length stays the same, so a comparison of
    // sizes cannot find this damage, unlike "no picture", which is also too short.
    damaged.replace(picture.size() / 2, 100, 100, 0);
    Files::Write(Cached("Empty.txt"), "");
    for (auto& broken : {std::string("no picture"), damaged}) {
        Files::Write(Cached("Fox.png"), broken);
        Start();
        EXPECT_EQ(Text("Empty"), "text");
        EXPECT_GT(Settled(VersionedTexture::Get("Fox")).Value()->Width(), 2);
        // Compared inside EXPECT_TRUE, so a failure does not print the bytes of the picture.
        EXPECT_TRUE(Files::Read(Cached("Fox.png")) == picture);
    }
    LogsOnly({"VersionHandler:", "Resource Empty not embedded, attempting to download."});
}

TEST_F(ContentTest, OneBadEntrySpoilsNoManifestAndNoPathLeavesTheCache) {
    server.Write("content/Good.txt", "good");
    // Two paths lead out of the cache folder, the third would overwrite the manifest itself, the
    // fourth entry has a number that is none, and the fifth is empty. The good entry stands last,
    // so it is lost if reading stops at a bad one.
    server.Write("content/Versions.xml", R"(<Versions>
        <Version name="Up" versionnumber="1" path="..\..\evil.txt"/>
        <Version name="Root" versionnumber="1" path="/tmp/evil.txt"/>
        <Version name="List" versionnumber="1" path="./Versions.xml"/>
        <Version name="Odd" versionnumber="many" path="Odd.txt" size="-"/>
        <Version/>
        <Version path="Good.txt" versionnumber="1" name="Good"/>
    </Versions>)");
    Start();
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("<Version> in line 5 is left out"), HasSubstr("'Up' is ignored"),
                                       HasSubstr("'Root' is ignored"), HasSubstr("'List' is ignored"),
                                       HasSubstr("'' is ignored")));
    EXPECT_EQ(Text("Good"), "good");
    for (auto name : {"Up", "Root", "List", "Odd", "", "../Good"})
        EXPECT_EQ(Text(name), "MissingResourceException") << name;
    EXPECT_THAT(Fetched(), ElementsAre("Good.txt"));
    LogsOnly({"Resource '", "Download of '", "The manifest'"});
}

TEST_F(ContentTest, BrokenManifestsLeaveTheOtherOneInUse) {
    server.Write("content/A.txt", "a");
    Start();
    Text("A");
    // Empty, cut off, valid XML of another kind, and no XML at all. In each case the manifest in
    // the cache has to stay in use, so A is served without a request.
    for (std::string manifest : {"", "<Versions><Version name=", "<html/>", "no manifest"}) {
        server.Write("content/Versions.xml", manifest);
        Start();
        EXPECT_EQ(Text("A"), "a") << manifest;
        EXPECT_THAT(Fetched(), IsEmpty());
        LogsOnly({"VersionHandler: the manifest", "VersionHandler ~ Operating with no '", "Resource 'A' not defined"});
    }
    server.Remove("content/Versions.xml");
    // Now the other way round: the server's manifest is good and the cached one is broken. What
    // the cached file belongs to is no longer known, so A is fetched again, unlike in the case
    // where the list merely can't be read for a while.
    Files::Write(Cached("Versions.xml"), "<Versions><Ver");
    Start();
    EXPECT_EQ(Text("A"), "a");
    EXPECT_THAT(Fetched(), ElementsAre("A.txt"));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("of this device can't be read")));
}

TEST_F(ContentTest, WhoAsksForTheSameMeanwhileSharesTheDownload) {
    server.Write("content/Sounds/norwegian/Hi.wav", Beep(0.1));
    server.Write("content/Sounds/english/Hi.wav", Beep(0.2));
    // Begin instead of Start, so the requests are made before the manifest is there and have to be
    // joined even then.
    Begin();
    App::State::SetLanguage("norwegian");
    auto first = VersionedAudioClip::Get("Hi"), second = VersionedAudioClip::Get("Hi");
    VersionedAudioClip::Cache("Hi");
    // Both get the very same clip. The lengths 0.1 and 0.2 tell the Norwegian sound from the
    // English one.
    EXPECT_EQ(Settled(first).Value(), Settled(second).Value());
    EXPECT_NEAR(first.Value()->Length(), 0.1, 0.001);
    EXPECT_THAT(Fetched(), ElementsAre("Sounds/norwegian/Hi.wav"));
    App::State::SetLanguage("german");
    EXPECT_NEAR(Settled(VersionedAudioClip::Get("Hi")).Value()->Length(), 0.2, 0.001) << "the fallback language";
}

TEST_F(ContentTest, WhatTheServerLacksComesFromThePackage) {
    Start();
    std::string package = Files::DataFolder() + "/package";
    Resources::AddFolder(package);
    Files::Write(package + "/Versioned/Texts/Help.xml", "<Help/>");
    Files::Write(package + "/Versioned/Sounds/english/Hi.wav", Beep(0.1));
    Files::Write(package + "/Config/Secret.json", "{}");
    App::State::SetLanguage("norwegian");
    EXPECT_EQ(Text("Help.xml"), "<Help/>");
    // Two steps aside at once: the file is a .wav although .ogg was asked for, and it lies in the
    // English folder although the language is Norwegian.
    EXPECT_TRUE(Settled(VersionedAudioClip::Get("Hi.ogg")).IsResolved());
    // From Versioned/Texts this path would lead to Config/Secret.json, which exists. A name must
    // not reach files outside the folder of its kind.
    EXPECT_EQ(Text("../../Config/Secret"), "MissingResourceException");
    LogsOnly({"Resource '"});
}

TEST_F(ContentTest, AnAppThatBringsItsFilesAlongLooksNowhereElse) {
    Restart();
    std::string package = Files::DataFolder() + "/package", files = Files::DataFolder() + "/files";
    // This setting makes the packaged folder the source of content. No server configuration is
    // added here, and the manifest and the files lie in that folder.
    Files::Write(package + "/Config/ProjectSettings.json", R"({"contentSource": "StreamingAssets"})");
    Files::Write(package + "/Config/ApplicationConfiguration.json",
                 R"({"CompanyName": "Acme", "ProductName": "Demo"})");
    Files::Write(package + "/Config/DeveloperSettings.json", R"({"globalDebugLevelOverride": "Verbose"})");
    Files::Write(package + "/Versioned/Texts/B.txt", "b");
    Files::Write(files + "/Versions.xml", R"(<Versions><Version name="A" path="Texts/A.txt"/></Versions>)");
    Files::Write(files + "/Texts/A.txt", "a");
    Resources::AddFolder(package);
    Files::SetPackagedFolder(files);
    VersionHandler::SelfInit();
    EXPECT_EQ(Text("A"), "a");
    auto request = New<VersionedText>("A", "english");
    VersionHandler::GetText(request);
    EXPECT_EQ(request->VersionPath(), "Texts/A.txt");
    // B lies in the same place where the test above finds its text, but with this content source
    // the app does not look there.
    EXPECT_EQ(Text("B"), "MissingResourceException");
    EXPECT_THAT(TakeLog(true), Contains(HasSubstr("Download versioned text: " + files + "/Texts/A.txt")));
}

TEST_F(ContentTest, WhatCannotBeCachedIsTold) {
    server.Write("content/A.txt", "a");
    Start();
    std::vector<std::string> failures;
    // The promises of the two Cache calls below are dropped without being marked as handled, so a
    // rejection has to arrive here. A succeeds and must not be reported.
    Promises::UnhandledRejection().AddListener(
        [&](const promises::Unhandled& rejection) { failures.push_back(MessageOf(rejection.exception)); });
    VersionedText::Cache("A");
    VersionedTexture::Cache("Fox.png");
    EXPECT_TRUE(RunUntil([&] { return !failures.empty() && Files::Exists(Cached("A.txt")); }));
    EXPECT_THAT(failures, ElementsAre("Fox.png"));
}

TEST_F(ContentTest, ARequestAnswersAllWhoWaitAlsoWithNone) {
    server.Write("content/Notes/A.txt", "a");
    Start();
    std::vector<std::string> answers;
    auto take = [&](const std::string& text) { answers.push_back(text); };
    auto request = New<VersionedText>("A", "english");
    // The second callback is added while the request is answering. It has to be called as well,
    // although the round of answers has already begun.
    request->AddCallback([&](const std::string&) { request->AddCallback(take); });
    VersionHandler::GetText(request);
    VersionHandler::GetText("B", take);
    EXPECT_TRUE(RunUntil([&] { return answers.size() == 2; }));
    // B exists nowhere; its caller gets an empty text instead of no answer.
    EXPECT_THAT(answers, UnorderedElementsAre("a", ""));
    EXPECT_EQ(request->VersionPath(), "Notes/A.txt");
    VersionHandler::GetText(request);
    Run(0.1);
    EXPECT_EQ(request->Resource(), "a") << "nothing newer has come";
}

TEST_F(ContentTest, TheStepsOfTheWayCanBeTakenOneByOne) {
    server.Write("content/A.txt", "a");
    server.Write("content/Clip.mp4", "frames");
    server.Write("content/Old.mp3", "music");
    Start();
    std::optional<std::string> answer;
    // The kind of handle can't be deduced from a name, so it is passed as a type_identity. The old
    // answer is cleared first, or the wait would end at once with the result of the step before.
    auto request = [&]<class Handle>(std::type_identity<Handle>, const std::string& name) {
        answer.reset();
        return New<Handle>(name, "english", [&](const std::string& found) { answer = found; });
    };
    auto text = [&](const std::string& name) { return request(std::type_identity<VersionedText>(), name); };
    auto video = [&] { return request(std::type_identity<VersionedVideo>(), "Clip"); };
    auto answered = [&] {
        EXPECT_TRUE(RunUntil([&] { return answer.has_value(); }));
        // Tells no answer, "nothing", from an empty one, which means that nothing was found.
        return answer.value_or("nothing");
    };
    // With false the disk alone is searched, and A is not there yet; with true, as below, a
    // missing text is downloaded.
    VersionHandler::GetTextFromDisk(text("A"), false);
    EXPECT_EQ(answered(), "");
    EXPECT_FALSE(VersionHandler::GetTextFromResources(text("A")));
    VersionHandler::GetTextFromDisk(text("A"), true);
    EXPECT_EQ(answered(), "a");
    VersionHandler::GetTextFromDisk(text("A"), false);
    EXPECT_EQ(answered(), "a") << "it has come meanwhile";
    EXPECT_THAT(Fetched(), ElementsAre("A.txt"));
    // This step downloads without looking at the cache, which is why A.txt is listed twice further
    // down.
    VersionHandler::DownloadText(text("A"));
    EXPECT_EQ(answered(), "a");
    // The request below is not made by the helper, so the answer has to be cleared by hand.
    answer.reset();
    VersionHandler::DownloadAudioClip(New<VersionedAudioClip>("Old", "english", [&](auto&) { answer = "silence"; }));
    EXPECT_EQ(answered(), "silence");
    EXPECT_THAT(Fetched(), ElementsAre("A.txt", "A.txt")) << "such sounds only lie in the package";
    VersionHandler::GetVideoFromDisk(video(), false);
    EXPECT_EQ(answered(), "");
    VersionHandler::GetVideoFromDisk(video(), true);
    // For a video, the answer is the address to play it from, not its content.
    EXPECT_THAT(answered(), HasSubstr("/Clip.mp4?version="));
    LogsOnly({"Resource A not embedded, attempting to download."});
}

TEST_F(ContentTest, VideosPlayFromTheServerUntilTheyAreCached) {
    server.Write("content/Clip.mp4", "frames");
    Start();
    EXPECT_FALSE(VersionedVideo::IsCached("Clip"));
    // For an unknown video the path is empty, so the callback gets the bare cache folder.
    VersionedVideo::IsCached("Unknown", [](const std::string& file, bool isCached) {
        EXPECT_EQ(file, Cached(""));
        EXPECT_FALSE(isCached);
    });
    EXPECT_THAT(Settled(VersionedVideo::Get("Clip")).Value(), HasSubstr("/Clip.mp4?version="));
    // Asking for the video has also started a download into the cache. The Cache call below joins
    // it, so the server sees one request.
    EXPECT_EQ(VersionHandler::CurrentDownloadCount(), 1);
    EXPECT_TRUE(Settled(VersionedVideo::Cache("Clip")).IsResolved());
    EXPECT_EQ(VersionHandler::CurrentDownloadPercent(), 100);
    EXPECT_THAT(Fetched(), ElementsAre("Clip.mp4"));
    EXPECT_EQ(Settled(VersionedVideo::Get("Clip")).Value(), Cached("Clip.mp4"));
    // Caching what is already cached is refused with an error of its own.
    EXPECT_EQ(TypeNameOf(Settled(VersionedVideo::Cache("Clip")).Error()), "InvalidResourceException");

    // An empty file counts as not cached: the video plays from the server again and may be cached
    // once more.
    Files::Write(Cached("Clip.mp4"), "");
    EXPECT_THAT(Settled(VersionedVideo::Get("Clip")).Value(), HasSubstr("/Clip.mp4?version="));
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("File existed, but it seems to be empty.")));
    EXPECT_TRUE(Settled(VersionedVideo::Cache("Clip")).IsResolved());

    // Version 2 makes the cached file outdated, and without a size the content alone shows that
    // the answer is no video. The older file has to stay.
    server.Write("content/Versions.xml",
                 R"(<Versions><Version name="Clip" path="Clip.mp4" versionnumber="2"/></Versions>)");
    server.Fail({.path = std::string(Folder) + "Clip.mp4", .times = 1, .status = 200, .body = "<html>Hotel</html>"});
    Start();
    EXPECT_TRUE(Settled(VersionedVideo::Cache("Clip")).IsRejected());
    EXPECT_EQ(Files::Read(Cached("Clip.mp4")), "frames");
}

TEST_F(ContentTest, ABundleIsLoadedWhileSomethingMadeFromItLives) {
    // The bundle has two names: the manifest knows it as "Anna", while the bundle calls itself
    // "anna", and the proxy is found by the latter.
    server.Write("content/Anna.bundle", R"({"name": "anna", "assets": {"Body": {"name": "Anna"}}})");
    Start();
    VersionedAssetBundle::Cache("Anna");
    EXPECT_TRUE(RunUntil([] { return Files::Exists(Cached("Anna.bundle")); }));
    // Caching stores the file but must not load the bundle.
    EXPECT_THAT(AssetBundle::Loaded(), IsEmpty());

    auto proxy = Settled(VersionedAssetBundle::Get("Anna")).Value();
    // With the file gone, the second request can only be answered by the proxy that is already
    // loaded.
    Files::Delete(Cached("Anna.bundle"));
    EXPECT_EQ(Settled(VersionedAssetBundle::Get("Anna")).Value(), proxy);
    EXPECT_THAT(TakeLog(), ElementsAre("VersionHandler ~ AssetBundle 'Anna' already loaded"));
    EXPECT_THAT(Fetched(), ElementsAre("Anna.bundle"));
    EXPECT_TRUE(Settled(proxy->InstantiateTemplateAsset("Head")).IsRejected());
    auto body = Settled(proxy->InstantiateTemplateAsset("Body")).Value();
    EXPECT_TRUE(Settled(proxy->LoadScene(LoadMode::Additive)).IsRejected());
    // The copy was not made by the proxy, yet it has to keep the bundle loaded after the first
    // body is destroyed. The bundle goes with the last of them.
    auto copy = Instantiate(body);
    DestroyNow(body);
    EXPECT_EQ(AssetBundle::Loaded().size(), 1u);
    DestroyNow(copy);
    EXPECT_THAT(AssetBundle::Loaded(), IsEmpty());
    EXPECT_TRUE(Settled(proxy->InstantiateTemplateAsset("Body")).IsRejected());
    auto next = Settled(VersionedAssetBundle::Get("Anna")).Value();
    EXPECT_FALSE(next == proxy);
    // The old proxy is no longer in charge of the bundle, so unloading it must not remove the
    // newer proxy of the same name.
    proxy->Unload();
    EXPECT_EQ(AssetBundleProxy::Find("anna"), next);
}

TEST_F(ContentTest, AChangeOfTheServerBringsItsContent) {
    server.Write("content/A.txt", "a");
    Start();
    DemoServer other;
    other.Write("content/A.txt", "another text");
    DataStore::SetContentBaseUrl(other.ContentRoot());
    // The manifest of the former server stops counting at once, so the text below waits for the
    // new server instead of coming from the cache.
    EXPECT_FALSE(VersionHandler::HasFetchedVersions());
    EXPECT_EQ(Text("A"), "another text");
    LogsOnly({"VersionHandler: content base-url was changed, re-downloading",
              "ResourceProvider ~ Resetting AccessMoment:BeforeLogin",
              "ResourceProvider ~ Resetting AccessMoment:OnLoggedIn"});
}

struct VersionsTest : EngineTest {};

TEST_F(VersionsTest, TheVersionThatFitsTheLanguageAndThePlatformIsFound) {
    Versions versions = Versions::Read(R"(<Versions>
        <Version name="Texts" path="n" language="norwegian"/><Version name="Texts" path="e" language="english"/>
        <Version name="Logo" path="l"/><Version name="Saga" path="s" language="norwegian"/>
        <Version name="Anna" path="i" buildTarget="Ios"/><Version name="Anna" path="a" buildTarget="Android"/>
    </Versions>)");
    struct Case {
        // An empty path in a case means that no version may be found.
        std::string name, language;
        AssetBundleBuildTarget target;
        std::string path;
    };
    // German has no entry of its own: "Texts" falls back to English, "Saga" to the Norwegian one
    // that exists, and "Logo" to its entry without a language. An entry without a platform does
    // not serve Android. Without a platform, "Anna" gives the Android entry although the Ios one
    // stands first. Names are case-sensitive, so "anna" finds nothing.
    for (auto& [name, language, target, path] : {
             Case{"Texts", "norwegian", AssetBundleBuildTarget::None, "n"},
             Case{"Texts", "german", AssetBundleBuildTarget::None, "e"},
             Case{"Saga", "german", AssetBundleBuildTarget::None, "s"},
             Case{"Logo", "german", AssetBundleBuildTarget::None, "l"},
             Case{"Logo", "german", AssetBundleBuildTarget::Android, ""},
             Case{"Anna", "", AssetBundleBuildTarget::Android, "a"},
             Case{"Anna", "", AssetBundleBuildTarget::None, "a"},
             Case{"anna", "", AssetBundleBuildTarget::None, ""},
         }) {
        auto* found = versions.Find(name, language, target);
        EXPECT_EQ(found ? found->path : "", path) << name << " " << language;
    }
    EXPECT_EQ(Versions::Read(versions.Write()).Write(), versions.Write());

    // A copy, so the entry in the list stays as it is until Put is called.
    ResourceVersion newer = *versions.Find("Texts", "english");
    newer.path = "new";
    versions.Put(newer);
    std::string order;
    for (auto& version : versions.All()) order += version.path + " ";
    // Put removes the entry with the same name and language and adds the new one at the end: "n e
    // l s i a" becomes "n l s i a new".
    EXPECT_EQ(order, "n l s i a new ");
}

}

}
