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
    bool overrideContentServer = false;
    ContentServer contentServerOverride = ContentServer::Local;
    BackendEnvironment backendEnvironment = BackendEnvironment::Staging;
    bool simulateOfflineMode = false;
    /// False whatever the record says: no log ever shows a token.
    bool LogAuthenticationTokens() const { return false; }
    void SetLogAuthenticationTokens(bool value) { logAuthenticationTokens = value; }

    /// How much the whole app writes into the log.
    DebugLevel globalDebugLevelOverride = DebugLevel::Off;
    /// Every request to the backend fails at once.
    bool simulateNoInternetConnectivity = false;
    /// Content comes from the cache and the package only.
    bool disableResourceDownloading = false;
    /// What is published while the app runs comes with the next link or replay: for authors, who try what they write.
    bool bringNewContent = false;
    /// Flows find the characters of the scene instead of spawning them.
    bool useSceneBasedCharacters = false;

    // Signs in with this token at the start, on the content servers that are switched on.
    bool autoLoginWithAccessToken = false;
    bool useAutoLoginInTest = false;
    bool useAutoLoginInProduction = false;
    std::string accessToken;

private:
    bool logAuthenticationTokens = false;
};

}
