#include "startup/login/ResetPasswordViewModel.h"

#include "services/backend/requests/LoginRequests.h"
#include "services/texts/Texts.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

void ResetPasswordViewModel::Describe(TypeBuilder<ResetPasswordViewModel>& type) {
    using Self = ResetPasswordViewModel;
    type.Property("ContactInfo", &Self::contactInfo)
        .Property("PasswordResetCode", &Self::passwordResetCode)
        .Property("NewPassword", &Self::newPassword)
        .Property("NewPasswordRepeat", &Self::newPasswordRepeat)
        .Property("CanMakePasswordResetRequest", &Self::CanMakePasswordResetRequest)
        .Property("CanSetNewPassword", &Self::CanSetNewPassword)
        .Method("MakePasswordResetRequest", &Self::MakePasswordResetRequest)
        .Method("SetNewPassword", &Self::SetNewPassword);
}

bool ResetPasswordViewModel::CanMakePasswordResetRequest() const { return LengthInUtf16(contactInfo.Value()) >= 4; }

void ResetPasswordViewModel::MakePasswordResetRequest() {
    auto request = New<UserResetPasswordRequest>();
    request->login = contactInfo;
    API::Request(request).MarkHandled();
}

bool ResetPasswordViewModel::CanSetNewPassword() const {
    return !passwordResetCode.Value().empty() && !newPassword.Value().empty() &&
           newPassword.Value() == newPasswordRepeat.Value();
}

void ResetPasswordViewModel::SetNewPassword() {
    auto request = New<UserSetPasswordRequest>();
    request->resetPasswordToken = passwordResetCode;
    request->password = newPassword;
    API::Request(request).MarkHandled();
}

void PasswordSelectionViewModel::Describe(TypeBuilder<PasswordSelectionViewModel>& type) {
    type.Property("Password", &PasswordSelectionViewModel::password)
        .Property("PasswordRepeat", &PasswordSelectionViewModel::passwordRepeat);
}

bool PasswordSelectionViewModel::ValidatePasswordInputs(std::string& validationMessage) const {
    const char* fault = password.Value().empty()                     ? "empty"
                        : LengthInUtf16(password.Value()) < 8        ? "length"
                        : passwordRepeat.Value().empty()             ? "must_repeat"
                        : password.Value() != passwordRepeat.Value() ? "repeat_not_matching"
                                                                     : nullptr;
    validationMessage = fault ? Texts::Get(std::string("password_selection.invalid.") + fault) : "";
    return !fault;
}

}
