/*
 * Checks a name while it is typed and saves it together with the wish for anonymity. A changed
 * name goes through ValidateUsername: local rules first, then, after a short pause, a question to
 * the backend. Answers are matched with the name they were asked for, and dropped if the field
 * holds another by then. A change switches canConfirmUserName off and a favourable answer switches
 * it on, while isConfirmedEarly remembers a confirmation made in between. ConfirmDesiredUserName
 * saves, and on success updates the local profile and completes the step.
 */
#include "startup/onboarding/OnboardingUsername.h"

#include "services/backend/Api.h"
#include "services/backend/User.h"
#include "services/backend/replies/Company.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/login/EmailValidation.h"
#include "startup/onboarding/TryAgain.h"

namespace merivo {

class OnboardingUsername::IsUsernameAvailableRequest : public ApiRequest<UsernameValidationResult> {
    TYPE(IsUsernameAvailableRequest, ApiRequest<UsernameValidationResult>)
public:
    // The base is constructed before the username member, so the segment is a function that reads
    // the member later. It captures this, so a copy of the request would still read the name from
    // the first one.
    explicit IsUsernameAvailableRequest(std::string username)
        : ApiRequest({"/users/usernameavailable/{username}", HttpMethod::Get, TokenRequirement::AccessAndApi},
                     {RequestParameter::Segment("username", [this] { return this->username; })}),
          username(std::move(username)) {}

private:
    std::string username;
};

class OnboardingUsername::PatchUsernameRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(PatchUsernameRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<PatchUsernameRequest>& type) {
        type.Field("username", &PatchUsernameRequest::username).Field("anonymous", &PatchUsernameRequest::anonymous);
    }

public:
    PatchUsernameRequest(std::string username, bool anonymous)
        : ApiRequest({"/users/me", HttpMethod::Patch, TokenRequirement::AccessAndApi}),
          username(std::move(username)),
          anonymous(anonymous) {}

private:
    std::string username;
    bool anonymous;
};

void OnboardingUsername::UsernameValidationResult::Describe(TypeBuilder<UsernameValidationResult>& type) {
    type.Field("available", &UsernameValidationResult::available)
        .Field("message", &UsernameValidationResult::message)
        .Field("current_username", &UsernameValidationResult::currentUsername);
}

void OnboardingUsername::Describe(TypeBuilder<OnboardingUsername>& type) {
    using Self = OnboardingUsername;
    type.Property("DesiredUsername", &Self::DesiredUsername, &Self::SetDesiredUsername)
        .Property("IsAnonymityDesired", &Self::isAnonymityDesired)
        .Property("AsksForAnonymity", &Self::AsksForAnonymity)
        .Property("IsUsernameValid", &Self::isUsernameValid)
        .Property("UsernameInvalidReason", &Self::usernameInvalidReason)
        .Property("HasUsernameInvalidReason", &Self::HasUsernameInvalidReason)
        .Property("CanConfirmUserName", &Self::canConfirmUserName)
        .Property("ConfirmDesiredUsernameCommand", &Self::ConfirmDesiredUsernameCommand)
        .Method("ConfirmOnceChecked", &Self::ConfirmOnceChecked)
        .Refers(&Self::confirmDesiredUsernameCommand)
        .Refers(&Self::throttledUsernameValidation);
}

const Ref<ButtonCommand>& OnboardingUsername::ConfirmDesiredUsernameCommand() {
    // isSaving counts too, since a name typed during a save can be found free and switch
    // canConfirmUserName on.
    return ButtonCommand::Once(confirmDesiredUsernameCommand, Bind<&OnboardingUsername::ConfirmDesiredUserName>(this),
                               Bind(this, [this] { return canConfirmUserName && !isSaving; }), this);
}

bool OnboardingUsername::AsksForAnonymity() const {
    auto company = App::Info::Company();
    // While the company is unknown the question is asked here, rather than perhaps nowhere.
    return !company || std::ranges::count(company->onboardingSteps, "privacy") == 0;
}

void OnboardingUsername::HandleStep(const OnboardingStep&) {
    // The name and the wish are saved together.
    if (!AsksForAnonymity() && User::Info()) isAnonymityDesired.Set(this, User::Info()->isAnonymous);
    // Worked out from the company on each read, with no observable behind it, so views have to be
    // told by hand.
    NotifyPropertyChanged("AsksForAnonymity");
    Show(Transition::Instant());
}

void OnboardingUsername::SetDesiredUsername(std::string value) {
    if (desiredUsername.Set(this, std::move(value), "DesiredUsername")) ValidateUsername();
}

void OnboardingUsername::ConfirmOnceChecked() {
    if (isSaving) return;
    // Someone who confirms before the check is done needn't do it twice: the wish is kept, and
    // OnValidateUsernameComplete acts on it if the name is free.
    if (canConfirmUserName) ConfirmDesiredUserName();
    else isConfirmedEarly = true;
}

void OnboardingUsername::ValidateUsername() {
    // An early confirmation was meant for the former text, so new text cancels it.
    isConfirmedEarly = false;
    canConfirmUserName.Set(this, false);
    std::string name = desiredUsername;
    // An empty field is invalid but shows no reason.
    if (name.empty()) return Refuse("");
    // Counts UTF-16 units, not bytes: 10 pass, 11 don't, and an emoji outside the basic plane
    // takes 2.
    if (LengthInUtf16(name) > 10) return Refuse("username.invalid.too_long");

    std::string illegal;
    // Lists each offender once, in order of appearance: a.b/c. gives '.', '/' for the message.
    for (char character : name)
        if ((character == '.' || character == '/') && illegal.find(character) == illegal.npos)
            illegal += (illegal.empty() ? "'" : ", '") + std::string(1, character) + "'";
    if (!illegal.empty()) return Refuse("username.invalid.illegal_characters", " (" + illegal + ")");

    // A new change cancels the waiting check, so a name typed quickly leads to one request, after
    // the last change.
    if (throttledUsernameValidation.Get()) throttledUsernameValidation->Cancel();
    throttledUsernameValidation = Execute::Delayed(0.3, Bind(this, [this, name] { AskWhetherAvailable(name); }));
}

void OnboardingUsername::Refuse(const std::string& token, const std::string& postfix) {
    isUsernameValid.Set(this, false);
    SetInvalidReasonToken(token, postfix);
}

void OnboardingUsername::AskWhetherAvailable(const std::string& name) {
    API::Request(New<IsUsernameAvailableRequest>(name), 5)
        .Then(this,
              [this, name](const auto& answer) {
                  if (answer.response) OnValidateUsernameComplete(name, *answer.response);
              })
        .Catch(this, [this, name](const std::exception_ptr& failure) {
            // Tested twice: on failure, and again when the retry runs, since the field may have
            // changed in between.
            auto isStillWanted = [this, name] { return name == desiredUsername.Value(); };
            Console::Log(TypeNameOf(failure) + ": " + MessageOf(failure), this);
            if (!isStillWanted()) return;
            TryAgainAfterwards(failure, Bind(this, [this, name, isStillWanted] {
                                   if (isStillWanted()) AskWhetherAvailable(name);
                               }));
        });
}

void OnboardingUsername::OnValidateUsernameComplete(const std::string& validatedName,
                                                    const UsernameValidationResult& result) {
    // Answers may come late: one for "ann" must not decide about "anna".
    if (validatedName != desiredUsername.Value()) return;
    isUsernameValid.Set(this, result.available);
    canConfirmUserName.Set(this, result.available);
    // The backend's message completes the token: "taken" becomes "username.invalid.taken".
    SetInvalidReasonToken(result.available ? "" : "username.invalid." + result.message);
    // The flag is cleared even if the name isn't available, so a later answer can't save a name
    // unasked.
    if (std::exchange(isConfirmedEarly, false) && result.available) ConfirmDesiredUserName();
}

void OnboardingUsername::SetInvalidReasonToken(const std::string& token, const std::string& postfix) {
    userNameInvalidReasonToken = token;
    if (token.empty()) {
        usernameInvalidReason.Set(this, "");
        return;
    }
    auto show = [this, token, postfix](const std::string& text) {
        // The text may arrive after another reason has replaced this one; comparing tokens drops
        // the outdated text.
        if (token == userNameInvalidReasonToken) usernameInvalidReason.Set(this, text + postfix);
    };
    Texts::GetEventually(token).Then(this, show).Catch(this, [=, this](const std::exception_ptr& failure) {
        Console::Exception(failure, this);
        show(token);
    });
}

void OnboardingUsername::ConfirmDesiredUserName() {
    canConfirmUserName.Set(this, false);
    isSaving.Set(this, true);
    // Both can change while the answer is on its way.
    const std::string name = desiredUsername;
    const bool isAnonymous = isAnonymityDesired;
    API::Request(New<PatchUsernameRequest>(name, isAnonymous))
        .Then(
            this,
            [=, this](const auto&) {
                if (auto* profile = User::Info()) {
                    profile->username = name;
                    profile->isAnonymous = isAnonymous;
                }
                HideAndCompleteStep();
            },
            [this](const std::exception_ptr& failure) {
                Console::Error("Patching failed, try again?", this);
                TryAgainAfterwards(failure);
                // Frees the button for another attempt; the panel stays open.
                isSaving.Set(this, false);
                canConfirmUserName.Set(this, true);
            });
}

}
