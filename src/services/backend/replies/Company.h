#pragma once

#include "services/backend/replies/Product.h"

namespace merivo::backend {

struct CompanyStub {
    static void Describe(TypeBuilder<CompanyStub>& type);
    std::string id, nameKey, name;
};

/// Texts by name, each in an object of its own: `[{"nb-NO": "Norwegian"}, {"en-US": "English"}]`. No name may stand
/// there twice.
class KeyValueList {
public:
    static void Describe(TypeBuilder<KeyValueList>& type);
    std::vector<std::pair<std::string, std::string>> All() const;

private:
    void KeepLastOfEach();
    std::vector<std::vector<std::pair<std::string, std::string>>> objects; ///< with one member each
};

struct Company : CompanyStub {
    struct PrivacyPolicyEntry {
        static void Describe(TypeBuilder<PrivacyPolicyEntry>& type);
        std::string locale, url;
    };
    static void Describe(TypeBuilder<Company>& type);
    static constexpr bool IsUsableInPart = true; ///< one odd member keeps nobody out

    /// That of the language, else the default, else the English, else the first; empty when there is none.
    std::string GetPrivacyPolicyUrlForLocale(std::string_view localeName) const;

    KeyValueList supportedLocales; ///< names of languages by their locales
    std::string defaultLocale, defaultCountryCode, logoUrl, backgroundImageUrl, userDisplayFormatString;
    std::string buttonPrimaryHexColorCode, buttonSecondaryHexColorCode, backgroundHexColorCode, hotjarTrackingCode;
    std::vector<std::string> onboardingSteps, supportedLoginFlows, selectedAvatarCategories, featureFlags,
        supportedRegistrationFlows;
    std::string azureTenant, azureClientId, onBoardingDepartmentUrl, onBoardingPositionUrl, adfsBaseUrl, adfsClientId;
    Translations privacyPolicyFormats;
    std::vector<PrivacyPolicyEntry> privacyPolicies;
};

struct ApplicationInfo {
    static void Describe(TypeBuilder<ApplicationInfo>& type);
    int id = 0;
    std::string name;
    std::optional<ProductStub> product;
    std::optional<Company> company;
    std::vector<Scenario> scenarios;
};

}
