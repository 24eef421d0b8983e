/*
 * Declares the panel whose toggles and language button are wired in Initialize, and whose
 * VersionText and CanChangeLanguage are offered to bindings by name.
 */
#pragma once

#include "app/shell/overlays/OverlayPanel.h"
#include "binding/scene/IInitializable.h"
#include "engine/ui/Toggle.h"
#include "services/texts/Localizer.h"
#include "ui/components/XuiButton.h"

namespace merivo {

/// Sounds, the language, and which version this is.
class GameSettingsPanel final : public OverlayPanel, public IInitializable, public ILocalizable {
    TYPE(GameSettingsPanel, OverlayPanel)
    static void Describe(TypeBuilder<GameSettingsPanel>& type);

public:
    void Initialize() override;
    std::string VersionText() const { return versionText; }
    bool CanChangeLanguage() const { return canChangeLanguage; }

    void HandleSoundFxChanged(bool isOn);
    void HandleVoiceChanged(bool isOn);
    void HandleMenuMusicChanged(bool isOn);
    void Localize() override;

private:
    void HandleLanguageClicked();

    Ref<Toggle> menuMusicToggle, voiceToggle, soundFxToggle;
    Ref<XuiButton> languageButton;
    // Shown until Localize has run for the first time.
    std::string versionText{"Version:NONE"};
    // Holds until Initialize has counted the configured languages.
    bool canChangeLanguage = true;
};

}
