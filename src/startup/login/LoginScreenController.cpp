/*
 * Takes the learner from the start of the app to the next scene through a chain of promises.
 * Started waits until the network, or what can do without it, allows Startup; this initializes the
 * app, sets the language, waits for the content needed before login and then gets a token, signs
 * in, onboards and waits for the rest. A refused token leads back to asking, failed content is
 * awaited again, and other failures go through StartAgainAfter to Startup. isAsking tells
 * HandleLink whether a link may still serve as an answer.
 */
#include "startup/login/LoginScreenController.h"

#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Culture.h"
#include "model/notifications/Notification.h"
#include "services/backend/Api.h"
#include "services/backend/DataStore.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/config/Deeplink.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/ResourceProvider.h"
#include "services/texts/Languages.h"
#include "services/texts/Texts.h"
#include "startup/AwaitedServers.h"
#include "startup/NetworkFailure.h"
#include "startup/NotificationViewModel.h"
#include "startup/login/LoginScreenViewModel.h"
#include "startup/login/LoginStartupViewModel.h"
#include "startup/onboarding/Onboarder.h"
#include "world/scenes/NextScene.h"

namespace merivo {

static void TellWhyNobodyIsIn(const std::exception_ptr& failure) {
    std::string text = Texts::Get(IsNetworkFailure(failure) ? "connection_problem" : "login_error");
    // Who was let in before reads that this is over, not that something broke.
    if (StatusOf(failure) == 401) text = Texts::TryGet("login_is_over").value_or(text);
    ErrorNotification::Tell(text, 10);
}

/// One that names no language we know lets its people in all the same.
static std::string LanguageOf(const backend::Company& company) {
    try {
        return Languages::OfLocale(company.defaultLocale);
    } catch (const ArgumentException& unknown) {
        Console::Error("default_locale: " + unknown.Message());
        return App::Config::FallbackLanguage();
    }
}

void LoginScreenController::Describe(TypeBuilder<LoginScreenController>& type) {
    type.Field("loginView", &LoginScreenController::loginView)
        .Field("loginStartupView", &LoginScreenController::loginStartupView)
        .Field("supportAddress", &LoginScreenController::supportAddress)
        .Property("IsSigningIn", &LoginScreenController::isSigningIn)
        .Property("OpenTermsOfServiceCommand", &LoginScreenController::OpenTermsOfServiceCommand)
        .Refers(&LoginScreenController::openTermsOfServiceCommand);
}

const Ref<ButtonCommand>& LoginScreenController::OpenTermsOfServiceCommand() {
    // The address is looked up inside the lambda, so it is read at the press and not when the
    // command is made.
    return ButtonCommand::Once(openTermsOfServiceCommand, [] { Device::OpenUrl(App::Info::TermsOfServiceUrl()); });
}

void LoginScreenController::Started() {
    if (App::Config::IsOfflineApp()) throw NotSupportedException("Offline apps not supported (yet)!");
    Console::Log("InitializeOnlineApp");
    Deeplink::Received().AddListener(Bind(this, [this](const std::string&) { HandleLink(); }));
    Execute::OnCondition([] { return InternetIsReachable() || AwaitedServers::CanDoWithoutInternet(); },
                         Bind<&LoginScreenController::Startup>(this));
}

void LoginScreenController::Startup() {
    // Startup can run offline: when AwaitedServers allowed it, or on a retry, since
    // StartAgainAfter looks only at the message and not at the network.
    if (!InternetIsReachable()) API::TakeSilence();
    isSigningIn.Set(this, true);
    Promise<> initialized = App::Initialize();
    AwaitedServers::TellOfSilence(initialized);
    // The catch for the refused token stands first, as the general one after it would take that
    // failure too. Both also get what WhenAppInitialized throws.
    initialized.Then(this, [this] { WhenAppInitialized(); })
        .Catch<InvalidApiTokenException>(
            this, [this](const InvalidApiTokenException& refusal) { OnInvalidApiToken(refusal); })
        .Catch(this, [this](const std::exception_ptr& failure) {
            if (IsNetworkFailure(failure)) TryAgainLater(failure);
            else OnInitializationError(failure);
        });
}

/// A bad moment of the server is no reason to have the learner start the app again.
void LoginScreenController::TryAgainLater(const std::exception_ptr& failure) {
    Console::Exception(failure, this);
    auto error = CreateErrorNoInternet();
    StartAgainAfter(error);
    error->Expire(5);
}

void LoginScreenController::OnInvalidApiToken(const InvalidApiTokenException& refusal) {
    isSigningIn.Set(this, false);
    Console::Error("OnInvalidApiKey() " + (refusal.WebRequest() ? refusal.WebRequest()->Url() : ""));
    Texts::Loaded().Then(this, [this] {
        StartAgainAfter(New<ErrorNotification>(Texts::Get("application.error.invalid_api_key.description"),
                                               Texts::Get("application.error.invalid_api_key.title")));
    });
}

/// Whoever closes the message would else sit in front of an empty screen, also when a newer one has taken its place.
void LoginScreenController::StartAgainAfter(const Ref<ErrorNotification>& error) {
    EventBus::Publish(error);
    // Read means that this message is consumed, or that a view exists and shows none at all.
    // Without a view only the first counts. The view is looked up at each check, so one that
    // appears later is found.
    auto isRead = [error] {
        auto view = Scenes::FindActive<NotificationViewModel>();
        return error->IsConsumed() || (view && !view->CurrentNotification());
    };
    Execute::OnCondition(isRead, Bind<&LoginScreenController::Startup>(this));
}

void LoginScreenController::WhenAppInitialized() {
    // Who has chosen one before, or here, keeps it.
    if (!App::State::HasLanguage()) App::State::SetLanguage(LanguageOf(*App::Info::Company()));
    Promise<> content = ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin);
    AwaitedServers::TellOfSilence(content);
    content.Then(
        this, [this] { InitializeWithCompany(); },
        [this](const std::exception_ptr& failure) {
            // The failed moment is reset before WhenAppInitialized asks for it again, or the old
            // failure would still stand. The app itself is not initialized anew.
            OnPreloadError(failure).Then(this, [this] {
                ResourceProvider::ResetMoment(AccessMoment::BeforeLogin);
                WhenAppInitialized();
            });
        });
}

void LoginScreenController::InitializeWithCompany() {
    // A missing startup token is no error: the first Catch turns it into a question to the
    // learner. It stands before SignIn, which has its own way back to asking, so the last Catch
    // gets what is left, such as a failure in onboarding.
    GetStartupAccessToken()
        .Catch(this, [this] { return GetAccessTokenFromLoginOrRegistration(*App::Info::Company()); })
        .Then(this, [this](const std::string& token) { return SignIn(token); })
        .Then(this, [](const Ref<User>& user) { return Onboarder::OnboardUser(*user); })
        .Then(this, [] { return WaitForResources(); })
        .Then(this, [] { HandleLoginProcessCompleted(); })
        .Catch(this, [this](const std::exception_ptr& failure) { OnInitializationError(failure); });
}

Promise<std::string> LoginScreenController::GetStartupAccessToken() {
    auto& settings = Settings::Get<DeveloperSettings>();
    ContentServer server = DataStore::Server();
    // Production has a switch of its own, Local never uses the developers' token, and every other
    // server follows the switch for tests.
    bool mayLogIn = server == ContentServer::Production
                        ? settings.UseAutoLoginInProduction()
                        : server != ContentServer::Local && settings.UseAutoLoginInTest();
    if (settings.AutoLoginWithAccessToken() && mayLogIn && !settings.AccessToken().empty())
        return Promise<std::string>::Resolved(settings.AccessToken());

    // The link is read only after Deeplink is initialized. Each throw rejects the promise, which
    // InitializeWithCompany takes as a sign to ask.
    return Deeplink::Initialized().Then([] {
        if (Deeplink::MostRecentDeeplink().empty())
            throw InvalidOperationException("App was not started from deeplink");
        auto token = Deeplink::GetArgument("access");
        if (!token || token->empty()) throw InvalidOperationException("No access token in deeplink");
        return *token;
    });
}

void LoginScreenController::HandleLink() {
    // Loading the active scene again starts the sign-in from the top, where GetStartupAccessToken
    // can take the token from the link. Once SignIn has cleared isAsking, a link no longer cuts
    // in.
    if (isAsking && Deeplink::GetArgument("access")) Scenes::Load(Scenes::Active()->BuildIndex());
}

Promise<std::string> LoginScreenController::GetAccessTokenFromLoginOrRegistration(const backend::Company& company) {
    isAsking = true;
    isSigningIn.Set(this, false);
    // The company is copied into the callback, because the reference may be gone by the time Setup
    // has resolved.
    return loginView->Setup(company)
        .Then(this, [this, company] { return loginStartupView->HandleLoginFlows(company); })
        .Catch(this, [this](const std::exception_ptr& failure) -> std::string {
            Console::Error(TypeNameOf(failure) + ": " + MessageOf(failure), this);
            // Thrown on after logging, so that a failed login flow ends in OnInitializationError
            // and not in a token.
            std::rethrow_exception(failure);
        });
}

Promise<Ref<User>> LoginScreenController::DoLoginFlow() {
    return GetAccessTokenFromLoginOrRegistration(*App::Info::Company()).Then(this, [this](const std::string& token) {
        return SignIn(token);
    });
}

// SignIn and DoLoginFlow call each other until a token is accepted. Say the token of a link is
// refused with 401: the learner reads why, is asked, and the new token goes through SignIn again;
// the promise of the first call resolves with that user.
Promise<Ref<User>> LoginScreenController::SignIn(const std::string& accessToken) {
    isSigningIn.Set(this, true);
    isAsking = false;
    auto signedIn = LoginWithAccessToken(accessToken);
    // This side branch only watches for silence; its failure is marked handled because the Catch
    // below deals with the real one.
    AwaitedServers::TellOfSilence(signedIn.AsNonValue().MarkHandled());
    return signedIn.Catch(this, [this](const std::exception_ptr& failure) {
        Console::Exception(failure, this);
        TellWhyNobodyIsIn(failure);
        return DoLoginFlow();
    });
}

Promise<Ref<User>> LoginScreenController::LoginWithAccessToken(const std::string& accessToken) {
    Console::Log("Initializing with access token: ");
    return User::Initialize(accessToken).Then([](const Ref<User>& user) {
        Console::Log("Welcome user: " + user->UserInfo().firstName);
        return user;
    });
}

Promise<> LoginScreenController::WaitForResources() {
    Console::Log("Waiting for required resources to become available...");
    Promise<> content = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn);
    AwaitedServers::TellOfSilence(content);
    // The returned promise includes the next try, so the caller goes on only when the content is
    // complete, after however many failures.
    return content.Catch([](const std::exception_ptr& failure) {
        return OnPreloadError(failure).Then([] {
            ResourceProvider::ResetMoment(AccessMoment::OnLoggedIn);
            return WaitForResources();
        });
    });
}

void LoginScreenController::HandleLoginProcessCompleted() {
    constexpr double delay = 0.6;
    Console::Log("Loading initial scene in " + Culture::ToText(delay) + " seconds...");
    // The login chain ends before this runs, so what LoadNextScene throws does not reach its
    // Catch.
    Execute::Delayed(delay, [] { LoadNextScene(); });
}

bool LoginScreenController::InternetIsReachable() { return !App::State::IsOffline(); }

Ref<ErrorNotification> LoginScreenController::CreateErrorNoInternet() {
    // At a first start they are what is waited for.
    auto text = [areThere = !Texts::Loaded().IsPending()](const char* token, const char* fallback) {
        // Whether the texts are there is settled when the lambda is made. The fallback serves
        // while they are pending and also when the token has none.
        return areThere ? Texts::TryGet(token).value_or(fallback) : fallback;
    };
    return New<ErrorNotification>(
        text("login_error.no_internet_connectivity", "You need to be connected to the internet to use this app."),
        text("generic_error.title", "Error"));
}

Promise<> LoginScreenController::OnPreloadError(const std::exception_ptr& failure) {
    const std::string reason = TypeNameOf(failure) + ": " + MessageOf(failure);
    Console::Error("Preload error!" + reason);
    auto error = AwaitedServers::CreateErrorMissingContent("\n" + reason);
    EventBus::Publish(error);
    error->Expire(5);
    return error->WhenConsumed();
}

void LoginScreenController::OnInitializationError(const std::exception_ptr& failure) {
    isSigningIn.Set(this, false);
    Console::Exception(failure, this);
    // The message is built without Texts, so it can be shown even when the failure came before
    // they were loaded.
    StartAgainAfter(New<ErrorNotification>("Something happened that is not supposed to happen, please contact " +
                                               supportAddress + ": \n" + TypeNameOf(failure) + ": " +
                                               MessageOf(failure),
                                           "Critical Error"));
}

}
