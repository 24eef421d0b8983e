/*
 * Keeps the wish to stay anonymous as the learner sets it on a panel, and offers the answer as a
 * promise. The wish lives in one observable: the toggle's handler and Initialize both write it
 * through SetUserDesiresAnonymity, so bound views hear of the change. A caller may preset the wish
 * through the same setter before it asks.
 */
#pragma once

#include "binding/Command.h"
#include "binding/scene/IInitializable.h"
#include "engine/promises/Promise.h"
#include "gui/panels/ObservablePanel.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// Asks whether others may see who the learner is.
class OnboardingUserAnonimityViewModel final : public ObservablePanel, public IInitializable, public ILocalizable {
    TYPE(OnboardingUserAnonimityViewModel, ObservablePanel)
    static void Describe(TypeBuilder<OnboardingUserAnonimityViewModel>& type);

public:
    /// True for those who want to stay anonymous. All who ask before the learner has answered wait for the same answer.
    Promise<bool> OnboardUserAnonymity();

    std::string PanelTitle() const { return panelTitle; }
    std::string AnonymousDescription() const { return anonymousDescription; }
    std::string AnonymityChoiceDescription() const { return anonymityChoiceDescription; }
    bool UserDesiresAnonymity() const { return userDesiresAnonymity; }
    void SetUserDesiresAnonymity(bool value) { userDesiresAnonymity.Set(this, value, "UserDesiresAnonymity"); }
    const Ref<ToggleCommand>& ToggleUserDesiresAnonymityCommand();
    const Ref<ButtonCommand>& ConfirmAnonymitySettingCommand();
    void Localize() override;
    // A wish set before this runs is lost, so a preset has to come after it.
    void Initialize() override { SetUserDesiresAnonymity(false); }

protected:
    void Created() override;

private:
    void ToggleDesiredAnonymitySetting(bool value) { SetUserDesiresAnonymity(value); }
    void ConfirmAnonymitySetting();

    StringObservable panelTitle, anonymousDescription, anonymityChoiceDescription;
    BoolObservable userDesiresAnonymity;
    Ref<ToggleCommand> toggleUserDesiresAnonymityCommand;
    Ref<ButtonCommand> confirmAnonymitySettingCommand;
    // Null at first: no question is open until somebody asks.
    Promise<bool> onboardingPromise{nullptr};
};

}
