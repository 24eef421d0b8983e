/*
 * Lets learners who forgot their password ask for a code and set a new password with it, and
 * checks separately whether a new password is acceptable. Both requests go through one helper,
 * which marks the time of waiting, so that neither can be sent twice from the bound properties,
 * and turns failures into messages. The observables name the properties that depend on them, so
 * each input refreshes the conditions computed from it.
 */
#include "startup/login/ResetPasswordViewModel.h"

#include "foundation/events/EventBus.h"
#include "model/notifications/Notification.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

void ResetPasswordViewModel::Describe(TypeBuilder<ResetPasswordViewModel>& type) {
    using Self = ResetPasswordViewModel;
    // The names of the computed properties have to match those in the DependentProperties of the
    // header, or the view would miss their changes. The cast picks the SetNewPassword that sends
    // the request, as the setter with a parameter has the same name.
    type.Property("ContactInfo", &Self::contactInfo)
        .Property("PasswordResetCode", &Self::passwordResetCode)
        .Property("NewPassword", &Self::newPassword)
        .Property("NewPasswordRepeat", &Self::newPasswordRepeat)
        .Property("CanMakePasswordResetRequest", &Self::CanMakePasswordResetRequest)
        .Property("CanSetNewPassword", &Self::CanSetNewPassword)
        .Property("IsReadyToSend", &Self::IsReadyToSend)
        .Property("IsReadyToSave", &Self::IsReadyToSave)
        .ListenerMethod("MakePasswordResetRequest", &Self::MakePasswordResetRequest)
        .Property("IsCodeSent", &Self::isCodeSent)
        .Property("IsAsking", &Self::isAsking)
        .Field("passwordSet", &Self::passwordSet)
        .ListenerMethod("SetNewPassword", static_cast<void (Self::*)()>(&Self::SetNewPassword))
        .Method("Restart", &Self::Restart);
}

// Counts UTF-16 units, not bytes: "abc" is too short and "abcd" will do, while a character outside
// the basic plane counts as two.
bool ResetPasswordViewModel::CanMakePasswordResetRequest() const { return LengthInUtf16(contactInfo.Value()) >= 4; }

void ResetPasswordViewModel::MakePasswordResetRequest() {
    auto request = New<UserResetPasswordRequest>();
    request->login = contactInfo;
    // The content of the reply is dropped; that it came is enough to show the code as sent. After
    // a failure isCodeSent stays as it was.
    Await(API::Request(request).Then([](const auto&) {}), "error_generic",
          Bind(this, [this] { isCodeSent.Set(this, true); }));
}

bool ResetPasswordViewModel::CanSetNewPassword() const {
    return !passwordResetCode.Value().empty() && !newPassword.Value().empty() &&
           newPassword.Value() == newPasswordRepeat.Value();
}

// The code that the learner typed serves as the token of the request. Any failure that isn't one
// of the network is reported as an invalid code.
void ResetPasswordViewModel::SetNewPassword() {
    auto request = New<UserSetPasswordRequest>();
    request->resetPasswordToken = passwordResetCode;
    request->password = newPassword;
    Await(API::Request(request).Then([](const auto&) {}), "login_code_invalid", Bind(this, [this] {
              auto news = New<Notification>(Texts::Get("password_selection.saved"), Texts::Get("lbl_new_password"));
              EventBus::Publish(news);
              news->Expire(5);
              passwordSet.Invoke();
          }));
}

// Runs `next` only on success. On failure it shows the connection message for network trouble, and
// the text of `refusal` for everything else.
void ResetPasswordViewModel::Await(const Promise<>& answer, const char* refusal, const Action<>& next) {
    isAsking.Set(this, true);
    answer.Then(
        this,
        [this, next] {
            // Reset on both ways out, and before `next`, so that whatever reacts there finds the
            // requests available again.
            isAsking.Set(this, false);
            next();
        },
        [this, refusal](const std::exception_ptr& failure) {
            isAsking.Set(this, false);
            ErrorNotification::Tell(Texts::Get(IsNetworkFailure(failure) ? "connection_problem" : refusal), 5);
        });
}

void ResetPasswordViewModel::Restart() {
    for (auto* field : {&contactInfo, &passwordResetCode, &newPassword, &newPasswordRepeat}) field->Set(this, "");
    isCodeSent.Set(this, false);
}

void PasswordSelectionViewModel::Describe(TypeBuilder<PasswordSelectionViewModel>& type) {
    type.Property("ValidationMessage", &PasswordSelectionViewModel::ValidationMessage)
        .Property("IsValid", &PasswordSelectionViewModel::IsValid)
        .Property("Password", &PasswordSelectionViewModel::password)
        .Property("PasswordRepeat", &PasswordSelectionViewModel::passwordRepeat);
}

// Reports only the first fault, in the order of the checks: "abc" with an empty repeat gives
// "password_selection.invalid.length", and "abcdefgh" with an empty repeat gives the one ending in
// "must_repeat". The message is overwritten in any case, with an empty text when all is well.
bool PasswordSelectionViewModel::ValidatePasswordInputs(std::string& validationMessage) const {
    const char* fault = password.Value().empty()                     ? "empty"
                        : LengthInUtf16(password.Value()) < 8        ? "length"
                        : passwordRepeat.Value().empty()             ? "must_repeat"
                        : password.Value() != passwordRepeat.Value() ? "repeat_not_matching"
                                                                     : nullptr;
    validationMessage = fault ? Texts::Get(std::string("password_selection.invalid.") + fault) : "";
    return !fault;
}

// Nobody is told off before they have begun.
std::string PasswordSelectionViewModel::ValidationMessage() const {
    std::string message;
    if (!password.Value().empty()) ValidatePasswordInputs(message);
    return message;
}

// An empty password is invalid here although ValidationMessage stays silent about it, so an empty
// message alone doesn't mean that the password will do.
bool PasswordSelectionViewModel::IsValid() const {
    std::string message;
    return ValidatePasswordInputs(message);
}

}
