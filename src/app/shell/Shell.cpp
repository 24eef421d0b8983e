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
    ResourceProvider::AddReader({"MerivoConfig.HandleConfigReady",
                                 std::string(MerivoConfig::ConsumerId),
                                 {"MerivoProjectConfig", AccessMoment::BeforeLogin, false, false},
                                 &MerivoConfig::HandleConfigReady});
    Scenes::BeforeFirst(&LocalPlayerSettings::SpeakChosenLanguage);
    Scenes::AfterFirst(&MerivoData::LoadSettings);

    AddClientNodes();
    Types::Add<AnimatedProgressBar>();
    Types::Add<AvatarSelector>();
    Types::Add<AvatarSelectorButton>();
    Types::Add<Blockout>();
    Types::Add<ChallengeSummary>();
    Types::Add<DisclaimerPopper>();
    Types::Add<CompanySelection>();
    Types::Add<CurrentLanguageVariable>();
    Types::Add<GameSettingsPanel>();
    Types::Add<HyperlinkCatcher>();
    Types::Add<LanguageButton>();
    Types::Add<LanguageInitialization>();
    Types::Add<LanguageOffer>();
    Types::Add<LanguageSelector>();
    Types::Add<LanguageSettingsGetter>();
    Types::Add<LeaderboardEntry>();
    Types::Add<LeaderboardView>();
    Types::Add<LeaderboardViewManager>();
    Types::Add<LocalizedImage>();
    Types::Add<LocalizedRenderer>();
    Types::Add<LocalizedSceneObject>();
    Types::Add<LocalizedTextureProvider>();
    Types::Add<MainMenu>();
    Types::Add<MainMenuButton>();
    Types::Add<MainMenuStoryboard>();
    Types::Add<MerivoData>();
    Types::Add<MerivoManager>();
    Types::Add<SoundSettings>();
    Types::Add<PlayTimeTracker>();
    Types::Add<PlayerMenu>();
    Types::Add<PlayerSettingsPanel>();
    Types::Add<PopupManager>();
    Types::Add<PopupPanel>();
    Types::Add<RegionChange>();
    Types::Add<SafeAreaScaler>();
    Types::Add<ScenarioStoryboard>();
    Types::Add<ScenarioTimeout>();
    Types::Add<ScenarioView>();
    Types::Add<ScenarioViewManager>();
    Types::Add<SlideShowIndicators>();
    Types::Add<SpriteLayoutFitter>();
    Types::Add<StarDisplay>();
    Types::Add<SummaryPanel>();
    Types::Add<SummaryStoryboard>();
    Types::Add<SurveyChecker>();
    Types::Add<SurveyPanel>();
    Types::Add<Switch>();
    Types::Add<TeamScreen>();
    Types::Add<TextBlinkEffect>();
    Types::Add<TutorialViewManager>();
    Types::Add<UiHider>();
    Types::Add<UiManager>();
    Types::Add<WebViewPanel>();
    Types::Add<WikiPanel>();
}

}
