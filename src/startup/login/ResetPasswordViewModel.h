#pragma once

#include "binding/Observable.h"

namespace merivo {

/// Has a code sent to learners who forgot their password, and sets a new one with it.
class ResetPasswordViewModel final : public ObservableComponent {
    TYPE(ResetPasswordViewModel, ObservableComponent)
    static void Describe(TypeBuilder<ResetPasswordViewModel>& type);

public:
    bool CanMakePasswordResetRequest() const;
    void MakePasswordResetRequest();
    bool CanSetNewPassword() const;
    void SetNewPassword();

private:
    StringObservable contactInfo{{}, DependentProperties{"CanMakePasswordResetRequest"}};
    StringObservable passwordResetCode{{}, DependentProperties{"CanSetNewPassword"}};
    StringObservable newPassword{{}, DependentProperties{"CanSetNewPassword"}};
    StringObservable newPasswordRepeat{{}, DependentProperties{"CanSetNewPassword"}};
};

/// Tells whether a new password will do.
class PasswordSelectionViewModel final : public ObservableComponent {
    TYPE(PasswordSelectionViewModel, ObservableComponent)
    static void Describe(TypeBuilder<PasswordSelectionViewModel>& type);

public:
    /// The message says what is wrong with it; it is empty when nothing is.
    bool ValidatePasswordInputs(std::string& validationMessage) const;

private:
    StringObservable password, passwordRepeat;
};

}
