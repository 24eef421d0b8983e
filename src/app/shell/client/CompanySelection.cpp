/*
 * Settles which of two companies the learner belongs to before the sign-in, and loads the next
 * scene. A choice is first held in memory; the login event writes it to the preferences and the
 * logout event deletes it there. At the next start a saved company can skip the question. Two
 * smaller components lead back to the question and copy the app's language into a game variable.
 */
#include "app/shell/client/CompanySelection.h"

#include "engine/core/PerRun.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scene.h"
#include "foundation/execution/Execute.h"
#include "model/variables/GameVariables.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/content/ResourceProvider.h"
#include "services/texts/Texts.h"
#include "ui/components/XuiButton.h"
#include "ui/components/XuiShowable.h"
#include "world/scenes/NextScene.h"

namespace merivo {

// Carries the choice from the button to the login event, whose handler gets no argument. It has to
// be set before the login, since SaveCompanyPref writes whatever it holds.
static PerRun<std::string> currentCompany;

std::optional<std::string> CompanySelectionLogic::SavedCompany() {
    if (!Preferences::Has(CompanyPlayerPref)) return {};
    return Preferences::Text(CompanyPlayerPref);
}

void CompanySelectionLogic::SetSavedCompany(const std::string& company) {
    Preferences::SetText(CompanyPlayerPref, company);
}

void CompanySelectionLogic::ListenForEvents() {
    User::LoggedIn().Subscribe(&CompanySelectionLogic::SaveCompanyPref);
    User::LoggedOut().Subscribe(&CompanySelectionLogic::ClearCompanyPref);
}

void CompanySelectionLogic::SetCurrentCompany(const std::string& company) {
    Console::Log("SET CURRENT COMPANY " + company);
    *currentCompany = company;
    App::Info::SetCompanyName(company);
}

void CompanySelectionLogic::SaveCompanyPref() {
    Console::Log("SAVING COMPANY PREF " + *currentCompany);
    SetSavedCompany(*currentCompany);
}

void CompanySelectionLogic::ClearCompanyPref() {
    Console::Log("CLEARING COMPANY PREF");
    Preferences::Delete(CompanyPlayerPref);
}

void CompanySelection::Describe(TypeBuilder<CompanySelection>& type) {
    type.Field("content", &CompanySelection::content)
        .Field("worldButton", &CompanySelection::worldButton)
        .Field("northAmericaButton", &CompanySelection::northAmericaButton);
}

void CompanySelection::Created() {
    worldButton->OnClicked().AddListener(Bind(this, [this] { Choose("vornak"); }));
    northAmericaButton->OnClicked().AddListener(Bind(this, [this] { Choose("vornak_usa"); }));
}

/// Both can still be pressed until the next scene is there.
void CompanySelection::Choose(const char* company) {
    // The first press finds false and goes on; each later one finds true and does nothing.
    if (!std::exchange(hasChosen, true)) SetCompanyAndLoadNextScene(company);
}

void CompanySelection::Started() {
    CompanySelectionLogic::ListenForEvents();
    auto saved = CompanySelectionLogic::SavedCompany();
    // The saved company is only reused when an offline user is available. Otherwise it is deleted
    // and the learner is asked again. The events are subscribed before this, so both ways notice
    // the coming login.
    if (saved && User::OfflineUser::IsAvailable()) return SetCompanyAndLoadNextScene(*saved);
    CompanySelectionLogic::ClearCompanyPref();
    Execute::OnCondition(&Texts::IsReady, Bind(this, [this] { content->Show(); }));
    BringTexts();
}

/// What was given up is asked for again by the next scene, but without texts nobody could choose a region and get
/// there.
void CompanySelection::BringTexts() {
    constexpr double pause = 5;
    // Runs only when the download fails. After the pause it stops if the texts have come
    // meanwhile; otherwise it resets the moment and starts over, so the attempts go on until the
    // texts are ready. Started shows the content by waiting for the same condition.
    ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin).Catch(this, [this] {
        Execute::Delayed(pause, Bind(this, [this] {
                             if (Texts::IsReady()) return;
                             ResourceProvider::ResetMoment(AccessMoment::BeforeLogin);
                             BringTexts();
                         }));
    });
}

void CompanySelection::SetCompanyAndLoadNextScene(const std::string& company) {
    CompanySelectionLogic::SetCurrentCompany(company);
    LoadNextScene();
}

void RegionChange::Describe(TypeBuilder<RegionChange>& type) {
    type.Property("CanChange", &RegionChange::canChange).ListenerMethod("Change", &RegionChange::Change);
}

static constexpr const char* regionScene = "Scenes/Region";

void RegionChange::Started() { canChange.Set(this, Scenes::Has(regionScene)); }

void RegionChange::Change() {
    if (!canChange) return;
    // Has to happen before the scene loads: a company that is still saved could make the selection
    // skip its question.
    CompanySelectionLogic::ClearCompanyPref();
    Scenes::Load(regionScene);
}

void CurrentLanguageVariable::Created() {
    Localizer::Register(*this);
    // Authors get new variables while the app runs.
    ResourceProvider::DependencyResolved().AddListener(Bind<&CurrentLanguageVariable::Localize>(this));
}

void CurrentLanguageVariable::Localize() {
    constexpr const char* name = "currentlanguage";
    // The variable is optional. If it is added later, the listener above brings its value up to
    // date.
    if (!GameVariables::Has(name)) return;
    // Authors may have made it a number, say. All that comes after it still has to speak the new language.
    Console::Guard(this, [] { GameVariables::Get<std::string>(name)->SetValue(App::State::Language()); });
}

}
