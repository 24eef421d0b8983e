/*
 * Gets an access token by offering the sign-in stored on the device first and, without one or if
 * the learner declines it, by running one of the company's login schemes. A scheme is settled
 * first, then the matching handler below this object runs it, and its token resolves the promise
 * that the caller has held since the start. Failures lead back to the choice, so that promise
 * stays open across several tries. A running number tells the current try from those it has
 * replaced, whose late results are dropped.
 */
#include "startup/login/LoginStartupViewModel.h"

#include "engine/files/Preferences.h"
#include "model/notifications/Notification.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/login/LoginSchemeSelectionViewModel.h"
#include "startup/widgets/AcceptRejectPanel.h"

namespace merivo {

static const std::string c_userPreferredLoginSchemeKey = "PreferredLoginScheme";

// Names that can't be mapped are left out, and the others keep the order of the company's list.
static std::vector<LoginFlow::Type> SchemesOf(const std::vector<std::string>& flows) {
    std::vector<LoginFlow::Type> schemes;
    for (auto& flow : flows)
        if (LoginFlow::Type scheme; LoginFlow::TryMapToEnum(flow, scheme)) schemes.push_back(scheme);
    return schemes;
}

/// Unless it is on its way out.
static void HideAtOnce(LoginSchemeHandler& handler) {
    auto panel = handler.Supervised();
    if (!panel || panel->State() != TransitionState::HideTransition) handler.Hide(Transition::Instant());
}

void LoginStartupViewModel::Describe(TypeBuilder<LoginStartupViewModel>& type) {
    type.Field("loginTypeSelectionViewModel", &LoginStartupViewModel::loginTypeSelectionViewModel)
        .Field("acceptReject", &LoginStartupViewModel::acceptReject)
        .Property("IsSmsSupported", &LoginStartupViewModel::isSmsSupported)
        .Method("OverrideLoginWithSMS", &LoginStartupViewModel::OverrideLoginWithSMS)
        .Refers(&LoginStartupViewModel::loginFlowHandler)
        .Refers(&LoginStartupViewModel::accessTokenPromise);
}

// Each call makes a new promise and lets the preferred scheme count again. The caller holds a copy
// of the promise, while the later steps settle it through the member.
Promise<std::string> LoginStartupViewModel::HandleLoginFlows(const Company& company) {
    auto token = accessTokenPromise = Promise<std::string>("AccessToken");
    isChoiceWanted = false;
    isSmsSupported.Set(this, company && std::ranges::count(company->supportedLoginFlows,
                                                           LoginFlow::MapToString(LoginFlow::Type::TwoFactorSms)) > 0);
    Show();
    if (User::OfflineUser::IsAvailable()) OfferStoredSignIn(company);
    else SelectAndCompleteLoginScheme(company);
    return token;
}

// Reading the copy may throw; the learner then goes on to the schemes as if nothing were stored.
// Otherwise the learner is asked whether they are still the one in the copy: yes resolves the
// promise with the stored token and no scheme runs, no deletes the copy and leads to the schemes.
void LoginStartupViewModel::OfferStoredSignIn(const Company& company) {
    User::OfflineUser::Copy stored;
    try {
        stored = User::OfflineUser::Retrieve();
    } catch (const Exception& damage) {
        Console::Warning(damage.Message(), this);
        User::OfflineUser::SetEnabled(false); // one that can be read the next time is still good
        return SelectAndCompleteLoginScheme(company);
    }
    Ref<SceneObject> question = acceptReject->Host().Parent();
    question->SetActive(true);
    acceptReject->AskWhetherStill(stored.userInfo)
        .Then(this, [=, this, token = stored.accessToken](bool isSameLearner) {
            if (!isSameLearner) {
                User::OfflineUser::Clear();
                return SelectAndCompleteLoginScheme(company);
            }
            question->SetActive(false);
            User::OfflineUser::SetEnabled(true); // or else the sign-in that comes now would delete the copy
            accessTokenPromise.Resolve(token);
        });
}

// Without a company, or when neither its login nor its registration flows hold a known name, the
// whole sign-in is rejected here, because another try would end the same way. An empty list of
// login flows gives "must be defined", and a list of only unknown names gives "Not a mapped
// value".
void LoginStartupViewModel::SelectAndCompleteLoginScheme(const Company& company) {
    // An empty choice would tell nobody whom to ask.
    if (!company || (std::ranges::none_of(company->supportedLoginFlows, &LoginFlow::IsKnown) &&
                     std::ranges::none_of(company->supportedRegistrationFlows, &LoginFlow::IsKnown))) {
        Hide(Transition::Instant());
        if (company) SchemesOf(company->supportedLoginFlows); // which logs their names
        return accessTokenPromise.Reject(
            !company || company->supportedLoginFlows.empty()
                ? ArgumentOutOfRangeException("companyInfo", "Supported login flows must be defined")
                : ArgumentOutOfRangeException("loginFlow", "Not a mapped value"));
    }
    Promise<LoginFlow::Type> choice;
    // DetermineLoginScheme can throw before there is a promise. Turned into a rejection, that
    // takes the same way to TryAgain as a failure that comes later.
    try {
        choice = DetermineLoginScheme(company);
    } catch (...) {
        choice = Promise<LoginFlow::Type>::Rejected(std::current_exception());
    }
    // The last step receives failures of the choice as well as of the handler. Success needs
    // nothing more there, since OnLoginCompleted has resolved the token by then.
    choice.Then(this, [this](LoginFlow::Type scheme) { return HandleScheme(scheme); })
        .Then(this, [] {}, [=, this](const std::exception_ptr& failure) { TryAgain(company, failure); });
}

void LoginStartupViewModel::TryAgain(const Company& company, const std::exception_ptr& failure) {
    // Set before anything starts over, or else DetermineLoginScheme would take the stored
    // preference again without asking.
    isChoiceWanted = true;
    if (!company) return SelectAndCompleteLoginScheme(company); // which tells that
    if (HandleAs<LoginAbortedException>(failure, [](auto&) {})) {
        User::OfflineUser::SetEnabled(false); // the next one may be somebody else, who hasn't asked to stay signed in
        return SelectAndCompleteLoginScheme(company);
    }

    // Starting over by itself would fail again, and again.
    ErrorNotification::Tell(Texts::Get("login_error"));
    // Asks directly instead of through DetermineLoginScheme, which would start a company's only
    // scheme again without asking. Each further failure comes back to TryAgain.
    LetLearnerChoose(*company)
        .Then(this, [this](LoginFlow::Type scheme) { return HandleScheme(scheme); })
        .Then(this, [] {}, [=, this](const std::exception_ptr& next) { TryAgain(company, next); });
}

// A single supported scheme wins without a question. After that comes the stored preference,
// unless a scheme was left or has failed since HandleLoginFlows began, and last the learner's
// choice.
Promise<LoginFlow::Type> LoginStartupViewModel::DetermineLoginScheme(const Company& company) {
    if (!company || company->supportedLoginFlows.empty())
        throw ArgumentOutOfRangeException("companyInfo", "Supported login flows must be defined");
    const auto& supported = company->supportedLoginFlows;
    if (Allow(App::GetDebugLevel(), DebugLevel::Verbose)) {
        std::string text = "Supported LoginFlows:\n";
        for (auto& flow : supported) text += flow + "\n";
        Console::Log(text, this);
    }
    if (supported.size() == 1) {
        loginTypeSelectionViewModel->Hide(Transition::Instant());
        return Promise<LoginFlow::Type>::Resolved(LoginFlow::MapToEnum(supported.front()));
    }
    if (!isChoiceWanted && Preferences::Has(c_userPreferredLoginSchemeKey)) {
        std::string preferred = Preferences::Text(c_userPreferredLoginSchemeKey);
        if (std::ranges::count(supported, preferred) > 0)
            return Promise<LoginFlow::Type>::Resolved(LoginFlow::MapToEnum(preferred));
        // The company no longer supports the stored scheme. If "A" is stored and the list is "B"
        // and "C", "A" is forgotten and the learner is asked.
        Preferences::Delete(c_userPreferredLoginSchemeKey);
    }
    return LetLearnerChoose(*company);
}

Promise<LoginFlow::Type> LoginStartupViewModel::LetLearnerChoose(const backend::Company& company) {
    // It takes the place of the sheet that was left.
    return loginTypeSelectionViewModel->SelectScheme(SchemesOf(company.supportedLoginFlows),
                                                     SchemesOf(company.supportedRegistrationFlows),
                                                     isChoiceWanted ? Transition::Instant() : Transition());
}

// Starts a new try and ends the one before. The promise it returns settles only while this try is
// the latest; one that was replaced stays pending, so its chain doesn't reach TryAgain.
Promise<LoginFlow::LoginCompletion> LoginStartupViewModel::HandleScheme(LoginFlow::Type scheme) {
    currentScheme = scheme;
    // Counted up before the previous handler is aborted, so that whatever the abort sets off
    // already counts as late.
    int present = ++attempt;
    if (auto previous = std::exchange(loginFlowHandler, nullptr)) {
        previous->AbortLoginFlow();
        HideAtOnce(*previous);
    }
    // Handlers on inactive objects are searched too. The loop doesn't stop at a match, so the last
    // one that can handle the scheme is taken.
    for (auto& handler : Host().FindAllBelow<LoginSchemeHandler>(Inactive::Include))
        if (handler->CanHandleScheme(scheme)) loginFlowHandler = handler;
    std::string name = Value(scheme).ToText();
    if (!loginFlowHandler)
        return Promise<LoginFlow::LoginCompletion>::Rejected(CancelledException("No handler found for scheme " + name));

    Console::Log("Handling scheme: " + name, this);
    Promise<LoginFlow::LoginCompletion> completion;
    // An exception thrown right away becomes a rejection, and so passes through OnLoginFailed like
    // a later one.
    auto handled = [this, scheme] {
        try {
            return loginFlowHandler->HandleScheme(scheme);
        } catch (...) {
            return Promise<LoginFlow::LoginCompletion>::Rejected(std::current_exception());
        }
    }();
    handled.Then(
        this,
        [=, this](const LoginFlow::LoginCompletion& result) {
            // If try 1 is still running when OverrideLoginWithSMS starts try 2, the result of 1
            // finds 1 != 2 and neither stores a preference nor resolves the token.
            if (present != attempt) return;
            OnLoginCompleted(result);
            completion.Resolve(result);
        },
        [=, this](const std::exception_ptr& failure) {
            if (present != attempt) return;
            // Comes before the rejection, so that the handler is told to hide before TryAgain
            // brings up the choice.
            OnLoginFailed(failure);
            completion.Reject(failure);
        });
    return completion;
}

void LoginStartupViewModel::OnLoginCompleted(const LoginFlow::LoginCompletion& completion) {
    // Only a scheme that has led to a token becomes the preference for the next start.
    Preferences::SetText(c_userPreferredLoginSchemeKey, std::string(LoginFlow::MapToString(currentScheme)));
    Hide(Transition::Instant());
    accessTokenPromise.Resolve(completion.accessToken);
}

// A cancellation is logged as a plain message, anything else as an exception. What happens next is
// decided in TryAgain.
void LoginStartupViewModel::OnLoginFailed(const std::exception_ptr& failure) {
    bool isCancelled = HandleAs<CancelledException>(
        failure, [this](const CancelledException& exception) { Console::Log(exception.Message(), this); });
    if (!isCancelled) Console::Exception(failure, this);
    if (loginFlowHandler) HideAtOnce(*loginFlowHandler);
}

// Goes past both the stored preference and the choice. The token arrives through the promise that
// HandleLoginFlows made, so that has to have run before.
void LoginStartupViewModel::OverrideLoginWithSMS() {
    if (loginTypeSelectionViewModel) loginTypeSelectionViewModel->Hide();
    HandleScheme(LoginFlow::Type::TwoFactorSms)
        .Then(this, [] {}, [this](const std::exception_ptr& failure) { TryAgain(App::Info::Company(), failure); });
}

}
