/*
 * Hooks the app's shell into the engine ahead of the first scene. It registers a reader for the
 * project configuration, two hooks around the first scene, and the component classes that
 * documents may name. Nothing here creates a component: that happens later, when a scene asks for
 * a registered type.
 */
#include "app/shell/Shell.h"

#include "app/shell/boot/LanguageInitialization.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/boot/MerivoData.h"
#include "app/shell/boot/MerivoManager.h"
#include "app/shell/client/Blockout.h"
#include "app/shell/client/CompanySelection.h"
#include "app/shell/client/PlayTime.h"
#include "app/shell/client/TeamScreen.h"
#include "app/shell/components/Localized.h"
#include "app/shell/components/Looks.h"
#include "app/shell/menu/Frames.h"
#include "app/shell/menu/MainMenu.h"
#include "app/shell/menu/ScenarioView.h"
#include "app/shell/menu/SummaryPanel.h"
#include "app/shell/overlays/AvatarSelector.h"
#include "app/shell/overlays/LanguageSelector.h"
#include "app/shell/overlays/PopupPanel.h"
#include "app/shell/overlays/SurveyPanel.h"
#include "app/shell/overlays/TutorialViewManager.h"
#include "app/shell/overlays/UiManager.h"
#include "app/shell/overlays/WikiPanel.h"
#include "app/shell/settings/GameSettingsPanel.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "app/shell/settings/PlayerMenu.h"
#include "app/shell/settings/PlayerSettingsPanel.h"
#include "app/shell/web/WebViewPanel.h"
#include "engine/scene/Scene.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddShell() {
    // The same "MerivoProjectConfig" document can also be fetched through
    // MerivoProjectConfig::Get. This reader fills only the copy that MerivoConfig::Config returns,
    // and it is served before login.
    ResourceProvider::AddReader({"MerivoConfig.HandleConfigReady",
                                 std::string(MerivoConfig::ConsumerId),
                                 {"MerivoProjectConfig", AccessMoment::BeforeLogin, false, false},
                                 &MerivoConfig::HandleConfigReady});
    // Runs ahead of the first scene, so whatever that scene says is already in the learner's
    // language.
    Scenes::BeforeFirst(&LocalPlayerSettings::SpeakChosenLanguage);
    // MerivoData::Settings stays null until this hook has run, so components of the first scene
    // can't count on it.
    Scenes::AfterFirst(&MerivoData::LoadSettings);

    AddClientNodes();
    // A component class that is new to the shell has to join one of these lists before a document
    // can name it.
    Types::Add<LanguageInitialization, LanguageOffer, MerivoData, MerivoManager, SoundSettings>();
    Types::Add<Blockout, DisclaimerPopper, CompanySelection, CurrentLanguageVariable, PlayTimeTracker, RegionChange,
               ScenarioTimeout, SurveyChecker, TeamScreen>();
    Types::Add<HyperlinkCatcher, LocalizedImage, LocalizedRenderer, LocalizedSceneObject, LocalizedTextureProvider,
               SafeAreaScaler, SlideShowIndicators, SpriteLayoutFitter, Switch, TextBlinkEffect, UiHider>();
    Types::Add<AnimatedProgressBar, ChallengeSummary, LeaderboardEntry, LeaderboardView, LeaderboardViewManager,
               MainMenu, MainMenuButton, MainMenuStoryboard, ScenarioStoryboard, ScenarioView, ScenarioViewManager,
               StarDisplay, SummaryPanel, SummaryStoryboard>();
    Types::Add<AvatarSelector, AvatarSelectorButton, LanguageButton, LanguageSelector, LanguageSettingsGetter,
               PopupManager, PopupPanel, SurveyPanel, TutorialViewManager, UiManager, WikiPanel>();
    Types::Add<GameSettingsPanel, PlayerMenu, PlayerSettingsPanel>();
    Types::Add<WebViewPanel>();
}

}
