/*
 * Shows the privacy policy and holds a promise until the learner accepts it. OnBoardPrivacyPolicy
 * opens the question, FetchPolicy loads the text and then shows the panel, and
 * ConfirmPolicyAcceptanceChoice ends it. Two flags gate the commands: having read enables the
 * toggle, and having read and accepted enables the confirm button. While the promise is set,
 * further callers join the same question. A refusal leaves it unresolved and quits the app.
 */
#include "startup/onboarding/PrivacyPolicyViewModel.h"

#include "engine/Engine.h"
#include "foundation/events/EventBus.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "model/notifications/Notification.h"
#include "services/backend/replies/Company.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/onboarding/TryAgain.h"

namespace merivo {

void PrivacyPolicyViewModel::Describe(TypeBuilder<PrivacyPolicyViewModel>& type) {
    using Self = PrivacyPolicyViewModel;
    type.Implements<IInitializable>()
        .Property("PrivacyPolicyText", &Self::privacyPolicyText)
        .Property("PanelTitle", &Self::panelTitle)
        .Property("HasUserReadPolicy", &Self::HasUserReadPolicy, &Self::SetHasUserReadPolicy)
        .Property("HasUserAcceptedPolicy", &Self::hasUserAcceptedPolicy)
        .Property("SetPolicyAcceptanceCommand", &Self::SetPolicyAcceptanceCommand)
        .Property("ConfirmPolicyAcceptanceChoiceCommand", &Self::ConfirmPolicyAcceptanceChoiceCommand)
        .Method("ConfirmPolicyAcceptanceChoice", &Self::ConfirmPolicyAcceptanceChoice)
        .Refers(&Self::onboardPrivacyPolicy)
        .Refers(&Self::setPolicyAcceptanceCommand)
        .Refers(&Self::confirmPolicyAcceptanceChoiceCommand);
}

void PrivacyPolicyViewModel::Created() { Localizer::Register(*this); }

void PrivacyPolicyViewModel::Localize() {
    Texts::GetEventually("privacy_policy_name").Then(this, [this](const std::string& text) {
        panelTitle.Set(this, text);
    });
}

void PrivacyPolicyViewModel::Initialize() {
    SetHasUserReadPolicy(false);
    hasUserAcceptedPolicy.Set(this, false);
    privacyPolicyText.Set(this, "");
}

Promise<> PrivacyPolicyViewModel::OnBoardPrivacyPolicy() {
    // The flags are reset for a new question alone; a second caller must not wipe what the learner
    // has already ticked.
    if (!onboardPrivacyPolicy) {
        SetHasUserReadPolicy(false);
        hasUserAcceptedPolicy.Set(this, false);
        onboardPrivacyPolicy = Promise<>("PrivacyPolicy");
        FetchPolicy();
    }
    return onboardPrivacyPolicy;
}

void PrivacyPolicyViewModel::FetchPolicy() {
    // Read on each attempt, so a retry picks up a company or language that has become known since.
    auto company = App::Info::Company().value_or(backend::Company());
    std::string url = company.GetPrivacyPolicyUrlForLocale(App::State::Language());
    WebRequestPromiseExtensions::Promise(HttpRequestHelper::Get(url))
        .Then(this,
              [this](const Ref<HttpRequest>& answer) {
                  // Set before Show, so the panel doesn't open without its text.
                  privacyPolicyText.Set(this, answer->Body());
                  Show();
              })
        .Catch(this, [this](const std::exception_ptr& failure) {
            Console::Exception(failure, this);
            TryAgainAfterwards(failure, Bind<&PrivacyPolicyViewModel::FetchPolicy>(this));
        });
}

void PrivacyPolicyViewModel::SetHasUserReadPolicy(bool value) {
    if (!hasUserReadPolicy.Set(this, value, "HasUserReadPolicy")) return;
    // The conditions of both commands read this flag, so both are told to ask again. The getters
    // are used, not the fields, since a command may not exist yet.
    SetPolicyAcceptanceCommand()->RaiseCanExecuteChanged();
    ConfirmPolicyAcceptanceChoiceCommand()->RaiseCanExecuteChanged();
}

const Ref<ToggleCommand>& PrivacyPolicyViewModel::SetPolicyAcceptanceCommand() {
    if (!setPolicyAcceptanceCommand)
        setPolicyAcceptanceCommand = New<ToggleCommand>(Bind<&PrivacyPolicyViewModel::SetPolicyAcceptance>(this), false,
                                                        Bind<&PrivacyPolicyViewModel::HasUserReadPolicy>(this));
    return setPolicyAcceptanceCommand;
}

const Ref<ButtonCommand>& PrivacyPolicyViewModel::ConfirmPolicyAcceptanceChoiceCommand() {
    return ButtonCommand::Once(confirmPolicyAcceptanceChoiceCommand,
                               Bind<&PrivacyPolicyViewModel::ConfirmPolicyAcceptanceChoice>(this),
                               Bind(this, [this] { return hasUserReadPolicy && hasUserAcceptedPolicy; }), this);
}

// The confirm button's condition demands acceptance, so the refusing part serves callers of the
// method itself, which Describe exposes by name.
void PrivacyPolicyViewModel::ConfirmPolicyAcceptanceChoice() {
    if (hasUserAcceptedPolicy) {
        // The field is emptied before the promise resolves, so a handler that asks again gets a
        // new question instead of the finished one.
        if (onboardPrivacyPolicy) std::exchange(onboardPrivacyPolicy, nullptr).Resolve();
        return Hide(Transition::Instant());
    }
    if (!onboardPrivacyPolicy) return Hide(); // nobody has asked
    auto panel = Supervised();
    // Without a supervised panel there is no promise of its hiding to wait for, so a resolved one
    // stands in below.
    if (!panel) Hide();
    (panel ? panel->HideP() : Promise<>::Resolved())
        .Then(this,
              [] {
                  auto farewell = New<Notification>("You must accept to use the app.");
                  EventBus::Publish(farewell);
                  // Returned so that the next step waits for it, and the app doesn't quit before
                  // the notification has had its time.
                  return farewell->Expire(3);
              })
        .Then(this, [] {
            Console::Log("Quitting: user did not accept terms");
            Engine::Quit();
        });
}

}
