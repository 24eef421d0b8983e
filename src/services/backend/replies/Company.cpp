#include "services/backend/replies/Company.h"

#include <set>

#include "engine/records/JsonConverter.h"
#include "foundation/extensions/Strings.h"

namespace merivo::backend {

void CompanyStub::Describe(TypeBuilder<CompanyStub>& type) {
    type.Field("id", &CompanyStub::id).Field("name_key", &CompanyStub::nameKey).Field("name", &CompanyStub::name);
}

void KeyValueList::Describe(TypeBuilder<KeyValueList>& type) {
    type.Transparent()
        .Field("objects", &KeyValueList::objects)
        .SkipsBadItems()
        .AfterReading(&KeyValueList::KeepLastOfEach);
}

std::vector<std::pair<std::string, std::string>> KeyValueList::All() const {
    std::vector<std::pair<std::string, std::string>> all;
    for (auto& object : objects) all.push_back(object.back());
    return all;
}

void KeyValueList::KeepLastOfEach() {
    std::set<std::string> names;
    std::erase_if(objects, [](auto& object) { return object.empty(); });
    for (auto& object : objects) {
        object.erase(object.begin(), object.end() - 1);
        const std::string& name = object.back().first;
        if (!names.insert(name).second) throw JsonException("The name " + name + " stands in the list twice.");
    }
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
        .Field("privacy_policies", &Company::privacyPolicies);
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
