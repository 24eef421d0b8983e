/*
 * Publishes the events that open overlays, and asks the learner before signing out, leaving a run
 * or closing the application. Closing and signing out change their text while points are at risk;
 * signing out and leaving act through OnAccept, and so only on a clear yes. The question about
 * leaving is tied to the current run: when that run ends first, the answer is rejected with
 * CancelledException and the question has no effect. Web pages must pass IsWebPage before their
 * event goes out, together with the address at which they close again.
 */
#include "app/shell/overlays/UiManager.h"

#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/UiEvent.h"
#include "app/shell/menu/ContentLink.h"
#include "engine/core/PerRun.h"
#include "engine/device/Closing.h"
#include "foundation/events/EventBus.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/Playthrough.h"
#include "services/backend/replies/Company.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"
#include "services/texts/Languages.h"
#include "services/texts/Texts.h"
#include "startup/ApplicationQuitter.h"

namespace merivo {

void UiManager::Describe(TypeBuilder<UiManager>& type) {
    type.Method("RequestViewTermsOfService", &UiManager::RequestViewTermsOfService)
        .Method("RequestViewPrivacyPolicy", &UiManager::RequestViewPrivacyPolicy)
        .Method("RequestAvatarSelectionWindow", &UiManager::RequestAvatarSelectionWindow)
        .Method("RequestLanguageSelectionWindow", &UiManager::RequestLanguageSelectionWindow)
        .Method("RequestReturnToMenu", &UiManager::RequestReturnToMenu);
}

void UiManager::Created() { Closing::Requested().Subscribe(&UiManager::HandleClosing); }

/// What a question says of the points: those that are stored nowhere yet come first.
static const char* UnlessAtRisk(const char* token) {
    return Playthrough::IsAnyAtRisk() ? "txt_confirm_unsaved" : token;
}

static Promise<PopupAnswer> AskWhetherToQuit(const char* content) {
    return Popup::ShowWarning(Texts::Get("lbl_confirm_quit"), Texts::Get(content), Texts::Get("btn_yes"),
                              Texts::Get("btn_no"));
}

void UiManager::HandleClosing() {
    auto run = ModuleManager::CurrentModule();
    // Nothing is asked when there is nothing to lose: no run, or one already in Ending, and no
    // points at risk. A run in Ending with points at risk still leads to the question, then with
    // the text txt_confirm_unsaved.
    if ((!run || run->State() == ModuleState::Ending) && !Playthrough::IsAnyAtRisk()) return;
    Closing::Wait();
    AskWhetherToQuit(UnlessAtRisk("txt_confirm_quit_module")).Then([](PopupAnswer answer) {
        // Only Decline keeps the application open; every other answer goes on to quit.
        if (answer == PopupAnswer::Decline) return Closing::GoOn();
        ApplicationQuitter::StaticQuit(); // a run that is cut off has no end to report
    });
}

void UiManager::RequestGameSettingsWindow() { EventBus::Publish(New<UiEvent::ShowGameSettings>()); }
void UiManager::RequestPlayerSettingsWindow() { EventBus::Publish(New<UiEvent::ShowPlayerSettings>()); }
void UiManager::RequestTutorial() { EventBus::Publish(New<UiEvent::ShowTutorial>()); }
void UiManager::RequestAvatarSelectionWindow() { EventBus::Publish(New<UiEvent::ShowAvatarSelector>()); }
void UiManager::RequestLanguageSelectionWindow() { EventBus::Publish(New<UiEvent::ShowLanguageSelector>()); }

// Runs `act` for Accept alone. A question that is cancelled counts as no answer, so its
// CancelledException ends here, while other failures are not caught.
static void OnAccept(const Promise<PopupAnswer>& answer, void (*act)()) {
    answer
        .Then([act](PopupAnswer given) {
            if (given == PopupAnswer::Accept) act();
        })
        .Catch<CancelledException>([] {});
}

void UiManager::RequestLogout() {
    OnAccept(Popup::ShowPrompt(Texts::Get("lbl_confirm_logout"), Texts::Get(UnlessAtRisk("txt_confirm_logout"))),
             &ApplicationQuitter::StaticForgetMeAndQuit);
}

static Promise<PopupAnswer> AskWhetherToLeave() {
    auto answer = AskWhetherToQuit("txt_confirm_quit_module");
    // Attached to the same answer that is rejected below when the run ends, so a late question
    // can't trigger an exit. Without a current run nothing cancels the question, and it waits for
    // the learner.
    OnAccept(answer, [] { ModuleManager::ExitToMainMenu(true, 0); });
    // It can end behind the question, which nobody would understand in the menu.
    if (auto run = ModuleManager::CurrentModule())
        EventBus::Subscribe<ModuleEvent::Ended>(
            Bind(run.Get(), [answer] { answer.Reject(CancelledException("The run is over.")); }));
    return answer;
}

void UiManager::RequestReturnToMenu() {
    // The button can be pressed until it has faded out, and the points of a run that is over are safe.
    auto run = ModuleManager::CurrentModule();
    // No run at all still leads to the question; only a run in Ending ignores the button.
    if (!run || run->State() != ModuleState::Ending) AskWhetherToLeave();
}

void UiManager::AskToLeave() {
    struct Question {
        Promise<PopupAnswer> answer = nullptr;
    };
    static PerRun<Question> last;
    // A link followed twice finds the first question still pending and adds no second one. Once
    // that is answered or cancelled, the next call asks again.
    if (last->answer && last->answer.IsPending()) return;
    last->answer = AskWhetherToLeave();
    // Accept is already handled in AskWhetherToLeave; this second chain adds what Decline needs.
    // It has to catch the cancellation itself, since the catch in OnAccept covers only its own
    // chain.
    last->answer
        .Then([](PopupAnswer given) {
            if (given == PopupAnswer::Decline) ContentLink::Forget(); // else it leads away when the run is over
        })
        .Catch<CancelledException>([] {});
}

std::string UiManager::RedirectAddress() { return ApiEnvironment::BaseUrl() + "/redirect"; }

void UiManager::RequestWebPage(const std::string& url, const std::string& fallback) {
    if (!IsWebPage(url)) return Console::Warning("Only web pages open, not '" + url + "'.");
    EventBus::Publish(New<UiEvent::ShowWebPage>(url, fallback));
}

void UiManager::RequestViewTermsOfService() { RequestWebPage(App::Info::TermsOfServiceUrl(), RedirectAddress()); }

void UiManager::RequestViewPrivacyPolicy() {
    auto company = App::Info::Company();
    // The configured address must not have a query of its own, because "?" is added here. Without
    // a company or a known locale the parameter stays in place with an empty value, as in
    // "?company_name_key=&locale=".
    RequestWebPage(Settings::Get<DeploymentSettings>().privacyPolicyUrl +
                       "?company_name_key=" + (company ? company->nameKey : "") +
                       "&locale=" + Languages::GetLocaleFromName(App::State::Language()).value_or(""),
                   RedirectAddress());
}

}
