/*
 * Turns the step names in a learner's profile into requests on the event bus and runs them in
 * sequence.
 */
#include "startup/onboarding/Onboarder.h"

#include "engine/log/Console.h"
#include "foundation/events/Requests.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/User.h"

namespace merivo {

Promise<> Onboarder::OnboardUser(const User& user) {
    std::vector<std::function<Promise<>()>> steps;
    // Without a network nothing can be answered, and what isn't critical can wait for the next start.
    auto canWait = [](std::string_view name) { return User::OfflineUser::IsInUse() && !IsStepCritical(name); };
    for (auto& name : user.UserInfo().requiredOnboardingSteps)
        if (IsSupported(name) && !canWait(name))
            steps.push_back([name, request = StepRequester({name, user.UserInfo()})] {
                // Removed from the offline copy only after the reply, so a step that fails is
                // still required at the next start.
                return request().Then([name] { User::OfflineUser::RemoveOnboardingStep(name); });
            });
    return Promises::Sequence(std::move(steps));
}

bool Onboarder::IsSupported(std::string_view stepName) { return !EqualsIgnoringCase(stepName, "launcher"); }

bool Onboarder::IsStepCritical(std::string_view stepName) {
    return Contains(stepName, "privacy", StringComparison::OrdinalIgnoreCase);
}

std::function<Promise<OnboardingStepCompletion>()> Onboarder::StepRequester(OnboardingStep step) {
    return [step = std::move(step)] { return Request(step); };
}

Promise<OnboardingStepCompletion> Onboarder::Request(const OnboardingStep& step) {
    Console::Log("Request Onboarding: " + step.name);
    // A step that no panel takes counts as completed with its own name, which also removes it from
    // the offline copy. A critical one passes the exception on, and that ends the sequence.
    return EventBus::RequestReply<OnboardingStepCompletion>(step).Catch<MissingReplyRequestHandlerException>(
        [name = step.name](const MissingReplyRequestHandlerException& missing) {
            if (IsStepCritical(name)) throw missing;
            Console::Warning("Onboarding step not implemented: " + name);
            return OnboardingStepCompletion{name};
        });
}

}
