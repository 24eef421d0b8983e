/*
 * Loads the packaged settings of the build and carries the app from sign-in to the main scene. On
 * start it puts up a loading screen, brings in avatars and the learner's scenario progress side by
 * side, and opens "MainScene" when both are done. The settings are loaded separately, by a hook
 * after the first scene.
 */
#include "app/shell/boot/MerivoData.h"

#include "engine/resources/Resources.h"
#include "engine/time/Clock.h"
#include "foundation/execution/Execute.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/Avatars.h"
#include "ui/components/LoadingScreen.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

PerRun<Ref<MerivoSettingsData>> settings;

}

void MerivoSettingsData::Describe(TypeBuilder<MerivoSettingsData>& type) {
    type.Field("mainMenuBackgroundType", &MerivoSettingsData::mainMenuBackgroundType)
        .Field("menuScene", &MerivoSettingsData::menuScene)
        .Field("blurBackground", &MerivoSettingsData::blurBackground)
        .Field("menuCamera", &MerivoSettingsData::menuCamera)
        .Field("backgroundSprite", &MerivoSettingsData::backgroundSprite)
        .Field("defaultAvatar", &MerivoSettingsData::defaultAvatar);
}

void MerivoData::LoadSettings() {
    std::string path = MerivoSettingsData::SettingsPath;
    *settings = Resources::Load<MerivoSettingsData>(path + "/" + path);
    if (!*settings) Console::Error("The app's settings data was not found.");
}

// Null before LoadSettings has run and also when the asset is missing, so callers must check.
const Ref<MerivoSettingsData>& MerivoData::Settings() { return *settings; }

/// Who waits for the menu needn't wait for a picture that dawdles.
static Promise<> BringAvatars() {
    constexpr double patience = 2;
    // The download starts here, as the lambda is made, and so does the clock. A finished download,
    // successful or not, ends the wait at once. One still running after 2.1 seconds ends it only
    // if some avatar sets are there; with none, the wait goes on.
    auto isEnough = [all = AvatarUtils::DownloadAvatarData(), end = Clock::RealTime() + patience] {
        return !all.IsPending() || (Clock::RealTime() > end && !AvatarUtils::AvatarSets().empty());
    };
    return Execute::Promise::OnCondition(isEnough);
}

void MerivoData::OnStart() {
    Lowlander::OnStart();
    SceneController::AddPermanent(Scenes::Active());

    LoadingScreenConfig config;
    config.backgroundColor = Color::Black();
    // Zero alpha makes the bar and its text invisible, which leaves the widget on black.
    config.loadingBarColor = config.loadingTextColor = Color::Black().WithAlpha(0);
    config.showWidget = true;
    // The defaults must be set before Show, which is called without a configuration of its own.
    LoadingScreen::SetDefaultConfig(config);
    LoadingScreen::Show()
        .Then([] { // neither needs the other, and on a slow network each takes seconds
            return Promises::All({BringAvatars(), ScenarioData::ResolveUserScenarioAccessAndProgress()});
        })
        .Then([] { return SceneController::LoadPermanent("MainScene"); });
}

}
