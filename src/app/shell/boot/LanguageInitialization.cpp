#include "app/shell/boot/LanguageInitialization.h"

#include "app/shell/UiEvent.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/device/SystemFacts.h"
#include "engine/scene/Scene.h"
#include "foundation/events/EventBus.h"
#include "services/config/App.h"
#include "services/config/Deeplink.h"
#include "services/texts/Languages.h"
#include "services/texts/Texts.h"
#include "ui/components/XuiShowable.h"
#include "world/scenes/NextScene.h"

namespace merivo {

void Flag::Describe(TypeBuilder<Flag>& type) {
    type.Field("languageName", &Flag::languageName).Field("flag", &Flag::flag);
}
void FlagProvider::Describe(TypeBuilder<FlagProvider>& type) { type.Field("flags", &FlagProvider::flags); }

Ref<Sprite> FlagProvider::TryGetFlag(std::string_view languageName) const {
    for (auto& flag : flags)
        if (flag.languageName == languageName) return flag.flag;
    return {};
}

void LanguageInitialization::Describe(TypeBuilder<LanguageInitialization>& type) {
    type.Implements<ILanguageChoice>()
        .Field("panel", &LanguageInitialization::panel)
        .Field("loadsNextScene", &LanguageInitialization::loadsNextScene)
        .Property("CanChange", &LanguageInitialization::canChange)
        .Method("Change", &LanguageInitialization::Change);
}

void LanguageInitialization::Started() {
    // Whoever is without a network hears so before the company's languages are known.
    if (auto chosen = LocalPlayerSettings::Language()) App::State::SetLanguage(*chosen);
    if (loadsNextScene) ChooseLanguage().Then(this, [] { LoadNextScene(); });
}

Promise<> LanguageInitialization::ChooseLanguage() {
    return Texts::Loaded()
        .Then(this, &MerivoProjectConfig::Get)
        .Then(this, [this](const MerivoProjectConfig& config) { return Choose(config.languages); })
        .Catch(this, [this](const std::exception_ptr& failure) {
            Console::Log("The languages are unknown: " + MessageOf(failure), this);
        });
}

void LanguageInitialization::Change() { EventBus::Publish(New<UiEvent::ShowLanguageSelector>()); }

/// Until somebody chooses: whoever is asked for a language understands the question.
static void SpeakAsDevice(const std::vector<std::string>& languages) {
    if (App::State::Language() != App::Config::FallbackLanguage()) return; // it was chosen
    try {
        const std::string language = Languages::OfLocale(SystemFacts::Get().language);
        if (std::ranges::find(languages, language) != languages.end()) App::State::SetLanguage(language);
    } catch (const ArgumentException&) { // the app doesn't know it
    }
}

Promise<> LanguageInitialization::Choose(const std::vector<std::string>& languages) {
    canChange.Set(this, languages.size() > 1);
    if (languages.size() < 2) {
        App::State::SetLanguage(languages.empty() ? "" : languages.front());
    } else if (auto chosen = LocalPlayerSettings::Language()) {
        App::State::SetLanguage(*chosen);
    } else if (SpeakAsDevice(languages); !Deeplink::LeadsToContent()) {
        Promise<> answer;
        panel->OnHideStart().AddOneTimeListener([answer] { answer.Resolve(); });
        panel->Show();
        return answer;
    }
    return Promise<>::Resolved();
}

}
