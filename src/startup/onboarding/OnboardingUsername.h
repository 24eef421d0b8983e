#pragma once

#include "binding/Command.h"
#include "foundation/execution/Execute.h"
#include "startup/onboarding/OnboardingStepHandlerPanel.h"

namespace merivo {

/// Lets a new learner choose the name that others see, or to stay anonymous.
class OnboardingUsername final : public OnboardingStepHandlerPanel {
    TYPE(OnboardingUsername, OnboardingStepHandlerPanel)
    static void Describe(TypeBuilder<OnboardingUsername>& type);

public:
    class IsUsernameAvailableRequest;
    class PatchUsernameRequest;
    struct UsernameValidationResult {
        static void Describe(TypeBuilder<UsernameValidationResult>& type);
        bool available = false;
        std::string message; ///< why not: "taken"
        std::string currentUsername;
    };

    std::string DesiredUsername() const { return desiredUsername; }
    /// Has the new name checked.
    void SetDesiredUsername(std::string value);
    /// Not where the company's privacy step does it: nobody is asked twice.
    bool AsksForAnonymity() const;
    bool IsAnonymityDesired() const { return isAnonymityDesired; }
    void SetIsAnonymityDesired(bool value) { isAnonymityDesired.Set(this, value); }
    bool IsUsernameValid() const { return isUsernameValid; }
    bool CanConfirmUserName() const { return canConfirmUserName; }
    std::string UsernameInvalidReason() const { return usernameInvalidReason; }
    bool HasUsernameInvalidReason() const { return !usernameInvalidReason.Value().empty(); }
    const Ref<ButtonCommand>& ConfirmDesiredUsernameCommand();
    /// As soon as the name is known to be free.
    void ConfirmOnceChecked();

protected:
    void HandleStep(const OnboardingStep&) override;
    std::vector<std::string> HandledSteps() const override { return {"username"}; }
    void OnLocalize() override { SetInvalidReasonToken(userNameInvalidReasonToken); }

private:
    void ValidateUsername();
    void AskWhetherAvailable(const std::string& name);
    void OnValidateUsernameComplete(const std::string& validatedName, const UsernameValidationResult& result);
    void Refuse(const std::string& token, const std::string& postfix = {});
    /// The text of the token, and the postfix, tell why a name won't do.
    void SetInvalidReasonToken(const std::string& token, const std::string& postfix = {});
    void ConfirmDesiredUserName();

    StringObservable desiredUsername;
    BoolObservable isAnonymityDesired, isUsernameValid;
    StringObservable usernameInvalidReason{{}, DependentProperties{"HasUsernameInvalidReason"}};
    BoolObservable canConfirmUserName;
    bool isConfirmedEarly = false;
    std::string userNameInvalidReasonToken;
    Ref<ButtonCommand> confirmDesiredUsernameCommand;
    Ref<IDeferredExecution> throttledUsernameValidation;
};

}
