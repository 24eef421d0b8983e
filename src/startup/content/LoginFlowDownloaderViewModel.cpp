/*
 * Drives a panel through two moments of content loading. Initialize shows it, and it hides when
 * what is needed before the login is there. When the content for a logged-in learner begins to
 * resolve, it comes back, counts the dependencies that arrive and hides half a second after
 * completion. Follow ties these steps to ResourceProvider: it waits for a promise and asks again
 * after a failure. The two counts are the shared state, from which Progress and DownloadStatusText
 * are computed at each call.
 */
#include "startup/content/LoginFlowDownloaderViewModel.h"

#include "engine/promises/Promise.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Culture.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void LoginFlowDownloaderViewModel::Describe(TypeBuilder<LoginFlowDownloaderViewModel>& type) {
    using Self = LoginFlowDownloaderViewModel;
    type.Implements<IInitializable>()
        .Property("TotalResourcesCount", &Self::TotalResourcesCount, &Self::SetTotalResourcesCount)
        .Property("ResourcesDownloadedCount", &Self::ResourcesDownloadedCount, &Self::SetResourcesDownloadedCount)
        .Property("Progress", &Self::Progress)
        .Property("DownloadStatusText", &Self::DownloadStatusText);
}

/// Unless it is on its way, which can't be cut short.
static void ShowAtOnce(ObservablePanel& panel) {
    auto shown = panel.Supervised();
    if (!shown || shown->State() != TransitionState::ShowTransition) panel.Show(Transition::Instant());
}

void LoginFlowDownloaderViewModel::Initialize() {
    // Both Created and whoever calls through IInitializable end up here; a second run would put up
    // each watch twice.
    if (std::exchange(hasInitialized, true)) return;
    ResourceProvider::WhenResolving(AccessMoment::BeforeLogin).Then(this, [this] { OnResolvingBeforeLogin(); });
    Show(); // before the rest, which may hide it at once
    Follow(&ResourceProvider::WhenCompleted, AccessMoment::BeforeLogin,
           &LoginFlowDownloaderViewModel::OnResolvedBeforeLogin);
    FollowLoggedIn();
}

void LoginFlowDownloaderViewModel::FollowLoggedIn() {
    Follow(&ResourceProvider::WhenResolving, AccessMoment::OnLoggedIn,
           &LoginFlowDownloaderViewModel::OnResolvingLoggedIn);
}

/// What has failed may be tried again.
void LoginFlowDownloaderViewModel::Follow(Promise<> (*watch)(AccessMoment), AccessMoment moment,
                                          void (LoginFlowDownloaderViewModel::*then)()) {
    // The half second keeps a promise that fails at once from being asked for again without pause.
    // Success ends the chain, so one Follow leads to one call of then.
    watch(moment).Then(
        this, [this, then] { (this->*then)(); },
        [=, this](const std::exception_ptr&) {
            Execute::Delayed(0.5, Bind(this, [=, this] { Follow(watch, moment, then); }));
        });
}

void LoginFlowDownloaderViewModel::OnResolvingBeforeLogin() {
    Console::Log("OnResolvingMoment: BeforeLogin");
    ShowAtOnce(*this);
}

void LoginFlowDownloaderViewModel::OnResolvedBeforeLogin() {
    Console::Log("OnResolvedMoment: BeforeLogin");
    Hide();
}

void LoginFlowDownloaderViewModel::OnResolvingLoggedIn() {
    Console::Log("OnResolvingMoment: OnLoggedIn");
    ShowAtOnce(*this);
    SetTotalResourcesCount(ResourceProvider::CountDependencies(AccessMoment::OnLoggedIn));
    // Subscribed before completion is watched, since a promise that is already settled may call
    // back at once, and OnResolvedLoggedIn has to find the listener to remove it.
    ResourceProvider::DependencyResolved().Subscribe(Bind<&LoginFlowDownloaderViewModel::OnDependencyResolved>(this));
    ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn)
        .Then(this, [this] { OnResolvedLoggedIn(); }, [this](const std::exception_ptr&) { OnFailedLoggedIn(); });
}

void LoginFlowDownloaderViewModel::OnDependencyResolved() {
    // The total goes first because the other setter refuses more than it. With 12 in all and 1
    // pending, 11 would be dropped while the total still stood at 10.
    SetTotalResourcesCount(ResourceProvider::CountDependencies(AccessMoment::OnLoggedIn));
    SetResourcesDownloadedCount(totalResourcesCount -
                                ResourceProvider::CountPendingDependencies(AccessMoment::OnLoggedIn));
}

void LoginFlowDownloaderViewModel::OnResolvedLoggedIn() {
    ResourceProvider::DependencyResolved().RemoveListener(
        Bind<&LoginFlowDownloaderViewModel::OnDependencyResolved>(this));
    Console::Log("Resources ready, hiding download panel in 0.5seconds");
    Execute::Delayed(0.5, Bind(this, [this] { Hide(Transition::Instant()); }));
}

void LoginFlowDownloaderViewModel::OnFailedLoggedIn() {
    ResourceProvider::DependencyResolved().RemoveListener(
        Bind<&LoginFlowDownloaderViewModel::OnDependencyResolved>(this));
    Console::Log("Failed downloading or loading some resources, aborting");
    // The panel stays up, and the next resolving subscribes the listener again; without the
    // removal above it would then be there twice.
    FollowLoggedIn();
}

void LoginFlowDownloaderViewModel::SetTotalResourcesCount(int value) {
    if (value >= 0) totalResourcesCount.Set(this, value, "TotalResourcesCount");
}

void LoginFlowDownloaderViewModel::SetResourcesDownloadedCount(int value) {
    // Values out of range are dropped, not clamped: the old count stays.
    if (value >= 0 && value <= totalResourcesCount)
        resourcesDownloadedCount.Set(this, value, "ResourcesDownloadedCount");
}

float LoginFlowDownloaderViewModel::Progress() const {
    int total = totalResourcesCount;
    return total ? static_cast<float>(resourcesDownloadedCount) / static_cast<float>(total) : 0;
}

std::string LoginFlowDownloaderViewModel::DownloadStatusText() const {
    if (totalResourcesCount == 0) return "";
    // Rounded to the nearest whole percent: 2 of 3 gives 66.67 and shows as 67.
    return Culture::Percent(std::lround(Progress() * 100)) + " (" + resourcesDownloadedCount.ToText() + "/" +
           totalResourcesCount.ToText() + ")";
}

}
