/*
 * Signs up a new learner in two steps: the first request registers, the second sends the code back
 * and brings the access token. The registration method picks the request type in both steps. One
 * flag tells which step is open, another shuts the register and confirm buttons while the backend
 * is asked. Both requests go through DuringAttempt, so answers that come after an abort are
 * dropped and OnAbort has to reset the flags itself.
 */
#include "startup/login/LoginRegisterUserViewModel.h"

#include "foundation/extensions/Strings.h"
#include "model/notifications/Notification.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

void LoginRegisterUserViewModel::Describe(TypeBuilder<LoginRegisterUserViewModel>& type) {
    using Self = LoginRegisterUserViewModel;
    type.Property("RegistrationMethod", &Self::registrationMethod)
        .Property("IsWaitingForConfirmationCode", &Self::isWaitingForConfirmationCode)
        .Property("IsAsking", &Self::isAsking)
        .Property("Instructions", &Self::instructions)
        .Property("UserFirstName", &Self::userFirstName)
        .Property("UserLastName", &Self::userLastName)
        .Property("UserEmailAddress", &Self::userEmailAddress)
        .Property("PhoneNumberCountryCode", &Self::phoneNumberCountryCode)
        .Property("PhoneNumberLocalPart", &Self::phoneNumberLocalPart)
        .Property("Code", &Self::code)
        .Property("IsEmailRegistration", &Self::IsEmailRegistration)
        .Property("IsPhoneRegistration", &Self::IsPhoneRegistration)
        .Property("RegisterUserCommand", &Self::RegisterUserCommand)
        .Property("RestartRegistrationProcessCommand", &Self::RestartRegistrationProcessCommand)
        .Property("ConfirmCodeCommand", &Self::ConfirmCodeCommand)
        .Refers(&Self::registerUserCommand)
        .Refers(&Self::restartRegistrationProcessCommand)
        .Refers(&Self::confirmCodeCommand);
}

// From here on Localize may be called before any code was sent, which is why it checks the step
// first.
void LoginRegisterUserViewModel::OnAwake() { Localizer::Register(*this); }

void LoginRegisterUserViewModel::HandleLoginScheme(LoginFlow::Type scheme) {
    // Checked before anything changes, because the choice below takes every scheme but
    // RegisterWithEmail for the phone.
    if (!CanHandleScheme(scheme)) throw ArgumentOutOfRangeException("scheme");
    registrationMethod.Set(
        this, scheme == LoginFlow::Type::RegisterWithEmail ? RegistrationMethod::Email : RegistrationMethod::Phone);
    // A finished sign-up leaves this flag true, so without the reset the next attempt would open
    // at the code step.
    isWaitingForConfirmationCode.Set(this, false);
    isAsking.Set(this, false);
    for (auto* field : {&code, &userFirstName, &userEmailAddress}) field->Set(this, "");
    Show();
}

void LoginRegisterUserViewModel::OnAbort() {
    isWaitingForConfirmationCode.Set(this, false);
    // The handlers of a dropped answer do not run, so a request that was under way would otherwise
    // leave the buttons disabled.
    isAsking.Set(this, false);
    Hide();
}

const Ref<ButtonCommand>& LoginRegisterUserViewModel::RegisterUserCommand() {
    return ButtonCommand::Once(registerUserCommand, Bind<&LoginRegisterUserViewModel::RequestRegisterUser>(this),
                               Bind<&LoginRegisterUserViewModel::CanRequestRegisterUser>(this), this);
}

const Ref<ButtonCommand>& LoginRegisterUserViewModel::RestartRegistrationProcessCommand() {
    return ButtonCommand::Once(restartRegistrationProcessCommand,
                               Bind<&LoginRegisterUserViewModel::RestartRegistrationProcess>(this),
                               Bind(this, [this] { return isWaitingForConfirmationCode.Value(); }), this);
}

const Ref<ButtonCommand>& LoginRegisterUserViewModel::ConfirmCodeCommand() {
    return ButtonCommand::Once(confirmCodeCommand, Bind<&LoginRegisterUserViewModel::ConfirmCode>(this),
                               Bind<&LoginRegisterUserViewModel::CanConfirmCode>(this), this);
}

/// Keyboards of phones write a blank behind what they complete.
std::string LoginRegisterUserViewModel::EmailAddress() const { return RemoveWhiteSpace(userEmailAddress.Value()); }

// The last name and the country code are not required. For a phone the length alone counts: "123"
// is refused, "1234" passes. A mail address is tested without its white space, just as it is sent.
// With an unknown method neither branch applies and the result is false.
bool LoginRegisterUserViewModel::CanRequestRegisterUser() const {
    if (isAsking || userFirstName.Value().empty()) return false;
    if (IsPhoneRegistration()) return LengthInUtf16(phoneNumberLocalPart.Value()) >= 4;
    return IsEmailRegistration() && EmailValidation::IsValid(EmailAddress());
}

void LoginRegisterUserViewModel::RequestRegisterUser() {
    // Raised before the request goes out, because CanRequestRegisterUser reads it to refuse a
    // second press.
    isAsking.Set(this, true);
    // Called on the spot, to choose the request by method. The lambda declares no return type, so
    // both returns must have the same one: a request whose promise has another type would not
    // compile here.
    auto answer = [this] {
        if (IsPhoneRegistration()) {
            auto request = New<RegisterUserWithPhoneRequest>();
            request->countryCode = phoneNumberCountryCode;
            request->phoneNumber = phoneNumberLocalPart;
            request->firstName = userFirstName;
            request->lastName = userLastName;
            return API::Request(request);
        }
        auto request = New<RegisterUserWithEmailRequest>();
        request->email = EmailAddress();
        request->firstName = userFirstName;
        request->lastName = userLastName;
        return API::Request(request);
    }();
    DuringAttempt(answer).Then(
        this, [this](const auto&) { OnRegistered(); },
        [this](const std::exception_ptr& failure) {
            isAsking.Set(this, false);
            // A 422 is told to the learner as an existing user and is not logged; the other
            // failures are logged below.
            if (StatusOf(failure) == 422) {
                ErrorNotification::Tell(Texts::Get("register_user_failure_user_exists"), 5);
                return;
            }
            // The empty handler is there for the return value of HandleAs, which tells whether the
            // failure is of this type. Others get an extra warning in the log.
            const bool isOfRequest = HandleAs<ApiRequestException>(failure, [](auto&) {});
            if (!isOfRequest) Console::Warning("Unknown error...", this);
            Console::Exception(failure, this);
            ErrorNotification::Tell(Texts::Get("register_user_failure"), 3);
        });
}

void LoginRegisterUserViewModel::OnRegistered() {
    isAsking.Set(this, false);
    // Must come before Localize, which returns at once while this flag is false and would leave
    // the instructions unwritten.
    isWaitingForConfirmationCode.Set(this, true);
    Localize();
}

void LoginRegisterUserViewModel::Localize() {
    if (!isWaitingForConfirmationCode) return;
    std::string country = phoneNumberCountryCode;
    // The plus sign is added only where it is missing: "49" and "+49" with the local part "170"
    // both give "+49 170".
    std::string phone = (country.starts_with("+") ? "" : "+") + country + " " + phoneNumberLocalPart.Value();
    std::string sentence =
        IsPhoneRegistration() ? "register_user.success.code_sent.phone" : "register_user.success.code_sent.email";
    instructions.Set(this, Texts::GetFilled(sentence, {IsPhoneRegistration() ? phone : EmailAddress()}));
}

void LoginRegisterUserViewModel::ConfirmCode() {
    // Without this check an unknown method would take the mail branch. It stands before isAsking
    // is raised, so the throw does not leave the buttons shut.
    if (GetRegistrationMethod() == RegistrationMethod::Unknown) throw ArgumentOutOfRangeException("RegistrationMethod");
    isAsking.Set(this, true);
    auto answer = [this] {
        if (IsPhoneRegistration()) {
            auto request = New<ConfirmRegisterUserWithPhoneRequest>();
            request->code = code;
            request->countryCode = phoneNumberCountryCode;
            request->phoneNumber = phoneNumberLocalPart;
            return API::Request(request);
        }
        auto request = New<ConfirmRegisterUserWithEmailRequest>();
        // The mail request carries the typed code as its token, the phone request as its code.
        request->token = code;
        request->email = EmailAddress();
        return API::Request(request);
    }();
    DuringAttempt(answer)
        .Then(this,
              [this](const auto& reply) {
                  // The Catch below takes this too, and lowers isAsking, which is still up at this
                  // point.
                  if (!reply.response) throw FormatException("The backend sent no access token.");
                  Console::Log("OnCodeConfirmedLoggedIn", this);
                  // The panel puts its own state in order first, since CompleteScheme passes the
                  // result on to whoever waits for the login.
                  isAsking.Set(this, false);
                  Hide();
                  CompleteScheme({reply.response->accessToken});
              })
        .Catch(this, [this](const std::exception_ptr& failure) {
            isAsking.Set(this, false);
            Console::Exception(failure, this);
            // The code step stays open after a failure, so the learner can try again. A 404 shows
            // the message about the code; a 503 shows the one about the connection.
            const int status = StatusOf(failure);
            const bool isRefusal = status >= 400 && status < 500; // else nobody has looked at the code
            const char* reason = isRefusal ? "register_user.confirm_code.failure" : "connection_problem";
            ErrorNotification::Tell(Texts::Get(reason), 5);
        });
}

}
