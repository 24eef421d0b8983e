/*
 * Keeps the state of a sign-in by sent code and offers it to a view. One state value decides which
 * input is shown, and the kind of contact decides between phone and mail fields. The base starts
 * an attempt through HandleLoginScheme and ends it through OnAbort or CompleteScheme. Requests for
 * a code and the login itself are separate steps, each with its own command, condition and
 * handlers.
 */
#pragma once

#include "foundation/execution/Execute.h"
#include "services/texts/Localizer.h"
#include "startup/login/LoginSchemeHandler.h"

namespace merivo {

enum class TwoFactorType { Email = 0, SMS = 1 };

/// Signs in with a code that the backend sends to a phone or a mail address: first the learner says where to, then
/// types the code.
class LoginFlowTwoFactorViewModel final : public LoginSchemeHandler, public ILocalizable {
    TYPE(LoginFlowTwoFactorViewModel, LoginSchemeHandler)
    static void Describe(TypeBuilder<LoginFlowTwoFactorViewModel>& type);

public:
    // An input step shows in SubmitContactInfo and in SubmitTwoFactorCode; in the other four
    // states both input getters are false.
    enum class TwoFactorLoginFlowState {
        SubmitContactInfo = 0,
        WaitingForCodeSent = 1,
        SubmitTwoFactorCode = 2,
        WaitingForAuthorized = 3,
        Complete = 4,
        Error = 5
    };

    // Looks at the type alone, not at the state. With SMS in SubmitTwoFactorCode this is still
    // true while IsContactInfoInputVisible is false, so a view has to combine the two.
    bool IsPhoneNumberInputVisible() const { return twoFactorType == TwoFactorType::SMS; }
    bool IsEmailInputVisible() const { return twoFactorType == TwoFactorType::Email; }
    bool IsContactInfoInputVisible() const { return loginFlowState == TwoFactorLoginFlowState::SubmitContactInfo; }
    bool IsTwoFactorCodeInputVisible() const { return loginFlowState == TwoFactorLoginFlowState::SubmitTwoFactorCode; }
    bool IsWaiting() const;
    bool IsMobilePlatform() const { return true; }
    std::string CurrentContactInfo() const;

    TwoFactorType GetTwoFactorType() const { return twoFactorType; }
    TwoFactorLoginFlowState LoginFlowState() const { return loginFlowState; }
    std::string Instructions() const { return instructions; }
    bool IsResendCodeVisible() const { return isResendCodeVisible; }
    std::string CountryCallingCode() const { return countryCallingCode; }
    void SetCountryCallingCode(std::string value) { countryCallingCode.Set(this, std::move(value)); }
    std::string NationalPhoneNumber() const { return nationalPhoneNumber; }
    void SetNationalPhoneNumber(std::string value) { nationalPhoneNumber.Set(this, std::move(value)); }
    std::string EmailAddress() const { return emailAddress; }
    void SetEmailAddress(std::string value) { emailAddress.Set(this, std::move(value)); }
    std::string TwoFactorCode() const { return twoFactorCode; }
    void SetTwoFactorCode(std::string value) { twoFactorCode.Set(this, std::move(value)); }

    /// Also sends a new code, while `IsResendCodeVisible`.
    const Ref<ButtonCommand>& SubmitContactInfoCommand();
    const Ref<ButtonCommand>& SubmitTwoFactorCodeCommand();
    const Ref<ButtonCommand>& NavigateBackCommand();

protected:
    std::vector<LoginFlow::Type> SupportedSchemes() const override {
        return {LoginFlow::Type::TwoFactorSms, LoginFlow::Type::TwoFactorEmail};
    }
    void OnAwake() override;
    void HandleLoginScheme(LoginFlow::Type scheme) override;
    // The base calls this while the attempt is still pending, just before it rejects the promise.
    // A time-out left running could otherwise fire after the learner has gone back.
    void OnAbort() override { CancelCodeTimeOut(); }

private:
    using State = TwoFactorLoginFlowState;
    void SetState(State state) { loginFlowState.Set(this, state); }
    void AskForContactInfo();
    /// In whatever language the learner chooses.
    void Instruct(std::function<std::string()> newWords);
    void Localize() override;

    bool CanSubmitContactInfo() const;
    void SubmitContactInfo();
    // A template, so that different request types share one path. The body is not in this header,
    // so it can be instantiated only where its definition is visible.
    template <class Request>
    void RequestCode(const Ref<Request>& request, const std::string& contact);
    void OnRequestCodeSuccess(const std::string& contact, bool isSent);
    void OnFailedRequestCode(const std::string& contact, const std::exception_ptr& failure);
    void OnCodeTimeOut();
    void CancelCodeTimeOut();

    bool CanSubmitTwoFactorCode() const;
    void SubmitTwoFactorCode();
    void OnTwoFactorLoginSuccess(const std::string& accessToken);
    void OnCodeLoginError(const std::exception_ptr& failure);

    bool CanNavigateBack() const;
    void NavigateBack();

    // The dependents are named as text, which the compiler does not check. Whoever renames one of
    // these getters must change the string too.
    EnumObservable<TwoFactorType> twoFactorType{
        {}, DependentProperties{"IsPhoneNumberInputVisible", "IsEmailInputVisible"}};
    // A getter that is computed from the state belongs in this list, or its bindings are not told
    // when the state changes.
    EnumObservable<TwoFactorLoginFlowState> loginFlowState{
        {}, DependentProperties{"IsContactInfoInputVisible", "IsTwoFactorCodeInputVisible", "IsWaiting"}};
    StringObservable instructions, twoFactorCode;
    // A function instead of finished text, so that the sentence can be built again in another
    // language. Calling it while empty throws std::bad_function_call.
    std::function<std::string()> words; ///< of the instructions
    float twoFactorCodeSubmitTimeOutSeconds = 15;
    BoolObservable isResendCodeVisible;
    StringObservable countryCallingCode, nationalPhoneNumber, emailAddress;
    Ref<IDeferredExecution> codeTimeOut;
    // Where the last code went; the fields may say something else by now.
    std::string submittedEmailAddress, submittedCountryCode, submittedNationalNumber;
    // DuringAttempt cannot do this job: asking for a second code leaves the attempt's promise the
    // same and pending, so the first answer would still pass its test.
    int codeRequests = 0; ///< the answer to an earlier one says nothing any more
    Ref<ButtonCommand> navigateBackCommand, cmdSubmitContactInfo, submitTwoFactorCodeCommand;
};

}
