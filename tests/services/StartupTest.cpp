/*
 * Runs the start-up path against a scripted engine: components of a loaded scene get initialised,
 * type visitors run, resource readers are matched with consumers, and an app starts with and
 * without its server. The first tests build a small scene by hand and fire its loaded event, so
 * they depend on the order in which objects are created. The later ones add the demo server's
 * config folder to the resources before anything asks for an address or a token, then step the
 * engine until promises settle. Door writes into two variables of the namespace, which outlive
 * each test and have to be reset by the tests.
 */
#include "app/Rooms.h"
#include "binding/scene/IInitializable.h"
#include "engine/files/Files.h"
#include "engine/promises/Promise.h"
#include "engine/resources/Resources.h"
#include "model/Model.h"
#include "model/variables/GameVariables.h"
#include "services/Services.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/ApiTokens.h"
#include "services/backend/User.h"
#include "services/backend/replies/Company.h"
#include "services/backend/replies/Product.h"
#include "services/config/App.h"
#include "services/content/ResourceProvider.h"
#include "services/content/VersionHandler.h"
#include "services/startup/AutoInitializer.h"
#include "services/startup/TypeVisitor.h"
#include "services/texts/Texts.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;

namespace {

// Names of the doors in the order of their initialisation. It isn't part of the fixture, so a test
// that reads it clears it first, or it would see the names left by another.
std::vector<std::string> initialized;
// Runs inside Initialize, after the name was recorded, so a door whose hook throws is still in the
// list.
std::function<void()> whenInitialized;

// A component that leaves a trace when it is initialised. Describe has to declare the interface to
// the type system too; the C++ base alone isn't what the test relies on.
class Door : public Component, public IInitializable {
    TYPE(Door, Component)
    static void Describe(TypeBuilder<Door>& type) { type.Implements<IInitializable>(); }
    void Initialize() override {
        initialized.push_back(Name());
        if (whenInitialized) whenInitialized();
    }
};

class StartupTest : public EngineTest {
protected:
    StartupTest() { Types::Add<Door>(); }
};

TEST_F(StartupTest, ComponentsOfALoadedSceneAreInitialisedAlsoOnInactiveObjects) {
    initialized.clear();
    AutoInitializer::SelfInitialize();
    auto house = Scenes::Create("House");
    Scenes::SetActive(house);
    // All three become root objects of the active scene in this order, which is why the indices 1
    // and 2 below mean Hidden and Locked.
    for (auto name : {"Front", "Hidden", "Locked"}) Object(name)->AddComponent<Door>();
    house->RootObjects()[1]->SetActive(false);
    house->RootObjects()[2]->GetComponent<Door>()->SetEnabled(false);
    // The event is fired by hand, as the scene was created and not loaded. Hidden sits on an
    // inactive object and is still reached; Locked is itself disabled and is left out.
    Scenes::SceneLoaded().Invoke(house, LoadMode::Additive);
    EXPECT_THAT(initialized, ElementsAre("Front", "Hidden"));
}

TEST_F(StartupTest, AComponentThatDestroysAnotherLeavesTheRestAndOneThatFailsEndsThePass) {
    initialized.clear();
    AutoInitializer::SelfInitialize();
    auto house = Scenes::Create("House");
    Scenes::SetActive(house);
    for (auto name : {"Heavy", "Demolished", "Jammed", "Back"}) Object(name)->AddComponent<Door>();
    // The hook holds the object Demolished. Heavy comes first and destroys it, after which the
    // handle tests as false; so the next call, from Jammed, throws. Demolished is skipped, and
    // Back isn't reached because the exception leaves the pass.
    whenInitialized = [gone = house->RootObjects()[1]] {
        if (gone) DestroyNow(gone);
        else throw InvalidOperationException("It doesn't open.");
    };
    EXPECT_THROW(Scenes::SceneLoaded().Invoke(house, LoadMode::Additive), InvalidOperationException);
    // The hook would otherwise stay for the doors of later tests, with a handle to an object of
    // this scene.
    whenInitialized = {};
    EXPECT_THAT(initialized, ElementsAre("Heavy", "Jammed"));
}

TEST_F(StartupTest, EachVisitorSeesAllClassesBeforeTheNextAndHearsOfTheEndLast) {
    std::string visits;
    auto visitor = [&](char name) {
        return [&visits, name](const Type* type) {
            if (!type) visits += std::string("end") + name;
            if (type == &TypeOf<Door>()) visits += name;
        };
    };
    TypeVisitor::Add(visitor('b'));
    TypeVisitor::Add(visitor('c'));
    // The visitor added last has the order 1 and goes first; the two without an order follow as
    // they were added. Each then gets one null type as the sign of the end, in the same order:
    // abc, then enda, endb, endc.
    TypeVisitor::Add(visitor('a'), 1);
    TypeVisitor::VisitTypes();
    EXPECT_EQ(visits, "abcendaendbendc");
}

TEST_F(StartupTest, ThePackageDeliversWhatEachReaderAsksFor) {
    // Checked by the compiler: a handler of the wrong shape is turned down before any test runs.
    static_assert(ResourceDependency::ValidateMethodInfo(&Texts::HandleTextsReady));
    static_assert(!ResourceDependency::ValidateMethodInfo(&Texts::Loaded));
    AddRooms();
    for (auto& reader : ResourceProvider::Readers()) {
        auto* consumer = ResourceConsumers::TryResolve(reader.guid);
        ASSERT_TRUE(consumer && consumer->isActive) << reader.name;
        // What the reader's class asks for is compared with what its registered consumer is set to
        // deliver, found by the reader's guid. Number, name and optionality must agree.
        auto asked = ResourceConsumer::ResolveDependencies(reader.ClassName());
        ASSERT_EQ(asked.size(), consumer->resourceDependencies.size()) << reader.name;
        auto& delivered = consumer->resourceDependencies.front();
        EXPECT_EQ(delivered.resourceName, asked.front().resourceName);
        EXPECT_TRUE(delivered.CreateDelegate(reader.ClassName()));
        EXPECT_EQ(delivered.isOptional, asked.front().isOptional) << reader.name;
        // A configurable dependency may be delivered at another moment than the class names, so
        // the comparison below doesn't hold for it.
        if (asked.front().isConfigurable) continue;
        EXPECT_EQ(delivered.accessMoment, asked.front().accessMoment) << reader.name;
    }
    EXPECT_THROW(ResourceConsumer::ResolveDependencies("Door"), ArgumentOutOfRangeException);
}

TEST_F(StartupTest, TheDemoServerTellsTheAppWhereItIs) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    EXPECT_EQ(ApiEnvironment::BaseUrl(), server.Address() + "/api");
    EXPECT_EQ(ApiTokens::GetTokenForCurrentPlatform(), server.ApiToken());
    EXPECT_EQ(App::Info::TermsOfServiceUrl(), server.Address() + "/read/terms");
    EXPECT_EQ(server.Send("GET", "/read/terms").status, 200);
}

TEST_F(StartupTest, TheContentOfTheDemoProductComesWithTheFirstSceneAndTheSignIn) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    Resources::AddFolder(Files::DataFolder() + "/package");
    Files::Write(Files::DataFolder() + "/package/Scenes/Boot.json", "[]");
    // The list makes the empty Boot scene number 0, which is the one loaded below.
    Files::Write(Files::DataFolder() + "/package/Config/Scenes.json", R"({"scenes": ["Scenes/Boot"]})");
    AddServices();
    AddModel();
    Scenes::Load(0);
    // Asked for before the texts are there, so the promise is pending and settles when they
    // arrive.
    auto text = Texts::GetEventually("btn_ok");
    EXPECT_TRUE(App::State::IsOffline());
    EXPECT_TRUE(RunUntil([&] { return !text.IsPending(); }));
    EXPECT_EQ(text.Value(), "OK");
    EXPECT_FALSE(App::State::IsOffline());

    User::Initialize(server.SignIn("kari"));
    auto content = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn);
    EXPECT_TRUE(RunUntil([&] { return !content.IsPending(); }));
    EXPECT_TRUE(content.IsResolved());

    const auto known = GameVariables::All();
    ASSERT_FALSE(known.empty());
    server.Write("content/GameVariables.json",
                 R"({"Variables": [{"ResourceId": "1", "Token": "mood", "Type": "Int", "DefaultValue": 3}]})");
    // The server's file has changed, so the manifest is fetched anew before the moment is reset
    // and its content loaded a second time.
    auto manifest = VersionHandler::FetchServerVersions();
    EXPECT_TRUE(RunUntil([&] { return !manifest.IsPending(); }));
    ResourceProvider::ResetMoment(AccessMoment::OnLoggedIn);
    // The first promise is already resolved and waiting on it would end at once; the reset moment
    // hands out a new one.
    content = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn);
    EXPECT_TRUE(RunUntil([&] { return content.IsResolved(); }));
    EXPECT_TRUE(GameVariables::Has("mood")) << "new flows use new variables";
    EXPECT_EQ(GameVariables::All()[0], known[0]) << "it remembers something";
    LogsOnly({"ResourceProvider ~ Resetting AccessMoment:OnLoggedIn"});
}

TEST_F(StartupTest, TheAppKnowsItsProductAndCompanyAlsoAtAStartWithoutNetwork) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    // The first round fills the copies on the device, the second must do with them because the
    // server has stopped. Product is empty at the beginning of both, which shows that the restart
    // really dropped what was in memory.
    for (bool hasNetwork : {true, false}) {
        EXPECT_FALSE(App::Info::Product());
        auto ready = App::Initialize();
        RunUntil([&] { return !ready.IsPending(); });
        EXPECT_TRUE(ready.IsResolved());
        EXPECT_EQ(App::Info::Product()->schedule->id, 7);
        EXPECT_EQ(App::Info::Company()->name, "Acme");
        if (!hasNetwork) break;
        server.Stop();
        Restart();
        Resources::AddFolder(server.ConfigFolder());
    }
}

}
}
