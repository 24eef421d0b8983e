/*
 * Waits for conditions at the start of a scene and publishes an error when the backend or the
 * texts stay away. `Started` sets three of them up; each can raise the count in `awaited`, and the
 * condition that ends the wait lowers it again. Above zero, `ServiceMonitor` and the bound
 * `IsAwaiting` are told that something is awaited. `TellOfSilence` works apart from this count,
 * with a routine that warns when a promise is pending and nothing has moved for a while.
 */
#include "startup/AwaitedServers.h"

#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "model/notifications/Notification.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "startup/login/LoginScreenController.h"

namespace merivo {

/// How long somebody sees only a ring that turns.
static constexpr double Patience = 5;

void AwaitedServers::Describe(TypeBuilder<AwaitedServers>& type) {
    type.Property("IsAwaiting", &AwaitedServers::isAwaiting);
}

void AwaitedServers::Started() {
    Execute::OnCondition([] { return IsKnownToBeOffline(Patience); },
                         Bind<&AwaitedServers::TellOfMissingBackend>(this));
    Execute::OnCondition(&IsWithoutContent, Bind<&AwaitedServers::TellOfMissingContent>(this));
    Execute::OnCondition([] { return !Texts::IsReady() && Clock::TimeSinceSceneLoad() > 1; },
                         Bind<&AwaitedServers::ShowThatItTakesTime>(this));
}

void AwaitedServers::OnDestroyed() { Count(-awaited); }

bool AwaitedServers::IsKnownToBeOffline(double patience) {
    // With `patience` at 2, an offline start counts after two seconds, or sooner once the check of
    // the API service is done.
    return App::State::IsOffline() &&
           (ServiceMonitor::HasCheckedApiServiceAvailability() || Clock::TimeSinceSceneLoad() > patience);
}

bool AwaitedServers::CanDoWithoutInternet() { return User::OfflineUser::IsAvailable() && IsKnownToBeOffline(2); }

bool AwaitedServers::IsWithoutContent() {
    if (App::State::IsOffline() || Texts::IsReady()) return false;
    // The server can also be there, and answer with something else, or fall silent after the manifest.
    bool isAway = !VersionHandler::HasFetchedVersions() && ServiceMonitor::HasCheckedContentServiceAvailability() &&
                  !ServiceMonitor::IsContentServiceAvailable();
    return isAway || Clock::TimeSinceSceneLoad() > Patience;
}

void AwaitedServers::TellOfMissingBackend() {
    // The patience of 5 that led here covers the 2 asked for in this call, so an available offline
    // user decides.
    if (CanDoWithoutInternet()) return;
    auto isReachable = &LoginScreenController::InternetIsReachable;
    if (Texts::IsReady()) return Await(LoginScreenController::CreateErrorNoInternet(), isReachable);
    // Those of the last start come once the manifest was given up. Then it is said in the learner's language.
    Execute::OnCondition(&Texts::IsReady, Bind(this, [this, isReachable] {
        if (!isReachable()) TellOfMissingBackend();
    }));
    // Without texts the message goes as soon as they arrive, and the condition above then makes a
    // new one if the internet is still away. That second call finds the texts ready and sets up
    // nothing further of the kind.
    Await(LoginScreenController::CreateErrorNoInternet(),
          [] { return LoginScreenController::InternetIsReachable() || Texts::IsReady(); });
}

void AwaitedServers::TellOfMissingContent() { Await(CreateErrorMissingContent(), &Texts::IsReady); }

Ref<ErrorNotification> AwaitedServers::CreateErrorMissingContent(const std::string& details) {
    // At a first start the texts belong to what is missing.
    auto text = [](const char* token, const char* fallback) {
        // `TryGet` logs an error before the texts are ready, so it isn't asked then.
        return Texts::IsReady() ? Texts::TryGet(token).value_or(fallback) : fallback;
    };
    return New<ErrorNotification>(
        text("login_error_missing_resources", "The content can't be reached yet. It is tried again.") + details,
        text("generic_error.title", "Error"));
}

/// Changes with all that comes.
static std::tuple<bool, int, int> WhatIsMissing() {
    return {!Texts::IsReady(), VersionHandler::CurrentDownloadPercent(),
            ResourceProvider::CountPendingDependencies(AccessMoment::OnLoggedIn)};
}

static Routine WatchForSilence(Promise<> awaited) {
    while (awaited.IsPending()) {
        // Each round compares with a fresh snapshot. If the download goes from 40 to 41 percent,
        // the five seconds start anew.
        auto goesOn = [awaited, before = WhatIsMissing()] { return !awaited.IsPending() || WhatIsMissing() != before; };
        Wait silence = Wait::Until(
            [goesOn, end = Clock::Time() + Patience] { return goesOn() || (Clock::Time() > end && Texts::IsReady()); });
        co_await silence;
        // The wait ends by progress or by silence; only silence goes on to the warning, which then
        // expires at the next progress.
        if (goesOn()) continue;
        auto news = New<Notification>(Texts::Get("connection_problem"), Texts::Get("lbl_warning"));
        EventBus::Publish(news);
        Wait answer = Wait::Until(goesOn);
        co_await answer;
        news->MarkExpired();
    }
}

void AwaitedServers::TellOfSilence(const Promise<>& awaited) { Execute::Routine(WatchForSilence(awaited)); }

/// On a slow network the page would be empty at a first start: there are no texts yet that could say so.
void AwaitedServers::ShowThatItTakesTime() {
    Count(1);
    Execute::OnCondition(&Texts::IsReady, Bind(this, [this] { Count(-1); }));
}

void AwaitedServers::Await(const Ref<ErrorNotification>& news, bool (*isThere)()) {
    EventBus::Publish(news);
    Count(1);
    Execute::OnCondition(isThere, Bind(this, [this, news] {
                             Count(-1);
                             news->Dismiss();
                         }));
}

void AwaitedServers::Count(int change) {
    if (change == 0) return;
    // With slow texts and a missing backend it stands at 2; when one ends it is 1, and
    // `IsAwaiting` stays true.
    awaited += change;
    ServiceMonitor::SetAwaited(awaited > 0);
    isAwaiting.Set(this, awaited > 0);
}

}
