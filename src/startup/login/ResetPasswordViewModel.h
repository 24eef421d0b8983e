#pragma once

#include "binding/Observable.h"
#include "engine/promises/Promise.h"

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
    /// For the next one who forgot theirs.
    void Restart();

private:
    void Await(const Promise<>& answer, const char* refusal, const Action<>& next);

    StringObservable contactInfo{{}, DependentProperties{"CanMakePasswordResetRequest"}};
    StringObservable passwordResetCode{{}, DependentProperties{"CanSetNewPassword"}};
    StringObservable newPassword{{}, DependentProperties{"CanSetNewPassword"}};
    StringObservable newPasswordRepeat{{}, DependentProperties{"CanSetNewPassword"}};
    BoolObservable isCodeSent;
    BoolObservable isAsking{{}, DependentProperties{"CanMakePasswordResetRequest", "CanSetNewPassword"}};
    Event<> passwordSet;
};

/// Tells whether a new password will do.
class PasswordSelectionViewModel final : public ObservableComponent {
    TYPE(PasswordSelectionViewModel, ObservableComponent)
    static void Describe(TypeBuilder<PasswordSelectionViewModel>& type);

public:
    /// The message says what is wrong with it; it is empty when nothing is.
    bool ValidatePasswordInputs(std::string& validationMessage) const;

private:
    std::string ValidationMessage() const;
    bool IsValid() const;

    StringObservable password{{}, DependentProperties{"ValidationMessage", "IsValid"}};
    StringObservable passwordRepeat{{}, DependentProperties{"ValidationMessage", "IsValid"}};
};

}
