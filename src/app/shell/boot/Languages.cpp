/*
 * Holds the table of known languages and the lookups between content names, locales and the names
 * speakers use, and it runs the choice of language. The choice waits for the texts and the project
 * configuration, then takes the sole language, a saved one, or the learner's answer from a panel.
 * It can start by itself and open the next scene, or be called through ILanguageChoice by someone
 * who waits for its promise.
 */
#include "app/shell/boot/Languages.h"

#include "app/shell/UiEvent.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/scene/Scene.h"
#include "foundation/events/EventBus.h"
#include "services/config/App.h"
#include "services/config/Deeplink.h"
#include "services/texts/Texts.h"
#include "ui/components/XuiShowable.h"
#include "world/scenes/NextScene.h"

namespace merivo {

// Each row reads locale, content name, speakers' name. The table is built on the first call and
// lives until the program ends, so references into it stay valid. Lookups take the first match, so
// locales and content names must stay unique.
const std::vector<LanguageData>& Languages::All() {
    static const std::vector<LanguageData> all{{"en-GB", "english", "Ireland (English)"},
                                               {"nb-NO", "norwegian", "Norge (norsk)"},
                                               {"sv-SE", "swedish", "Sverige (svenska)"},
                                               {"da-DK", "danish", "Danmark (dansk)"},
                                               {"cs-CZ", "czech", "Čeština"},
                                               {"zh-CN", "chinese", "基那"},
                                               {"es-ES", "spanish", "Español"},
                                               {"de-DE", "german", "Deutsch"},
                                               {"pt-PT", "portuguese", "Português"},
                                               {"ko-KR", "korean", "한국어"},
                                               {"fr-FR", "french", "Canada (français)"},
                                               {"ru-RU", "russian", "Россия (Русский)"},
                                               {"ja-JP", "japanese", "日本語"},
                                               {"fi-FI", "finnish", "Suomi"},
                                               {"it-IT", "italian", "Italiano"},
                                               {"pl-PL", "polish", "Polska (Polski)"},
                                               {"lt-LT", "lithuanian", "Lietuva (lietuviška)"},
                                               {"lv-LV", "latvian", "Latvija (latviešu)"},
                                               {"et-EE", "estonian", "Eesti (eesti)"},
                                               {"tr-TR", "turkish", "Türkçe"},
                                               {"hu-HU", "hungarian", "Magyar"},
                                               {"el-GR", "greek", "Ελληνικά"},
                                               {"nn-NO", "nynorsk", "Nynorsk"},
                                               {"ar", "arabic", "العربية"},
                                               {"ro-RO", "romanian", "Română"},
                                               {"sk-SK", "slovak", "Slovenčina"},
                                               {"en-US", "american", "USA (English)"},
                                               {"nl-NL", "dutch", "Nederlands"},
                                               {"bg-BG", "bulgarian", "Бъ̀лгарският"},
                                               {"sl-SI", "slovene", "Slovenščina"},
                                               {"uk-UA", "ukrainian", "Українська"},
                                               {"tl-PH", "tagalog", "Tagalog"},
                                               {"id-ID", "indonesian", "Bahasa Indonesia"},
                                               {"en-CA", "canadian", "Canada (English)"}};
    return all;
}

// Serves all three lookups: "by" selects the column to compare and "wanted" the column to return.
// For "german", by languageName and wanting localeToken, it stops at the row of "de-DE" and
// returns that. Searching the locales for "de" matches nothing, because parts don't count: it logs
// the complaint with "de" at its end and returns none.
static std::optional<std::string> Find(std::string LanguageData::* by, const std::string& key,
                                       std::string LanguageData::* wanted, const char* complaint) {
    auto found = std::ranges::find(Languages::All(), key, by);
    if (found != Languages::All().end()) return (*found).*wanted;
    Console::Error(complaint + key);
    return {};
}

// Expects the content name in lower case, as in the table: "swedish" gives "sv-SE", while
// "Swedish" gives none and an error in the log.
std::optional<std::string> Languages::GetLocaleFromName(const std::string& languageName) {
    return Find(&LanguageData::languageName, languageName, &LanguageData::localeToken,
                "Unable to find locale for language name: ");
}
// Variants stay apart: "en-GB" gives "english", "en-US" gives "american" and "en-CA" gives
// "canadian". Despite the "Try", a miss is logged as an error.
std::optional<std::string> Languages::TryGetLanguageNameFromLocale(const std::string& locale) {
    return Find(&LanguageData::localeToken, locale, &LanguageData::languageName,
                "Unable to find language for locale: ");
}
// Gives the text to show to speakers, such as "Suomi" for "finnish". Only the table is consulted;
// the pictures come from FlagProvider.
std::optional<std::string> Languages::TryGetLocalizedNameFromLanguage(const std::string& languageName) {
    return Find(&LanguageData::languageName, languageName, &LanguageData::localizedName,
                "Unable to get language flag and localized name for language name: ");
}

void Flag::Describe(TypeBuilder<Flag>& type) {
    type.Field("languageName", &Flag::languageName).Field("flag", &Flag::flag);
}
void FlagProvider::Describe(TypeBuilder<FlagProvider>& type) { type.Field("flags", &FlagProvider::flags); }

// Returns a null reference when no name matches. A matching entry without a picture looks the same
// to the caller.
Ref<Sprite> FlagProvider::TryGetFlag(std::string_view languageName) const {
    for (auto& flag : flags)
        if (flag.languageName == languageName) return flag.flag;
    return {};
}

// Both the panel and loadsNextScene are set by the document, so the same class serves a scene of
// its own and the sign-in.
void LanguageInitialization::Describe(TypeBuilder<LanguageInitialization>& type) {
    type.Implements<ILanguageChoice>()
        .Field("panel", &LanguageInitialization::panel)
        .Field("loadsNextScene", &LanguageInitialization::loadsNextScene)
        .Property("CanChange", &LanguageInitialization::canChange)
        .Method("Change", &LanguageInitialization::Change);
}

// With loadsNextScene off, nothing happens here, and the language stays open until someone calls
// ChooseLanguage.
void LanguageInitialization::Started() {
    if (loadsNextScene) ChooseLanguage().Then(this, [] { LoadNextScene(); });
}

// The Catch comes last, so the returned promise resolves even when the texts or the configuration
// fail to load. Callers go on after a failure, with no language set by this call.
Promise<> LanguageInitialization::ChooseLanguage() {
    return Texts::Loaded()
        .Then(this, &MerivoProjectConfig::Get)
        .Then(this, [this](const MerivoProjectConfig& config) { return Choose(config.languages); })
        .Catch(this, [this](const std::exception_ptr& failure) {
            Console::Log("The languages are unknown: " + MessageOf(failure), this);
        });
}

// Only publishes the wish; whoever listens for the event shows the selector.
void LanguageInitialization::Change() { EventBus::Publish(New<UiEvent::ShowLanguageSelector>()); }

// For {} it sets "", and for {"german"} it sets "german"; neither asks. For {"german", "french"}
// it uses the saved choice, and without one it shows the panel, unless a deeplink leads to
// content. In that last case it resolves without setting a language.
Promise<> LanguageInitialization::Choose(const std::vector<std::string>& languages) {
    // Set ahead of the branches, so that bindings learn whether a change is possible whichever way
    // the language is settled.
    canChange.Set(this, languages.size() > 1);
    if (languages.size() < 2) {
        App::State::SetLanguage(languages.empty() ? "" : languages.front());
    } else if (auto chosen = LocalPlayerSettings::Language()) {
        App::State::SetLanguage(*chosen);
    } else if (!Deeplink::LeadsToContent()) {
        Promise<> answer;
        // The listener must be in place before Show, or an early hiding would leave the promise
        // pending and the caller waiting. It fires as the panel begins to hide.
        panel->OnHideStart().AddOneTimeListener([answer] { answer.Resolve(); });
        panel->Show();
        return answer;
    }
    return Promise<>::Resolved();
}

}
