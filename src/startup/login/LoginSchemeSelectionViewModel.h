/*
 * Declares a panel that asks for one choice per SelectScheme call and answers through the promise
 * that call returns. The choice comes from a button or from the registration command, and both go
 * through Choose.
 */
#pragma once

#include "binding/Command.h"
#include "engine/promises/Promise.h"
#include "gui/panels/ObservablePanel.h"
#include "services/texts/Localizer.h"
#include "startup/login/SelectableLoginScheme.h"

namespace merivo {

/// Lets the learner choose between the ways to sign in that the company supports.
class LoginSchemeSelectionViewModel final : public ObservablePanel, public ILocalizable {
    TYPE(LoginSchemeSelectionViewModel, ObservablePanel)
    static void Describe(TypeBuilder<LoginSchemeSelectionViewModel>& type);

public:
    using Schemes = std::vector<LoginFlow::Type>;
    Promise<LoginFlow::Type> SelectScheme(const Schemes& supportedLoginSchemes,
                                          const Schemes& supportedRegistrationSchemes, Transition transition = {});
    bool IsSelfRegistrationEnabled() const { return isSelfRegistrationEnabled; }
    /// For those who are new here.
    const Ref<ButtonCommand>& StartRegisterNewUserFlowCommand();

    /// Empty before the texts are there.
    std::string Title() const;
    // SelectScheme calls this too, so the title is announced anew before the panel is shown.
    void Localize() override { NotifyPropertyChanged("Title", Title()); }

protected:
    void Created() override;

private:
    void OnSchemeSelected(const Ref<SelectableLoginScheme>& button);
    void StartRegisterUserFlow();
    void Choose(LoginFlow::Type scheme);

    // Set while a choice is awaited; Choose empties it with the first answer.
    Promise<LoginFlow::Type> loginSchemeSelectionPromise;
    BoolObservable isSelfRegistrationEnabled;
    // Decides between the two registration types in StartRegisterUserFlow; it takes no part in
    // SelectScheme.
    RegistrationMethod registrationMethod = RegistrationMethod::Email;
    Ref<ButtonCommand> startRegisterNewUserFlowCommand;
};

}
