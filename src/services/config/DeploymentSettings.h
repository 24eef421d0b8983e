#pragma once

#include "services/config/Settings.h"

namespace merivo {

/// Where the servers of this installation are, and the keys that it shares with them and with nobody else. It is no
/// part of the sources: a release is packaged with its own, and the demo server makes one at its first start.
class DeploymentSettings : public SettingsAsset {
    TYPE(DeploymentSettings, SettingsAsset)
    static void Describe(TypeBuilder<DeploymentSettings>& type);

public:
    // Addresses without a "/" at the end.
    std::string stagingApiHost, productionApiHost, qaApiHost;
    std::string contentRoot;
    std::string eventHost;
    std::string termsOfServiceUrl, privacyPolicyUrl;
    std::string loginUrl, stagingLoginUrl; ///< the pages of the login service
    std::string directoryUrl;              ///< where companies have their directories, each below its tenant
    std::string signInRedirectUrl;         ///< where pages to sign in end
    std::string timeServerUrl;             ///< any page of a server whose clock is right

    std::string eventKey; ///< 40 letters and digits
    // For the private files on the device, 32 printable characters each.
    std::string fileCipherKey, fileSignatureKey;
    std::string userHashSalt;
};

}
