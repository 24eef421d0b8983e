#pragma once

#include "binding/Command.h"
#include "binding/scene/IInitializable.h"
#include "engine/promises/Promise.h"
#include "gui/panels/ObservablePanel.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// Shows what the company says about its learners' data. Who doesn't accept that can't use the app.
class PrivacyPolicyViewModel final : public ObservablePanel, public IInitializable, public ILocalizable {
    TYPE(PrivacyPolicyViewModel, ObservablePanel)
    static void Describe(TypeBuilder<PrivacyPolicyViewModel>& type);

public:
    /// Resolved when the learner has accepted. All who ask before wait for the same answer.
    Promise<> OnBoardPrivacyPolicy();

    std::string PanelTitle() const { return panelTitle; }
    std::string PrivacyPolicyText() const { return privacyPolicyText; }
    bool HasUserAcceptedPolicy() const { return hasUserAcceptedPolicy; }
    bool HasUserReadPolicy() const { return hasUserReadPolicy; }
    void SetHasUserReadPolicy(bool value);
    const Ref<ToggleCommand>& SetPolicyAcceptanceCommand();
    const Ref<ButtonCommand>& ConfirmPolicyAcceptanceChoiceCommand();
    void ConfirmPolicyAcceptanceChoice();

    void Localize() override;
    void Initialize() override;

protected:
    void Created() override;

private:
    void FetchPolicy();
    void SetPolicyAcceptance(bool value) { hasUserAcceptedPolicy.Set(this, value); }

    Promise<> onboardPrivacyPolicy{nullptr};
    StringObservable privacyPolicyText, panelTitle;
    BoolObservable hasUserReadPolicy, hasUserAcceptedPolicy;
    Ref<ToggleCommand> setPolicyAcceptanceCommand;
    Ref<ButtonCommand> confirmPolicyAcceptanceChoiceCommand;
};

}
