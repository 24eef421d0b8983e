/*
 * Plays the opening flow of the demo product against a demo server, with a learner whose moves the
 * test makes. The fixture builds the application, waits until it is online, signs in and waits for
 * the content, since the flow is then fetched by its resource id. From there events carry the
 * control: a dialogue asks for a selection, a handler keeps its context and an answer, and Act
 * sends that answer on its next call. The ids of ended dialogues gather in a set, which tells Act
 * whom to talk with next and the test when to stop.
 */
#include "app/scenario/Scenarios.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/Shell.h"
#include "binding/BindingTypes.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/Dialogue.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/resources/AssetBundle.h"
#include "engine/resources/Resources.h"
#include "flow/engine/FlowResourceConsumer.h"
#include "flow/nodes/Location.h"
#include "flow/nodes/NodesTest.h"
#include "foundation/events/EventBus.h"
#include "gui/Gui.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "npc/characters/Character.h"
#include "services/Services.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "support/DemoServer.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

/// The scenarios of the demo product, in its shop, with a learner who talks with everybody who wants to.
struct DemoFlowsTest : AuthorTest {
    DemoFlowsTest() {
        AddServices();
        AddModel();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddBindingTypes();
        AddGui();
        AddUi();
        AddScenarios();
        AddShell();
        Resources::AddFolder(server.ConfigFolder());
        scene.Load(R"({"name": "EventSystem", "components": ["EventSystem", "InputModule"]})");
        scene.Load(
            R"({"name": "Main", "tag": "MainCamera", "components": ["Camera", "CameraBrain", "PhysicsRayCaster"]})");
        for (auto* part : {"World/Sounds", "World/Learner"})
            scene.Load(R"({"template": "Templates/)" + std::string(part) + R"("})");
        ServiceMonitor::Initialize();
        // The first scene starts the services.
        AssetBundle::LoadFile(DemoServer::DemoProduct() / "content/Scenes/Grocery.bundle");
        Step();
        Scenes::Load("Grocery", LoadMode::Additive);
        EXPECT_TRUE(RunUntil([] { return !App::State::IsOffline(); }));
        User::Initialize(server.SignIn("kari"));
        // A failed delivery stops pending too, so waiting isn't enough and IsResolved is asked
        // afterwards.
        auto delivered = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn);
        EXPECT_TRUE(RunUntil([&] { return !delivered.IsPending(); }) && delivered.IsResolved());
        Object("PlayerCamera")->AddComponent(*Types::Find("VirtualCamera", TypeOf<Component>()));
        // Accepts a popup as soon as it is published, as nobody is there to click it away.
        EventBus::Subscribe<Popup>([](Popup& popup) { popup.GetPromise().Resolve(PopupAnswer::Accept); });
        // Only keeps the question; Act answers it later, outside of this event. The alternative
        // with the lowest id wins, so that runs are repeatable: of 7, 3 and 5 it is 3. There has
        // to be at least one alternative, as the result is dereferenced.
        EventBus::Subscribe<DialogEvent::NodeSelectionRequired>([this](DialogEvent::NodeSelectionRequired& message) {
            talk = message.GetDialogContext();
            answer = *std::ranges::min_element(message.Alternatives(), {}, [](auto& node) { return node->id; });
        });
        EventBus::Subscribe<DialogEvent::End>(
            [this](const DialogEvent::End& message) { talks.insert(message.GetDialogContext()->GetDialog()->id); });
        EventBus::Subscribe<DialogReflectionEvent>([](const DialogReflectionEvent& message) { message.MarkRead(); });
    }

    void TearDown() override {
        // Loops over a copy, so that it doesn't matter what Abort does to the collection of
        // running flows.
        for (auto& flux : std::vector(Flux::Instances())) flux->Abort();
        EngineTest::TearDown();
    }

    /// What a learner does in a moment.
    void Act() {
        // The answer is cleared before it is published: publishing can bring the next question at
        // once, and clearing afterwards would lose that one.
        if (auto chosen = std::exchange(answer, nullptr))
            EventBus::Publish(New<DialogEvent::NodeSelected>(talk, chosen));
        auto manager = DialogManager::Instance();
        if (manager->IsInDialog()) return;
        // Starts one dialogue at most. One that didn't get going isn't among the ended ones, so a
        // later call tries it again.
        for (auto& character : Character::Tracker::All())
            if (auto dialog = character->DefaultDialog(); dialog && !talks.contains(dialog->id)) {
                manager->StartDialog(dialog);
                break;
            }
    }
    DemoServer server;
    Ref<DialogContext> talk;
    // Null while no question is open.
    Ref<DialogNode> answer;
    std::set<int> talks;
};

TEST_F(DemoFlowsTest, OnTheFirstDayColleaguesWaitAtTheirPlacesToBeMet) {
    auto flux = New<Flux>(FlowResourceConsumer::TryGetFlowByResourceId("flow-intro"));
    flux->Activate();
    EXPECT_TRUE(RunUntil([] { return Character::Tracker::TryGet("Grace").Get() != nullptr; }));
    for (auto& [person, place] : {std::pair("Mia", "TillStaff"), {"Jonas", "FishStaff"}, {"Grace", "Welcome"}})
        EXPECT_LT(Distance(Character::Tracker::Get(person)->Host().Position(), Location::Get(place)->Position()), 0.3f)
            << person;
    // 18000 steps of a thirtieth of a second give the learner ten minutes of simulated time; three
    // ended talks stop the loop earlier.
    for (int i = 0; i < 18000 && talks.size() < 3; i++) {
        Act();
        Step(1 / 30.0);
    }
    // The set is sorted by id, so the order in which the learner met them doesn't matter.
    EXPECT_THAT(talks, testing::ElementsAre(11, 12, 13));
    EXPECT_TRUE(Character::Tracker::TryGet("Walter")) << "the first customer has come";
    for (auto& line : TakeLog())
        EXPECT_TRUE(line.starts_with("Retrieving output from") ||
                    line.starts_with("MacroTemplateFluxNode.SelectExit") || line.starts_with("Adding AIAgent") ||
                    line.starts_with("PlayDialogue") || line.starts_with("WalkCharacterNode") ||
                    line.starts_with("Can't create spawner") || line == "This scene has no list of objectives.")
            << line;
}

}

}
