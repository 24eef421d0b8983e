#include "startup/login/LoginFlow.h"

#include "engine/log/Console.h"

namespace merivo {

std::string_view LoginFlow::MapToString(Type type) {
    switch (type) {
        case Type::UserCredentials:
            return "company_username_password";
        case Type::TwoFactorSms:
            return "sms_verification";
        case Type::TwoFactorEmail:
            return "email_verification";
        case Type::RegisterWithEmail:
            return "register_email";
        case Type::RegisterWithPhone:
            return "register_phone_number";
        case Type::AzureActiveDirectory:
            return "azure_ad_oauth2";
        case Type::AzureADFS:
            return "azure_adfs_openid_connect";
    }
    return {};
}

static std::optional<LoginFlow::Type> Find(std::string_view loginFlow) {
    for (auto& member : TypeOf<LoginFlow::Type>().Members())
        if (auto type = static_cast<LoginFlow::Type>(member.value); LoginFlow::MapToString(type) == loginFlow)
            return type;
    return {};
}

bool LoginFlow::IsKnown(std::string_view loginFlow) { return Find(loginFlow).has_value(); }

bool LoginFlow::TryMapToEnum(std::string_view loginFlow, Type& value) {
    const auto found = Find(loginFlow);
    if (!found) Console::Warning("Unknown loginflow: " + std::string(loginFlow));
    value = found.value_or(Type::UserCredentials);
    return found.has_value();
}

LoginFlow::Type LoginFlow::MapToEnum(std::string_view loginFlow) {
    if (Type type; TryMapToEnum(loginFlow, type)) return type;
    throw ArgumentOutOfRangeException("loginFlow", "Not a mapped value");
}

LoginFlow::Type LoginFlow::GetDefaultAuthenticationScheme(const backend::ApplicationInfo& applicationInfo) {
    if (!applicationInfo.company || applicationInfo.company->supportedLoginFlows.empty())
        throw ArgumentOutOfRangeException("applicationInfo", "Supported login flows must be defined");
    return MapToEnum(applicationInfo.company->supportedLoginFlows.front());
}

}
