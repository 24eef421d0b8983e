/*
 * Drives three stages of the shell: the main menu, the run of a scenario and the summary after it.
 * Entering the menu or a run shows the loading screen and then works through promise steps, which
 * may finish after the learner has moved on; several therefore check again what is current. The
 * menu also receives links: HandleLink notes one, and OpenLink refreshes the content and publishes
 * the scenario it names, or falls back to Enter. Surveys gather in a list that lasts for the run
 * of the app until the menu shows them.
 */
#include "app/shell/menu/Frames.h"

#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/PlayerFreeze.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "app/shell/UiEvent.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/boot/MerivoData.h"
#include "app/shell/client/RunRules.h"
#include "app/shell/menu/ContentLink.h"
#include "app/shell/menu/MainMenu.h"
#include "app/shell/menu/ScenarioView.h"
#include "app/shell/menu/SummaryPanel.h"
#include "app/shell/overlays/PopupPanel.h"
#include "app/shell/overlays/TutorialViewManager.h"
#include "app/shell/overlays/UiManager.h"
#include "app/shell/settings/PlayerMenu.h"
#include "dialogue/DialogSettings.h"
#include "engine/audio/AudioClip.h"
#include "engine/resources/Resources.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/execution/PromiseAdapters.h"
#include "gui/Fader.h"
#include "model/notifications/Notification.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/DataStore.h"
#include "services/backend/User.h"
#include "services/config/App.h"
#include "services/config/Deeplink.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/ResourceProvider.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/Registry.h"
#include "ui/feedback/FloatyNotificationHandler.h"
#include "world/audio/AudioClipCatalog.h"
#include "world/audio/AudioManager.h"
#include "world/player/Player.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

PerRun<std::vector<Ref<ProjectSurvey>>> surveysToTake;

Ref<XuiShowable> Panel(const char* name) { return Registry::UI().Get<XuiShowable>(name); }

/// What is only decoration must not keep the learner out.
Promise<> Tolerated(const Promise<>& promise) {
    // Logging the failure in Catch lets the chain go on, so the steps after it still run.
    return promise.Catch([](const std::exception_ptr& failure) { Console::Exception(failure); });
}

}

void MainMenuStoryboard::Describe(TypeBuilder<MainMenuStoryboard>& type) {
    type.Property("ShowLeaderboardsButton", &MainMenuStoryboard::showLeaderboardsButton)
        .Field("localPlayerView", &MainMenuStoryboard::localPlayerView);
}

void MainMenuStoryboard::Created() {
    EventBus::Subscribe<UiEvent::UserInfoUpdated>(Bind<&MainMenuStoryboard::UpdatePlayerData>(this));
    Deeplink::Received().AddListener(Bind<&MainMenuStoryboard::HandleLink>(this));
}

void MainMenuStoryboard::Started() {
    auto& rankings = LeaderboardView::LeaderboardConfig();
    showLeaderboardsButton.Set(this, rankings.showLeaderboards && !rankings.leaderboards.empty());
    auto& settings = MerivoData::Settings();
    if (settings && settings->MainMenuBackgroundType() == MainMenuBackgroundType::Sprite)
        MainMenu::SetBackgroundImage(settings->BackgroundSprite());
}

// Chooses by what is going on. In an active menu without a run, the link opens once the loading
// screen is gone. A learner in a full scenario is asked first. Otherwise, as for testers, single
// parts or runs that are ending, it goes straight to the main menu, whose Enter takes up a waiting
// link.
void MainMenuStoryboard::HandleLink(const std::string&) {
    // Authors get a link after each change, also of what the menu says.
    if (!Deeplink::LeadsToContent() && !DataStore::IsForTesters()) return;
    // OpenLink clears this flag. Raised again while OpenLink is at work, it makes that start over
    // with the newer link.
    hasNewLink = true;
    auto run = ModuleManager::CurrentModule();
    if (!run && IsActive())
        LoadingScreen::WhenGone(Bind(this, [this] {
            // Time may have passed: the link may have been opened by now, or the menu left.
            if (hasNewLink && IsActive()) OpenLink();
        }));
    // A run that counts isn't left without a question.
    else if (run && run->State() != ModuleState::Ending && !run->Scenario()->IsPart() && !DataStore::IsForTesters())
        UiManager::AskToLeave();
    else ModuleManager::ExitToMainMenu(true, 0);
}

/// Authors move people and things while the app runs: the next run loads its place anew.
static Promise<> LeavePlace() {
    if (!Settings::Get<DeveloperSettings>().bringNewContent) return Promise<>::Resolved();
    return Tolerated(SceneController::UnloadAllTransient().Then([] {
        // Goes through a copy of the list, since unloading may change the one that AssetBundle
        // keeps.
        for (auto& bundle : std::vector(AssetBundle::Loaded()))
            if (bundle->IsSceneBundle()) AssetBundleProxy::GetOrCreate(bundle)->Unload();
        return AsPromise(Resources::UnloadUnused());
    }));
}

// The order matters: new content comes before the link is looked up, so that it finds what was
// just published, and CheckLearner comes before Take, which uses up the arguments.
void MainMenuStoryboard::OpenLink() {
    hasNewLink = false;
    LoadingScreen::Show()
        .Then(this, &Execute::Promise::OnFrameEnd) // the people of the run before are gone by then
        .Then(this, &ResourceProvider::BringNew)
        .Then(this, &LeavePlace)
        .Then(this, &ContentLink::CheckLearner)
        .Then(this, [this] {
            if (hasNewLink) return OpenLink(); // it can be about what was published since
            auto scenario = ContentLink::Take();
            // Testers may start at any time; for learners RunRules decides.
            if (scenario && (DataStore::IsForTesters() || RunRules::MayStartRun()))
                EventBus::Publish(New<ModuleEvent::Selected>(scenario));
            // This relies on listeners having set the module during Publish. Take has used up the
            // link's arguments by now, so Enter can go on to the menu instead of coming back here.
            if (!ModuleManager::CurrentModule()) Enter(); // it can't be played
        });
}

// A waiting link goes before the menu. Without one, scene and camera are prepared behind the
// loading screen, and surveys and messages wait until it is hidden.
void MainMenuStoryboard::Enter() {
    StoryboardFrame::Enter();
    if (Deeplink::LeadsToContent()) return OpenLink();
    LoadingScreen::Show()
        .Then(this,
              [] {
                  if (Fader::IsFadedOut()) Fader::FadeIn();
                  if (auto audio = AudioManager::Instance(); audio->IsPlayingAmbiance()) audio->StopAmbience();
                  return Tolerated(TryLoadMenuScene());
              })
        .Then(this,
              [this] {
                  Tolerated(DownloadAndPlayMenuMusic()); // it comes in while the learner looks round
                  ShowMenu();
                  return Execute::Promise::Wait(1); // it is laid out by then, and its pictures are there
              })
        .Then(this, [] { return LoadingScreen::Hide(); })
        .Then(this, [this] {
            ShowSurveys();
            SeeToScenarios();
        });
}

// Asks again and again: after each message access is resolved once more and the check repeated,
// whatever the answer was. It ends when the data has been updated, and does nothing if there is no
// data.
void MainMenuStoryboard::SeeToScenarios() {
    if (ScenarioData::DataHasBeenUpdatedBefore() || !ScenarioData::Data()) return;
    Popup::ShowMessage(Texts::Get("generic_error.title"), Texts::Get("scenario_access_failed"), Texts::Get("retry"))
        .Then(this, [](PopupAnswer) { return LoadingScreen::Show(); })
        .Then(this, &ScenarioData::ResolveUserScenarioAccessAndProgress)
        .Then(this, [] { return LoadingScreen::Hide(); })
        .Then(this, [this] { SeeToScenarios(); });
}

/// Where scenarios take place.
static Promise<> LoadPlace(const std::string& scene) {
    // The scene is made active only after it has loaded.
    return SceneController::LoadTransient(scene, true).Then([scene] { SceneController::SetActive(scene); });
}

// A sprite as background needs no scene, and without settings none is known; both count as
// success. The camera is switched once the place has loaded.
Promise<> MainMenuStoryboard::TryLoadMenuScene() {
    auto settings = MerivoData::Settings();
    if (!settings || settings->MainMenuBackgroundType() == MainMenuBackgroundType::Sprite) return Promise<>::Resolved();
    return LoadPlace(settings->MenuScene()).Then([settings] {
        return CameraManager::SwitchCamera(settings->MenuCamera());
    });
}

Promise<> MainMenuStoryboard::DownloadAndPlayMenuMusic() {
    // Having no music for this language is no failure.
    if (!VersionHandler::HasResourceVersion(MenuMusicName, App::State::Language())) return Promise<>::Resolved();
    return AudioClipCatalog::GetClip(MenuMusicName).Then([](const Ref<AudioClip>&) {
        // The download may end after the menu was left, and then the music must not start over a
        // run.
        if (As<MainMenuStoryboard>(Storyboard::Instance()->CurrentFrame()))
            AudioManager::Instance()->PlayMusic(MenuMusicName, 2);
    });
}

// Puts the player away, which ScenarioStoryboard::Enter brings back. The panel appears without a
// transition because the loading screen still covers it.
void MainMenuStoryboard::ShowMenu() {
    if (Player::Exists()) Player::Instance()->Host().SetActive(false);
    UpdatePlayerData();
    CameraEffects::BlurCamera(MerivoData::Settings() && MerivoData::Settings()->BlurBackground());
    Panel("MainMenu")->Show(true, Transition::Instant());
    CheckSurveys();
    // Without time left the menu can still be looked at, but its scenarios don't react to clicks.
    ScenarioView::SetCanBeClicked(RunRules::HasTimeLeft());
}

void MainMenuStoryboard::Exit() {
    StoryboardFrame::Exit();
    AudioManager::Instance()->StopMusic(2);
    Panel("MainMenu")->Hide();
    // A link may come while something lies over the menu. Questions wait for their answers.
    for (auto& overlay : Scenes::FindAllActive<OverlayPanel>())
        if (!As<PopupPanel>(overlay)) overlay->Hide();
    for (auto& menu : Scenes::FindAllActive<PlayerMenu>()) menu->Close();
    for (auto& tutorial : Scenes::FindAllActive<TutorialViewManager>())
        if (auto panel = tutorial->GetComponent<XuiShowable>(); panel->IsShown()) panel->Hide();
}

// Called by the user info event as well as by ShowMenu. While there is no user info, the view
// keeps what it shows.
void MainMenuStoryboard::UpdatePlayerData() {
    if (!localPlayerView) {
        if (Allow(DebugFilter(), DebugLevel::Warning))
            Console::Warning(Log::Message(this, "Could not find local player view."), this);
    } else if (User::Info()) localPlayerView->SetData({*User::Info(), 0, 0});
}

// May add the same survey more than once; ShowSurveys sorts that out.
void MainMenuStoryboard::AddSurveysToTake(const std::vector<Ref<ProjectSurvey>>& surveys) {
    surveysToTake->insert(surveysToTake->end(), surveys.begin(), surveys.end());
}

void MainMenuStoryboard::CheckSurveys() { AddSurveysToTake(Surveys::SurveysReadyToTake(false)); }

// Empties the list while reading it, so nothing is offered twice. The first survey of each
// resource id is kept: ids a, b, a give a and b. With none left, no event is published.
void MainMenuStoryboard::ShowSurveys() {
    std::vector<Ref<ProjectSurvey>> surveys;
    for (auto& survey : std::exchange(*surveysToTake, {}))
        if (std::ranges::find(surveys, survey->resourceId, &ProjectSurvey::resourceId) == surveys.end())
            surveys.push_back(survey);
    if (!surveys.empty()) EventBus::Publish(New<UiEvent::ShowSurveys>(surveys));
}

/// Who has heard the lines before may be quicker. Testers always may, if the product allows it at all.
static bool CanSkipLines() {
    if (DataStore::IsForTesters()) {
        // Without dialog settings even testers can't skip.
        auto settings = Settings::TryGet<DialogSettings>();
        return settings && settings->allowTapToProgress;
    }
    auto& module = ModuleManager::CurrentModule();
    return module && module->Scenario()->playerData.HasPlayed();
}

static constexpr const char* SummarySound = "marvelous_moment_01";

void ScenarioStoryboard::Enter() {
    StoryboardFrame::Enter();
    // Prepares the sound that SummaryStoryboard plays, so that it is ready when the run ends.
    if (auto* entry = AudioClipCatalog::GetLocalClip(SummarySound); entry && entry->Clip()) entry->Clip()->Prepare();
    // Kept for the steps below, which compare it with the current module to notice that the run
    // was left or replaced.
    auto run = ModuleManager::CurrentModule();
    LoadingScreen::Show()
        .Then(this,
              [] {
                  auto settings = MerivoData::Settings();
                  if (!settings || SceneController::IsSceneLoaded(settings->MenuScene())) return Promise<>::Resolved();
                  return LoadPlace(settings->MenuScene()); // a picture has been behind the menu, or it couldn't be had
              })
        .Then(
            this,
            [run] {
                if (ModuleManager::CurrentModule() != run) return; // the run was left
                CameraEffects::BlurCamera(false);
                if (Player::Exists()) {
                    // Tags from an earlier run must not influence this one.
                    Player::Instance()->Tags().Clear();
                    Player::Instance()->Host().SetActive(true);
                    PlayerFreeze::SetMovementAllowed(true); // the run before may have left somebody who stands still
                }
                // Set before the module starts, so that it already holds for the first line.
                NpcDialoguePanel::SetCanSkip(CanSkipLines());
                ModuleManager::StartCurrentModule();
            },
            [run](const std::exception_ptr& problem) {
                Console::Exception(problem);
                // Only the run that began here is given up; one that has replaced it meanwhile
                // goes on.
                if (run && ModuleManager::CurrentModule() == run)
                    run->GiveUp("The place of the scenario " + run->Scenario()->scenarioToken + " can't be had.");
            });
}

// Expects the finished module and its score to be still available, since the panel is filled from
// them right away.
void SummaryStoryboard::Enter() {
    StoryboardFrame::Enter();
    CameraEffects::BlurCamera(true, 2);
    FloatyNotificationHandler::ClearAll();
    SummaryPanel::Initialize(ModuleManager::CurrentModule(), ScoreManager::GetCurrentScore(),
                             ScoreManager::GetCurrentStars());
    AudioManager::Instance()->PlayClipByName(SummarySound);
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(false, true);
    Fader::FadeIn(1.5f);
    LoadingScreen::Hide(); // a flow that ends early may have left it
}

// Takes back the blur and the panel of Enter, so that the next stage starts with a clear view.
void SummaryStoryboard::Exit() {
    StoryboardFrame::Exit();
    CameraEffects::BlurCamera(false, 2);
    Panel("SummaryPanel")->Hide();
}

}
