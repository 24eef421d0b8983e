#include "startup/login/LoginFlow.h"

#include "engine/log/Console.h"

namespace merivo {

static constexpr std::string_view backendNames[] = {
    "company_username_password", "sms_verification", "email_verification",       "register_email",
    "register_phone_number",     "azure_ad_oauth2",  "azure_adfs_openid_connect"};

bool LoginFlow::IsKnown(std::string_view loginFlow) { return std::ranges::count(backendNames, loginFlow) > 0; }

bool LoginFlow::TryMapToEnum(std::string_view loginFlow, Type& value) {
    auto found = std::ranges::find(backendNames, loginFlow);
    const bool isKnown = found != std::end(backendNames);
    if (!isKnown) Console::Warning("Unknown loginflow: " + std::string(loginFlow));
    value = isKnown ? static_cast<Type>(found - backendNames) : Type::UserCredentials;
    return isKnown;
}

LoginFlow::Type LoginFlow::MapToEnum(std::string_view loginFlow) {
    if (Type type; TryMapToEnum(loginFlow, type)) return type;
    throw ArgumentOutOfRangeException("loginFlow", "Not a mapped value");
}

std::string_view LoginFlow::MapToString(Type type) { return backendNames[static_cast<int>(type)]; }

LoginFlow::Type LoginFlow::GetDefaultAuthenticationScheme(const backend::ApplicationInfo& applicationInfo) {
    if (!applicationInfo.company || applicationInfo.company->supportedLoginFlows.empty())
        throw ArgumentOutOfRangeException("applicationInfo", "Supported login flows must be defined");
    return MapToEnum(applicationInfo.company->supportedLoginFlows.front());
}

}
