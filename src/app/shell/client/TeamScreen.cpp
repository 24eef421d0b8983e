/*
 * Shows the team's growth in a menu tab, offers surveys that are due, and adds a flow node that
 * changes the camera under a fade. A first certification that counts for the team sets a flag and,
 * once the run is reset and the loading screen gone, selects the tab. Opening it consumes the flag
 * and plays the step from the old level to the new one; without the flag the present level is
 * simply shown. The surveys are checked at the start and after each reset.
 */
#include "app/shell/client/TeamScreen.h"

#include "app/scenario/scene/ScenarioCameras.h"
#include "app/shell/menu/Frames.h"
#include "app/shell/menu/MainMenu.h"
#include "app/shell/settings/ServerPlayerSettings.h"
#include "engine/core/PerRun.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/Fader.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/IPersistentVariables.h"
#include "services/backend/User.h"
#include "services/config/Settings.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"
#include "ui/components/LoadingScreen.h"
#include "ui/feedback/BlingMaster.h"
#include "world/audio/AudioManager.h"

namespace merivo {

static PerRun<bool> newTeamLevelReached; ///< since the tab was last opened

void TeamScreen::Describe(TypeBuilder<TeamScreen>& type) {
    type.Field("teamButtonIcon", &TeamScreen::teamButtonIcon)
        .Field("teamScreen", &TeamScreen::teamScreen)
        .Field("newTeamPhoto", &TeamScreen::newTeamPhoto)
        .Field("progressPanel", &TeamScreen::progressPanel)
        .Field("oldTeamImages", &TeamScreen::oldTeamImages)
        .Field("newTeamImages", &TeamScreen::newTeamImages)
        .Field("progressBlips", &TeamScreen::progressBlips)
        .Field("progressChecks", &TeamScreen::progressChecks)
        .Property("Score", &TeamScreen::score)
        .Method("CloseTeamScreen", &TeamScreen::CloseTeamScreen);
}

bool TeamScreen::AffectsTeam(const Scenario& scenario) {
    // Both ends belong to the range, so the ids 2 to 6 give five scenarios and a level between 0
    // and 5.
    return scenario.id >= MinScenarioId && scenario.id <= MaxScenarioId;
}

int TeamScreen::TeamLevel() {
    auto root = ScenarioData::Data() ? ScenarioData::Data()->GetCategory(0) : nullptr;
    // Before the scenario data is there, or without that category, the level is 0.
    if (!root) return 0;
    return static_cast<int>(std::ranges::count_if(
        root->scenarios, [](auto& scenario) { return AffectsTeam(*scenario) && scenario->playerData.IsCertified(); }));
}

void TeamScreen::Created() {
    EventBus::Subscribe(Bind<&TeamScreen::HandleCertified>(this));
    // A link can lead from here to a scenario, and its end back.
    EventBus::Subscribe<ModuleEvent::Reset>(Bind(this, [this] {
        if (teamScreen->IsShown()) ShowScore();
    }));
}

void TeamScreen::Started() {
    MainMenu::AddButton({"btn_team", teamButtonIcon, Bind<&TeamScreen::Open>(this), Bind<&TeamScreen::Close>(this)});
}

void TeamScreen::CloseTeamScreen() { MainMenu::ForceButtonSelection(0); }
void TeamScreen::Close() { teamScreen->Hide(); }

void TeamScreen::HandleCertified(const ModuleEvent::Certified& message) {
    *newTeamLevelReached = AffectsTeam(*message.Scenario()) && message.firstCertification;
    if (!*newTeamLevelReached) return;
    // The certification comes during the run, while the menu can only change tabs after it.
    // Subscribing once limits the jump to a single return.
    EventBus::SubscribeOnce<ModuleEvent::Reset>(Bind(this, [this] {
        LoadingScreen::WhenGone(Bind(this, [this] {
            if (teamScreen->IsShown()) CloseTeamScreen(); // a link has led from there to the scenario
            MainMenu::ForceButtonSelection(TabIndex);
        }));
    }));
}

// Reads and clears the flag in one step, so the new level is celebrated once and the next opening
// is a plain one.
void TeamScreen::Open() { ShowTeamScreen(TeamLevel(), std::exchange(*newTeamLevelReached, false)); }

void TeamScreen::ShowTeamScreen(int level, bool isNew) {
    // The screen starts from the level before: a new level 3 starts at 2. Level 0 has none before
    // it and stays 0.
    const int oldLevel = isNew && level > 0 ? level - 1 : level;
    Console::Log("Team screen - oldLevel:" + std::to_string(oldLevel) + " newLevel:" + std::to_string(level), this);
    // An earlier opening has left the score and both panels in their final state, so they go back
    // before the screen appears.
    score.Set(this, 0);
    newTeamPhoto->PositionAt("Hide");
    progressPanel->PositionAt("Hide");
    // The position in the list is the level, so level 0 has an image too. A level beyond the list
    // leaves all images off.
    auto showOnly = [](auto& images, int shown) {
        for (int i = 0; auto& image : images) image->SetActive(i++ == shown);
    };
    showOnly(oldTeamImages, oldLevel);
    if (isNew) showOnly(newTeamImages, level);
    // The lists are filled in the scene and may differ in length; the shortest one sets the limit.
    const size_t steps = std::min({oldTeamImages.size(), progressBlips.size(), progressChecks.size()});
    for (size_t i = 0; i < steps; i++) {
        // With an old level of 2 the steps 0 and 1 are filled and checked. Step 2 stays empty, and
        // Celebrate fills it when level 3 is new.
        const bool isReached = static_cast<int>(i) < oldLevel;
        progressChecks[i]->Host().SetActive(isReached);
        progressBlips[i]->SetFillAmount(isReached ? 1 : 0);
    }

    auto shown = teamScreen->Show();
    // A new level puts the photo and half a second of rest between the screen and the progress
    // panel. The score and the celebration wait for the panel in both cases, so the score stays 0
    // until then.
    if (isNew)
        shown = shown.Then(this, [this] { return newTeamPhoto->Show(); }).Then(this, [] {
            return Execute::Promise::Wait(0.5);
        });
    shown.Then(this, [this] { return progressPanel->ShowAndMoveTo("Show"); }).Then(this, [this, level, isNew] {
        ShowScore();
        if (isNew && level > 0) Celebrate(level);
    });
}

void TeamScreen::ShowScore() { score.Set(this, ScenarioData::Data() ? ScenarioData::Data()->GetTotalHighscore() : 0); }

void TeamScreen::Celebrate(int level) {
    // Level 3 fills step 2. ShowTeamScreen calls this only for levels above 0. A level for which
    // the scene has no blip or check is not celebrated.
    auto step = static_cast<size_t>(level - 1);
    if (step >= progressBlips.size() || step >= progressChecks.size()) return;
    auto blip = progressBlips[step];
    auto cheer = [this](const char* sound, const SceneObject& place, const char* sparks) {
        if (!teamScreen->IsShown()) return; // the next scenario may have begun
        AudioManager::Instance()->PlayClipByName(sound);
        BlingExtensions::BlingMe(place, sparks);
    };
    auto fill = Tweens::To(blip, &Image::FillAmount, &Image::SetFillAmount, 1, 0.5f);
    // The check mark waits until its blip is full, and the second cheer follows 2.5 seconds later.
    fill->OnComplete(Bind(this, [this, cheer, blip, check = progressChecks[step]] {
        Ref<SceneObject> mark = &check->Host();
        if (auto image = mark->GetComponent<Image>()) {
            // Made transparent before it is activated, so that the mark fades in and isn't seen at
            // full strength first.
            image->SetTintAlpha(0);
            image->CrossFadeAlpha(1, 0.1f);
        }
        mark->SetActive(true);
        PunchScale(mark, {2, 2, 2}, 0.2f);
        cheer("orchestralWin", blip->Host(), "HappySmiley");
        Execute::Delayed(2.5, Bind(this, [this, cheer] { cheer("RocketPop", newTeamPhoto->Host(), "RocketPop"); }));
    }));
}

void SurveyChecker::Created() {
    // A missing setting ends the check, but never the way back to the menu.
    EventBus::Subscribe<ModuleEvent::Reset>(Bind(this, [] { Console::Guard({}, &SurveyChecker::CheckSurveys); }));
}

// A survey is recognised by its English name, without regard to case; one without an English name
// is never due. The first survey is due at once, the third after enough play time, and others not
// at all.
static bool IsDue(ProjectSurvey& survey) {
    auto isNamed = [&](std::string_view name) {
        auto found = std::ranges::find_if(
            survey.name.elements, [](auto& element) { return EqualsIgnoringCase(element.language, "english"); });
        return found != survey.name.elements.end() && EqualsIgnoringCase(found->value, name);
    };
    if (isNamed("FirstSurvey")) return true;
    if (!isNamed("ThirdSurvey")) return false;
    const int played = ServerPlayerSettings::PlayTimeInSeconds();
    Console::Log("Third survey rejectable: " + Value(survey.isRejectable).ToText() + " " + std::to_string(played));
    auto minutes = Settings::GetValue<float>(survey.isRejectable ? "ThirdSurveyFirstShow" : "ThirdSurveySecondShow");
    // The setting is in minutes and the play time in seconds: a setting of 90 makes the survey due
    // from 5400 seconds on.
    return minutes * 60 <= static_cast<float>(played);
}

void SurveyChecker::CheckSurveys() {
    std::vector<Ref<ProjectSurvey>> due;
    for (auto& survey : Surveys::GetAllSurveys()) {
        if (survey->HasBeenShown()) continue;
        // Has to come before IsDue, which picks the setting for the third survey by isRejectable.
        // Once declined, a survey is measured by ThirdSurveySecondShow and can't be rejected
        // again.
        if (User::IsLoggedIn() && User::Variables()->Schedule()->GetBool(survey->name.Value() + ".HasBeenDeclined"))
            survey->isRejectable = false;
        if (IsDue(*survey)) due.push_back(survey);
    }
    MainMenuStoryboard::AddSurveysToTake(due);
}

namespace {

// Holds the flow until the fade has ended. A cancelled fade counts as ended too: without the Catch
// the Then would be skipped and the flow would stay at this node.
class SwitchCameraAndFadeOutNode final : public CustomExecutionFluxNode {
    TYPE(SwitchCameraAndFadeOutNode, CustomExecutionFluxNode)
public:
    explicit SwitchCameraAndFadeOutNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Camera", &SwitchCameraAndFadeOutNode::cameraName);
        RegisterInputHandler("Text", &SwitchCameraAndFadeOutNode::text);
    }

private:
    void BeginExecute() override {
        CameraManager::SwitchCamera(cameraName);
        // The input may be the key of a text or the text itself; what isn't found as a key is
        // shown as it stands.
        Fader::FadeOut(1.5f, Texts::TryGet(text).value_or(text))
            .Catch<FadeCancelledException>([](auto&) {}) // another fade may take over
            .Then(this, [this] { EndExecute(); });
    }
    std::string cameraName, text;
};

}

void AddClientNodes() { NodeFactory::Add<SwitchCameraAndFadeOutNode>("SwitchCameraAndFadeOut"); }

}
