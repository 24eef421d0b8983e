/*
 * Keeps what a new learner types for a sign-up, and the flags that lead through its two steps.
 * RegisterUserCommand asks for a code, ConfirmCodeCommand sends it back, and
 * RestartRegistrationProcessCommand returns to the first step. All of this happens within one
 * attempt of the base, whose promise ends with the access token or with an abort.
 */
#pragma once

#include "services/texts/Localizer.h"
#include "startup/login/LoginSchemeHandler.h"

namespace merivo {

/// For scenes that set up their own choice of the method.
using RegistrationTypeEvent = Event<RegistrationMethod>;

/// Lets new learners sign up by mail address or phone, and signs them in with the code that they get there.
class LoginRegisterUserViewModel final : public LoginSchemeHandler, public ILocalizable {
    TYPE(LoginRegisterUserViewModel, LoginSchemeHandler)
    static void Describe(TypeBuilder<LoginRegisterUserViewModel>& type);

public:
    RegistrationMethod GetRegistrationMethod() const { return registrationMethod; }
    // Not the opposite of IsPhoneRegistration: while the method is Unknown, both are false.
    bool IsEmailRegistration() const { return registrationMethod == RegistrationMethod::Email; }
    bool IsPhoneRegistration() const { return registrationMethod == RegistrationMethod::Phone; }
    bool IsWaitingForConfirmationCode() const { return isWaitingForConfirmationCode; }
    std::string Instructions() const { return instructions; }
    std::string UserFirstName() const { return userFirstName; }
    void SetUserFirstName(std::string value) { userFirstName.Set(this, std::move(value)); }
    std::string UserLastName() const { return userLastName; }
    void SetUserLastName(std::string value) { userLastName.Set(this, std::move(value)); }
    std::string UserEmailAddress() const { return userEmailAddress; }
    void SetUserEmailAddress(std::string value) { userEmailAddress.Set(this, std::move(value)); }
    std::string PhoneNumberCountryCode() const { return phoneNumberCountryCode; }
    void SetPhoneNumberCountryCode(std::string value) { phoneNumberCountryCode.Set(this, std::move(value)); }
    std::string PhoneNumberLocalPart() const { return phoneNumberLocalPart; }
    void SetPhoneNumberLocalPart(std::string value) { phoneNumberLocalPart.Set(this, std::move(value)); }
    std::string Code() const { return code; }
    void SetCode(std::string value) { code.Set(this, std::move(value)); }

    const Ref<ButtonCommand>& RegisterUserCommand();
    const Ref<ButtonCommand>& RestartRegistrationProcessCommand();
    const Ref<ButtonCommand>& ConfirmCodeCommand();

protected:
    // HandleLoginScheme throws for a scheme outside this list. One that is added here needs its
    // own case there, or it is handled as a phone registration.
    std::vector<LoginFlow::Type> SupportedSchemes() const override {
        return {LoginFlow::Type::RegisterWithEmail, LoginFlow::Type::RegisterWithPhone};
    }
    void OnAwake() override;
    void HandleLoginScheme(LoginFlow::Type scheme) override;
    void OnAbort() override;

private:
    // The typed address without white space. The check, both requests and the instructions use
    // this one, so that they agree on the same text.
    std::string EmailAddress() const;
    bool CanRequestRegisterUser() const;
    void RequestRegisterUser();
    void OnRegistered();
    // The first flag opens the button once a code is on its way; the second shuts it while a
    // request runs.
    bool CanConfirmCode() const { return isWaitingForConfirmationCode && !isAsking; }
    /// Tells where the code went.
    void Localize() override;
    void ConfirmCode();
    // The typed fields and the base's promise stay as they are, so the learner can correct an
    // entry and ask again within the same attempt.
    void RestartRegistrationProcess() { isWaitingForConfirmationCode.Set(this, false); }

    // Both getters are computed from the method, so both are named here to have their bindings
    // follow it.
    EnumObservable<RegistrationMethod> registrationMethod{
        {}, DependentProperties{"IsEmailRegistration", "IsPhoneRegistration"}};
    // Set by OnRegistered and still true after a successful confirmation; the next
    // HandleLoginScheme clears it.
    BoolObservable isWaitingForConfirmationCode;
    BoolObservable isAsking; ///< the backend; a second press would ask it twice
    StringObservable instructions, userFirstName, userLastName, userEmailAddress;
    StringObservable phoneNumberCountryCode, phoneNumberLocalPart, code;
    Ref<ButtonCommand> registerUserCommand, restartRegistrationProcessCommand, confirmCodeCommand;
};

}
