#pragma once

#include "engine/events/Event.h"
#include "foundation/logging/Log.h"
#include "services/config/ProjectSettings.h"

namespace merivo {

template <class T>
class Promise;
namespace backend {
struct Company;
struct Product;
}

/// What the app is, and how it stands: its configuration, its identity, the learner's language.
class App {
public:
    /// What it was built as; packaged as "Config/ApplicationConfiguration".
    struct AppConfig {
        std::string companyName, productName, fallbackLanguage, version;
        bool isOfflineApp = false, isPickerApp = false, suppressMissingResourceErrors = false;
        std::string productType;
        std::vector<std::string> productTypes;
        std::string dataCompanyName; ///< names the folder of its content, on the server and on the device
        static void Describe(TypeBuilder<AppConfig>& type);

        /// Loaded by the first who asks. Throws while the package has none that can be read.
        static AppConfig& Get();
        static void SetConfig(AppConfig config);
    };

    class Config {
    public:
        static bool IsOfflineApp() { return AppConfig::Get().isOfflineApp; }
        static bool IsPickerApp() { return AppConfig::Get().isPickerApp; }
        static const std::string& ProductType() { return AppConfig::Get().productType; }
        /// All that there are: what the login service takes for one.
        static const std::vector<std::string>& ProductTypes() { return AppConfig::Get().productTypes; }
        static const std::string& FallbackLanguage() { return AppConfig::Get().fallbackLanguage; }
        static ContentSource GetContentSource();
        static bool MissingResourceIsCriticalError();
        /// In place of the packaged one, for the rest of the run.
        static void SetConfig(std::string companyName, std::string productName, std::string fallbackLanguage,
                              bool isOfflineApp, bool suppressMissingResourceErrors, bool isPickerApp,
                              std::string productType);
    };

    class Info {
    public:
        static const std::string& CompanyName() { return AppConfig::Get().companyName; }
        static const std::string& ProductName() { return AppConfig::Get().productName; }
        // What the login service and the pages about the app call them.
        static const std::string& ClientCompanyName() { return CompanyName(); }
        static const std::string& ModuleName() { return ProductName(); }
        static const std::string& Version() { return AppConfig::Get().version; }
        static const std::string& DataCompanyName() { return AppConfig::Get().dataCompanyName; }
        static void SetCompanyName(std::string name) { AppConfig::Get().companyName = std::move(name); }
        static void SetProductName(std::string name) { AppConfig::Get().productName = std::move(name); }
        static void SetModuleName(std::string name) { SetProductName(std::move(name)); }
        static void SetDataCompanyName(std::string name) { AppConfig::Get().dataCompanyName = std::move(name); }
        static const std::string& TermsOfServiceUrl();

        // As the backend knows them; none before `Initialize` has resolved. Include their headers.
        static std::optional<backend::Product> Product();
        static std::optional<backend::Company> Company();
    };

    class State {
    public:
        /// A lower-case English name such as "norwegian"; the fallback language until one was set.
        static const std::string& Language();
        static void SetLanguage(std::string language);
        /// Whether somebody has set one.
        static bool HasLanguage();
        static IEngineEvent<std::string>& OnLanguageChanged();

        /// While the learning backend doesn't answer as it should.
        static bool IsOffline();

        static bool IsTestModeEnabled();
        static void SetTestModeEnabled(bool value);
    };

    // What asks the backend or watches it is defined there: in `backend/AppIdentity.cpp` and
    // `content/ServiceMonitor.cpp`.

    /// Asks the backend for the product and the company. Without a network those of an earlier start will do.
    static Promise<void> Initialize();

    static DebugLevel GetDebugLevel();
    /// A parameter of the address that the app was opened with.
    static std::optional<std::string> TryGetArg(std::string_view name);
};

}
