#include "services/backend/requests/LoginRequests.h"

namespace merivo {

void LoginByPassword::Describe(TypeBuilder<LoginByPassword>& type) {
    type.Field("username", &LoginByPassword::username)
        .Field("password", &LoginByPassword::password)
        .Field("company_name_key", &LoginByPassword::companyNameKey)
        .Field("grant_type", &LoginByPassword::grantType);
}

void LoginByEmailCode::Describe(TypeBuilder<LoginByEmailCode>& type) {
    type.Field("email", &LoginByEmailCode::email)
        .Field("token", &LoginByEmailCode::token)
        .Field("grant_type", &LoginByEmailCode::grantType);
}

void LoginBySmsCode::Describe(TypeBuilder<LoginBySmsCode>& type) {
    type.Field("country_code", &LoginBySmsCode::countryCode)
        .Field("phone_number", &LoginBySmsCode::phoneNumber)
        .Field("code", &LoginBySmsCode::code)
        .Field("grant_type", &LoginBySmsCode::grantType);
}

void LoginByAzureAd::Describe(TypeBuilder<LoginByAzureAd>& type) {
    type.Field("authorization_code", &LoginByAzureAd::authorizationCode)
        .Field("redirect_uri", &LoginByAzureAd::redirectUri);
}

void LoginByAzureAdfs::Describe(TypeBuilder<LoginByAzureAdfs>& type) {
    type.Field("authorization_code", &LoginByAzureAdfs::authorizationCode)
        .Field("redirect_uri", &LoginByAzureAdfs::redirectUri);
}

void LoginFlowEmailRequestCode::Describe(TypeBuilder<LoginFlowEmailRequestCode>& type) {
    type.Field("email", &LoginFlowEmailRequestCode::email).Field("resend", &LoginFlowEmailRequestCode::resend);
}

void LoginFlowSmsRequestCode::Describe(TypeBuilder<LoginFlowSmsRequestCode>& type) {
    type.Field("country_code", &LoginFlowSmsRequestCode::countryCode)
        .Field("phone_number", &LoginFlowSmsRequestCode::phoneNumber)
        .Field("resend", &LoginFlowSmsRequestCode::resend);
}

void LogoutRequest::Describe(TypeBuilder<LogoutRequest>& type) {
    type.Field("token_type_hint", &LogoutRequest::tokenTypeHint).Field("token", &LogoutRequest::token);
}

void RegisterUserWithEmailRequest::Describe(TypeBuilder<RegisterUserWithEmailRequest>& type) {
    type.Field("first_name", &RegisterUserWithEmailRequest::firstName)
        .Field("last_name", &RegisterUserWithEmailRequest::lastName)
        .Field("email", &RegisterUserWithEmailRequest::email);
}

void ConfirmRegisterUserWithEmailRequest::Describe(TypeBuilder<ConfirmRegisterUserWithEmailRequest>& type) {
    type.Field("token", &ConfirmRegisterUserWithEmailRequest::token)
        .Field("email", &ConfirmRegisterUserWithEmailRequest::email);
}

void RegisterUserWithPhoneRequest::Describe(TypeBuilder<RegisterUserWithPhoneRequest>& type) {
    type.Field("first_name", &RegisterUserWithPhoneRequest::firstName)
        .Field("last_name", &RegisterUserWithPhoneRequest::lastName)
        .Field("country_code", &RegisterUserWithPhoneRequest::countryCode)
        .Field("phone_number", &RegisterUserWithPhoneRequest::phoneNumber);
}

void ConfirmRegisterUserWithPhoneRequest::Describe(TypeBuilder<ConfirmRegisterUserWithPhoneRequest>& type) {
    type.Field("country_code", &ConfirmRegisterUserWithPhoneRequest::countryCode)
        .Field("code", &ConfirmRegisterUserWithPhoneRequest::code)
        .Field("phone_number", &ConfirmRegisterUserWithPhoneRequest::phoneNumber);
}

void UserResetPasswordRequest::Describe(TypeBuilder<UserResetPasswordRequest>& type) {
    type.Field("login", &UserResetPasswordRequest::login);
}

void UserSetPasswordRequest::Describe(TypeBuilder<UserSetPasswordRequest>& type) {
    type.Field("reset_password_token", &UserSetPasswordRequest::resetPasswordToken)
        .Field("password", &UserSetPasswordRequest::password);
}

}
