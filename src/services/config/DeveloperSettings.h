#pragma once

#include "foundation/logging/Log.h"
#include "services/config/ProjectSettings.h"

namespace merivo {

/// Switches for those who build the app.
class DeveloperSettings : public SettingsAsset {
    TYPE(DeveloperSettings, SettingsAsset)
    static void Describe(TypeBuilder<DeveloperSettings>& type);

public:
    // For the tools around the app. The app itself goes by its launch arguments and the project's settings.
    bool OverrideContentServer() const { return overrideContentServer; }
    void SetOverrideContentServer(bool value) { overrideContentServer = value; }
    ContentServer ContentServerOverride() const { return contentServerOverride; }
    void SetContentServerOverride(ContentServer value) { contentServerOverride = value; }
    BackendEnvironment GetBackendEnvironment() const { return backendEnvironment; }
    void SetBackendEnvironment(BackendEnvironment value) { backendEnvironment = value; }
    bool SimulateOfflineMode() const { return simulateOfflineMode; }
    /// False whatever the record says: no log ever shows a token.
    bool LogAuthenticationTokens() const { return false; }
    void SetLogAuthenticationTokens(bool value) { logAuthenticationTokens = value; }

    /// How much the whole app writes into the log.
    DebugLevel GlobalDebugLevelOverride() const { return globalDebugLevelOverride; }
    /// Every request to the backend fails at once.
    bool SimulateNoInternetConnection() const { return simulateNoInternetConnectivity; }
    /// Content comes from the cache and the package only.
    bool DisableResourceDownloading() const { return disableResourceDownloading; }
    void SetDisableResourceDownloading(bool value) { disableResourceDownloading = value; }
    /// Flows find the characters of the scene instead of spawning them.
    bool UseSceneBasedCharacters() const { return useSceneBasedCharacters; }

    // Signs in with this token at the start, on the content servers that are switched on.
    bool AutoLoginWithAccessToken() const { return autoLoginWithAccessToken; }
    bool UseAutoLoginInTest() const { return useAutoLoginInTest; }
    bool UseAutoLoginInProduction() const { return useAutoLoginInProduction; }
    const std::string& AccessToken() const { return accessToken; }

    /// What is published while the app runs comes with the next link or replay: for authors, who try what they write.
    bool bringNewContent = false;

private:
    bool overrideContentServer = false;
    ContentServer contentServerOverride = ContentServer::Local;
    BackendEnvironment backendEnvironment = BackendEnvironment::Staging;
    bool logAuthenticationTokens = false;
    DebugLevel globalDebugLevelOverride = DebugLevel::Off;
    bool simulateOfflineMode = false, simulateNoInternetConnectivity = false, disableResourceDownloading = false;
    bool autoLoginWithAccessToken = false, useAutoLoginInTest = false, useAutoLoginInProduction = false;
    std::string accessToken;
    bool useSceneBasedCharacters = false;
};

}
