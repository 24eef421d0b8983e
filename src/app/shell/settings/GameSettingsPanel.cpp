/*
 * Connects the sound toggles with the stored settings and the AudioManager, and reacts to a change
 * of language. Each toggle handler stores the choice and then mutes or unmutes its channels, so
 * `isOn` is passed on negated. Localize renews the version text and warns once that a restart is
 * needed, using the language remembered in currentLanguage.
 */
#include "app/shell/settings/GameSettingsPanel.h"

#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/UiEvent.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "binding/SetNotify.h"
#include "engine/core/PerRun.h"
#include "foundation/events/EventBus.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "world/audio/AudioManager.h"

namespace merivo {

/// One for all such panels: a change is told once.
static PerRun<std::string> currentLanguage;

void GameSettingsPanel::Describe(TypeBuilder<GameSettingsPanel>& type) {
    type.Implements<IInitializable>()
        .Field("menuMusicToggle", &GameSettingsPanel::menuMusicToggle)
        .Field("voiceToggle", &GameSettingsPanel::voiceToggle)
        .Field("soundFxToggle", &GameSettingsPanel::soundFxToggle)
        .Field("languageButton", &GameSettingsPanel::languageButton)
        .Property("VersionText", &GameSettingsPanel::VersionText)
        .Property("CanChangeLanguage", &GameSettingsPanel::CanChangeLanguage);
}

void GameSettingsPanel::Initialize() {
    *currentLanguage = App::State::Language();
    // currentLanguage must be filled before this, because Localize compares with it: an empty
    // value would look like a change and bring up the warning.
    Localizer::Register(*this);
    EventBus::Subscribe<UiEvent::ShowGameSettings>(Bind(this, [this] { Show(); }));
    soundFxToggle->Changed().Subscribe(Bind<&GameSettingsPanel::HandleSoundFxChanged>(this));
    voiceToggle->Changed().Subscribe(Bind<&GameSettingsPanel::HandleVoiceChanged>(this));
    menuMusicToggle->Changed().Subscribe(Bind<&GameSettingsPanel::HandleMenuMusicChanged>(this));
    languageButton->OnClicked().Subscribe(Bind<&GameSettingsPanel::HandleLanguageClicked>(this));
    // The handlers are subscribed by now, so a change that SetOn reports also reaches the
    // AudioManager.
    soundFxToggle->SetOn(LocalPlayerSettings::UseSoundFx());
    voiceToggle->SetOn(LocalPlayerSettings::UseVoice());
    menuMusicToggle->SetOn(LocalPlayerSettings::UseMenuMusic());
    auto& config = MerivoConfig::Config();
    // Two languages give true; a single one, or no config, gives false.
    SetNotify(this, canChangeLanguage, config && config->languages.size() > 1, "CanChangeLanguage");
}

void GameSettingsPanel::HandleLanguageClicked() { EventBus::Publish(New<UiEvent::ShowLanguageSelector>()); }

void GameSettingsPanel::HandleSoundFxChanged(bool isOn) {
    LocalPlayerSettings::SetUseSoundFx(isOn);
    AudioManager::Instance()->SetMuteSoundFx(!isOn);
    AudioManager::Instance()->SetMuteAmbience(!isOn); // else a shop is never quiet
}
void GameSettingsPanel::HandleVoiceChanged(bool isOn) {
    LocalPlayerSettings::SetUseVoice(isOn);
    AudioManager::Instance()->SetMuteDialog(!isOn);
}
void GameSettingsPanel::HandleMenuMusicChanged(bool isOn) {
    LocalPlayerSettings::SetUseMenuMusic(isOn);
    AudioManager::Instance()->SetMuteMusic(!isOn);
}

void GameSettingsPanel::Localize() {
    // Comes before the early return, since the label has to be filled even when the language is
    // the same.
    SetNotify(this, versionText, Texts::Get("lbl_version") + ": " + App::Info::Version(), "VersionText");
    // The exchange stores the new language and returns the old one. With two panels, the first
    // finds a difference and warns; the second finds the new language already stored and returns.
    if (std::exchange(*currentLanguage, App::State::Language()) == App::State::Language()) return;
    Popup::ShowMessage(Texts::Get("lbl_warning"), Texts::Get("lbl_restart_app_localization")).MarkHandled();
}

}
