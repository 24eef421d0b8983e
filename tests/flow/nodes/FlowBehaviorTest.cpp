/*
 * Runs a flow from a component in a scene, with a draft that the fixture writes to disk. Its Load
 * and Start events lead to a note each, so "loaded started" proves that both ran, in this order,
 * and empty notes that the flow still waits. Two tests load the component first and deliver the
 * content afterwards, to see that it holds back until then.
 */
#include "binding/BindingTypes.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "flow/nodes/NodesTest.h"
#include "flow/nodes/PromptPanel.h"
#include "gui/Gui.h"
#include "services/Services.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "support/DemoServer.h"

namespace merivo {

namespace {

struct FlowBehaviorTest : AuthorTest {
    FlowBehaviorTest() {
        AddGui();
        AddBindingTypes();
        Resources::AddFolder(server.ConfigFolder());
        AddServices();
        Files::Write(path, "{\"resource_id\": \"flow\", \"name\": \"Draft\", " +
                               Graph({Event("Load"), Note("loaded"), Event("Start"), Note("started")},
                                     {"Load > loaded.In", "Start > started.In"}) +
                               "}");
    }
    void DeliverContent() {
        ResourceProvider::Start();
        ServiceMonitor::Initialize();
        VersionHandler::SelfInit();
        // Content for the time before login is enough here, so nobody signs in. A failed assertion
        // leaves just this helper, and the test goes on.
        auto delivered = ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin);
        ASSERT_TRUE(RunUntil([&] { return !delivered.IsPending(); }));
        Step(), Step();
    }
    std::string path = Files::DataFolder() + "/drafts/flow.json";
    DemoServer server;
};

TEST_F(FlowBehaviorTest, ADraftRunsOnceThereIsContent) {
    // The ordinary path leads nowhere, so notes can come only from the draft path.
    scene.Load(R"({"name": "Flow", "components": [{"type": "FlowBehavior", "autoActivate": true, "useDevFlows": true,
        "flowPath": "nowhere", "flowDevPath": ")" +
               path + R"("}]})");
    Run(0.1);
    EXPECT_EQ(TakeNotes(), "");
    DeliverContent();
    EXPECT_EQ(TakeNotes(), "loaded started");
}

TEST_F(FlowBehaviorTest, ItCanAskBefore) {
    auto root = scene.Load(R"({"name": "Root", "components": ["PromptPanel", {"type": "FlowBehavior", "usePrompt": true,
        "promptPanel": "#PromptPanel", "flowPath": ")" +
                           path + R"("}]})");
    Step();
    DeliverContent();
    EXPECT_EQ(TakeNotes(), "");
    // Answers on the panel itself, without a pointer; the flow gets two frames to start.
    root->GetComponent<PromptPanel>()->ChooseOption(0);
    Step(), Step();
    EXPECT_EQ(TakeNotes(), "loaded started");
}

TEST_F(FlowBehaviorTest, AMissingDraftIsNamed) {
    scene.Load(
        R"({"name": "Flow", "components": [{"type": "FlowBehavior", "autoActivate": true, "flowPath": "nowhere"}]})");
    // The log has it right after loading, before a frame has run or content has come.
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("There is no flow in 'nowhere'.")));
    Run(0.1);
}

}

}
