/*
 * Translates between locales, the language names that content uses and the names shown to people,
 * from one table. The plain lookups need an exact match and otherwise log an error and give
 * nothing. OfLocale is lenient instead: it drops the region, ignores case, swaps in related
 * languages, and throws if nothing fits.
 */
#include "services/texts/Languages.h"

#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"

namespace merivo {

const std::vector<LanguageData>& Languages::All() {
    // The order matters to OfLocale, which compares without the region and takes the first match:
    // "en-US" becomes "en" and meets "en-GB" first, so it gives "english", not "american" or
    // "canadian".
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

// Searches the table by one member and returns another of the same row, so that the public lookups
// differ only in the two members and the message. The match is case-sensitive.
static std::optional<std::string> Find(std::string LanguageData::* by, const std::string& key,
                                       std::string LanguageData::* wanted, const char* complaint) {
    auto found = std::ranges::find(Languages::All(), key, by);
    if (found != Languages::All().end()) return (*found).*wanted;
    Console::Error(complaint + key);
    return {};
}

std::optional<std::string> Languages::GetLocaleFromName(const std::string& languageName) {
    return Find(&LanguageData::languageName, languageName, &LanguageData::localeToken,
                "Unable to find locale for language name: ");
}
std::optional<std::string> Languages::TryGetLanguageNameFromLocale(const std::string& locale) {
    return Find(&LanguageData::localeToken, locale, &LanguageData::languageName,
                "Unable to find language for locale: ");
}
std::optional<std::string> Languages::TryGetLocalizedNameFromLanguage(const std::string& languageName) {
    return Find(&LanguageData::languageName, languageName, &LanguageData::localizedName,
                "Unable to get language flag and localized name for language name: ");
}

// Takes a language name, not a locale. Hebrew has no row in the table, but OfLocale can return it.
bool Languages::IsReadFromRight(const std::string& languageName) {
    return languageName == "arabic" || languageName == "hebrew";
}

std::string Languages::OfLocale(std::string locale) {
    // Companies can have texts in those, too.
    static constexpr std::pair<std::string_view, std::string_view> others[] = {
        {"ca", "catalan"},   {"he", "hebrew"},  {"hi", "hindi"}, {"hr", "croatian"},
        {"is", "icelandic"}, {"sr", "serbian"}, {"th", "thai"},  {"vi", "vietnamese"}};
    // Whose speakers read the texts of another one.
    static constexpr std::pair<std::string_view, std::string_view> readers[] = {
        {"fil", "tl"}, {"nn", "nb"}, {"no", "nb"}};
    // Kept for the exception, since the locale itself is shortened and replaced below.
    const std::string wanted = locale;
    // Cuts one part per round from the end: "zh-Hans-CN" becomes "zh-Hans", then "zh". Only
    // hyphens separate parts, so "en_US" stays whole and finds no language.
    for (size_t end; (end = locale.rfind('-')) != locale.npos;) {
        std::string parent = locale.substr(0, end);
        Console::Log(locale + " -> " + parent);
        locale = parent;
    }
    // Must come after the cutting and before the searches: "fil-PH" is "fil" by now, turns into
    // "tl" and finds the row of "tl-PH". For "nn-NO" the result is therefore "norwegian", although
    // the table has a row for "nynorsk".
    for (auto& [reader, text] : readers)
        if (EqualsIgnoringCase(locale, reader)) locale = text;
    // These names have no row in the table, so GetLocaleFromName finds no locale for a language
    // returned here.
    for (auto& [other, language] : others)
        if (EqualsIgnoringCase(locale, other)) return std::string(language);
    // For a token without a hyphen, such as "ar", find gives npos and substr takes the whole
    // token. An empty locale matches no row and ends in the exception.
    auto found = std::ranges::find_if(All(), [&](auto& known) {
        return EqualsIgnoringCase(std::string_view(known.localeToken).substr(0, known.localeToken.find('-')), locale);
    });
    if (found == All().end()) throw ArgumentException("No language has the locale \"" + wanted + "\".", "name");
    return found->languageName;
}

}
