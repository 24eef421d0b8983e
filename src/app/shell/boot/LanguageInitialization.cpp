/*
 * Settles the app's language at startup and then moves on to the next scene. The texts load first,
 * then the project configuration, whose list of languages decides whether a question is needed at
 * all. A separate component publishes whether there is a choice and, on request, asks for the
 * language selector by an event.
 */
#include "app/shell/boot/LanguageInitialization.h"

#include "app/shell/UiEvent.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/overlays/LanguageSelector.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/scene/Scene.h"
#include "foundation/events/EventBus.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "ui/components/XuiShowable.h"
#include "world/scenes/NextScene.h"

namespace merivo {

void Flag::Describe(TypeBuilder<Flag>& type) {
    type.Field("languageName", &Flag::languageName).Field("flag", &Flag::flag);
}
void FlagProvider::Describe(TypeBuilder<FlagProvider>& type) { type.Field("flags", &FlagProvider::flags); }

// Compares exactly and returns the first match. An entry without a picture still counts as found
// and yields a null sprite inside the optional.
std::optional<Ref<Sprite>> FlagProvider::TryGetFlag(std::string_view languageName) const {
    for (auto& flag : flags)
        if (flag.LanguageName() == languageName) return flag.Sprite();
    return {};
}

void LanguageInitialization::Describe(TypeBuilder<LanguageInitialization>& type) {
    type.Field("panel", &LanguageInitialization::panel);
}

void LanguageInitialization::Started() {
    // The Catch stands before the last Then, so a failed load is logged and the next scene opens
    // all the same.
    Texts::Loaded()
        .Then(this, &MerivoProjectConfig::Get)
        .Then(this, [this](const MerivoProjectConfig& config) { return ChooseFrom(config.languages); })
        .Catch(this,
               [this](const std::exception_ptr& failure) {
                   Console::Log("The languages are unknown: " + MessageOf(failure), this);
               })
        .Then(this, &LanguageInitialization::LoadNextScene);
}

void LanguageInitialization::LoadNextScene() { merivo::LoadNextScene(); }

// An empty list sets "", and {"german"} sets "german", both without asking. With {"german",
// "french"} a saved choice wins, and the panel appears only when there is none.
Promise<> LanguageInitialization::ChooseFrom(const std::vector<std::string>& languages) {
    if (languages.size() < 2) {
        App::State::SetLanguage(languages.empty() ? "" : languages.front());
        return Promise<>::Resolved();
    }
    if (auto chosen = LocalPlayerSettings::Language()) {
        App::State::SetLanguage(*chosen);
        return Promise<>::Resolved();
    }
    // With none of the languages on offer the panel would have nothing to show, so startup goes on
    // without setting one.
    if (std::ranges::none_of(languages, &LanguageSelector::IsOffered)) return Promise<>::Resolved();
    Promise<> answer;
    // Listens before showing, so the hiding can't be missed. The promise resolves as the panel
    // begins to hide, not once it is gone.
    panel->OnHideStart().AddOneTimeListener([answer] { answer.Resolve(); });
    panel->Show();
    return answer;
}

void LanguageOffer::Describe(TypeBuilder<LanguageOffer>& type) {
    type.Property("CanChange", &LanguageOffer::canChange).Method("Change", &LanguageOffer::Change);
}

void LanguageOffer::Started() {
    Texts::Loaded().Then(this, &MerivoProjectConfig::Get).Then(this, [this](const MerivoProjectConfig& config) {
        canChange.Set(this, config.languages.size() > 1);
    });
}

void LanguageOffer::Change() { EventBus::Publish(New<UiEvent::ShowLanguageSelector>()); }

}
