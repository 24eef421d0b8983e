/*
 * Takes flows the whole way from documents on a demo server to a running Flux. Each test writes or
 * empties documents on the server, signs a learner in, and then looks at which flows
 * FlowResourceConsumer holds and what the log says. SignIn starts the services and waits for the
 * delivery, so a document has to be written before the SignIn that is meant to bring it.
 */
#include "engine/resources/Resources.h"
#include "flow/engine/FlowResourceConsumer.h"
#include "flow/engine/FlowTest.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "foundation/events/EventBus.h"
#include "model/Model.h"
#include "model/variables/GameVariables.h"
#include "services/Services.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "support/DemoServer.h"

namespace merivo {

using testing::Contains;
using testing::HasSubstr;

namespace {

struct FlowResourcesTest : FlowTest {
    /// The learner signs in, and has the content.
    void SignIn() {
        AddModel();
        Resources::AddFolder(server.ConfigFolder());
        AddServices();
        ResourceProvider::Start();
        ServiceMonitor::Initialize();
        VersionHandler::SelfInit();
        // ASSERT_TRUE returns from the function it stands in: a failure here ends SignIn, not the
        // test that has called it.
        ASSERT_TRUE(RunUntil([] { return !App::State::IsOffline(); }));
        User::Initialize(server.SignIn("kari"));
        auto delivered = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn);
        // The wait is over as soon as the delivery is decided either way, so the line below asks
        // for the outcome by itself.
        ASSERT_TRUE(RunUntil([&] { return !delivered.IsPending(); }));
        ASSERT_TRUE(delivered.IsResolved());
    }
    DemoServer server;
};

TEST_F(FlowResourcesTest, ADeliveredFlowComesToItsEnd) {
    // A setter has neither entries nor exits, so links name the node itself, as in "ShopOpens >
    // served". Its one input isn't in the list of inputs but comes in through the last field.
    Node served{"served",
                "SetGameVariable",
                "",
                "",
                "",
                "",
                "GameVariableSetterNode",
                R"(, "variable_id": "served", "input": )" + Port("served", "Value:Int", "Input")};
    // Graph gives its members without the braces around them, so the head opens the object and the
    // "}" at the end closes it.
    server.Write("content/Flows/Intro.json", R"({"resource_id": "flow-intro", "name": "Demo", )" +
                                                 Graph({Event("Load"),
                                                        Note("loaded"),
                                                        Event("Start"),
                                                        {"open", "RaiseEvent", "Name:String=ShopOpens Customers:Int=1"},
                                                        {"end", "EndOfFlow", "", "", ""},
                                                        Named("ShopOpens", "Customers:Int"),
                                                        served},
                                                       {"Load > loaded.In", "Start > open.In", "open.Out > end.In",
                                                        "ShopOpens > served", "ShopOpens.Customers = served.Value"}) +
                                                 "}");
    server.Write("content/GameVariables.json",
                 R"({"Variables": [{"ResourceId": "V1", "Token": "served", "Type": "Int"}]})");
    SignIn();
    // Subscribed before Activate, since a flow can come to its end within that call.
    EventBus::Subscribe<FlowFinishedEvent>([] { Flux::Instances().front()->Abort(); });
    auto flux = New<Flux>(FlowResourceConsumer::TryGetFlowByResourceId("flow-intro"));
    flux->Activate();
    EXPECT_TRUE(RunUntil([&] { return flux->IsAborted(); }));
    // The 1 is the default of Customers at "open": RaiseEvent hands it to the event ShopOpens,
    // whose output Customers feeds served.Value.
    EXPECT_EQ(GameVariables::Get<int>("served")->GetValue(), 1);
}

TEST_F(FlowResourcesTest, ABrokenFlowDoesNotTakeTheOthersAlong) {
    server.Write("content/Flows/Rush.json", R"({"resource_id": "flow-rush", "nodes": [{"resource_id": "N1"}]})");
    server.Write("content/Flows/Fish.json", "");
    // Of the four, Rush has a node without "__type", Nowhere has no document written here, and
    // Fish is empty. Only Complaint is left, hence the size of 1 below.
    server.Write("content/FlowIndex.json", R"({"flows": [{"flowresourceid": "Rush"}, {"flowresourceid": "Nowhere"},
        {"flowresourceid": "Fish"}, {"flowresourceid": "Complaint"}]})");
    SignIn();
    EXPECT_EQ(FlowResourceConsumer::Flows().size(), 1u);
    EXPECT_TRUE(FlowResourceConsumer::TryGetFlowByResourceId("flow-complaint"));
    EXPECT_FALSE(FlowResourceConsumer::TryGetFlowByResourceId("flow-rush"));
    auto lines = TakeLog();
    EXPECT_THAT(lines, Contains(AllOf(HasSubstr("Rush"), HasSubstr("nodes[0] doesn't say which FlowNodeBase it is."))));
    EXPECT_THAT(lines, Contains(HasSubstr("Nowhere")));
    EXPECT_THAT(lines, Contains(HasSubstr("Empty Flow: Fish")));

    // An index without flows costs a line in the log and leaves the loaded flow where it is,
    // whereas "null" throws.
    FlowResourceConsumer::InitializeFlow("{}");
    EXPECT_EQ(FlowResourceConsumer::Flows().size(), 1u);
    EXPECT_THAT(TakeLog(), Contains("FlowResourceConsumer ~ No Flows in index!"));
    EXPECT_ANY_THROW(FlowResourceConsumer::InitializeFlow("null"));
}

TEST_F(FlowResourcesTest, AnEmptiedDocumentWithoutWhichNobodyCouldPlayStaysAsItWas) {
    SignIn();
    // The first SignIn has brought both documents in full, and that is what the app falls back on.
    // In the test above, an empty Fish.json comes with the first delivery and its flow is missing.
    server.Write("content/FlowMacroTemplates.json", "");
    server.Write("content/Flows/Fish.json", "");
    Restart();
    // The constructor of FlowTest runs once for each test, so after Restart the engine has to be
    // added by hand.
    AddFlowEngine();
    SignIn();
    EXPECT_TRUE(Templates::Get("Staff"));
    EXPECT_TRUE(FlowResourceConsumer::TryGetFlowByResourceId("flow-fish"));
    LogsOnly({"FlowMacroTemplates.json can't be read, so the one before it is used: ",
              "Flows/Fish.json can't be read, so the one before it is used: "});
}

}

}
