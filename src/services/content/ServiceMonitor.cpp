/*
 * Runs one endless routine that asks the backend and then the content server whether they work,
 * stores both results for the run and rests before the next round. The static getters read what
 * was stored and start no request. How long a rest lasts depends on the results and on whether
 * somebody waits, so SetAwaited also acts on a rest that has already begun.
 */
#include "services/content/ServiceMonitor.h"

#include "engine/core/PerRun.h"
#include "engine/device/Device.h"
#include "engine/http/HttpRequest.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"
#include "services/backend/Api.h"
#include "services/backend/DataStore.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"

namespace merivo {

static constexpr double Timeout = 15, RestWhileAvailable = 60, RestWhileOffline = 15, RestWhileAwaited = 2;

namespace {

struct Service {
    bool isChecked = false, isAvailable = false;
};
struct Services {
    Service api, content;
    bool isAwaited = false;

    // Waiting people shorten the rest to 2 seconds while something they need is missing; otherwise
    // the backend alone decides between 60 and 15. The content flag isn't set where there is no
    // server for it, so the source has to be tested too.
    double Rest() const {
        bool isContentAway = !content.isAvailable && App::Config::GetContentSource() == ContentSource::Server;
        if (isAwaited && (!api.isAvailable || isContentAway)) return RestWhileAwaited;
        return api.isAvailable ? RestWhileAvailable : RestWhileOffline;
    }
};
PerRun<Services> services;

/// The number keeps caches on the way from answering.
std::string Uncached(const std::string& url) {
    return url + "?" + std::to_string(Random::Range(0, std::numeric_limits<int>::max()));
}

// Resolves when the request has ended, well or not, so the caller must look at the request itself.
// The listener is added before the start so that the end isn't missed.
Promise<> Answered(const Ref<HttpRequest>& request) {
    Promise<> answered;
    request->Completed().AddListener([answered](const Ref<HttpRequest>&) { answered.Resolve(); });
    request->SetTimeout(Timeout);
    request->Start();
    return answered;
}

/// Says what is wrong with a request that failed.
void Report(const std::string& check, const HttpRequest& request) {
    std::string status = std::to_string(request.Status()), subject = check + " " + request.Url() + " ~ ";
    if (request.IsNetworkError()) {
        if (!Device::IsNetworkReachable()) Console::Warning("ServiceMonitor: Network not reachable");
        Console::Error(subject + "Network Error: " + request.Error());
    } else Console::Error(subject + "HTTP Error [" + status + "] : " + request.Error() + " " + status);
}

bool IsHealthy(const HttpRequest& request) {
    if (request.Status() != 200) {
        Report("CheckApiService", request);
        return false;
    }
    // The body must match to the letter, so some other page that comes with status 200 doesn't
    // count as healthy.
    if (request.Body() == R"({"status":"ok"})") return true;
    Console::Error("CheckApiService " + request.Url() + " ~ Unknown response body");
    return false;
}

}

void ServiceMonitor::Initialize() {
    auto object = SceneObject::Create("[ServiceMonitor]");
    Scenes::KeepAcrossScenes(*object);
    object->AddComponent<ServiceMonitor>();
}

void ServiceMonitor::Started() { StartRoutine(CheckServices()); }

Routine ServiceMonitor::CheckServices() {
    for (;;) {
        // The production host answers for the backend, whichever environment the app talks to.
        auto health =
            New<HttpRequest>("GET", Uncached(Settings::Get<DeploymentSettings>().productionApiHost + "/api/v1/health"));
        // A redirect isn't followed, as a page from elsewhere would say nothing about the backend.
        health->SetRedirectLimit(0);
        co_await Answered(health);
        API::TakeNotice(*health);
        // Both flags are replaced together once the answer is judged; until then the last result
        // stays.
        services->api = {true, IsHealthy(*health)};

        if (App::Config::GetContentSource() == ContentSource::Server) {
            auto manifest = New<HttpRequest>("HEAD", Uncached(DataStore::ModuleContentUrl() + "/Versions.xml"));
            co_await Answered(manifest);
            if (manifest->HasFailed()) Report("CheckContentService", *manifest);
            services->content = {true, !manifest->HasFailed()};
        } else {
            services->content.isChecked = true; // there is no server to ask
        }
        // The rest is worked out anew at each test. With the backend away it is 15 seconds; when
        // SetAwaited(true) comes after 5, the limit falls to 2 and the rest ends at once. Unscaled
        // time keeps a paused scene from holding the checks up.
        co_await Wait::Until(
            [since = Clock::UnscaledTime()] { return Clock::UnscaledTime() - since >= services->Rest(); });
        co_await Wait::NextFrame();
    }
}

void ServiceMonitor::SetAwaited(bool value) { services->isAwaited = value; }
bool ServiceMonitor::IsApiServiceAvailable() { return services->api.isAvailable; }
bool ServiceMonitor::IsContentServiceAvailable() { return services->content.isAvailable; }
bool ServiceMonitor::HasCheckedApiServiceAvailability() { return services->api.isChecked; }
bool ServiceMonitor::HasCheckedContentServiceAvailability() { return services->content.isChecked; }

Promise<bool> ServiceMonitor::CheckServicesAvailable() {
    return Execute::Promise::OnCondition([] { return services->api.isChecked && services->content.isChecked; })
        .Then([] { return services->api.isAvailable && services->content.isAvailable; });
}

bool App::State::IsOffline() { return !ServiceMonitor::IsApiServiceAvailable(); }

}
