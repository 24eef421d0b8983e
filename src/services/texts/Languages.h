#pragma once

#include <optional>
#include <string>
#include <vector>

namespace merivo {

/// A language as web pages name it, as content does, and as its speakers do.
struct LanguageData {
    std::string localeToken, languageName, localizedName;
};

/// All languages that the app knows.
class Languages {
public:
    static const std::vector<LanguageData>& All();
    // Names match exactly; what isn't there is logged.
    static std::optional<std::string> GetLocaleFromName(const std::string& languageName);
    static std::optional<std::string> TryGetLanguageNameFromLocale(const std::string& locale);
    static std::optional<std::string> TryGetLocalizedNameFromLanguage(const std::string& languageName);
    /// Such as Arabic.
    static bool IsReadFromRight(const std::string& languageName);
    /// The language that people of a locale read, whatever their country: "english" for "en-AU". Throws when there is
    /// none.
    static std::string OfLocale(std::string locale);
};

}
