/*
 * Declares a panel whose two counts feed a progress share and a status text for bindings. The
 * counts come from ResourceProvider by way of the private handlers, each of which answers one
 * event of the loading, while Follow joins a promise to one of them.
 */
#pragma once

#include "binding/scene/IInitializable.h"
#include "gui/panels/ObservablePanel.h"
#include "services/content/ResourceConsumers.h"

namespace merivo {

/// Shows how much of the content is there while a learner signs in.
class LoginFlowDownloaderViewModel final : public ObservablePanel, public IInitializable {
    TYPE(LoginFlowDownloaderViewModel, ObservablePanel)
    static void Describe(TypeBuilder<LoginFlowDownloaderViewModel>& type);

public:
    void Initialize() override;

    int TotalResourcesCount() const { return totalResourcesCount; }
    void SetTotalResourcesCount(int value);
    int ResourcesDownloadedCount() const { return resourcesDownloadedCount; }
    void SetResourcesDownloadedCount(int value);
    /// From 0 to 1; 0 while nothing is counted.
    float Progress() const;
    /// "60 % (6/10)"; empty while nothing is counted.
    std::string DownloadStatusText() const;

protected:
    void Created() override { Initialize(); }

private:
    void Follow(Promise<> (*watch)(AccessMoment), AccessMoment moment, void (LoginFlowDownloaderViewModel::*then)());
    void FollowLoggedIn();
    void OnResolvingBeforeLogin();
    void OnResolvedBeforeLogin();
    void OnResolvingLoggedIn();
    void OnDependencyResolved();
    void OnResolvedLoggedIn();
    void OnFailedLoggedIn();

    // A new count also tells the bindings of the two values computed from it; they have no setter
    // that could do so.
    IntObservable totalResourcesCount{0, DependentProperties{"Progress", "DownloadStatusText"}};
    IntObservable resourcesDownloadedCount{0, DependentProperties{"Progress", "DownloadStatusText"}};
    // Set by the first Initialize, so that later calls do nothing.
    bool hasInitialized = false;
};

}
