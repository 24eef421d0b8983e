#pragma once

#include "services/backend/Api.h"
#include "services/backend/replies/UserInfo.h"

// What sign-in, registration and forgotten passwords say to the backend. A text that was not given is written as null.
namespace merivo {

using OptionalText = std::optional<std::string>;

class LoginByPassword : public ApiRequest<backend::LoginResponseData> {
    TYPE(LoginByPassword, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<LoginByPassword>& type);

public:
    LoginByPassword() : ApiRequest({"/oauth/token", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText username, password, companyNameKey;

private:
    std::string grantType = "password";
};

class LoginByEmailCode : public ApiRequest<backend::LoginResponseData> {
    TYPE(LoginByEmailCode, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<LoginByEmailCode>& type);

public:
    LoginByEmailCode() : ApiRequest({"/oauth/token", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText email, token;

private:
    std::string grantType = "verification";
};

class LoginBySmsCode : public ApiRequest<backend::LoginResponseData> {
    TYPE(LoginBySmsCode, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<LoginBySmsCode>& type);

public:
    LoginBySmsCode() : ApiRequest({"/oauth/token", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText countryCode, phoneNumber, code;

private:
    std::string grantType = "verification";
};

class LoginByAzureAd : public ApiRequest<backend::LoginResponseData> {
    TYPE(LoginByAzureAd, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<LoginByAzureAd>& type);

public:
    LoginByAzureAd() : ApiRequest({"/authorize/azure_ad_oauth2", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText authorizationCode, redirectUri;
};

class LoginByAzureAdfs : public ApiRequest<backend::LoginResponseData> {
    TYPE(LoginByAzureAdfs, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<LoginByAzureAdfs>& type);

public:
    LoginByAzureAdfs()
        : ApiRequest({"/authorize/azure_adfs_openid_connect", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText authorizationCode, redirectUri;
};

/// Has a sign-in code sent by mail.
class LoginFlowEmailRequestCode : public ApiRequest<backend::LoginFlowRequestResponse> {
    TYPE(LoginFlowEmailRequestCode, ApiRequest<backend::LoginFlowRequestResponse>)
    static void Describe(TypeBuilder<LoginFlowEmailRequestCode>& type);

public:
    LoginFlowEmailRequestCode() : ApiRequest({"/signin", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    /// What the sign-in screen shows of it.
    std::string GetContactInfo() const { return email.value_or(""); }
    OptionalText email;
    bool resend = false;
};

/// Has a sign-in code sent to a phone.
class LoginFlowSmsRequestCode : public ApiRequest<backend::LoginFlowRequestResponse> {
    TYPE(LoginFlowSmsRequestCode, ApiRequest<backend::LoginFlowRequestResponse>)
    static void Describe(TypeBuilder<LoginFlowSmsRequestCode>& type);

public:
    LoginFlowSmsRequestCode() : ApiRequest({"/signin", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    std::string GetContactInfo() const { return "+" + countryCode.value_or("") + " " + phoneNumber.value_or(""); }
    OptionalText countryCode, phoneNumber;
    bool resend = false;
};

class LogoutRequest : public ApiRequest<backend::LogoutResponse> {
    TYPE(LogoutRequest, ApiRequest<backend::LogoutResponse>)
    static void Describe(TypeBuilder<LogoutRequest>& type);

public:
    explicit LogoutRequest(std::string token)
        : ApiRequest({"/oauth/revoke", HttpMethod::Post, TokenRequirement::ApiToken}), token(std::move(token)) {}
    OptionalText token;

private:
    std::string tokenTypeHint = "access_token";
};

class RegisterUserWithEmailRequest : public ApiRequest<DefaultResponse> {
    TYPE(RegisterUserWithEmailRequest, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<RegisterUserWithEmailRequest>& type);

public:
    RegisterUserWithEmailRequest()
        : ApiRequest({"/users/register/email", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText firstName, lastName, email;
};

class ConfirmRegisterUserWithEmailRequest : public ApiRequest<backend::LoginResponseData> {
    TYPE(ConfirmRegisterUserWithEmailRequest, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<ConfirmRegisterUserWithEmailRequest>& type);

public:
    ConfirmRegisterUserWithEmailRequest()
        : ApiRequest({"/users/confirm/email", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText token, email;
};

class RegisterUserWithPhoneRequest : public ApiRequest<DefaultResponse> {
    TYPE(RegisterUserWithPhoneRequest, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<RegisterUserWithPhoneRequest>& type);

public:
    RegisterUserWithPhoneRequest()
        : ApiRequest({"/users/register/phone", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText firstName, lastName, countryCode, phoneNumber;
};

class ConfirmRegisterUserWithPhoneRequest : public ApiRequest<backend::LoginResponseData> {
    TYPE(ConfirmRegisterUserWithPhoneRequest, ApiRequest<backend::LoginResponseData>)
    static void Describe(TypeBuilder<ConfirmRegisterUserWithPhoneRequest>& type);

public:
    ConfirmRegisterUserWithPhoneRequest()
        : ApiRequest({"/users/confirm/phone", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText countryCode, code, phoneNumber;
};

class UserResetPasswordRequest : public ApiRequest<DefaultResponse> {
    TYPE(UserResetPasswordRequest, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<UserResetPasswordRequest>& type);

public:
    UserResetPasswordRequest() : ApiRequest({"/users/password/new", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText login;
};

class UserSetPasswordRequest : public ApiRequest<DefaultResponse> {
    TYPE(UserSetPasswordRequest, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<UserSetPasswordRequest>& type);

public:
    UserSetPasswordRequest() : ApiRequest({"/users/password", HttpMethod::Patch, TokenRequirement::ApiToken}) {}
    OptionalText resetPasswordToken, password;
};

}
