/*
 * Signs in with a name and a password. SubmitCredentials withdraws old errors, raises the
 * in-process flag and sends the request through DuringAttempt. An answer with a token hides the
 * panel and completes the base's promise; a failure becomes one of four messages. The flag closes
 * the submit button meanwhile, so each way out of a request has to lower it.
 */
#include "startup/login/LoginFlowUserPassViewModel.h"

#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "model/notifications/Notification.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

void LoginFlowUserPassViewModel::Describe(TypeBuilder<LoginFlowUserPassViewModel>& type) {
    type.Property("Username", &LoginFlowUserPassViewModel::username)
        .Property("Password", &LoginFlowUserPassViewModel::password)
        .Property("IsResetPasswordVisible", &LoginFlowUserPassViewModel::isResetPasswordVisible)
        .Property("IsCredentialSubmissionInProcess", &LoginFlowUserPassViewModel::isCredentialSubmissionInProcess)
        .Property("SubmitCredentialsCommand", &LoginFlowUserPassViewModel::SubmitCredentialsCommand)
        .Property("ResetPasswordCommand", &LoginFlowUserPassViewModel::ResetPasswordCommand)
        .Refers(&LoginFlowUserPassViewModel::publishedErrorNotifications)
        .Refers(&LoginFlowUserPassViewModel::submitCredentialsCommand)
        .Refers(&LoginFlowUserPassViewModel::resetPasswordCommand);
}

// Messages of an earlier attempt are withdrawn before the panel appears. The user name stays as it
// was typed.
void LoginFlowUserPassViewModel::HandleLoginScheme(LoginFlow::Type) {
    PrunePublishedNotifications();
    Show(Transition::Instant());
}

// The flag must be lowered here: once the attempt is aborted, DuringAttempt drops the answer, so
// neither handler below would do it and the button would stay disabled.
void LoginFlowUserPassViewModel::OnAbort() {
    password.Set(this, "");
    isCredentialSubmissionInProcess.Set(this, false);
}

const Ref<ButtonCommand>& LoginFlowUserPassViewModel::SubmitCredentialsCommand() {
    return ButtonCommand::Once(submitCredentialsCommand, Bind<&LoginFlowUserPassViewModel::SubmitCredentials>(this),
                               Bind<&LoginFlowUserPassViewModel::CanSubmitCredentials>(this), this);
}

const Ref<ButtonCommand>& LoginFlowUserPassViewModel::ResetPasswordCommand() {
    return ButtonCommand::Once(resetPasswordCommand, [] {}, [] { return false; }, this);
}

// Lengths count UTF-16 units, not bytes: a name of two umlauts is four bytes in UTF-8 but counts
// as 2 and is too short. A password of 7 units is refused, one of 8 passes.
bool LoginFlowUserPassViewModel::CanSubmitCredentials() const {
    return LengthInUtf16(username.Value()) >= 3 && LengthInUtf16(password.Value()) >= 8 &&
           !isCredentialSubmissionInProcess;
}

void LoginFlowUserPassViewModel::SubmitCredentials() {
    PrunePublishedNotifications();
    isCredentialSubmissionInProcess.Set(this, true);
    auto login = New<LoginByPassword>();
    login->username = username;
    login->password = password;
    login->companyNameKey = App::Info::ClientCompanyName();
    DuringAttempt(API::Request(login))
        .Then(this,
              [this](const auto& answer) {
                  // Thrown inside Then, this ends in the Catch below, which tells the learner and
                  // lowers the flag.
                  if (!answer.response) throw FormatException("The backend sent no access token.");
                  Hide();
                  CompleteScheme({answer.response->accessToken});
                  isCredentialSubmissionInProcess.Set(this, false);
              })
        .Catch(this, [this](const std::exception_ptr& failure) {
            LoginFailed(failure);
            isCredentialSubmissionInProcess.Set(this, false);
        });
}

// Failures other than ApiRequestException leave status at 0 and isTimedOut at false, so they fall
// through to the log. A 404 counts as wrong credentials and shows for 5 seconds; a 500 that did
// not time out is logged and gets one of the last two messages.
void LoginFlowUserPassViewModel::LoginFailed(const std::exception_ptr& failure) {
    int status = 0;
    bool isTimedOut = false;
    HandleAs<ApiRequestException>(failure, [&](const ApiRequestException& refusal) {
        status = refusal.StatusCode();
        // A refusal may carry no web request, so the pointer is tested before it is followed.
        isTimedOut = refusal.WebRequest() && WebRequestPromiseExtensions::IsTimedOut(*refusal.WebRequest());
    });
    if (status == 404) return PublishError("wrong_auth", 5);
    if (isTimedOut) return PublishError("login_request_timed_out", 10);
    Console::Exception(failure, this);
    PublishError(IsNetworkFailure(failure) ? "connection_problem" : "unknown_error");
}

void LoginFlowUserPassViewModel::PublishError(const std::string& token, double seconds) {
    publishedErrorNotifications.push_back(ErrorNotification::Tell(Texts::Get(token), seconds));
}

void LoginFlowUserPassViewModel::PrunePublishedNotifications() {
    // The exchange empties the member before the first error is marked, so the loop runs over a
    // list that nobody else can change.
    for (auto& error : std::exchange(publishedErrorNotifications, {})) error->MarkExpired();
}

}
