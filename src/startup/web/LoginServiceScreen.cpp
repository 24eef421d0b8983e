/*
 * Signs a learner in by the first way that applies: an access token passed to the app at start, a
 * stored sign-in that the learner confirms, or a web page whose final address carries the token.
 * All three end in LogInAndProceedToStartSimulation, which logs in, initializes the app and then
 * loads the next scene. Failures of the page and of the login meet in OnLoginFailed, whose panel
 * leads back to the page or quits the app.
 */
#include "startup/web/LoginServiceScreen.h"

#include "engine/scene/Scene.h"
#include "engine/web/WebView.h"
#include "foundation/extensions/Strings.h"
#include "foundation/networking/UrlUtility.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/ApplicationQuitter.h"
#include "startup/NetworkFailure.h"
#include "startup/login/LoginServiceLogic.h"
#include "startup/widgets/AcceptRejectPanel.h"
#include "world/scenes/NextScene.h"

namespace merivo {

using Parameters = LoginServiceLogic::Parameters;

void LoginServiceScreen::Describe(TypeBuilder<LoginServiceScreen>& type) {
    type.Field("webViewTemplate", &LoginServiceScreen::webViewTemplate)
        .Field("isInitializing", &LoginServiceScreen::isInitializing)
        .Field("offlineLoginPanel", &LoginServiceScreen::offlineLoginPanel)
        .Field("loginErrorPanel", &LoginServiceScreen::loginErrorPanel)
        .Method("TestErrorMessage", &LoginServiceScreen::TestErrorMessage, {"message"})
        .Refers(&LoginServiceScreen::webView);
}

// A missing value counts as false, as does everything but "true" in whatever case: "True" gives
// true, "1" gives false.
static bool IsTrue(const std::optional<std::string>& value) { return value && ToLower(*value) == "true"; }
/// The texts come from the network too.
static std::string TextOr(const char* token, const char* fallback) { return Texts::TryGet(token).value_or(fallback); }
static std::string ConnectionProblem() { return TextOr("connection_problem", "The server can't be reached."); }
static void LogStart() { Console::Log("LoginServiceScreen::Start with access token: "); }

void LoginServiceScreen::Started() {
    if (offlineLoginPanel) offlineLoginPanel->Hide(Transition::Instant());
    // A token from the arguments wins over a stored sign-in, and then neither the question nor the
    // page is shown. Without a RememberMe argument the user isn't cached.
    if (auto token = App::TryGetArg(Parameters::AccessToken)) {
        LogStart();
        return LogInAndProceedToStartSimulation(*token, IsTrue(App::TryGetArg(Parameters::RememberMe)));
    }
    if (!offlineLoginPanel || !User::OfflineUser::IsAvailable()) return ShowLoginPage();
    try {
        // The catch covers what is thrown while the stored copy is read. A rejection later in the
        // promise chain comes after this method has returned and doesn't get there.
        OfferStoredSignIn();
    } catch (const Exception& damage) {
        Console::Warning(damage.Message(), this);
        User::OfflineUser::SetEnabled(false); // one that can be read the next time is still good
        ShowLoginPage();
    }
}

void LoginServiceScreen::OfferStoredSignIn() {
    auto& stored = User::OfflineUser::Retrieve();
    // The panel takes its title and button texts from Texts as soon as it asks, so the texts have
    // to be loaded first. The user info and the token are copied into the handlers because these
    // run after this method has ended.
    Texts::Loaded()
        .Then(this, [this, learner = stored.userInfo] { return offlineLoginPanel->AskWhetherStill(learner); })
        .Then(this, [this, accessToken = stored.accessToken](bool isSameLearner) {
            if (!isSameLearner) {
                User::OfflineUser::Clear();
                return ShowLoginPage();
            }
            LogStart();
            LogInAndProceedToStartSimulation(accessToken, true);
        });
}

// The page

void LoginServiceScreen::ShowLoginPage() {
    const std::string page = LoginServiceLogic::LoginUrl();
    LogStart();
    // The view and its subscriptions are made once. A call while the view still exists only loads
    // the page again; subscribing anew would have OnPageFinished run twice for one page.
    if (!webView) {
        webView = Instantiate(webViewTemplate, &Host());
        webView->SetUserAgent(webView->UserAgent() + " /quorlan_process");
        webView->PageFinished().Subscribe(
            Bind(this, [this](int, const std::string& address) { OnPageFinished(address); }));
        webView->PageError().Subscribe(Bind<&LoginServiceScreen::OnPageError>(this));
        webView->shouldClose = [] { return false; }; // there is nothing behind it
    }
    webView->Load(page);
}

void LoginServiceScreen::CloseLoginPage() {
    // The member is emptied before the object is destroyed, so a second call does nothing and the
    // next ShowLoginPage makes a new view.
    if (auto view = std::exchange(webView, nullptr)) Destroy(Ref<SceneObject>(&view->Host()));
    isInitializing = true; // for the next one
}

void LoginServiceScreen::OnPageFinished(const std::string& address) {
    Console::Log("FINISHED LOADING: " + WebView::WithoutQuery(address), this);
    if (std::exchange(isInitializing, false)) webView->Show();

    std::map<std::string, UrlUtility::Value> parameters;
    // Pages on the way, such as a form or a redirect, end here and leave the learner in the view.
    // Only an address that begins with the success address and has an access token goes on.
    if (!address.starts_with(LoginServiceLogic::SuccessUrl()) || !UrlUtility::TryGetQueryParams(address, parameters) ||
        !parameters.contains(Parameters::AccessToken))
        return;
    auto valueOf = [&](const char* name) { return parameters[name].value_or(""); };
    std::string token = valueOf(Parameters::AccessToken);
    // If RememberMe is missing, the lookup yields an empty value, which IsTrue takes as false.
    bool shouldCacheUser = IsTrue(parameters[Parameters::RememberMe]);
    // These three are remembered together or not at all.
    if (parameters.contains(Parameters::PickedCompany) && parameters.contains(Parameters::PickedProduct) &&
        parameters.contains(Parameters::ApiToken))
        LoginServiceLogic::PickerInformation::RememberLoginInformation(
            valueOf(Parameters::PickedCompany), valueOf(Parameters::PickedProduct), valueOf(Parameters::ApiToken));
    Console::Log("Have access token, attempting to log-in...", this);
    LogInAndProceedToStartSimulation(token, shouldCacheUser);
    CloseLoginPage();
}

void LoginServiceScreen::OnPageError(int code, const std::string& message) {
    Console::Warning("The login page can't be shown: " + std::to_string(code) + " " + message, this);
    // The view goes first, so that a retry from the error panel starts with a new one that stays
    // unseen until its first page has finished. Code and message go to the log only; the learner
    // reads the connection text.
    CloseLoginPage();
    OnLoginFailed(Failure(Exception(ConnectionProblem())));
}

// Then

void LoginServiceScreen::LogInAndProceedToStartSimulation(const std::string& accessToken, bool shouldCacheUser) {
    // The last handler receives a failure of the login as well as one of App::Initialize, so both
    // lead to the same error panel.
    LoginServiceLogic::LoginWithAccessToken(accessToken, shouldCacheUser)
        .Then(this, [] { return App::Initialize(); })
        .Then(this, [] { LoadNextScene(); }, [this](const std::exception_ptr& error) { OnLoginFailed(error); });
}

void LoginServiceScreen::TestErrorMessage(const std::string& message) { OnLoginFailed(Failure(Exception(message))); }

void LoginServiceScreen::OnLoginFailed(const std::exception_ptr& error) {
    // Kept as a function because it may run twice: at once, with the English fallbacks if need be,
    // and again when the texts have loaded, to replace them in the open panel.
    auto tell = [this, error] {
        std::string question = MessageOf(error);
        // A negative status is told as a connection problem and 401 gets its own sentence. With
        // others, such as 500, the message of the error itself stays.
        const int status = StatusOf(error);
        if (status < 0) question = ConnectionProblem();
        else if (status == 401) question = "User credentials are unauthorized.";
        loginErrorPanel->SetTitle(TextOr("generic_error.title", "Error"));
        loginErrorPanel->SetQuestion(question);
        loginErrorPanel->SetAcceptButtonText(TextOr("retry", "Retry"));
        loginErrorPanel->SetRejectButtonText(TextOr("close_button", "Close"));
    };
    tell();
    // The old token of a link can be refused before the texts are there.
    if (!Texts::IsReady()) Texts::Loaded().Then(this, tell);
    // A retry doesn't repeat the token that failed: it opens the login page, even if that token
    // came from the arguments or the stored sign-in.
    loginErrorPanel->GetChoice().Then(this, [this](bool triesAgain) {
        if (!triesAgain) return ApplicationQuitter::StaticQuit();
        ShowLoginPage();
        User::OfflineUser::SetEnabled(false);
    });
}

}
