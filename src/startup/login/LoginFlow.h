#pragma once

#include "services/backend/replies/Company.h"

namespace merivo {

/// The ways to sign in. Companies name those that they support as the backend writes them, such as "sms_verification".
class LoginFlow {
public:
    enum class Type {
        UserCredentials = 0,
        TwoFactorSms = 1,
        TwoFactorEmail = 2,
        RegisterWithEmail = 3,
        RegisterWithPhone = 4,
        AzureActiveDirectory = 5,
        AzureADFS = 6
    };

    /// What a scheme ends with when it succeeds.
    struct LoginCompletion {
        std::string accessToken;
    };

    static bool IsKnown(std::string_view loginFlow);
    /// False, and the value that of names and passwords, for what this version doesn't know; that is logged.
    static bool TryMapToEnum(std::string_view loginFlow, Type& value);
    /// Throws for those.
    static Type MapToEnum(std::string_view loginFlow);
    static std::string_view MapToString(Type type);
    /// The company's first one.
    static Type GetDefaultAuthenticationScheme(const backend::ApplicationInfo& applicationInfo);
};

enum class RegistrationMethod { Unknown = 0, Email = 1, Phone = 2 };

}
