/*
 * Checks how ServiceMonitor judges the backend and the content server, using a demo server that
 * can be told to fail. A check restarts the engine, initializes the monitor and waits until both
 * services have been asked, so results from an earlier case do not carry over. The later tests let
 * time run on and look at the requests to see how often the monitor asks again.
 */
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "services/content/ServiceMonitor.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;

struct ServiceMonitorTest : EngineTest {
    DemoServer server;
    ServiceMonitorTest() { Resources::AddFolder(server.ConfigFolder()); }

    /// Whether the backend, and whether the content server, is available.
    std::pair<bool, bool> Check() {
        Restart();
        Resources::AddFolder(server.ConfigFolder());
        ServiceMonitor::Initialize();
        auto both = ServiceMonitor::CheckServicesAvailable();
        EXPECT_TRUE(RunUntil([&] { return both.IsResolved(); }));
        return {ServiceMonitor::IsApiServiceAvailable(), ServiceMonitor::IsContentServiceAvailable()};
    }
};

TEST_F(ServiceMonitorTest, TellsWhichServiceWorks) {
    EXPECT_EQ(Check(), std::pair(true, true));

    std::string health = "/api/v1/health";
    struct Case {
        DemoServer::Failure failure;
        std::pair<bool, bool> expected;
        std::string log;
    };
    // A redirect and a 200 with an unexpected body count as failures of the backend too. The last
    // case fails just HEAD requests, which hits the content server and leaves the backend
    // available.
    for (auto& [failure, expected, log] : {
             Case{{.path = health, .status = 503}, {false, true}, "HTTP Error [503]"},
             Case{{.path = health, .status = 302}, {false, true}, "HTTP Error [302]"},
             Case{{.path = health, .status = 200, .body = R"({"status": "ok"})"}, {false, true}, "Unknown response"},
             Case{{.path = health, .cutAfter = 0}, {false, true}, "CheckApiService"},
             Case{{.method = "HEAD", .status = 404}, {true, false}, "HTTP Error [404]"},
         }) {
        server.Heal();
        server.Fail(failure);
        EXPECT_EQ(Check(), expected) << log;
        // One service fails per case, so there must be exactly one entry.
        EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr(log)));
    }
}

TEST_F(ServiceMonitorTest, SaysWhenThereIsNoNetworkAtAll) {
    server.Stop();
    Restart();
    Resources::AddFolder(server.ConfigFolder());
    Device::SetNetworkReachable(false);
    ServiceMonitor::Initialize();
    EXPECT_TRUE(RunUntil(&ServiceMonitor::HasCheckedContentServiceAvailability));
    const auto isMissed = HasSubstr("ServiceMonitor: Network not reachable");
    // The two checks report the missing network separately, each just before its own failure.
    EXPECT_THAT(TakeLog(), ElementsAre(isMissed, HasSubstr("CheckApiService"), isMissed, HasSubstr("CheckContent")));
}

/// How many checks there are in a minute after the first one.
TEST_F(ServiceMonitorTest, RestsAMinuteWhileTheBackendWorksUnlessSomebodyWaits) {
    for (bool isAwaited : {false, true}) {
        server.Heal();
        server.Fail({.method = "HEAD", .status = 404});
        Check();
        ServiceMonitor::SetAwaited(isAwaited);
        server.ForgetRequests();
        Run(55);
        DemoServer::LetAllCatchUp();
        // The content server stays broken here. Unless somebody waits, 55 seconds pass without a
        // request; otherwise there has to be at least one.
        EXPECT_EQ(server.Requests().empty(), !isAwaited);
        LogsOnly({"CheckContentService"});
    }
}

TEST_F(ServiceMonitorTest, AsksMoreOftenWhileTheBackendIsDown) {
    server.Fail({.path = "/api/v1/health", .times = 1, .status = 500});
    Check();
    LogsOnly({"CheckApiService"});
    // The backend fails once and would answer well from then on, so still being unavailable after
    // 14 seconds shows that it was not asked again sooner.
    Run(14);
    EXPECT_FALSE(ServiceMonitor::IsApiServiceAvailable());
    Run(2);
    EXPECT_TRUE(RunUntil([] { return ServiceMonitor::IsApiServiceAvailable(); }));
    // Once the backend works, its health must not be asked for during the next 50 seconds.
    server.ForgetRequests();
    Run(50);
    for (auto& request : server.Requests()) EXPECT_NE(request["path"], "/api/v1/health");
}

}
