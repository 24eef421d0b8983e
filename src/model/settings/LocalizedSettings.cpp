/*
 * Keeps the settings document that comes with the content and finds single values in it by name
 * and language. OnSettingsDownloaded replaces the whole list of categories. FindValue then goes
 * through FindData, which picks the setting and its entry for the language, and tries to get the
 * wanted type out of that entry. A failed lookup gives an empty result; a name that is not in the
 * document does so without a log entry, the other failures log an error.
 */
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/promises/Promise.h"
#include "engine/records/Scalars.h"
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Strings.h"
#include "model/records/OptionalData.h"
#include "services/config/App.h"
#include "services/config/Settings.h"

// The settings that come with the content.

namespace merivo {

namespace {

struct LocalizedSetting {
    std::string language; ///< "default" is for all
    Ref<OptionalData<>> value;
    static void Describe(TypeBuilder<LocalizedSetting>& type) {
        type.Field("Language", &LocalizedSetting::language).Field("Value", &LocalizedSetting::value).NamedByClass();
    }
};

struct LocalizedSettings {
    std::string name;
    std::vector<LocalizedSetting> languages;
    static void Describe(TypeBuilder<LocalizedSettings>& type) {
        type.Field("Name", &LocalizedSettings::name).Field("Languages", &LocalizedSettings::languages);
    }
};

/// Groups settings for their authors only.
struct LocalizedSettingsCategory {
    std::vector<LocalizedSettings> settings;
    static void Describe(TypeBuilder<LocalizedSettingsCategory>& type) {
        type.Field("Settings", &LocalizedSettingsCategory::settings).SkipsBadItems();
    }
};

PerRun<std::vector<LocalizedSettingsCategory>> categories;

// The category plays no part in the lookup: the first setting with the name wins across all of
// them. The pointer leads into categories and is valid only until the next download replaces them.
const LocalizedSettings* FindSetting(std::string_view name) {
    for (auto& category : *categories)
        for (auto& setting : category.settings)
            if (EqualsIgnoringCase(setting.name, name)) return &setting;
    return nullptr;
}

Ref<OptionalData<>> FindData(std::string_view name, const std::string& overrideLanguage) {
    auto* setting = FindSetting(name);
    if (!setting) return {};
    auto& language = overrideLanguage.empty() ? App::State::Language() : overrideLanguage;
    // The last entry that matches the language or "default" is taken, so the order in the document
    // decides. With "default" before "de", a learner with "de" gets the "de" entry and one with
    // "fr" gets the default.
    const LocalizedSetting* last = nullptr;
    // Collected only for the error message below.
    std::vector<std::string> available;
    for (auto& each : setting->languages) {
        available.push_back(each.language);
        if (EqualsIgnoringCase(each.language, language) || EqualsIgnoringCase(each.language, "default")) last = &each;
    }
    if (!last)
        Console::Error("Setting '" + std::string(name) + "' is not localized to '" + language +
                       "' and no default defined, available languages: [" + Join(",", available) + "]");
    else if (!last->value)
        Console::Error("Failed to deserialize setting '" + std::string(name) + "' (" + last->language + ")");
    return last ? last->value : nullptr;
}

}

// When the converter returns nothing, the list becomes empty; the settings from before are not
// kept.
Promise<> Settings::OnSettingsDownloaded(const std::string& settingsXml) {
    *categories = XmlConverter::Deserialize<std::vector<LocalizedSettingsCategory>>(settingsXml)
                      .value_or(std::vector<LocalizedSettingsCategory>());
    return Promise<>::Resolved();
}

Value Settings::FindValue(std::string_view name, const std::string& overrideLanguage, const Type& wanted,
                          bool (*isWanted)(const Value& value)) {
    auto data = FindData(name, overrideLanguage);
    if (!data) return {};
    // The raw value is tried first and GetValue only when isWanted turns the raw one down. The
    // error below is reached when neither fits.
    for (auto get : {&OptionalData<>::GetValueRaw, &OptionalData<>::GetValue})
        if (Value value = (data.Get()->*get)(); isWanted(value)) return value;
    Console::Error("Cannot convert " + ReflectionUtility::GetReadableName(data->ContainedType()) + " to " +
                   ReflectionUtility::GetReadableName(wanted) + " ");
    return {};
}

}
