#include "startup/onboarding/OnboardingUserPrivacy.h"

#include "services/backend/Api.h"
#include "services/backend/User.h"
#include "services/backend/replies/Company.h"
#include "services/config/App.h"
#include "startup/onboarding/OnboardingUserAnonimityViewModel.h"
#include "startup/onboarding/PrivacyPolicyViewModel.h"
#include "startup/onboarding/TryAgain.h"

namespace merivo {

class OnboardingUserPrivacy::UserOnboardPrivacyRequest : public ApiRequest<DefaultResponse> {
    TYPE(UserOnboardPrivacyRequest, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<UserOnboardPrivacyRequest>& type) {
        type.Field("user", &UserOnboardPrivacyRequest::user);
    }

public:
    struct UserPatch {
        static void Describe(TypeBuilder<UserPatch>& type) {
            type.Field("onboarded_privacy", &UserPatch::hasAcceptedPrivacyPolicy)
                .Field("anonymous", &UserPatch::desiresAnonymity);
        }
        bool hasAcceptedPrivacyPolicy, desiresAnonymity;
    };
    explicit UserOnboardPrivacyRequest(UserPatch user)
        : ApiRequest({"/users/me", HttpMethod::Patch, TokenRequirement::AccessAndApi}), user(user) {}

private:
    UserPatch user;
};

void OnboardingUserPrivacy::Describe(TypeBuilder<OnboardingUserPrivacy>& type) {
    type.Field("privacyPolicyPanel", &OnboardingUserPrivacy::privacyPolicyPanel)
        .Field("anonymityPanel", &OnboardingUserPrivacy::anonymityPanel);
}

/// Not known to have one isn't the same: then it is fetched, and tried again.
static bool IsWithoutPolicy(const std::optional<backend::Company>& company) {
    return company && company->GetPrivacyPolicyUrlForLocale(App::State::Language()).empty();
}

void OnboardingUserPrivacy::HandleStep(const OnboardingStep& step) {
    if (auto company = App::Info::Company(); IsWithoutPolicy(company)) {
        // Nobody could ever go on. The backend isn't told that they agreed, so the next sign-in asks again.
        Console::Error("The company " + company->nameKey +
                           " requires the privacy step, but its privacy_policies have no address. "
                           "Learners go on without having agreed to anything.",
                       this);
        return CompleteStep();
    }
    isWishKnown = std::ranges::count(step.user.requiredOnboardingSteps, "username") > 0;
    Show(Transition::Instant());
    if (!privacyPolicyPanel || !anonymityPanel) {
        auto failure = Failure(NullReferenceException("The panels of the privacy step are missing."));
        Console::Exception(failure, this);
        return Request()->Fail(failure);
    }
    privacyPolicyPanel->OnBoardPrivacyPolicy().Then(this, [this] { AskForAnonymity(); });
}

void OnboardingUserPrivacy::AskForAnonymity() {
    if (isWishKnown && User::Info()) return PrivacyOnboardingComplete(User::Info()->isAnonymous);
    anonymityPanel->OnboardUserAnonymity().Then(this, [this](bool wish) { PrivacyOnboardingComplete(wish); });
}

void OnboardingUserPrivacy::PrivacyOnboardingComplete(bool desiresAnonymity) {
    API::Request(New<UserOnboardPrivacyRequest>(UserOnboardPrivacyRequest::UserPatch{true, desiresAnonymity}))
        .Then(
            this,
            [this, desiresAnonymity](const auto&) {
                Console::Log("Onboarding complete: privacy", this);
                if (auto* profile = User::Info()) profile->isAnonymous = desiresAnonymity;
                HideAndCompleteStep();
            },
            [this](const std::exception_ptr& failure) {
                if (isWishKnown)
                    return TryAgainAfterwards(failure, Bind<&OnboardingUserPrivacy::AskForAnonymity>(this));
                TryAgainAfterwards(failure);
                AskForAnonymity();
            });
}

}
