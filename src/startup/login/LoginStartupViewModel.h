#pragma once

#include "startup/login/LoginSchemeHandler.h"

namespace merivo {

class AcceptRejectPanel;
class LoginSchemeSelectionViewModel;

/// Gets the access token of whoever sits in front of the device: with the sign-in that is stored there, or with one of
/// the schemes below this object.
class LoginStartupViewModel final : public ObservablePanel {
    TYPE(LoginStartupViewModel, ObservablePanel)
    static void Describe(TypeBuilder<LoginStartupViewModel>& type);

public:
    using Company = std::optional<backend::Company>;

    /// Goes on until somebody is in: after what went wrong the learner chooses again. Throws without a company.
    Promise<std::string> HandleLoginFlows(const Company& company);
    /// For a button that leads to the text message from anywhere.
    void OverrideLoginWithSMS();

    // The steps on the way there.
    /// The only scheme there is, the one that the learner took the last time, or the learner's choice.
    Promise<LoginFlow::Type> DetermineLoginScheme(const Company& company);
    void SelectAndCompleteLoginScheme(const Company& company);
    Promise<LoginFlow::LoginCompletion> HandleScheme(LoginFlow::Type scheme);
    void OnLoginCompleted(const LoginFlow::LoginCompletion& completion);
    void OnLoginFailed(const std::exception_ptr& failure);

private:
    void OfferStoredSignIn(const Company& company);
    Promise<LoginFlow::Type> LetLearnerChoose(const backend::Company& company);
    void TryAgain(const Company& company, const std::exception_ptr& failure);

    Ref<LoginSchemeSelectionViewModel> loginTypeSelectionViewModel;
    Ref<AcceptRejectPanel> acceptReject;
    Ref<LoginSchemeHandler> loginFlowHandler;
    Promise<std::string> accessTokenPromise;
    LoginFlow::Type currentScheme{};
    BoolObservable isSmsSupported;
    int attempt = 0;             ///< what comes from an earlier one is too late
    bool isChoiceWanted = false; ///< a scheme was left or has failed: whatever was stored, the learner chooses now
};

}
