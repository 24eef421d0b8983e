/*
 * Runs an authorization code sign-in in a web view: OpenPage loads the directory's page with a new
 * `state`, OnPageFinished waits for the redirect to the success address, and ExchangeCode trades
 * the code for an access token that goes to CompleteScheme. A non-empty `state` means that a code
 * is still expected. A code, a page error and an abort each clear it before the page is hidden,
 * because hiding destroys the view and so calls OnPageClosed, which then has nothing left to do.
 */
#include "startup/web/LoginViaActiveDirectory.h"

#include "engine/web/WebView.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "model/notifications/Notification.h"
#include "services/backend/Crypto.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"
#include "services/texts/Texts.h"
#include "startup/login/LoginServiceLogic.h"
#include "startup/web/WebViewContainer.h"

namespace merivo {

void LoginViaActiveDirectory::Describe(TypeBuilder<LoginViaActiveDirectory>& type) {
    type.Field("webViewContainer", &LoginViaActiveDirectory::webViewContainer)
        .Field("simulateError", &LoginViaActiveDirectory::simulateError)
        .Property("IsWaiting", &LoginViaActiveDirectory::isWaiting)
        .Property("StatusMessage", &LoginViaActiveDirectory::statusMessage)
        .Property("CanRetryOpenAzure", &LoginViaActiveDirectory::canRetryOpenAzure)
        .Property("RetryOpenAzureCommand", &LoginViaActiveDirectory::RetryOpenAzureCommand)
        .Refers(&LoginViaActiveDirectory::retryOpenAzureCommand);
}

const Ref<ButtonCommand>& LoginViaActiveDirectory::RetryOpenAzureCommand() {
    // The condition is canRetryOpenAzure, which OpenPage sets to false and OfferRetry to true. A
    // retry can thus be chosen only after an attempt has ended without a code.
    return ButtonCommand::Once(retryOpenAzureCommand, Bind<&LoginViaActiveDirectory::RetryOpenAzure>(this),
                               Bind(this, [this] { return canRetryOpenAzure.Value(); }), &canRetryOpenAzure);
}

std::string LoginViaActiveDirectory::GetRequestUrl() const {
    auto company = App::Info::Company();
    if (!company) throw InvalidOperationException("The company is unknown.");
    std::string directory, client;
    switch (currentScheme) {
        case LoginFlow::Type::AzureADFS:
            // Cuts slashes off the end, since the path appended below begins with one: for
            // "host/adfs//" the last other character is at 8, so 9 characters stay, "host/adfs".
            // If there are only slashes, or nothing, the search gives npos, which plus 1 is 0, and
            // the result is empty.
            directory = company->adfsBaseUrl.substr(0, company->adfsBaseUrl.find_last_not_of('/') + 1);
            client = company->adfsClientId;
            break;
        case LoginFlow::Type::AzureActiveDirectory:
            directory = Settings::Get<DeploymentSettings>().directoryUrl + "/" + company->azureTenant;
            client = company->azureClientId;
            break;
        default:
            throw InvalidOperationException("Unsupported scheme: " + Value(currentScheme).ToText());
    }
    // The redirect address has to be the same one that ExchangeCode sends along with the code, as
    // OAuth compares the two. The `state` isn't part of this result; OpenPage adds it.
    return directory + "/oauth2/authorize?client_id=" + client + "&redirect_uri=" + LoginServiceLogic::SuccessUrl() +
           "&response_type=code&response_method=query&scope=openid";
}

void LoginViaActiveDirectory::HandleLoginScheme(LoginFlow::Type scheme) {
    // Remembered for later steps: GetRequestUrl picks the directory by it, ExchangeCode the kind
    // of request, and RetryOpenAzure starts the same scheme again.
    currentScheme = scheme;
    Show(Transition::Instant());
    OpenPage();
}

void LoginViaActiveDirectory::OpenPage() {
    // Made anew for each attempt, so that a redirect which belongs to an earlier one doesn't match
    // in OnPageFinished.
    state = Crypto::ComputeSHA256Hash(Crypto::NewKey());
    isWaiting.Set(this, false);
    canRetryOpenAzure.Set(this, false);
    std::string url = GetRequestUrl();
    // Logged without the `state`, which is appended only when the page is loaded.
    Console::Log("Login Request Url: " + url, this);
    statusMessage.Set(this, Texts::Get("login_ad_opening_login_page"));

    auto view = webViewContainer->Webview();
    // Subscribed before Load, so that no event of the first page is missed. The view is a new one
    // whenever the container was hidden since the last attempt, and then has none of the earlier
    // subscriptions.
    view->PageError().Subscribe(Bind<&LoginViaActiveDirectory::OnPageError>(this));
    view->PageStarted().Subscribe(Bind<&LoginViaActiveDirectory::OnPageStarted>(this));
    view->PageFinished().Subscribe(Bind<&LoginViaActiveDirectory::OnPageFinished>(this));
    webViewContainer->BeforeDestroyWebView().Subscribe(Bind<&LoginViaActiveDirectory::OnPageClosed>(this));
    // Or else the learner before would be signed in again.
    view->ClearCookies();
    view->ClearCache();
    view->Load(url + "&state=" + state);
    webViewContainer->Show();
    // Takes the same path as a real page error after one second. If the attempt has ended by then,
    // OnPageError finds no `state` and returns.
    if (simulateError) Execute::Delayed(1, Bind(this, [this] { OnPageError(-1, ""); }));
}

void LoginViaActiveDirectory::RetryOpenAzure() {
    canRetryOpenAzure.Set(this, false);
    HandleLoginScheme(currentScheme);
}

void LoginViaActiveDirectory::OnAbort() {
    Console::Log("Aborting scheme...", this);
    // Cleared before Hide, or else OnPageClosed would take the hiding for the learner's own
    // closing and abort or offer a retry once more.
    state.clear();
    isWaiting.Set(this, false);
    webViewContainer->Webview()->StopLoading();
    webViewContainer->Hide();
}

void LoginViaActiveDirectory::OfferRetry() {
    // Callers hide the page only after this. With the `state` still set, OnPageClosed would abort
    // the flow where there are several, or wipe the error text where there is one.
    state.clear();
    isWaiting.Set(this, false);
    statusMessage.Set(this, Texts::Get("login_error"));
    canRetryOpenAzure.Set(this, true);
}

// What the page tells

void LoginViaActiveDirectory::OnPageStarted(const std::string& address) {
    Console::Log("Start load url: " + WebView::WithoutQuery(address), this);
}

void LoginViaActiveDirectory::OnPageError(int code, const std::string& message) {
    // An error that arrives after a code, a failure or an abort no longer matters and must not
    // bring the retry back.
    if (state.empty()) return;
    Console::Error("WebView Error:" + std::to_string(code) + " : " + message, this);
    OfferRetry();
    webViewContainer->Webview()->StopLoading();
    webViewContainer->Hide();
}

/// The learner has closed it before there was a code.
void LoginViaActiveDirectory::OnPageClosed() {
    // Read and emptied in one step. If it was empty, the closing only follows from an outcome that
    // has been dealt with already.
    if (std::exchange(state, "").empty()) return;
    // The only way to sign in would begin anew at once.
    if (App::Info::Company()->supportedLoginFlows.size() > 1) return AbortLoginFlow();
    OfferRetry();
    statusMessage.Set(this, ""); // nothing has failed
}

void LoginViaActiveDirectory::OnPageFinished(int status, const std::string& address) {
    // The query of the success address holds the code, so only the part before it is used in logs
    // and messages.
    std::string page = WebView::WithoutQuery(address);
    Console::Log("Page loaded: " + std::to_string(status) + " -> " + page, this);
    // One code for each time that it was asked for: pages can finish twice.
    if (state.empty() || !address.starts_with(LoginServiceLogic::SuccessUrl())) return;

    std::map<std::string, std::string> parameters;
    if (!HttpRequestHelper::TryGetUrlParams(address, parameters)) {
        std::string message = "Unexpected state, no parameters on " + page;
        Console::Error(message, this);
        EventBus::Publish(New<ErrorNotification>(message, "Unexpected state"));
        OfferRetry();
        webViewContainer->Webview()->StopLoading();
        webViewContainer->Hide(Transition::Instant());
    } else if (parameters.contains("error")) {
        auto description = parameters.find("error_description");
        // Directories escape it twice.
        OnRefused(parameters["error"], description == parameters.end()
                                           ? "Unknown error"
                                           : HttpRequestHelper::Unescaped(description->second));
    } else if (!parameters.contains("code")) {
        Console::Error("Url is missing an expected parameter: code", this);
    } else if (parameters["state"] != state) {
        // Somebody else's code would sign the learner in as somebody else.
        OnPageError(-1, "The code belongs to another sign-in.");
    } else {
        // Reached only if the `state` matches. A missing one reads as an empty string, which can't
        // match because the member isn't empty here.
        ExchangeCode(parameters["code"]);
    }
}

void LoginViaActiveDirectory::OnRefused(const std::string& error, const std::string& description) {
    Console::Error(error + ":" + description, this);
    // The error code from the address serves as the key of the title, while the directory's own
    // description is shown as the message.
    EventBus::Publish(New<ErrorNotification>(description, Texts::Get(error)));
    AbortLoginFlow();
}

void LoginViaActiveDirectory::ExchangeCode(const std::string& code) {
    Console::Log("Received auth code, logging in...", this);
    // From here on a second finish of the same page, a late page error or the closing caused by
    // Hide is ignored, so the code is submitted once.
    state.clear();
    webViewContainer->Hide();
    statusMessage.Set(this, Texts::Get("login_code_submitting"));
    // Both outcomes below, the answer and the failure, have to set this back.
    isWaiting.Set(this, true);

    // Generic because the two request types share these field names but are different types.
    // Capturing by reference is enough, as it is called before this method returns.
    auto request = [&](auto definition) {
        definition->authorizationCode = code;
        definition->redirectUri = LoginServiceLogic::SuccessUrl();
        return DuringAttempt(API::Request(definition));
    };
    (currentScheme == LoginFlow::Type::AzureADFS ? request(New<LoginByAzureAdfs>()) : request(New<LoginByAzureAd>()))
        .Then(this,
              [this](const auto& answer) {
                  isWaiting.Set(this, false);
                  // An answer without a token ends the flow, as a refusal by the directory does,
                  // and doesn't reach CompleteScheme.
                  if (!answer.response || answer.response->accessToken.empty()) {
                      Console::Error("No Access-Token received.", this);
                      return AbortLoginFlow();
                  }
                  Hide();
                  CompleteScheme({answer.response->accessToken});
              })
        .Catch(this, [this](const std::exception_ptr& failure) {
            isWaiting.Set(this, false);
            statusMessage.Set(this, Texts::Get("login_error"));
            Console::Exception(failure, this);
        });
}

}
