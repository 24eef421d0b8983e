/*
 * Ties each server address and key of the installation to its name in the settings record.
 */
#include "services/config/DeploymentSettings.h"

namespace merivo {

void DeploymentSettings::Describe(TypeBuilder<DeploymentSettings>& type) {
    // The texts are the names in the record, so a member can be renamed freely, while a changed
    // text no longer matches records already written. A member added to the class needs an entry
    // here too, or it keeps its empty default whatever the record says.
    type.Field("stagingApiHost", &DeploymentSettings::stagingApiHost)
        .Field("productionApiHost", &DeploymentSettings::productionApiHost)
        .Field("qaApiHost", &DeploymentSettings::qaApiHost)
        .Field("contentRoot", &DeploymentSettings::contentRoot)
        .Field("eventHost", &DeploymentSettings::eventHost)
        .Field("termsOfServiceUrl", &DeploymentSettings::termsOfServiceUrl)
        .Field("privacyPolicyUrl", &DeploymentSettings::privacyPolicyUrl)
        .Field("loginUrl", &DeploymentSettings::loginUrl)
        .Field("stagingLoginUrl", &DeploymentSettings::stagingLoginUrl)
        .Field("directoryUrl", &DeploymentSettings::directoryUrl)
        .Field("signInRedirectUrl", &DeploymentSettings::signInRedirectUrl)
        .Field("timeServerUrl", &DeploymentSettings::timeServerUrl)
        .Field("eventKey", &DeploymentSettings::eventKey)
        .Field("fileCipherKey", &DeploymentSettings::fileCipherKey)
        .Field("fileSignatureKey", &DeploymentSettings::fileSignatureKey)
        .Field("userHashSalt", &DeploymentSettings::userHashSalt);
}

}
