/*
 * Runs the screen that hides loading. Show and Hide are static and work on the one instance from
 * Self(): both go through Cover, which starts a transition of the XuiShowable beside it and keeps
 * its promise, so that later callers can wait for the same one. Show then puts a look into the
 * observables, either the one passed in or the shared default. Apart from that, Update feeds
 * progress and the loading text into the same observables while the panel is shown.
 * LoadingWidgetSpinner stands alone and only turns its object.
 */
#include "ui/components/LoadingScreen.h"

#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "foundation/execution/Execute.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "ui/components/XuiShowable.h"
#include "world/scenes/SceneController.h"

namespace merivo {

// Shared by the whole class and empty until Initialize or SetDefaultConfig fills it. It takes one
// star to reach the optional and a second one to reach the config.
static PerRun<std::optional<LoadingScreenConfig>> defaultConfig;

void LoadingScreen::Describe(TypeBuilder<LoadingScreen>& type) {
    type.Field("useConfig", &LoadingScreen::useConfig)
        .Field("loadingText", &LoadingScreen::loadingText)
        .Field("loadingTextColor", &LoadingScreen::loadingTextColor)
        .Field("backgroundImage", &LoadingScreen::backgroundImage)
        .Field("backgroundColor", &LoadingScreen::backgroundColor)
        .Field("loadingBarColor", &LoadingScreen::loadingBarColor)
        .Field("showWidget", &LoadingScreen::showWidget)
        .Refers(&LoadingScreen::panel)
        .Property("CurrentLoadingProgress", &LoadingScreen::CurrentLoadingProgress)
        .Property("LoadingText", &LoadingScreen::LoadingText)
        .Property("LoadingTextColor", &LoadingScreen::LoadingTextColor)
        .Property("BackgroundImage", &LoadingScreen::BackgroundImage)
        .Property("HasBackgroundImage", &LoadingScreen::HasBackgroundImage)
        .Property("BackgroundColor", &LoadingScreen::BackgroundColor)
        .Property("LoadingBarColor", &LoadingScreen::LoadingBarColor)
        .Property("ShowWidget", &LoadingScreen::ShowWidget);
}

const Ref<XuiShowable>& LoadingScreen::Panel() {
    // Looked up on first use and then kept. While none is found, each call looks again.
    if (!panel) panel = GetComponent<XuiShowable>();
    return panel;
}

void LoadingScreen::Initialize() {
    // The look set up on the object becomes the default only when there is none yet, so a
    // SetDefaultConfig call that came earlier wins. One that comes later replaces it.
    if (useConfig && !*defaultConfig)
        *defaultConfig = LoadingScreenConfig{BackgroundImage(),  BackgroundColor(), LoadingText(),
                                             LoadingTextColor(), LoadingBarColor(), ShowWidget()};
}

void LoadingScreen::SetDefaultConfig(LoadingScreenConfig config) { *defaultConfig = std::move(config); }

Promise<> LoadingScreen::Cover(bool show) {
    if (!Panel()) {
        Console::Error("The loading screen has no panel to show.", this);
        // A resolved promise lets callers who wait for the transition go on although there is
        // nothing to show.
        return Promise<>::Resolved();
    }
    // The panel itself calls what is under way done, and scenes would change in full view.
    if (panel->State() != (show ? TransitionState::ShowTransition : TransitionState::HideTransition))
        transition = show ? panel->Show() : panel->Hide();
    // When the panel is already on its way in the wanted direction, nothing was started above and
    // this is still the promise of the running transition. A second Show in the middle of the
    // first thus ends together with it. The opposite request starts a new transition and replaces
    // the promise.
    return transition;
}

Promise<> LoadingScreen::Show(const std::optional<LoadingScreenConfig>& config) {
    auto self = Self();
    auto shown = self->Cover(true);
    // Without useConfig even a config passed in by the caller is ignored. With it, the look is
    // applied whether or not a transition was started, so Show can also change a screen that is
    // already up.
    if (self->useConfig) {
        if (config) self->Apply(*config);
        else if (*defaultConfig) self->Apply(**defaultConfig);
    }
    return shown;
}

Promise<> LoadingScreen::Hide() { return Self()->Cover(false); }

bool LoadingScreen::IsShown() {
    // A screen without a panel counts as not shown, which also lets WhenGone go ahead.
    auto panel = Self()->Panel();
    return panel && panel->IsShown();
}

void LoadingScreen::WhenGone(Action<> next) {
    Execute::OnCondition([] { return !IsShown(); }, std::move(next))->MakeStatic();
}

void LoadingScreen::Apply(const LoadingScreenConfig& config) {
    // The names passed to Set are those that Describe gives the properties. They are plain
    // strings, so renaming a property means changing both places.
    backgroundImage.Set(this, config.backgroundImage, "BackgroundImage");
    backgroundColor.Set(this, config.backgroundColor, "BackgroundColor");
    loadingText.Set(this, config.loadingText, "LoadingText");
    // Makes Update treat the next busy frame as the first one, so that it puts its own text in
    // place of the one just applied.
    saysLoading = false;
    loadingTextColor.Set(this, config.loadingTextColor, "LoadingTextColor");
    loadingBarColor.Set(this, config.loadingBarColor, "LoadingBarColor");
    showWidget.Set(this, config.showWidget, "ShowWidget");
}

void LoadingScreen::Update() {
    if (!Panel() || !panel->IsShown()) return;
    currentLoadingProgress.Set(this, 0, "CurrentLoadingProgress");
    float progress = SceneController::CurrentLoadingProgress();
    // Scene progress comes first, and the download counts only while that is zero or less. The
    // cast stands before the division to keep the fraction: 45 percent becomes 0.45.
    if (progress <= 0) progress = static_cast<float>(VersionHandler::CurrentDownloadPercent()) / 100;
    currentLoadingProgress.Set(this, progress, "CurrentLoadingProgress");
    // While nothing moves on, a text that was asked for stays.
    const bool isBusy = progress > 0 && (VersionHandler::CurrentDownloadCount() > 0 || SceneController::IsLoading());
    // The exchange stores the new state and returns the old one, so the text is written only on
    // the first frame of a busy stretch. For the frames idle, busy, busy, idle, busy it is written
    // on the second and the fifth. While the panel is hidden, Update returns earlier and the flag
    // keeps its value.
    if (std::exchange(saysLoading, isBusy) || !isBusy) return;
    auto text = Texts::IsReady() ? Texts::TryGet("lbl_loading") : std::nullopt;
    // The fixed English words stand in while the texts aren't ready yet or lack this entry.
    loadingText.Set(this, text.value_or("Loading..."), "LoadingText");
}

void LoadingWidgetSpinner::Describe(TypeBuilder<LoadingWidgetSpinner>& type) {
    type.Field("rotation", &LoadingWidgetSpinner::rotation);
}

void LoadingWidgetSpinner::Update() {
    // Scaled by the frame time, so the speed doesn't depend on the frame rate. A rotation of 0.5
    // about one axis and a frame of 0.02 seconds give 0.5 * 360 * 0.02 = 3.6 degrees.
    Host().SetLocalRotation(Host().LocalRotation() * Quaternion::Euler(rotation * (360 * Clock::DeltaTime())));
}

}
