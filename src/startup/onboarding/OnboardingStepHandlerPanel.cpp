/*
 * Matches onboarding requests to a panel by step name, ignoring case, and replies once the panel's
 * step is done.
 */
#include "startup/onboarding/OnboardingStepHandlerPanel.h"

#include "foundation/extensions/Strings.h"

namespace merivo {

void OnboardingStepHandlerPanel::Describe(TypeBuilder<OnboardingStepHandlerPanel>& type) {
    type.Property("IsSaving", &OnboardingStepHandlerPanel::isSaving);
}

bool OnboardingStepHandlerPanel::ShouldHandleRequest(const IReplyRequestInput<OnboardingStep>& request) {
    return std::ranges::any_of(HandledSteps(),
                               [&](const std::string& step) { return EqualsIgnoringCase(step, request.Input().name); });
}

void OnboardingStepHandlerPanel::CompleteStep() {
    isSaving.Set(this, false);
    // There may be no open request, and then nothing is sent. The reply carries the first handled
    // name, so HandledSteps must not be empty.
    if (auto request = Request(); request.Get()) request->Complete({HandledSteps().front()});
}

void OnboardingStepHandlerPanel::HideAndCompleteStep() {
    if (auto panel = Supervised()) {
        // The reply waits for the hiding to end, so that the next step doesn't start while this
        // panel is still visible.
        panel->HideP().Then(this, [this] { CompleteStep(); });
    } else {
        Hide();
        CompleteStep();
    }
}

void OnboardingStepHandlerPanel::Enabled() { Localizer::Register(*this); }
void OnboardingStepHandlerPanel::Disabled() { Localizer::Unregister(*this); }

}
