#include "model/settings/LocalizedSettings.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Strings.h"
#include "services/config/App.h"

namespace merivo {

namespace {

struct LocalizedSetting {
    std::string language; ///< "default" is for all
    Ref<OptionalData> value;
    static void Describe(TypeBuilder<LocalizedSetting>& type) {
        type.Field("Language", &LocalizedSetting::language).Field("Value", &LocalizedSetting::value).NamedByClass();
    }
};

struct Setting {
    std::string name;
    std::vector<LocalizedSetting> languages;
    static void Describe(TypeBuilder<Setting>& type) {
        type.Named("LocalizedSettings").Field("Name", &Setting::name).Field("Languages", &Setting::languages);
    }
};

/// Groups settings for their authors only.
struct Category {
    std::vector<Setting> settings;
    static void Describe(TypeBuilder<Category>& type) {
        type.Named("LocalizedSettingsCategory").Field("Settings", &Category::settings).SkipsBadItems();
    }
};

PerRun<std::vector<Category>> categories;

const Setting* FindSetting(std::string_view name) {
    for (auto& category : *categories)
        for (auto& setting : category.settings)
            if (EqualsIgnoringCase(setting.name, name)) return &setting;
    return nullptr;
}

}

Promise<> LocalizedSettings::OnSettingsDownloaded(const std::string& settingsXml) {
    *categories = XmlConverter::Deserialize<std::vector<Category>>(settingsXml).value_or(std::vector<Category>());
    return Promise<>::Resolved();
}

Ref<OptionalData> LocalizedSettings::Find(std::string_view name, const std::string& overrideLanguage) {
    auto* setting = FindSetting(name);
    if (!setting) return {};
    auto& language = overrideLanguage.empty() ? App::State::Language() : overrideLanguage;
    const LocalizedSetting* last = nullptr;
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

void LocalizedSettings::ReportWrongType(const OptionalData& data, const Type& wanted) {
    Console::Error("Cannot convert " + ReflectionUtility::GetReadableName(data.ContainedType()) + " to " +
                   ReflectionUtility::GetReadableName(wanted) + " ");
}

}
