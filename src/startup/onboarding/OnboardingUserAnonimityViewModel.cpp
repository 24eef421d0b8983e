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

void OnboardingUserAnonimityViewModel::Localize() {
    Texts::Loaded().Then(this, [this] {
        panelTitle.Set(this, Texts::Get("privacy_anonymity_name"));
        anonymousDescription.Set(this, Texts::Get("privacy_anonymity_description"));
        anonymityChoiceDescription.Set(this, Texts::Get("privacy_anonymity_user_choice"));
    });
}

Promise<bool> OnboardingUserAnonimityViewModel::OnboardUserAnonymity() {
    if (!onboardingPromise) {
        onboardingPromise = Promise<bool>("Anonymity");
        Show();
    }
    return onboardingPromise;
}

const Ref<ToggleCommand>& OnboardingUserAnonimityViewModel::ToggleUserDesiresAnonymityCommand() {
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
    if (onboardingPromise) std::exchange(onboardingPromise, nullptr).Resolve(userDesiresAnonymity.Value());
    if (!onboardingPromise) Hide(); // else somebody has just asked again
}

}
