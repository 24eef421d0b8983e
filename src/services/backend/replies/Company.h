#pragma once

#include "services/backend/replies/Product.h"

namespace merivo::backend {

struct CompanyStub {
    static void Describe(TypeBuilder<CompanyStub>& type);
    std::string id, nameKey, name;
};

struct Company : CompanyStub {
    struct PrivacyPolicyEntry {
        static void Describe(TypeBuilder<PrivacyPolicyEntry>& type);
        std::string locale, url;
    };
    static void Describe(TypeBuilder<Company>& type);
    static constexpr bool IsUsableInPart = true; ///< one odd member keeps nobody out

    /// Names by locale, in the order of the backend.
    std::vector<std::pair<std::string, std::string>> SupportedLocales() const;
    /// That of the language, else the default, else the English, else the first; empty when there is none.
    std::string GetPrivacyPolicyUrlForLocale(std::string_view localeName) const;

    std::string defaultLocale, defaultCountryCode, logoUrl, backgroundImageUrl, userDisplayFormatString;
    std::string buttonPrimaryHexColorCode, buttonSecondaryHexColorCode, backgroundHexColorCode, hotjarTrackingCode;
    std::vector<std::string> onboardingSteps, supportedLoginFlows, selectedAvatarCategories, featureFlags,
        supportedRegistrationFlows;
    std::string azureTenant, azureClientId, onBoardingDepartmentUrl, onBoardingPositionUrl, adfsBaseUrl, adfsClientId;
    Translations privacyPolicyFormats;
    std::vector<PrivacyPolicyEntry> privacyPolicies;

private:
    void DropDoubleLocales();
    std::vector<Translations> supportedLocales; ///< each with one entry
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
