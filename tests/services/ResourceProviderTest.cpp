/*
 * Runs ResourceProvider against a demo content server and checks which text ends up in which
 * reader, and when. A test publishes files, calls Start to launch the engine with a fixed list of
 * consumers, and waits for the moment before login or, after a sign-in, the one that follows it.
 * Readers note what they are given in a shared map and answer through two replaceable functions,
 * so a test can make reading fail or hang. Files in the data folder outlive a launch, so calling
 * Start again plays a later launch on the same device.
 */
#include "engine/files/Files.h"
#include "engine/records/XmlConverter.h"
#include "engine/resources/Resources.h"
#include "services/backend/User.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr auto BeforeLogin = AccessMoment::BeforeLogin, OnLoggedIn = AccessMoment::OnLoggedIn;

struct ResourceProviderTest : EngineTest {
    DemoServer server;
    // The text last handed to a reader, by the reader's name. A missing key means that the reader
    // has not been called since Start, an empty text that it was called with nothing.
    std::map<std::string, std::string> read;
    using Reader = std::function<Promise<>(const std::string&)>;
    // The readers look these up through this at the moment of the call, so a test may replace them
    // before or after Start. Start does not set them back, so a replacement also holds for later
    // launches in the same test.
    Reader readFirst = [](auto&) { return Promise<>::Resolved(); }, readOther = readFirst;

    void Start() {
        Restart();
        // First is required before login, Extra is optional, and Later is required but waits for a
        // sign-in. The fourth consumer lacks isActive, so Off is neither counted nor read.
        Files::Write(Files::DataFolder() + "/package/Config/ResourceConsumers.json", R"({"resourceConsumers": [
            {"guid": "1", "isActive": true, "resourceDependencies": [{"resourceName": "First"}]},
            {"guid": "2", "isActive": true, "resourceDependencies": [{"resourceName": "Extra", "isOptional": true}]},
            {"guid": "3", "isActive": true, "resourceDependencies": [
                {"resourceName": "Later", "accessMoment": "OnLoggedIn"}]},
            {"guid": "4", "resourceDependencies": [{"resourceName": "Off"}]}]})");
        Resources::AddFolder(server.ConfigFolder());
        Resources::AddFolder(Files::DataFolder() + "/package");
        read.clear();
        // The reader says extra where the list says Extra, so these tests also depend on names
        // matching regardless of case. The key in read keeps the reader's spelling.
        for (auto [guid, name] : {std::pair("1", "First"), {"2", "extra"}, {"3", "Later"}, {"4", "Off"}})
            ResourceProvider::AddReader({.name = name,
                                         .guid = guid,
                                         .dependency = name,
                                         .read =
                                             [this, name = std::string(name)](const std::string& text) {
                                                 // Noted before the reader answers, so a text that is
                                                 // then refused shows up here too. If the provider
                                                 // falls back to an earlier text, that second call
                                                 // overwrites the entry.
                                                 read[name] = text;
                                                 return name == "First" ? readFirst(text) : readOther(text);
                                             },
                                         .isVital = std::string_view(name) == "First"});
        // The readers have to be registered by now, because Start throws for a listed document
        // that has none.
        ResourceProvider::Start();
        ServiceMonitor::Initialize();
        VersionHandler::SelfInit();
    }
    // Tells whether the moment succeeded, once it is settled. MarkHandled comes first because a
    // rejection is an expected outcome here. A moment that stays pending fails the test and gives
    // false as well.
    bool Completes(AccessMoment moment) {
        auto promise = ResourceProvider::WhenCompleted(moment);
        promise.MarkHandled();
        EXPECT_TRUE(RunUntil([&] { return !promise.IsPending(); }));
        return promise.IsResolved();
    }
};

TEST_F(ResourceProviderTest, DocumentsComeAtTheirMoment) {
    server.Write("content/First.txt", "1");
    server.Write("content/Later.txt", "3");
    Start();
    // First and Extra: Later belongs to the other moment and Off is inactive.
    EXPECT_EQ(ResourceProvider::CountPendingDependencies(BeforeLogin), 2);
    auto first = ResourceProvider::WhenResolved({"First"});
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_TRUE(first.IsResolved());
    // Extra is optional and was not published, so its reader is still called, with an empty text,
    // and the moment completes.
    EXPECT_EQ(read, (std::map<std::string, std::string>{{"First", "1"}, {"extra", ""}}));
    EXPECT_EQ(ResourceProvider::CountPendingDependencies(BeforeLogin), 0);

    // Later has been on the server since before the launch, so a second is time enough for a
    // premature reading to show.
    Run(1);
    EXPECT_FALSE(read.contains("Later")) << "nobody is signed in";
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    EXPECT_EQ(read["Later"], "3");
    LogsOnly({"Resource '"});
}

TEST_F(ResourceProviderTest, TheFilesThatDocumentsReferToAreKnownWithTheirGroups) {
    auto nothing = [](auto&) { return Promise<>::Resolved(); };
    std::vector<VersionedResourceDependency> pictures{{"logo", VersionType::Image}};
    // The last member is a function that is asked for the files the documents refer to, and the
    // text before it is their group. The second reader has neither and adds nothing, which leaves
    // one entry in the list.
    ResourceProvider::AddReader({"Cards", "", "", nothing, "Scenario Resources", [&] { return pictures; }});
    ResourceProvider::AddReader({"Others", "", "", nothing});
    auto all = VersionedResourceDependency::GetResourcesList();
    ASSERT_EQ(all.size(), 1u);
    EXPECT_EQ(all.front().ToText(), "(Scenario Resources) [Image] logo");
    // A name that consists of a blank counts as no name.
    EXPECT_THROW(VersionedResourceDependency(" ", VersionType::Sound), ArgumentNullException);
}

// Cards has a reader and the misspelt Crads has none, which is enough to refuse the launch. The
// provider is started directly because the fixture's Start would overwrite this list with its own.
TEST_F(ResourceProviderTest, ABuildThatListsADocumentWithoutAReaderDoesNotStart) {
    Files::Write(Files::DataFolder() + "/package/Config/ResourceConsumers.json",
                 R"({"resourceConsumers": [{"guid": "1", "isActive": true, "resourceDependencies": [
                     {"resourceName": "Cards"}, {"resourceName": "Crads"}]}]})");
    Resources::AddFolder(Files::DataFolder() + "/package");
    ResourceProvider::AddReader({"Cards.Read", "1", "Cards", [](auto&) { return Promise<>::Resolved(); }});
    EXPECT_THROW(ResourceProvider::Start(), InvalidOperationException);
}

TEST_F(ResourceProviderTest, AMomentThatFailedCanBeTriedAgain) {
    Start();
    EXPECT_FALSE(Completes(BeforeLogin)) << "First is missing";
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("First (Dependency is not optional for First)")));

    server.Write("content/First.txt", "1");
    Start();
    // The return type has to be spelled out: a lambda that just throws would return void and not
    // fit Reader. A reader that throws fails the moment just as a missing document does.
    readFirst = [](auto&) -> Promise<> { throw XmlException("no XML"); };
    EXPECT_FALSE(Completes(BeforeLogin));
    readFirst = [](auto&) { return Promise<>::Resolved(); };
    // Forgetting the requests up to here makes sure that a request for First found below was
    // caused by the reset. A text that was refused has to be asked for again, not taken from the
    // device once more.
    server.ForgetRequests();
    ResourceProvider::ResetMoment(BeforeLogin);
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_THAT(server.Requests(), Contains(testing::Truly([](auto& request) {
                    return request["path"].template get<std::string>().ends_with("/First.txt");
                })))
        << "it may have been damaged on its way";
    LogsOnly({"Resource '", "XmlException: no XML", "AccessMomentHandler ~ BeforeLogin failed: XmlException: no XML",
              "ResourceProvider ~ Resetting AccessMoment:BeforeLogin"});
}

TEST_F(ResourceProviderTest, WhatIsBeingPublishedAtAFirstStartComesWhenItIsTriedAgain) {
    Start();
    EXPECT_FALSE(Completes(BeforeLogin));
    server.Write("content/First.txt", "1");
    // The condition is never true, so the full six seconds pass. There is no new launch
    // afterwards: the reset itself has to find out that First has been published since.
    HurryUntil([] { return false; }, 6);
    ResourceProvider::ResetMoment(BeforeLogin);
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_EQ(read["First"], "1");
    LogsOnly({"Resource '", "MissingResourceException: First (", "AccessMomentHandler ~ BeforeLogin failed",
              "ResourceProvider ~ Resetting AccessMoment:BeforeLogin"});
}

TEST_F(ResourceProviderTest, WhoWaitsForDocumentsHearsOfEachFailure) {
    server.Write("content/First.txt", "1");
    Start();
    // A listener that throws turns a document that was read well into a failed one, so First and
    // Extra both fail although their readers accept them.
    ResourceProvider::DependencyResolved().AddListener(
        [](const ResourceDependency& dependency) { throw InvalidOperationException("no " + dependency.resourceName); });
    int failures = 0;
    ResourceProvider::DependencyFailed().AddListener([&] { failures++; });
    // Nobody signs in, so Later itself is neither read nor failed. The promise is rejected all the
    // same, because a failure of some other document ends the waiting.
    auto waiting = ResourceProvider::WhenResolved({"Later"});
    waiting.MarkHandled();
    EXPECT_FALSE(Completes(BeforeLogin));
    EXPECT_TRUE(RunUntil([&] { return failures == 2; }));
    EXPECT_TRUE(waiting.IsRejected()) << "whichever document failed";
    // Failed documents still count as pending, so the number is what it was at the start.
    EXPECT_EQ(ResourceProvider::CountPendingDependencies(BeforeLogin), 2);
    // Asking after the failures gives a promise that is already rejected. Its error gathers the
    // failures among the names asked for, in that order, and leaves out Later, which has not
    // failed.
    auto late = ResourceProvider::WhenResolved({"Extra", "Later", "First"});
    late.MarkHandled();
    EXPECT_EQ(MessageOf(late.Error()), "One or more errors occurred. (no Extra) (no First)");
    EXPECT_THAT(TakeLog(), Contains("Unexpectedly failed while Completed").Times(2));
}

TEST_F(ResourceProviderTest, LearnersGetInWithoutWhatIsNotVital) {
    server.Write("content/First.txt", "1");
    server.Write("content/Later.txt", "broken");
    // Later is required but not vital. When its reader refuses the text, the moment completes
    // without it and the log says so.
    readOther = [](const std::string& text) -> Promise<> {
        if (text == "broken") throw XmlException("no XML");
        return Promise<>::Resolved();
    };
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    EXPECT_THAT(TakeLog(), Contains("Later.txt can't be used, so the app goes on without it: no XML"));

    // Now the download fails instead of the reading. That does fail the moment once, since a
    // second try may help; after the reset the same failure is put up with, as the document is not
    // vital.
    server.Fail({.path = "/content/data-prod/Acme/Demo/Later.txt", .status = 404});
    server.Write("content/Later.txt", "another one");
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_FALSE(Completes(OnLoggedIn)) << "it may come at the second try";
    ResourceProvider::ResetMoment(OnLoggedIn);
    EXPECT_TRUE(Completes(OnLoggedIn));
    LogsOnly({"Resource '", "Download of '", "MissingResourceException: Later (",
              "AccessMomentHandler ~ OnLoggedIn failed: MissingResourceException: Later (",
              "ResourceProvider ~ Resetting AccessMoment:OnLoggedIn", "Later.txt can'"});
}

TEST_F(ResourceProviderTest, ADocumentThatCannotBeReadLeavesTheOneBeforeInUse) {
    // An exception that has nothing to do with parsing must lead back to the earlier text as well.
    readFirst = [](const std::string& text) {
        if (text.starts_with("bad")) throw std::out_of_range("whatever");
        return Promise<>::Resolved();
    };
    Files::Write(Files::DataFolder() + "/package/Versioned/Texts/First.txt", "packaged");
    struct Case {
        std::string text, expected, folder = "";
    };
    // The order matters, as each launch finds what the one before left on the device. The first
    // bad text has no downloaded predecessor, so the packaged one is used; after good has been
    // accepted, three bad ones in a row, one of them under another path, must not displace it; new
    // then does.
    for (auto& [text, expected, folder] : {Case{"bad from the start", "packaged"},
                                           {"good", "good"},
                                           {"bad one", "good"},
                                           {"bad again!", "good"},
                                           {"bad elsewhere", "good", "New/"},
                                           {"new", "new"}}) {
        // Both places are cleared so that First is published at a single path, whichever the case
        // before used.
        server.Remove("content/New");
        server.Remove("content/First.txt");
        server.Write("content/" + folder + "First.txt", text);
        Start();
        EXPECT_TRUE(Completes(BeforeLogin));
        EXPECT_EQ(read["First"], expected);
        // A fallback has to be logged and a normal reading must not be. For example, bad one gives
        // good, which differs, so a message is expected; good gives good, so none is.
        bool isReported = text != expected;
        EXPECT_EQ(testing::Value(TakeLog(), Contains(HasSubstr("can't be read"))), isReported);
    }
}

TEST_F(ResourceProviderTest, ADocumentThatIsListedInThePlaceOfAnotherCostsNeither) {
    readFirst = [](const std::string& text) {
        if (text != "good") throw FormatException(text);
        return Promise<>::Resolved();
    };
    server.Write("content/First.txt", "good");
    server.Write("content/Extra.txt", "another");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    // This manifest names Extra.txt as the file of both documents. The reader of First refuses the
    // text another and gets good back, while the same file must stay usable for Extra, whose
    // reader accepts it.
    server.Write("content/Versions.xml", R"(<Versions><Version name="First" path="Extra.txt" versionnumber="7"/>
        <Version name="Extra" path="Extra.txt" versionnumber="8"/></Versions>)");
    // The second round has no server and works with what the first left on the device, so the
    // refusal must not have cost the good First or the file of Extra.
    for (bool hasNetwork : {true, false}) {
        if (!hasNetwork) server.Stop();
        Start();
        EXPECT_TRUE(Completes(BeforeLogin));
        EXPECT_EQ(read, (std::map<std::string, std::string>{{"First", "good"}, {"extra", "another"}}));
    }
    LogsOnly({"VersionHandler ~ Operating with no '", "CheckApiService", "CheckContentService",
              "Extra.txt can't be read, so the one before it is used: another", "Resource 'First' not defined"});
}

TEST_F(ResourceProviderTest, ADocumentThatWasEmptiedIsEmptyOnEveryDeviceUnlessNobodyCouldPlay) {
    for (auto name : {"First", "Extra", "Later"}) server.Write("content/" + std::string(name) + ".txt", "earlier");
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    for (auto name : {"First", "Extra", "Later"}) server.Write("content/" + std::string(name) + ".txt", "");
    // The readers of Extra and Later refuse an empty text, yet they are not given the earlier one:
    // for documents that are not vital, being emptied counts. First goes back to earlier although
    // its reader would accept an empty text, so that decision is the provider's own.
    readOther = [](const std::string& text) -> Promise<> {
        if (text.empty()) throw XmlException("There is nothing in it");
        return Promise<>::Resolved();
    };
    // The second launch starts from what the first one stored and has to come to the same result.
    for (int start = 0; start < 2; start++) {
        Start();
        User::Initialize(server.SignIn("kari"));
        EXPECT_TRUE(Completes(OnLoggedIn));
        EXPECT_EQ(read, (std::map<std::string, std::string>{{"First", "earlier"}, {"extra", ""}, {"Later", ""}}));
    }
    LogsOnly({"First.txt can't be read, so the one before it is used: ", "Resource 'First' not defined"});
}

TEST_F(ResourceProviderTest, AKillBeforeADownloadIsListedLosesNoGoodDocument) {
    readFirst = [](const std::string& text) {
        if (text == "bad") throw FormatException("bad");
        return Promise<>::Resolved();
    };
    server.Write("content/First.txt", "good");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    std::string file = Files::DataFolder() + "/Acme/Demo/First.txt";
    // The engine is ended before its files are changed, and the lines below build the state a kill
    // leaves behind: the good text set aside as .former and the bad one already under the
    // document's name.
    EndEngine();
    Files::Replace(file + ".former", file);
    Files::Write(file, "bad");
    // The server offers the bad text too, so good can come from nowhere but the file set aside.
    server.Write("content/First.txt", "bad");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_EQ(read["First"], "good");
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("can't be read, so the one before it is used")));
}

TEST_F(ResourceProviderTest, ADamagedDocumentThatCannotBeFetchedAgainIsMissing) {
    for (auto name : {"First", "Later"}) server.Write("content/" + std::string(name) + ".txt", "good");
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    std::string file = Files::DataFolder() + "/Acme/Demo/Later.txt";
    EndEngine();
    // As long as the text it replaces, four characters, so the length does not give the damage
    // away.
    Files::Write(file, "gold");
    // With the 404 the damaged file cannot be replaced. Later then counts as missing: the moment
    // fails once and, after the reset, completes without it.
    server.Fail({.path = "/content/data-prod/Acme/Demo/Later.txt", .status = 404});
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_FALSE(Completes(OnLoggedIn)) << "it may come at the second try";
    ResourceProvider::ResetMoment(OnLoggedIn);
    EXPECT_TRUE(Completes(OnLoggedIn));
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("is damaged")));
}

TEST_F(ResourceProviderTest, WhoSignsInAfterAStartWithoutANetworkGetsTheContent) {
    server.Write("content/First.txt", "1");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    server.Stop();
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    server.Start();
    // Later is published after the last launch that reached the server, so the device cannot know
    // of it. It can be found only if the sign-in asks for the manifest again.
    server.Write("content/Later.txt", "3");
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    EXPECT_EQ(read["Later"], "3");
    LogsOnly({"Resource '", "Failed to download '", "VersionHandler ~ Operating with no '", "CheckApiService",
              "CheckContentService"});
}

TEST_F(ResourceProviderTest, WhatIsMissingWithoutANetworkComesWithIt) {
    server.Write("content/First.txt", "1");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    // With its file gone and no server, the vital First cannot be had, and the moment fails.
    Files::Delete(VersionHandler::GetLocalDataPath("First.txt"));
    server.Stop();
    Start();
    EXPECT_FALSE(Completes(BeforeLogin));
    server.Start();
    // The test does not call ResetMoment. The provider has to notice the returning server and
    // reset the moment itself, as the expected log entry shows. Start has cleared read, so the
    // text is from this launch.
    EXPECT_TRUE(HurryUntil([&] { return read["First"] == "1"; }, 60));
    LogsOnly({"Resource '", "Failed to download '", "VersionHandler ~ Operating with no '", "CheckApiService",
              "CheckContentService", "MissingResourceException: First (", "AccessMomentHandler ~ BeforeLogin failed",
              "ResourceProvider ~ Resetting AccessMoment:BeforeLogin"});
}

TEST_F(ResourceProviderTest, WhatWasPublishedTogetherIsReadTogetherWheneverTheManifestComes) {
    using Texts = std::map<std::string, std::string>;
    auto publish = [&](const std::string& text) {
        for (auto name : {"First", "Extra", "Later"}) server.Write("content/" + std::string(name) + ".txt", text);
    };
    publish("old");
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));

    // Launches while the answer with the manifest is held back. The provider may wait for it for a
    // while, but within twelve seconds it has to go on with the texts the device knows.
    auto startWithoutManifest = [&](const std::string& known) {
        server.Fail({.method = "GET", .path = "*/Versions.xml", .times = 1, .held = true});
        Start();
        EXPECT_TRUE(HurryUntil([&] { return read.contains("First"); }, 12));
        EXPECT_EQ(read["First"], known);
    };
    auto receiveManifest = [&] {
        server.Release();
        EXPECT_TRUE(RunUntil(&VersionHandler::HasServerVersions));
    };
    publish("newer");
    // Keeps the reading of First open, so the manifest arrives in the middle of it. Once resolved,
    // the same promise lets the repeated reading through at once. Both documents must end up
    // newer, not one old and one new.
    Promise<> reading;
    readFirst = [&](auto&) { return reading; };
    startWithoutManifest("old");
    receiveManifest();
    reading.Resolve();
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_EQ(read, (Texts{{"First", "newer"}, {"extra", "newer"}}));

    publish("the newest");
    // This time the manifest comes after the moment has completed with newer. The sign-in then has
    // to read First and Extra again along with Later, or two publications would be mixed.
    startWithoutManifest("newer");
    EXPECT_TRUE(Completes(BeforeLogin));
    receiveManifest();
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    EXPECT_EQ(read, (Texts{{"First", "the newest"}, {"extra", "the newest"}, {"Later", "the newest"}}));

    publish("the last but one");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    // Here the manifest was received in time but is outdated by the time of the sign-in, which
    // again has to bring the three documents to the same state.
    publish("the last");
    HurryUntil([] { return false; }, 6); // somebody looks for their password
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    EXPECT_EQ(read, (Texts{{"First", "the last"}, {"extra", "the last"}, {"Later", "the last"}}));
}

/// As after a first start that was broken off.
TEST_F(ResourceProviderTest, WhoLacksADocumentWaitsForTheManifestHoweverLongItTakes) {
    for (auto name : {"First", "Extra"}) server.Write("content/" + std::string(name) + ".txt", "here");
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    Files::Delete(VersionHandler::GetLocalDataPath("First.txt"));
    // Without a number of times, the manifest stays held until Release. First is not on the
    // device, so going on without the manifest, as in the test above, is no choice here. Had the
    // moment failed during the twelve seconds, Completes would give false.
    server.Fail({.method = "GET", .path = "*/Versions.xml", .held = true});
    Start();
    HurryUntil([] { return false; }, 12);
    server.Release();
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_EQ(read["First"], "here");
    LogsOnly({"Resource First not embedded, attempting to download."});
}

TEST_F(ResourceProviderTest, AFirstStartWithWhatThePackageBringsDoesNotWaitForAWeakNetwork) {
    const std::string package = Files::DataFolder() + "/package/";
    Files::Write(package + "Versioned/Texts/First.txt", "packaged");
    // The package brings a manifest along with the document, so First can be read while the
    // server's manifest is held back to the end of the test.
    Files::Write(package + "Demo/Versions.xml", R"(<Versions><Version name="First" path="First.txt"/></Versions>)");
    server.Fail({.method = "GET", .path = "*/Versions.xml", .held = true});
    Start();
    EXPECT_TRUE(HurryUntil([&] { return read["First"] == "packaged"; }, 12));
}

TEST_F(ResourceProviderTest, ASilentServerKeepsNobodyWaitingWhoHasAllDocuments) {
    server.Write("content/First.txt", "1");
    server.Write("content/Later.txt", "3");
    Start();
    User::Initialize(server.SignIn("kari"));
    EXPECT_TRUE(Completes(OnLoggedIn));
    // The sign-in is completed before the seconds begin to count, so they measure just the wait
    // for the content. The text is compared too, as a moment that completes without Later would
    // not do.
    auto signsInWithin = [&](double seconds) {
        User::Initialize(server.SignIn("kari"));
        EXPECT_TRUE(RunUntil(&User::IsLoggedIn));
        auto content = ResourceProvider::WhenCompleted(OnLoggedIn);
        return HurryUntil([&] { return content.IsResolved(); }, seconds) && read["Later"] == "3";
    };
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    HurryUntil([] { return false; }, 6); // somebody looks for their password
    // The server falls silent after the first moment, so the sign-in has to give up on it within a
    // second and use the documents on the device.
    server.Fail({.path = "/content/*", .silent = true});
    EXPECT_TRUE(signsInWithin(1));

    server.Heal();
    // Now the content server already looks broken at launch, and the sign-in is allowed four
    // seconds.
    server.Fail({.method = "HEAD", .path = "*/Versions.xml", .status = 500});
    server.Fail({.path = "/content/*", .silent = true});
    Start();
    EXPECT_TRUE(Completes(BeforeLogin));
    EXPECT_TRUE(signsInWithin(4));
    LogsOnly({"Resource '", "VersionHandler ~ Operating with no '", "CheckContentService"});
}

TEST_F(ResourceProviderTest, WhatComesAfterAResetIsDropped) {
    server.Write("content/First.txt", "1");
    Promise<> late, prompt;
    // Taken from the back: the first reading gets late, the one after the reset gets prompt. The
    // copies share their state with the two variables, so settling those settles what the readers
    // returned.
    std::vector answers{prompt, late};
    readFirst = [&](auto&) {
        auto answer = answers.back();
        answers.pop_back();
        return answer;
    };
    Start();
    EXPECT_TRUE(RunUntil([&] { return answers.size() == 1; }));
    // The first reading is still open at this point. Its rejection further down belongs to the
    // round that was reset and must neither fail nor complete the new one.
    ResourceProvider::ResetMoment(BeforeLogin);
    EXPECT_TRUE(RunUntil([&] { return answers.empty(); }));
    late.Reject(InvalidOperationException());
    // Gives the late rejection time to do harm before the moment is checked.
    Run(0.1);
    EXPECT_TRUE(ResourceProvider::WhenCompleted(BeforeLogin).IsPending());
    prompt.Resolve();
    EXPECT_TRUE(Completes(BeforeLogin));
    LogsOnly({"Resource '", "ResourceProvider ~ Resetting AccessMoment:BeforeLogin"});
}

TEST_F(ResourceProviderTest, WhoListensHearsOfWhatAResetHasCutOff) {
    server.Write("content/First.txt", "1");
    Promise<> cutOff;
    readFirst = [&](auto&) { return cutOff; };
    Start();
    std::vector<std::string> failures;
    ResourceProvider::DependencyFailed().AddListener(
        [&](auto&, const std::exception_ptr& failure) { failures.push_back(TypeNameOf(failure)); });
    // The reset has to come while First is being read, or there would be nothing to cut off.
    EXPECT_TRUE(RunUntil([&] { return read.contains("First"); }));
    ResourceProvider::ResetMoment(BeforeLogin);
    // The repeated reading gets the same promise, so this lets the new round complete. The
    // listener has heard of one failure, the reading that was cut off.
    cutOff.Resolve();
    EXPECT_THAT(failures, ElementsAre("ResourceConsumerWasResetException"));
    EXPECT_TRUE(Completes(BeforeLogin));
    LogsOnly({"Resource '", "ResourceProvider ~ Resetting AccessMoment:BeforeLogin"});
}

}

}
