#pragma once

#include "startup/onboarding/OnboardingStepHandlerPanel.h"

namespace merivo {

class OnboardingUserAnonimityViewModel;
class PrivacyPolicyViewModel;

/// Leads a new learner through the privacy policy and the choice to stay anonymous, and tells the backend of both.
class OnboardingUserPrivacy final : public OnboardingStepHandlerPanel {
    TYPE(OnboardingUserPrivacy, OnboardingStepHandlerPanel)
    static void Describe(TypeBuilder<OnboardingUserPrivacy>& type);

public:
    class UserOnboardPrivacyRequest;

protected:
    void HandleStep(const OnboardingStep& step) override;
    std::vector<std::string> HandledSteps() const override { return {"privacy"}; }
    void OnLocalize() override {}

private:
    /// None where there was no policy to accept.
    void AskForAnonymity(std::optional<bool> hasAcceptedPolicy);
    void PrivacyOnboardingComplete(std::optional<bool> hasAcceptedPolicy, bool desiresAnonymity);

    Ref<PrivacyPolicyViewModel> privacyPolicyPanel;
    Ref<OnboardingUserAnonimityViewModel> anonymityPanel;
};

}
