/*
 * Leads the learner through a queue of surveys. A ShowSurveys event fills the queue;
 * ShowNextSurveyInQueue takes the first, sets the texts and gets the icon, and ShowWith opens the
 * panel. Taking and declining both end in Hide, and OnHideComplete asks for the next. An empty
 * queue resolves the event, so its sender can go on. If a module is running by the time a survey
 * could open, all that is left moves to the main menu.
 */
#include "app/shell/overlays/SurveyPanel.h"

#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/shell/menu/Frames.h"
#include "app/shell/overlays/UiManager.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/IPersistentVariables.h"
#include "services/backend/User.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/VersionedResources.h"
#include "ui/components/XuiShowable.h"
#include "world/audio/AudioManager.h"

namespace merivo {

void SurveyPanel::Describe(TypeBuilder<SurveyPanel>& type) {
    type.Refers(&SurveyPanel::icon)
        .Refers(&SurveyPanel::surveysToShow)
        .Refers(&SurveyPanel::currentSurvey)
        .Refers(&SurveyPanel::currentEvent)
        .Property("Title", &SurveyPanel::Title)
        .Property("Description", &SurveyPanel::Description)
        .Property("ButtonText", &SurveyPanel::ButtonText)
        .Property("CanClose", &SurveyPanel::CanClose)
        .Property("Icon", &SurveyPanel::Icon)
        .Property("HasIcon", &SurveyPanel::HasIcon)
        .Property("ShowWebGlPermissionReminder", &SurveyPanel::ShowWebGlPermissionReminder)
        .Method("TakeSurvey", &SurveyPanel::TakeSurvey)
        .Method("DeclineSurvey", &SurveyPanel::DeclineSurvey)
        .Method("ShowAnySurvey", &SurveyPanel::ShowAnySurvey);
}

void SurveyPanel::OnAwake() { EventBus::Subscribe(Bind<&SurveyPanel::ShowSurveys>(this)); }

void SurveyPanel::Destroyed() {
    if (currentEvent) currentEvent->Reject(CancelledException("The surveys were taken away."));
}

void SurveyPanel::ShowSurveys(UiEvent::ShowSurveys& request) {
    // The one before it has to go on without the rest of its surveys.
    if (auto replaced = std::exchange(currentEvent, &request)) replaced->Resolve();
    // The new list takes the place of what was left, and a survey on screen gives way to the first
    // of it. While the panel is leaving, OnHideComplete starts the list.
    surveysToShow = request.surveys;
    // One that is leaving makes room by itself.
    if (!IsActive() || Panel()->IsShown()) ShowNextSurveyInQueue();
}

void SurveyPanel::ShowNextSurveyInQueue() {
    if (surveysToShow.empty()) {
        // Cleared before it resolves, so a new request that the sender makes from there isn't
        // lost.
        if (auto done = std::exchange(currentEvent, nullptr)) done->Resolve();
        return;
    }
    currentSurvey = surveysToShow.front();
    surveysToShow.erase(surveysToShow.begin());
    SetTitle(currentSurvey->title.Value());
    SetDescription(currentSurvey->description.Value());
    SetButtonText(currentSurvey->buttonText.Value());
    SetCanClose(currentSurvey->isRejectable);
    if (currentSurvey->icon.empty()) {
        if (Allow(DebugFilter(), DebugLevel::Verbose))
            Console::Log("Survey has no icon, will just show white texture", this);
        return ShowWith(Texture::White());
    }
    // Keeps a missing icon from stopping the survey: white goes on to `show` like a loaded
    // picture.
    auto replace = [this, survey = currentSurvey] {
        if (Allow(DebugFilter(), DebugLevel::Warning))
            Console::Warning("Unable to load icon for survey: " + survey->title.Value(), this);
        return Texture::White();
    };
    // An icon can come after other surveys took the place of this one.
    auto show = [this, survey = currentSurvey](const Ref<Texture>& picture) {
        if (survey == currentSurvey) ShowWith(picture);
    };
    VersionedTexture::Get(currentSurvey->icon).Catch<MissingResourceException>(this, replace).Then(this, show);
}

void SurveyPanel::SetIcon(const Ref<Texture>& value) {
    SetNotify(this, icon, value, "Icon");
    SetNotify(this, hasIcon, value && value != Texture::White(), "HasIcon");
}

void SurveyPanel::ShowWith(const Ref<Texture>& picture) {
    if (ModuleManager::CurrentModule()) return Postpone(); // a run has begun before the icon came
    SetIcon(picture);
    AudioManager::Instance()->PlayClipByName("NextQuestionNew");
    Show();
}

void SurveyPanel::Postpone() {
    // The current survey is handed over by itself, as it has left the queue already. With A
    // current and B and C queued, the menu gets A, then B and C. The emptied queue then makes
    // ShowNextSurveyInQueue resolve the event.
    MainMenuStoryboard::AddSurveysToTake({currentSurvey});
    MainMenuStoryboard::AddSurveysToTake(surveysToShow);
    surveysToShow.clear();
    ShowNextSurveyInQueue();
}

std::string SurveyPanel::Link() const {
    std::string link = currentSurvey->link.Value();
    // The search runs on a lower-cased copy, so the case of the token in the link doesn't matter;
    // only the first one is replaced. For user 42, a link ending in "?[UserId]" then ends in
    // "?userid=42".
    if (size_t at = ToLower(link).find(Token); at != std::string::npos)
        link.replace(at, Token.size(), "userid=" + std::to_string(User::Id()));
    return link;
}

void SurveyPanel::TakeSurvey() {
    if (!currentSurvey) return;
    std::string link = Link();
    if (Allow(DebugFilter(), DebugLevel::Info)) Console::Log("Opening survey link: " + link, this);
    if (!UiManager::IsWebPage(link)) {
        Console::Warning("Only web pages open, not '" + link + "'.", this);
        Hide();
        return;
    }
    auto page = EventBus::Promise::Publish(New<UiEvent::ShowWebPage>(link, UiManager::RedirectAddress()));
    // One whose page can't open is offered again.
    if (!page.IsRejected()) currentSurvey->MarkAsShown();
    // Waits until the page's promise settles, well or badly, and then makes room for the next
    // survey.
    page.Finally(this, [this] { Hide(); });
}

void SurveyPanel::DeclineSurvey() {
    if (!currentSurvey) return;
    if (Allow(DebugFilter(), DebugLevel::Info)) Console::Log("Declining survey " + currentSurvey->title.Value(), this);
    // If this object comes up again, ShowNextSurveyInQueue passes the value on to CanClose. The
    // variable below keeps the refusal for users who are logged in.
    currentSurvey->isRejectable = false;
    if (User::IsLoggedIn())
        User::Variables()->Schedule()->SetBool(currentSurvey->name.Value() + ".HasBeenDeclined", true);
    Hide();
}

void SurveyPanel::ShowAnySurvey() {
    EventBus::Promise::Publish(New<UiEvent::ShowSurveys>(Surveys::GetAllSurveys())).MarkHandled();
}

void SurveyPanel::OnHideComplete() {
    // The base comes first: it sets IsActive to false, which would otherwise undo the true that
    // the next survey's OnShow sets.
    OverlayPanel::OnHideComplete();
    ShowNextSurveyInQueue();
}

}
