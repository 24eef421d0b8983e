#pragma once

#include "services/texts/Localizer.h"
#include "startup/onboarding/Onboarder.h"
#include "startup/onboarding/RequestHandlerPanel.h"

namespace merivo {

/// Base of the panels for the steps of the onboarding. They end a step with `CompleteStep`, or with `Request()->Fail`.
class OnboardingStepHandlerPanel : public RequestHandlerPanel<OnboardingStep, OnboardingStepCompletion>,
                                   public ILocalizable {
    TYPE(OnboardingStepHandlerPanel, RequestHandlerPanel<OnboardingStep, OnboardingStepCompletion>)

public:
    static void Describe(TypeBuilder<OnboardingStepHandlerPanel>& type);
    void Localize() override { OnLocalize(); }

protected:
    virtual void HandleStep(const OnboardingStep& step) = 0;
    /// The names of the steps that it takes.
    virtual std::vector<std::string> HandledSteps() const = 0;
    /// The language has changed.
    virtual void OnLocalize() = 0;
    void CompleteStep();
    /// Once the panel is gone.
    void HideAndCompleteStep();

    bool ShouldHandleRequest(const IReplyRequestInput<OnboardingStep>& request) override;
    void HandleRequest(const IReplyRequestInput<OnboardingStep>& request) override { HandleStep(request.Input()); }
    void Enabled() override;
    void Disabled() override;

    BoolObservable isSaving; ///< the answer is on its way to the backend
};

}
