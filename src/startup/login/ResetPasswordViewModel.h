#pragma once

#include "binding/Observable.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// Has a code sent to learners who forgot their password, and sets a new one with it.
class ResetPasswordViewModel final : public ObservableComponent {
    TYPE(ResetPasswordViewModel, ObservableComponent)
    static void Describe(TypeBuilder<ResetPasswordViewModel>& type);

public:
    std::string ContactInfo() const { return contactInfo; }
    void SetContactInfo(std::string value) { contactInfo.Set(this, std::move(value)); }
    std::string PasswordResetCode() const { return passwordResetCode; }
    void SetPasswordResetCode(std::string value) { passwordResetCode.Set(this, std::move(value)); }
    std::string NewPassword() const { return newPassword; }
    void SetNewPassword(std::string value) { newPassword.Set(this, std::move(value)); }
    std::string NewPasswordRepeat() const { return newPasswordRepeat; }
    void SetNewPasswordRepeat(std::string value) { newPasswordRepeat.Set(this, std::move(value)); }

    bool CanMakePasswordResetRequest() const;
    void MakePasswordResetRequest();
    bool CanSetNewPassword() const;
    /// Tells the backend the one that was typed.
    void SetNewPassword();
    /// For the next one who forgot theirs.
    void Restart();

private:
    // Each once, until the backend has answered.
    bool IsReadyToSend() const { return CanMakePasswordResetRequest() && !isAsking; }
    bool IsReadyToSave() const { return CanSetNewPassword() && !isAsking; }
    void Await(const Promise<>& answer, const char* refusal, const Action<>& next);

    StringObservable contactInfo{{}, DependentProperties{"CanMakePasswordResetRequest", "IsReadyToSend"}};
    StringObservable passwordResetCode{{}, DependentProperties{"CanSetNewPassword", "IsReadyToSave"}};
    StringObservable newPassword{{}, DependentProperties{"CanSetNewPassword", "IsReadyToSave"}};
    StringObservable newPasswordRepeat{{}, DependentProperties{"CanSetNewPassword", "IsReadyToSave"}};
    BoolObservable isCodeSent;
    BoolObservable isAsking{{}, DependentProperties{"IsReadyToSend", "IsReadyToSave"}};
    Event<> passwordSet;
};

/// Tells whether a new password will do.
class PasswordSelectionViewModel final : public ObservableComponent {
    TYPE(PasswordSelectionViewModel, ObservableComponent)
    static void Describe(TypeBuilder<PasswordSelectionViewModel>& type);

public:
    std::string Password() const { return password; }
    void SetPassword(std::string value) { password.Set(this, std::move(value)); }
    std::string PasswordRepeat() const { return passwordRepeat; }
    void SetPasswordRepeat(std::string value) { passwordRepeat.Set(this, std::move(value)); }
    /// The message says what is wrong with it; it is empty when nothing is.
    bool ValidatePasswordInputs(std::string& validationMessage) const;

private:
    std::string ValidationMessage() const;
    bool IsValid() const;

    StringObservable password{{}, DependentProperties{"ValidationMessage", "IsValid"}};
    StringObservable passwordRepeat{{}, DependentProperties{"ValidationMessage", "IsValid"}};
};

}
