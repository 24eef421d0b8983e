#pragma once

#include "binding/Command.h"
#include "engine/promises/Promise.h"

namespace merivo {

class ErrorNotification;
class InvalidApiTokenException;
class LoginScreenViewModel;
class LoginStartupViewModel;
class User;
namespace backend {
struct Company;
}

/// Runs the sign-in from its scene to the next one: it waits for the backend, learns whose app this is, gets an access
/// token, signs the learner in, asks what is still to be asked, and waits for the content.
class LoginScreenController final : public ObservableComponent {
    TYPE(LoginScreenController, ObservableComponent)
    static void Describe(TypeBuilder<LoginScreenController>& type);

public:
    const Ref<ButtonCommand>& OpenTermsOfServiceCommand();

    /// One that needs nobody to type anything: that of the developers, or of the link that opened the app.
    static Promise<std::string> GetStartupAccessToken();
    Promise<std::string> GetAccessTokenFromLoginOrRegistration(const backend::Company& company);
    /// Asks whoever sits there, and signs in.
    Promise<Ref<User>> DoLoginFlow();
    static Promise<Ref<User>> LoginWithAccessToken(const std::string& accessToken);
    static Promise<> WaitForResources();
    static void HandleLoginProcessCompleted();
    static bool InternetIsReachable();
    static Ref<ErrorNotification> CreateErrorNoInternet();

protected:
    /// Not before: whoever shows what there is to say must be there as well.
    void Started() override;

private:
    void Startup();
    void TryAgainLater(const std::exception_ptr& failure);
    void OnInvalidApiToken(const InvalidApiTokenException& refusal);
    void StartAgainAfter(const Ref<ErrorNotification>& error);
    void WhenAppInitialized();
    void InitializeWithCompany();
    /// Goes on until somebody is in: a token that didn't do leads to whoever sits there.
    Promise<Ref<User>> SignIn(const std::string& accessToken);
    /// One that comes while somebody is asked is an answer.
    void HandleLink();
    /// Resolved when the learner has read of it: then the content is to be tried again.
    static Promise<> OnPreloadError(const std::exception_ptr& failure);
    void OnInitializationError(const std::exception_ptr& failure);

    Ref<LoginScreenViewModel> loginView;
    Ref<LoginStartupViewModel> loginStartupView;
    std::string supportAddress;
    BoolObservable isSigningIn; ///< there is nothing for the learner to do but wait, or to answer what is asked
    bool isAsking = false;      ///< how somebody wants to sign in
    Ref<ButtonCommand> openTermsOfServiceCommand;
};

}
