/*
 * Ties the developer switches to their names in the settings record, including the private ones,
 * which Describe may reach as a member of the class.
 */
#include "services/config/DeveloperSettings.h"

namespace merivo {

void DeveloperSettings::Describe(TypeBuilder<DeveloperSettings>& type) {
    // The token logging switch is read like the others, but its getter answers false regardless.
    // The switches for offline mode and for no internet connectivity are separate members, and
    // setting one leaves the other as it was.
    type.Field("overrideContentServer", &DeveloperSettings::overrideContentServer)
        .Field("contentServerOverride", &DeveloperSettings::contentServerOverride)
        .Field("backendEnvironment", &DeveloperSettings::backendEnvironment)
        .Field("logAuthenticationTokens", &DeveloperSettings::logAuthenticationTokens)
        .Field("globalDebugLevelOverride", &DeveloperSettings::globalDebugLevelOverride)
        .Field("simulateOfflineMode", &DeveloperSettings::simulateOfflineMode)
        .Field("simulateNoInternetConnectivity", &DeveloperSettings::simulateNoInternetConnectivity)
        .Field("disableResourceDownloading", &DeveloperSettings::disableResourceDownloading)
        .Field("autoLoginWithAccessToken", &DeveloperSettings::autoLoginWithAccessToken)
        .Field("useAutoLoginInTest", &DeveloperSettings::useAutoLoginInTest)
        .Field("useAutoLoginInProduction", &DeveloperSettings::useAutoLoginInProduction)
        .Field("accessToken", &DeveloperSettings::accessToken)
        .Field("useSceneBasedCharacters", &DeveloperSettings::useSceneBasedCharacters)
        .Field("bringNewContent", &DeveloperSettings::bringNewContent);
}

}
