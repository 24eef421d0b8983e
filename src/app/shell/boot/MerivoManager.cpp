/*
 * Dresses the main scene for the product and the learner. On waking it requests the logo and the
 * theme, which may arrive later, and applies the audio switches at once. The theme comes from the
 * content when there is one and otherwise from the style sheet in the package. On start it
 * registers two factories for dialogue nodes and takes them back when destroyed.
 */
#include "app/shell/boot/MerivoManager.h"

#include "app/scenario/minigames/DialogueMinigames.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "foundation/extensions/Strings.h"
#include "services/config/App.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/ThemeColors.h"
#include "world/audio/AudioManager.h"

namespace merivo {

void MerivoManager::Describe(TypeBuilder<MerivoManager>& type) {
    type.Field("frondler", &MerivoManager::frondler)
        .Field("cssSource", &MerivoManager::cssSource)
        .Property("CompanyLogo", &MerivoManager::CompanyLogo, &MerivoManager::SetCompanyLogo)
        .Property("HasCompanyLogo", &MerivoManager::HasCompanyLogo)
        .Method("OnQuitButton", &MerivoManager::OnQuitButton);
}

void MerivoManager::OnAwake() {
    Lowlander::OnAwake();
    LoadLogo();
    LoadTheme();
    UpdateAudioSettings();
}

void MerivoManager::OnStart() {
    Lowlander::OnStart();
    // Kept in fields because OnDestroyed has to unregister these same objects.
    minigameDialogNodeContextFactory = New<MinigameDialogNodeContextFactory>();
    minigameContainerDialogNodeContextFactory = New<MinigameContainerDialogNodeContextFactory>();
    // A line with both tags plays the quiz.
    DialogNodeContext::RegisterNodeContextFactory(minigameDialogNodeContextFactory);
    DialogNodeContext::RegisterNodeContextFactory(minigameContainerDialogNodeContextFactory);
}

void MerivoManager::OnDestroyed() {
    Lowlander::OnDestroyed();
    DialogNodeContext::UnregisterNodeContextFactory(minigameDialogNodeContextFactory);
    DialogNodeContext::UnregisterNodeContextFactory(minigameContainerDialogNodeContextFactory);
}

// Until the logo arrives HasCompanyLogo is false, and it stays so when there is none.
void MerivoManager::LoadLogo() {
    if (VersionHandler::MayExist("logo"))
        VersionedSprite::GetEventually("logo").Then(this, [this](const Ref<Sprite>& logo) { SetCompanyLogo(logo); });
    else if (Allow(DebugFilter(), DebugLevel::Warning))
        Console::Warning(Log::Message(this, "No logo has been uploaded to Wrenfold."), this);
}

// No theme for the current language and a failed download end alike: an empty string, which
// ApplyTheme takes as the wish for the packaged sheet.
void MerivoManager::LoadTheme() {
    if (!VersionHandler::HasResourceVersion("Theme", App::State::Language())) return ApplyTheme({});
    VersionedText::Get("Theme").Then(
        this, [this](const std::string& theme) { ApplyTheme(theme); },
        [this](const std::exception_ptr& failure) {
            Console::Exception(failure, this);
            ApplyTheme({});
        });
}

void MerivoManager::ApplyTheme(const std::string& theme) {
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log(Log::Message(this, "themeString: " + theme), this);
    auto packaged = frondler->GetComponent<PackagedFileCssSource>();
    // Blank counts as absent, so a theme of mere spaces also selects the packaged sheet.
    bool isPackaged = IsNullOrWhiteSpace(theme);
    if (packaged) packaged->SetEnabled(isPackaged);
    cssSource->SetDocumentName(VersionHandler::FileName("Theme"));
    try {
        // When SetCSS throws, the next statement is skipped and frondler keeps the source it had.
        // ThemeColors is set either way.
        if (!isPackaged) cssSource->SetCSS(theme);
        frondler->SetCssSource(isPackaged ? Ref<ICssSource>(packaged) : Ref<ICssSource>(cssSource));
    } catch (const Exception&) {
        // The log has said what is wrong with the sheet. Nobody is kept out by it.
    }
    ThemeColors::SetTheme(frondler);
}

// The settings say what to use and the audio manager what to mute, hence the negations. Ambience
// has no switch of its own: turning sound effects off silences both, while music and voices keep
// theirs.
void MerivoManager::UpdateAudioSettings() {
    auto audio = AudioManager::Instance();
    audio->SetMuteMusic(!LocalPlayerSettings::UseMenuMusic());
    audio->SetMuteSoundFx(!LocalPlayerSettings::UseSoundFx());
    audio->SetMuteAmbience(!LocalPlayerSettings::UseSoundFx());
    audio->SetMuteDialog(!LocalPlayerSettings::UseVoice());
}

}
