#include "services/backend/replies/Company.h"

#include <set>

#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"

namespace merivo::backend {

void CompanyStub::Describe(TypeBuilder<CompanyStub>& type) {
    type.Field("id", &CompanyStub::id).Field("name_key", &CompanyStub::nameKey).Field("name", &CompanyStub::name);
}

void Company::PrivacyPolicyEntry::Describe(TypeBuilder<PrivacyPolicyEntry>& type) {
    type.Field("locale", &PrivacyPolicyEntry::locale).Field("text_url", &PrivacyPolicyEntry::url);
}

void Company::Describe(TypeBuilder<Company>& type) {
    type.Extends<CompanyStub>()
        .Field("supported_locales", &Company::supportedLocales)
        .Field("default_locale", &Company::defaultLocale)
        .Field("default_country_code", &Company::defaultCountryCode)
        .Field("logo", &Company::logoUrl)
        .Field("backgroundImage", &Company::backgroundImageUrl)
        .Field("user_display_format_string", &Company::userDisplayFormatString)
        .Field("buttonPrimary", &Company::buttonPrimaryHexColorCode)
        .Field("buttonSecondary", &Company::buttonSecondaryHexColorCode)
        .Field("backgroundColor", &Company::backgroundHexColorCode)
        .Field("onboarding_steps", &Company::onboardingSteps)
        .Field("supported_login_flows", &Company::supportedLoginFlows)
        .Field("selected_avatar_categories", &Company::selectedAvatarCategories)
        .Field("feature_flags", &Company::featureFlags)
        .Field("hotjar_tracking_code", &Company::hotjarTrackingCode)
        .Field("supported_registration_flows", &Company::supportedRegistrationFlows)
        .Field("azure_tenant", &Company::azureTenant)
        .Field("azure_client_id", &Company::azureClientId)
        .Field("onboarding_department_url", &Company::onBoardingDepartmentUrl)
        .Field("onboarding_position_url", &Company::onBoardingPositionUrl)
        .Field("adfs_base_uri", &Company::adfsBaseUrl)
        .Field("adfs_client_id", &Company::adfsClientId)
        .Field("privacy_policy_formats", &Company::privacyPolicyFormats)
        .Field("privacy_policies", &Company::privacyPolicies)
        .AfterReading(&Company::DropDoubleLocales);
}

std::vector<std::pair<std::string, std::string>> Company::SupportedLocales() const {
    std::vector<std::pair<std::string, std::string>> locales;
    for (auto& entry : supportedLocales)
        if (!entry.empty()) locales.push_back(*entry.rbegin());
    return locales;
}

void Company::DropDoubleLocales() {
    std::set<std::string> names;
    std::erase_if(supportedLocales, [&](auto& entry) {
        if (entry.empty() || names.insert(entry.rbegin()->first).second) return false;
        Console::Error("The company has the locale " + entry.rbegin()->first + " twice. The first one counts.");
        return true;
    });
}

std::string Company::GetPrivacyPolicyUrlForLocale(std::string_view localeName) const {
    // An entry that was never filled in hides none that was.
    auto hasUrl = [](const PrivacyPolicyEntry& entry) { return !IsNullOrWhiteSpace(entry.url); };
    for (std::string_view wanted : {localeName, std::string_view("default"), std::string_view("english")})
        for (auto& entry : privacyPolicies)
            if (hasUrl(entry) && EqualsIgnoringCase(entry.locale, wanted)) return entry.url;
    auto first = std::ranges::find_if(privacyPolicies, hasUrl);
    return first == privacyPolicies.end() ? std::string() : first->url;
}

void ApplicationInfo::Describe(TypeBuilder<ApplicationInfo>& type) {
    type.Field("id", &ApplicationInfo::id)
        .Field("name", &ApplicationInfo::name)
        .Field("product", &ApplicationInfo::product)
        .Field("company", &ApplicationInfo::company)
        .Field("scenarios", &ApplicationInfo::scenarios);
}

}
