/*
 * Takes a learner through the policy panel, then the anonymity panel, and saves both answers in
 * one request. HandleStep skips the policy when the company is known to have no address for it,
 * and the answer about it then stays empty. That optional answer is handed from method to method
 * up to the request, so it survives a failed save. The step completes after the backend has
 * accepted the request.
 */
#include "startup/onboarding/OnboardingUserPrivacy.h"

#include "model/notifications/Notification.h"
#include "services/backend/Api.h"
#include "services/backend/User.h"
#include "services/backend/replies/Company.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/onboarding/OnboardingUserAnonimityViewModel.h"
#include "startup/onboarding/PrivacyPolicyViewModel.h"

namespace merivo {

class OnboardingUserPrivacy::UserOnboardPrivacyRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(UserOnboardPrivacyRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<UserOnboardPrivacyRequest>& type) {
        type.Field("user", &UserOnboardPrivacyRequest::user);
    }

public:
    struct UserPatch {
        static void Describe(TypeBuilder<UserPatch>& type) {
            type.Field("onboarded_privacy", &UserPatch::hasAcceptedPrivacyPolicy)
                .Field("anonymous", &UserPatch::desiresAnonymity);
        }
        // Empty where the policy wasn't shown: neither agreed nor refused.
        std::optional<bool> hasAcceptedPrivacyPolicy;
        bool desiresAnonymity = false;
    };
    UserOnboardPrivacyRequest() : ApiRequest({"/users/me", HttpMethod::Patch, TokenRequirement::AccessAndApi}) {}
    std::optional<bool> HasAcceptedPrivacyPolicy() const { return user.hasAcceptedPrivacyPolicy; }
    void SetHasAcceptedPrivacyPolicy(std::optional<bool> value) { user.hasAcceptedPrivacyPolicy = value; }
    bool DesiresAnonymity() const { return user.desiresAnonymity; }
    void SetDesiresAnonymity(bool value) { user.desiresAnonymity = value; }

private:
    UserPatch user;
};

void OnboardingUserPrivacy::Describe(TypeBuilder<OnboardingUserPrivacy>& type) {
    type.Field("privacyPolicyPanel", &OnboardingUserPrivacy::privacyPolicyPanel)
        .Field("anonymityPanel", &OnboardingUserPrivacy::anonymityPanel);
}

/// Not known to have one isn't the same: then it is fetched, and tried again.
static bool IsWithoutPolicy(const std::optional<backend::Company>& company) {
    // False for an unknown company, so a caller that gets true may dereference it.
    return company && company->GetPrivacyPolicyUrlForLocale(App::State::Language()).empty();
}

void OnboardingUserPrivacy::HandleStep(const OnboardingStep&) {
    Show(Transition::Instant());
    if (!privacyPolicyPanel || !anonymityPanel) {
        auto failure = Failure(NullReferenceException("The panels of the privacy step are missing."));
        Console::Exception(failure, this);
        // Without both panels there is nothing to ask with, so the request fails here instead of
        // waiting for an answer that can't come.
        return Request()->Fail(failure);
    }
    if (auto company = App::Info::Company(); IsWithoutPolicy(company)) {
        // Nobody could ever go on. The backend isn't told that they agreed, so the next sign-in asks again.
        Console::Error("The company " + company->nameKey +
                           " requires the privacy step, but its privacy_policies have no address. "
                           "Learners go on without having agreed to anything.",
                       this);
        // What they chose the last time stays, unless they choose anew.
        if (User::Info()) anonymityPanel->SetUserDesiresAnonymity(User::Info()->isAnonymous);
        return AskForAnonymity({});
    }
    // The promise resolves when the learner accepts; a refusal quits the app instead. So true is
    // the one value to pass on from here.
    privacyPolicyPanel->OnBoardPrivacyPolicy().Then(this, [this] { AskForAnonymity(true); });
}

void OnboardingUserPrivacy::AskForAnonymity(std::optional<bool> hasAcceptedPolicy) {
    anonymityPanel->OnboardUserAnonymity().Then(
        this, [=, this](bool wish) { PrivacyOnboardingComplete(hasAcceptedPolicy, wish); });
}

void OnboardingUserPrivacy::PrivacyOnboardingComplete(std::optional<bool> hasAcceptedPolicy, bool desiresAnonymity) {
    auto request = New<UserOnboardPrivacyRequest>();
    request->SetHasAcceptedPrivacyPolicy(hasAcceptedPolicy);
    request->SetDesiresAnonymity(desiresAnonymity);
    API::Request(request).Then(
        this,
        [this, desiresAnonymity](const auto&) {
            Console::Log("Onboarding complete: privacy", this);
            // Changed after the backend has accepted the wish, so the local profile doesn't run
            // ahead of it.
            if (auto* profile = User::Info()) profile->isAnonymous = desiresAnonymity;
            HideAndCompleteStep();
        },
        [=, this](const std::exception_ptr& failure) {
            Console::Exception(failure, this);
            ErrorNotification::Tell(Texts::Get("error_generic"));
            // Asks just for the anonymity choice again. The policy answer is passed along, so a
            // learner who has accepted doesn't see the policy twice.
            AskForAnonymity(hasAcceptedPolicy);
        });
}

}
