/*
 * Turns on the buttons for the ways to sign in that the caller names, and hands the chosen one
 * back as a promise. SelectScheme makes the promise and sets up the buttons; a press on one of
 * them, or the command for new learners, ends in Choose, which hides the panel and resolves the
 * promise.
 */
#include "startup/login/LoginSchemeSelectionViewModel.h"

#include "services/texts/Texts.h"

namespace merivo {

void LoginSchemeSelectionViewModel::Describe(TypeBuilder<LoginSchemeSelectionViewModel>& type) {
    type.Field("registrationMethod", &LoginSchemeSelectionViewModel::registrationMethod)
        .Property("IsSelfRegistrationEnabled", &LoginSchemeSelectionViewModel::isSelfRegistrationEnabled)
        .Property("Title", &LoginSchemeSelectionViewModel::Title)
        .Property("StartRegisterNewUserFlowCommand", &LoginSchemeSelectionViewModel::StartRegisterNewUserFlowCommand)
        .Refers(&LoginSchemeSelectionViewModel::loginSchemeSelectionPromise)
        .Refers(&LoginSchemeSelectionViewModel::startRegisterNewUserFlowCommand);
}

void LoginSchemeSelectionViewModel::Created() { Localizer::Register(*this); }

std::string LoginSchemeSelectionViewModel::Title() const {
    return Texts::IsReady() ? Texts::Get("login_type_select") : std::string();
}

Promise<LoginFlow::Type> LoginSchemeSelectionViewModel::SelectScheme(const Schemes& supportedLoginSchemes,
                                                                     const Schemes& supportedRegistrationSchemes,
                                                                     Transition transition) {
    loginSchemeSelectionPromise = Promise<LoginFlow::Type>();
    isSelfRegistrationEnabled.Set(this, !supportedRegistrationSchemes.empty());
    // Buttons that an earlier call switched off must be found too, or they could not come back
    // when their scheme is supported this time.
    for (auto& button : Host().FindAllBelow<SelectableLoginScheme>(Inactive::Include)) {
        button->Initialize();
        // A button whose type is not in the list is switched off, so an empty list leaves none to
        // press.
        button->Host().SetActive(std::ranges::count(supportedLoginSchemes, button->SchemeType()) > 0);
        button->Selected().Subscribe(Bind<&LoginSchemeSelectionViewModel::OnSchemeSelected>(this));
    }
    Localize();
    Show(transition);
    return loginSchemeSelectionPromise;
}

const Ref<ButtonCommand>& LoginSchemeSelectionViewModel::StartRegisterNewUserFlowCommand() {
    // The condition reads the flag that SelectScheme sets from whether there is a way to register.
    return ButtonCommand::Once(startRegisterNewUserFlowCommand,
                               Bind<&LoginSchemeSelectionViewModel::StartRegisterUserFlow>(this),
                               Bind(this, [this] { return isSelfRegistrationEnabled.Value(); }), this);
}

void LoginSchemeSelectionViewModel::OnSchemeSelected(const Ref<SelectableLoginScheme>& button) {
    Console::Log("Selected: " + button->Name());
    Choose(button->SchemeType());
}

void LoginSchemeSelectionViewModel::StartRegisterUserFlow() {
    // Every method but Phone leads to RegisterWithEmail.
    Choose(registrationMethod == RegistrationMethod::Phone ? LoginFlow::Type::RegisterWithPhone
                                                           : LoginFlow::Type::RegisterWithEmail);
}

// The first choice counts: others can be pressed as long as the panel is on its way out.
void LoginSchemeSelectionViewModel::Choose(LoginFlow::Type scheme) {
    Hide();
    // The member is emptied before Resolve runs, so a handler that calls SelectScheme again at
    // once has its new promise left alone.
    if (loginSchemeSelectionPromise) std::exchange(loginSchemeSelectionPromise, nullptr).Resolve(scheme);
}

}
