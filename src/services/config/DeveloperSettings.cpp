#include "services/config/DeveloperSettings.h"

namespace merivo {

void DeveloperSettings::Describe(TypeBuilder<DeveloperSettings>& type) {
    type.Field("globalDebugLevelOverride", &DeveloperSettings::globalDebugLevelOverride)
        .Field("simulateNoInternetConnectivity", &DeveloperSettings::simulateNoInternetConnectivity)
        .Field("disableResourceDownloading", &DeveloperSettings::disableResourceDownloading)
        .Field("bringNewContent", &DeveloperSettings::bringNewContent)
        .Field("useSceneBasedCharacters", &DeveloperSettings::useSceneBasedCharacters)
        .Field("autoLoginWithAccessToken", &DeveloperSettings::autoLoginWithAccessToken)
        .Field("useAutoLoginInTest", &DeveloperSettings::useAutoLoginInTest)
        .Field("useAutoLoginInProduction", &DeveloperSettings::useAutoLoginInProduction)
        .Field("accessToken", &DeveloperSettings::accessToken);
}

}
