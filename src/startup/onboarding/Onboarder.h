#pragma once

#include "engine/promises/Promise.h"
#include "services/backend/replies/UserInfo.h"

namespace merivo {

class User;

/// Something that the backend wants to know of a learner before the first scenario. A panel takes it from the event
/// bus, see `OnboardingStepHandlerPanel`.
struct OnboardingStep {
    std::string ToText() const { return name; }
    std::string name; ///< as the backend writes it: "username"
    backend::UserInfo user;
};

struct OnboardingStepCompletion {
    std::string name;
};

/// Leads new learners through the steps that their profile still requires, one after another.
class Onboarder {
public:
    /// Rejected by the first step that fails.
    static Promise<> OnboardUser(const User& user);

    static bool IsSupported(std::string_view stepName);
    /// Nobody gets in unless a panel takes such a step; others are skipped then.
    static bool IsStepCritical(std::string_view stepName);
    static std::function<Promise<OnboardingStepCompletion>()> StepRequester(OnboardingStep step);
    static Promise<OnboardingStepCompletion> Request(const OnboardingStep& step);
};

}
