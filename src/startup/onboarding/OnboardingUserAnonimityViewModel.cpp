/*
 * Asks the learner whether to stay anonymous and hands the answer out as a promise. The toggle
 * changes the wish, and confirming resolves the promise with it and hides the panel.
 */
#include "startup/onboarding/OnboardingUserAnonimityViewModel.h"

#include "services/texts/Texts.h"

namespace merivo {

void OnboardingUserAnonimityViewModel::Describe(TypeBuilder<OnboardingUserAnonimityViewModel>& type) {
    using Self = OnboardingUserAnonimityViewModel;
    type.Implements<IInitializable>()
        .Property("PanelTitle", &Self::panelTitle)
        .Property("AnonymousDescription", &Self::anonymousDescription)
        .Property("AnonymityChoiceDescription", &Self::anonymityChoiceDescription)
        .Property("UserDesiresAnonymity", &Self::userDesiresAnonymity)
        .Property("ToggleUserDesiresAnonymityCommand", &Self::ToggleUserDesiresAnonymityCommand)
        .Property("ConfirmAnonymitySettingCommand", &Self::ConfirmAnonymitySettingCommand)
        .Refers(&Self::toggleUserDesiresAnonymityCommand)
        .Refers(&Self::confirmAnonymitySettingCommand)
        .Refers(&Self::onboardingPromise);
}

void OnboardingUserAnonimityViewModel::Created() { Localizer::Register(*this); }

// Until the texts are loaded the tokens themselves are shown, such as "privacy_anonymity_name".
// The method then runs once more when loading ends, and replaces them.
void OnboardingUserAnonimityViewModel::Localize() {
    const bool isReady = Texts::IsReady();
    auto text = [isReady](const char* token) { return isReady ? Texts::Get(token) : token; };
    panelTitle.Set(this, text("privacy_anonymity_name"));
    anonymousDescription.Set(this, text("privacy_anonymity_description"));
    anonymityChoiceDescription.Set(this, text("privacy_anonymity_user_choice"));
    if (!isReady) Texts::Loaded().Then(this, [this] { Localize(); });
}

// While a question is open, further callers get the same promise, and the panel isn't shown again.
Promise<bool> OnboardingUserAnonimityViewModel::OnboardUserAnonymity() {
    if (!onboardingPromise) {
        onboardingPromise = Promise<bool>("Anonymity");
        Show();
    }
    return onboardingPromise;
}

const Ref<ToggleCommand>& OnboardingUserAnonimityViewModel::ToggleUserDesiresAnonymityCommand() {
    // Built at the first request and kept, so that the view is always bound to the same command.
    // It starts from the wish as it is at that moment.
    if (!toggleUserDesiresAnonymityCommand)
        toggleUserDesiresAnonymityCommand = Command::RaiseOnChanged(
            New<ToggleCommand>(Bind<&OnboardingUserAnonimityViewModel::ToggleDesiredAnonymitySetting>(this),
                               userDesiresAnonymity),
            this);
    return toggleUserDesiresAnonymityCommand;
}

const Ref<ButtonCommand>& OnboardingUserAnonimityViewModel::ConfirmAnonymitySettingCommand() {
    return ButtonCommand::Once(confirmAnonymitySettingCommand,
                               Bind<&OnboardingUserAnonimityViewModel::ConfirmAnonymitySetting>(this));
}

void OnboardingUserAnonimityViewModel::ConfirmAnonymitySetting() {
    // The member is emptied before the promise resolves. A listener that asks again during Resolve
    // thus gets a new promise instead of the settled one, and the check below then leaves the
    // panel open for it.
    if (onboardingPromise) std::exchange(onboardingPromise, nullptr).Resolve(userDesiresAnonymity.Value());
    if (!onboardingPromise) Hide(); // else somebody has just asked again
}

}
