#pragma once

#include <set>

#include "engine/resources/Resources.h"
#include "services/backend/OnlineVariablesClient.h"
#include "services/backend/Playthrough.h"
#include "services/backend/User.h"
#include "services/content/ServiceMonitor.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

/// Learners who sign in and play, with the demo server as their backend.
struct LearnerTest : EngineTest {
    DemoServer server;
    LearnerTest() { Prepare(); }

    void Prepare() {
        Resources::AddFolder(server.ConfigFolder());
        Clock::SetRealTime([this] { return time; });
        Playthrough::Init();
        ServiceMonitor::Initialize();
    }
    /// The app's next start on the same device.
    void StartAgain() {
        Restart();
        Prepare();
    }

    /// Time flies: a minute of the app's time takes some seconds.
    bool Until(const std::function<bool()>& condition) {
        for (int steps = 0; !condition(); steps++) {
            if (steps == 10000) return false;
            DemoServer::LetAllCatchUp();
            time += 0.02;
            Step(0.02);
        }
        return true;
    }
    template <class T>
    Promise<T> Settled(const Promise<T>& promise) {
        promise.MarkHandled();
        EXPECT_TRUE(Until([&] { return !promise.IsPending(); }));
        return promise;
    }
    /// Once it is known whether the backend is there, as in the app.
    void SignIn(const std::string& token) {
        EXPECT_TRUE(Until(&ServiceMonitor::HasCheckedContentServiceAvailability));
        EXPECT_TRUE(Settled(User::Initialize(token)).IsResolved());
    }

    static Playthrough::Scores Scored(int total) { return {{"Service", true, true, false, 1000, total, {}}}; }
    static void Play(int score) {
        auto run = Playthrough::Start("intro");
        run->Update(Scored(score / 2));
        run->Finish(Scored(score));
    }
    static bool IsAllReported() { return Playthrough::GetUnreportedPlaythroughScoreInfos().empty(); }

    /// By score, which runs of the server have ended with it.
    std::map<int, std::set<std::string>> FinishedRuns() {
        std::map<int, std::set<std::string>> runs;
        for (auto& request : server.Requests()) {
            if (request["method"] != "PATCH" || request["status"] != 200) continue;
            DemoServer::Json run = DemoServer::Json::parse(request["body"].get<std::string>())["playthrough"];
            if (run["state"] == "stopped") runs[run["scores"][0]["total"]].insert(request["path"]);
        }
        return runs;
    }
    DemoServer::Json Variables(const std::string& token, const std::string& table = "") {
        return server
            .Send("GET", "/api/v1/users/me/prefs" + table, "",
                  {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token})
            .Content();
    }

    double time = 1000;
};

}
