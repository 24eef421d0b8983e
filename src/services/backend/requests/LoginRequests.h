#pragma once

#include "services/backend/Api.h"
#include "services/backend/replies/UserInfo.h"

// What sign-in, registration and forgotten passwords say to the backend. A text that was not given is written as null.
namespace merivo {

using OptionalText = std::optional<std::string>;

/// With what the learner has typed. The body of each ends with the grant type.
class LoginRequestBase : public ApiRequest<backend::LoginResponseData> {
    TYPE(LoginRequestBase, ApiRequest<backend::LoginResponseData>)
protected:
    explicit LoginRequestBase(std::string grantType)
        : ApiRequest({"/oauth/token", HttpMethod::Post, TokenRequirement::ApiToken}), grantType(std::move(grantType)) {}
    const std::string& GrantTypeInternal() const { return grantType; }

    std::string grantType;
};

class LoginByPassword : public LoginRequestBase {
    TYPE(LoginByPassword, LoginRequestBase)
    static void Describe(TypeBuilder<LoginByPassword>& type);

public:
    LoginByPassword() : LoginRequestBase("password") {}
    OptionalText username, password, companyNameKey;
};

class LoginByEmailCode : public LoginRequestBase {
    TYPE(LoginByEmailCode, LoginRequestBase)
    static void Describe(TypeBuilder<LoginByEmailCode>& type);

public:
    LoginByEmailCode() : LoginRequestBase("verification") {}
    OptionalText email, token;
};

class LoginBySmsCode : public LoginRequestBase {
    TYPE(LoginBySmsCode, LoginRequestBase)
    static void Describe(TypeBuilder<LoginBySmsCode>& type);

public:
    LoginBySmsCode() : LoginRequestBase("verification") {}
    OptionalText countryCode, phoneNumber, code;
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

/// Where a sign-in code goes, as the sign-in screen shows it.
class IContactInfoDisplay {
    INTERFACE(IContactInfoDisplay)
    virtual std::string GetContactInfo() const = 0;
};

/// Has a sign-in code sent.
class LoginFlowRequestBase : public ApiRequest<backend::LoginFlowRequestResponse> {
    TYPE(LoginFlowRequestBase, ApiRequest<backend::LoginFlowRequestResponse>)
public:
    bool resend = false;

protected:
    LoginFlowRequestBase() : ApiRequest({"/signin", HttpMethod::Post, TokenRequirement::ApiToken}) {}
};

class LoginFlowEmailRequestCode : public LoginFlowRequestBase, public IContactInfoDisplay {
    TYPE(LoginFlowEmailRequestCode, LoginFlowRequestBase)
    static void Describe(TypeBuilder<LoginFlowEmailRequestCode>& type);

public:
    std::string GetContactInfo() const override { return email.value_or(""); }
    OptionalText email;
};

class LoginFlowSmsRequestCode : public LoginFlowRequestBase, public IContactInfoDisplay {
    TYPE(LoginFlowSmsRequestCode, LoginFlowRequestBase)
    static void Describe(TypeBuilder<LoginFlowSmsRequestCode>& type);

public:
    std::string GetContactInfo() const override {
        return "+" + countryCode.value_or("") + " " + phoneNumber.value_or("");
    }
    OptionalText countryCode, phoneNumber;
};

class LogoutRequest : public ApiRequest<ResponseHelper::Error> {
    TYPE(LogoutRequest, ApiRequest<ResponseHelper::Error>)
    static void Describe(TypeBuilder<LogoutRequest>& type);

public:
    explicit LogoutRequest(std::string token)
        : ApiRequest({"/oauth/revoke", HttpMethod::Post, TokenRequirement::ApiToken}), token(std::move(token)) {}
    OptionalText token;

private:
    std::string tokenTypeHint = "access_token";
};

class RegisterUserWithEmailRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(RegisterUserWithEmailRequest, ApiRequest<ResponseHelper::Default>)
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

class RegisterUserWithPhoneRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(RegisterUserWithPhoneRequest, ApiRequest<ResponseHelper::Default>)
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

class UserResetPasswordRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(UserResetPasswordRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<UserResetPasswordRequest>& type);

public:
    UserResetPasswordRequest() : ApiRequest({"/users/password/new", HttpMethod::Post, TokenRequirement::ApiToken}) {}
    OptionalText login;
};

class UserSetPasswordRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(UserSetPasswordRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<UserSetPasswordRequest>& type);

public:
    UserSetPasswordRequest() : ApiRequest({"/users/password", HttpMethod::Patch, TokenRequirement::ApiToken}) {}
    OptionalText resetPasswordToken, password;
};

}
