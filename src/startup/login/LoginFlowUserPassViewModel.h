/*
 * Holds the fields and the progress flag of a password login as observables. The base opens the
 * panel through HandleLoginScheme and gives up through OnAbort; in between, SubmitCredentials ends
 * in CompleteScheme or in LoginFailed.
 */
#pragma once

#include "startup/login/LoginSchemeHandler.h"

namespace merivo {

class ErrorNotification;

/// Signs in with a user name and a password.
class LoginFlowUserPassViewModel final : public LoginSchemeHandler {
    TYPE(LoginFlowUserPassViewModel, LoginSchemeHandler)
    static void Describe(TypeBuilder<LoginFlowUserPassViewModel>& type);

public:
    std::string Username() const { return username; }
    void SetUsername(std::string value) { username.Set(this, std::move(value)); }
    std::string Password() const { return password; }
    void SetPassword(std::string value) { password.Set(this, std::move(value)); }
    bool IsResetPasswordVisible() const { return isResetPasswordVisible; }
    const Ref<ButtonCommand>& SubmitCredentialsCommand();
    /// Never to be used: passwords are set anew elsewhere.
    const Ref<ButtonCommand>& ResetPasswordCommand();
    /// The backend is being asked.
    bool IsCredentialSubmissionInProcess() const { return isCredentialSubmissionInProcess; }

protected:
    // The one scheme here, which is why HandleLoginScheme ignores its argument.
    std::vector<LoginFlow::Type> SupportedSchemes() const override { return {LoginFlow::Type::UserCredentials}; }
    void HandleLoginScheme(LoginFlow::Type scheme) override;
    void OnAbort() override;

private:
    bool CanSubmitCredentials() const;
    void SubmitCredentials();
    void LoginFailed(const std::exception_ptr& failure);
    /// Without seconds it stays until it is dismissed.
    void PublishError(const std::string& token, double seconds = 0);
    // Runs at the start of an attempt and before each submission, so that an old error does not
    // stand beside a new try.
    void PrunePublishedNotifications();

    StringObservable username, password;
    BoolObservable isResetPasswordVisible, isCredentialSubmissionInProcess;
    // Entries stay here even after their seconds have run out, until the next pruning.
    std::vector<Ref<ErrorNotification>> publishedErrorNotifications;
    Ref<ButtonCommand> submitCredentialsCommand, resetPasswordCommand;
};

}
