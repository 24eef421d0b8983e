/*
 * Holds the configuration, language and test mode of a run, and answers for App from them or from
 * the settings assets. The configuration is loaded by the first call that asks for it:
 * AppConfig::Get reads the packaged text, WithPresentNames moves former names to present ones, and
 * ReadConfig fills in the data company. SetConfig before that makes loading unnecessary; later it
 * replaces what was loaded. Language falls back on the configuration, so it too may load it, and
 * throw.
 */
#include "services/config/App.h"

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "engine/resources/Resources.h"
#include "services/config/AppArgs.h"
#include "services/config/DeploymentSettings.h"
#include "services/config/DeveloperSettings.h"
#include "services/config/Settings.h"

namespace merivo {

namespace {

struct AppState {
    // Empty until loaded or set, which is how Get knows that it has to load.
    std::optional<App::AppConfig> config;
    // Nothing and an empty text both count as not set, see HasLanguage.
    std::optional<std::string> language;
    Event<std::string> languageChanged;
    bool isTestModeEnabled = false;
};
PerRun<AppState> state;

/// Packages from before the last renaming have other names. What they say counts, and is written back under ours.
std::string WithPresentNames(const std::string& json) {
    // Read as a plain map and not as an AppConfig, so that names which AppConfig does not describe
    // are still there to be moved.
    auto members = JsonConverter::Deserialize<std::map<std::string, Value>>(json);
    if (!members) throw JsonException("The text is empty.");
    bool hasFormer = false;
    for (auto& [former, name] : {std::pair("ClientCompanyName", "CompanyName"), {"ModuleName", "ProductName"}})
        if (auto member = members->extract(former)) {
            // The former name wins where both are given: ModuleName "A" beside ProductName "B"
            // leaves ProductName "A", and extract has already taken ModuleName out.
            members->insert_or_assign(name, member.mapped());
            hasFormer = true;
        }
    if (!hasFormer) return json;
    Console::Warning(
        "Renamed some properties in Config/ApplicationConfiguration.json, please update them to the new names.");
    return JsonConverter::Serialize(*members);
}

App::AppConfig ReadConfig(const std::string& json) {
    auto config = JsonConverter::Deserialize<App::AppConfig>(WithPresentNames(json));
    // A package that names no data company uses the company itself: CompanyName "acme" alone makes
    // both "acme".
    if (config->dataCompanyName.empty()) config->dataCompanyName = config->companyName;
    return *config;
}

}

void App::AppConfig::Describe(TypeBuilder<AppConfig>& type) {
    type.Field("CompanyName", &AppConfig::companyName)
        .Field("ProductName", &AppConfig::productName)
        .Field("FallbackLanguage", &AppConfig::fallbackLanguage)
        .Field("IsOfflineApp", &AppConfig::isOfflineApp)
        .Field("IsPickerApp", &AppConfig::isPickerApp)
        .Field("SuppressMissingResourceErrors", &AppConfig::suppressMissingResourceErrors)
        .Field("ProductType", &AppConfig::productType)
        .Field("ProductTypes", &AppConfig::productTypes)
        .Field("DataCompanyName", &AppConfig::dataCompanyName)
        .Field("Version", &AppConfig::version);
}

App::AppConfig& App::AppConfig::Get() {
    if (state->config) return *state->config;
    auto json = Resources::LoadText("Config/ApplicationConfiguration");
    if (!json) {
        Console::Error("Missing application configuration!");
        throw InvalidOperationException("Missing application configuration!");
    }
    try {
        // ReadConfig runs before emplace, so a text that can't be read leaves the configuration
        // unset, and the next call tries again.
        return state->config.emplace(ReadConfig(*json));
    } catch (...) {
        Console::Error("ApplicationConfiguration is invalid or corrupt.");
        throw;
    }
}

void App::AppConfig::SetConfig(AppConfig config) { state->config = std::move(config); }

ContentSource App::Config::GetContentSource() { return Settings::Get<ProjectSettings>().GetContentSource(); }

bool App::Config::MissingResourceIsCriticalError() {
    // An offline app disregards the suppression: with it switched on, the answer is true offline
    // and false otherwise.
    return IsOfflineApp() || !AppConfig::Get().suppressMissingResourceErrors;
}

void App::Config::SetConfig(std::string companyName, std::string productName, std::string fallbackLanguage,
                            bool isOfflineApp, bool suppressMissingResourceErrors, bool isPickerApp,
                            std::string productType) {
    AppConfig config;
    config.companyName = std::move(companyName);
    config.productName = std::move(productName);
    config.fallbackLanguage = std::move(fallbackLanguage);
    config.isOfflineApp = isOfflineApp;
    config.suppressMissingResourceErrors = suppressMissingResourceErrors;
    config.isPickerApp = isPickerApp;
    config.productType = std::move(productType);
    AppConfig::SetConfig(std::move(config));
}

const std::string& App::Info::TermsOfServiceUrl() { return Settings::Get<DeploymentSettings>().termsOfServiceUrl; }

const std::string& App::State::Language() { return HasLanguage() ? *state->language : Config::FallbackLanguage(); }

void App::State::SetLanguage(std::string language) {
    // Compared with what was set, not with Language(): if the fallback is "english" and nothing
    // was set, setting "english" is still stored and announced.
    if (language == state->language) return;
    state->language = std::move(language);
    // Asks Language() instead of taking the stored text, so that setting an empty one announces
    // the fallback.
    const std::string announced = Language(); // a listener may set another one
    state->languageChanged.Invoke(announced);
}

bool App::State::HasLanguage() { return state->language && !state->language->empty(); }
IEngineEvent<std::string>& App::State::OnLanguageChanged() { return state->languageChanged; }
bool App::State::IsTestModeEnabled() { return state->isTestModeEnabled; }
void App::State::SetTestModeEnabled(bool value) { state->isTestModeEnabled = value; }

DebugLevel App::GetDebugLevel() { return Settings::Get<DeveloperSettings>().GlobalDebugLevelOverride(); }

std::optional<std::string> App::TryGetArg(std::string_view name) { return AppArgs::TryGet(name); }

}
