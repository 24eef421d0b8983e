/*
 * Checks how the app finds its configuration, backend, content server, token and language in
 * packaged JSON files and in the address it was launched with. The fixture makes a package folder
 * inside the data folder, and tests add or replace files there. Many values are settled when first
 * asked for, so files and launch address have to be in place before that. Tests with several cases
 * restart the engine for each and add the folder again. The later tests follow links and pauses to
 * their listeners.
 */
#include "engine/device/AppLinks.h"
#include "engine/files/Files.h"
#include "engine/records/JsonConverter.h"
#include "engine/resources/Resources.h"
#include "foundation/events/EventBus.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/ApiTokens.h"
#include "services/backend/DataStore.h"
#include "services/config/App.h"
#include "services/config/ApplicationEvents.h"
#include "services/config/Deeplink.h"
#include "services/config/DeveloperSettings.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

class ConfigTest : public EngineTest {
protected:
    ConfigTest() {
        // The folder is added while files may still be missing from it, as tests package theirs
        // later.
        Resources::AddFolder(Files::DataFolder() + "/package");
        Package("DeploymentSettings", R"({"qaApiHost": "https://qa", "productionApiHost": "https://api",
                                          "contentRoot": "https://content"})");
    }
    // Writes to the Config folder of the package, where settings are looked up by name. A second
    // call with the same name replaces the file.
    static void Package(const std::string& name, std::string_view json) {
        Files::Write(Files::DataFolder() + "/package/Config/" + name + ".json", json);
    }

    std::vector<std::string> heard;
    // Gives a listener that appends to heard in the order of arrival. It holds a pointer to the
    // fixture, so it must not be called after the test.
    Action<std::string> Hear() {
        return [this](const std::string& text) { heard.push_back(text); };
    }
};

TEST_F(ConfigTest, AConfigurationWithFormerNamesIsUnderstood) {
    // The product is given under two former names that differ only in case, and "Shop" under
    // ModuleName wins over "Bar". The renaming is logged once for the whole file.
    Package(
        "ApplicationConfiguration",
        R"({"ClientCompanyName": "Acme Inc", "ModuleName": "Shop", "moduleName": "Bar", "FallbackLanguage": "german",
                "IsOfflineApp": true})");
    EXPECT_EQ(App::Info::CompanyName(), "Acme Inc");
    EXPECT_EQ(App::Info::ProductName(), "Shop");
    EXPECT_EQ(App::Info::DataCompanyName(), "Acme Inc");
    EXPECT_TRUE(App::Config::IsOfflineApp());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Renamed some properties")));

    App::Config::SetConfig("Other", "Bar", "norwegian", false, true, false, "games");
    EXPECT_EQ(App::Info::ClientCompanyName() + App::Info::ModuleName() + App::Info::DataCompanyName(), "OtherBar");
    EXPECT_EQ(App::State::Language(), "norwegian");
    EXPECT_FALSE(App::Config::MissingResourceIsCriticalError());
}

TEST_F(ConfigTest, ABrokenConfigurationIsReadAgainWhenItIsMended) {
    // The text breaks off after the colon. A failed read is not remembered, so the next question
    // reads the mended file without a restart.
    Package("ApplicationConfiguration", R"({"CompanyName": )");
    EXPECT_THROW(App::Config::FallbackLanguage(), Exception);
    EXPECT_THAT(TakeLog(), ElementsAre("ApplicationConfiguration is invalid or corrupt."));
    Package("ApplicationConfiguration", R"({"CompanyName": "A", "ProductName": "B", "FallbackLanguage": "german"})");
    EXPECT_EQ(App::Config::FallbackLanguage(), "german");
}

TEST_F(ConfigTest, TheLanguageFallsBackAndAnnouncesItsChanges) {
    App::State::OnLanguageChanged().AddListener(Hear());
    EXPECT_EQ(App::State::Language(), "english");
    // An empty name chooses the fallback. The first call announces "english" although Language()
    // gave that already, repeats are silent, and "Norwegian" counts as another language than
    // "norwegian". Six calls thus make four announcements.
    for (auto language : {"", "", "norwegian", "norwegian", "Norwegian", ""}) App::State::SetLanguage(language);
    EXPECT_THAT(heard, ElementsAre("english", "norwegian", "Norwegian", "english"));
}

TEST_F(ConfigTest, ChangedSettingsStayAwayFromThePackagedOnesUntilTheyArePersisted) {
    // Nothing has been loaded yet, so there is nothing to reset.
    EXPECT_FALSE(Settings::Reset<DeveloperSettings>());
    auto& settings = Settings::Get<DeveloperSettings>();
    // Both calls give the same object, and Reset below changes it in place, so the reference stays
    // good throughout.
    EXPECT_EQ(&settings, &Settings::Get<DeveloperSettings>());

    JsonConverter::Populate(R"({"accessToken": "a"})", settings);
    Settings::Persist<DeveloperSettings>();
    // This change is not persisted, so Reset goes back to "a", the value that was.
    JsonConverter::Populate(R"({"accessToken": "b"})", settings);
    EXPECT_TRUE(Settings::Reset<DeveloperSettings>());
    EXPECT_EQ(settings.AccessToken(), "a");
    EXPECT_EQ(settings.GlobalDebugLevelOverride(), DebugLevel::Info);
}

class UnknownSettings : public SettingsAsset {
    TYPE(UnknownSettings, SettingsAsset)
};

TEST_F(ConfigTest, SettingsThatAreNotPackagedAreMissed) {
    EXPECT_FALSE(Settings::TryGet<UnknownSettings>());
    // TryGet reports missing settings by its result, Get by an exception that names the type.
    EXPECT_THAT([] { Settings::Get<UnknownSettings>(); },
                ThrowsMessage<SettingNotFoundException>("UnknownSettings was not found."));
    // A type that is no settings asset is a wrong argument, not a missing file.
    EXPECT_THROW(Settings::Get(TypeOf<Component>()), ArgumentOutOfRangeException);
}

TEST_F(ConfigTest, TheLaunchAddressChoosesTheBackend) {
    // The first env in the address wins, and 2 means the same as qa. An unknown value is logged
    // and leaves production in place, while a key in capitals is ignored without a word.
    struct {
        const char *link, *address;
        std::vector<std::string> log;
    } cases[] = {
        {"", "https://api/api", {}},
        {"demo://open?env=qa&env=staging",
         "https://qa/api",
         {"API => Changing project backend environment: Production -> QA"}},
        {"demo://open?env=2", "https://qa/api", {"API => Changing project backend environment: Production -> QA"}},
        {"demo://open?env=moon", "https://api/api", {"Invalid BackendEnvironment value: moon"}},
        {"demo://open?ENV=qa", "https://api/api", {}},
    };
    for (auto& [link, address, log] : cases) {
        // Makes the app forget the backend of the previous case. It also drops the resource
        // folders, though not their files, so the folder is added again before the address is
        // read.
        Restart();
        Resources::AddFolder(Files::DataFolder() + "/package");
        AppLinks::SetLaunchAddress(link);
        EXPECT_EQ(ApiEnvironment::BaseUrl(), address) << link;
        EXPECT_EQ(TakeLog(), log) << link;
    }
}

TEST_F(ConfigTest, ABackendThatIsChosenLaterStays) {
    AppLinks::SetLaunchAddress("demo://open?env=qa");
    // Chosen before the backend is first asked for, and the launch address does not override it
    // afterwards.
    ApiEnvironment::SetProjectEnvironment(BackendEnvironment::Staging);
    EXPECT_EQ(ApiEnvironment::Current(), BackendEnvironment::Staging);
    TakeLog();
}

TEST_F(ConfigTest, TheLaunchAddressChoosesTheContentServer) {
    // A true test goes before dev, and True is accepted with a capital. An unreadable value ends
    // the choice at production, even if a valid dev follows.
    struct {
        const char *query, *folder;
        std::vector<std::string> log;
    } cases[] = {
        {"", "data-prod", {}},
        {"test=true&dev=true", "data-test", {}},
        {"dev=True", "data-dev", {}},
        {"test=false", "data-prod", {}},
        {"test=yes&dev=true", "data-prod", {"Invalid argument parameter for test: yes"}},
    };
    for (auto& [query, folder, log] : cases) {
        Restart();
        Resources::AddFolder(Files::DataFolder() + "/package");
        AppLinks::SetLaunchAddress(std::string("demo://open?") + query);
        EXPECT_EQ(DataStore::ModuleContentUrl(), std::string("https://content/") + folder + "/Acme/Demo");
        EXPECT_EQ(TakeLog(), log) << query;
    }
}

TEST_F(ConfigTest, AnAppWithPackagedContentHasNoContentServer) {
    Package("ProjectSettings", R"({"contentSource": "Resources"})");
    EXPECT_EQ(DataStore::Server(), ContentServer::Local);
    // Packaged content has no address, so asking for one is an error instead of an empty result.
    EXPECT_THROW(DataStore::ModuleContentUrl(), ArgumentOutOfRangeException);
}

TEST_F(ConfigTest, ANewContentAddressIsAnnouncedOnce) {
    int changes = 0;
    DataStore::BaseUrlChanged().AddListener([&] { changes++; });
    // Of three calls only the second is a change: the first repeats the configured address and the
    // third the one just set.
    for (auto url : {"https://content", "https://other", "https://other"}) DataStore::SetContentBaseUrl(url);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(DataStore::ModuleContentUrl(), "https://other/data-prod/Acme/Demo");
    // A blank address is refused like a missing one.
    EXPECT_THROW(DataStore::SetContentBaseUrl(" "), ArgumentNullException);
}

TEST_F(ConfigTest, TheApiTokenIsFoundAsSoonAsItIsThereAndNeverLogged) {
    // The failure is not remembered, so the token is found once its file is there.
    EXPECT_THROW(ApiTokens::GetTokenForCurrentPlatform(), Exception);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("No file found at Config/api_tokens")));
    Package("api_tokens", R"({"ANDROID": "packaged"})");
    EXPECT_EQ(ApiTokens::GetTokenForCurrentPlatform(), "packaged");

    // The token in the address takes the place of the packaged one, even though that has been
    // handed out already.
    AppLinks::SetLaunchAddress("demo://open?apiToken=short");
    EXPECT_EQ(ApiTokens::GetTokenForCurrentPlatform(), "short");
    // A token of odd length is used all the same. Asked twice, it is logged once, and the line
    // gives its length of 5, not its text.
    EXPECT_EQ(ApiTokens::GetTokenForCurrentPlatform(), "short");
    EXPECT_THAT(TakeLog(true), ElementsAre("Supplied API-Token has unexpected length: 5"));
}

TEST_F(ConfigTest, LinksWaitForTheirFirstListener) {
    AppLinks::SetLaunchAddress("demo://open?access=one");
    Deeplink::Init();
    // Holds awkward arguments: an empty pair, a value with a second equals sign, a pair without a
    // key and a key without a value. Of "a=b=c" only "b" is kept, and "alone" gives an empty text.
    AppLinks::Activated().Invoke("demo://open?access=two&&a=b=c&=x&alone");
    AppLinks::Activated().Invoke("demo://home");
    EXPECT_EQ(Deeplink::MostRecentDeeplink(), "demo://home");

    Deeplink::Received().AddListener(Hear());
    // Both links with arguments were held back until now and arrive in order. The last one counts
    // as the most recent, yet it is not passed on and leaves the arguments of the second in place.
    EXPECT_THAT(heard, ElementsAre(HasSubstr("one"), HasSubstr("two")));
    EXPECT_EQ(Deeplink::GetArgument("a"), "b");
    EXPECT_EQ(Deeplink::GetArgument("alone"), "");
    EXPECT_EQ(Deeplink::PopArgument("access"), "two");
    // Popping removes an argument, so it can be acted on only once.
    EXPECT_EQ(Deeplink::PopArgument("access"), std::nullopt);
}

TEST_F(ConfigTest, TheSchemeOfLinksIsMadeFromTheNames) {
    App::Info::SetCompanyName("3 Ærlige Åpne & Co.");
    // The digit in front, the blanks and the ampersand are dropped, the full stop stays, and
    // capitals become small beyond ASCII too, as in Æ and Å.
    EXPECT_EQ(Deeplink::Scheme(), "ærligeåpneco.-demo");
}

TEST_F(ConfigTest, APauseIsToldOnTheEventBus) {
    // Has to come before the pauses, as it connects the engine's pausing with the event bus.
    ApplicationEventHelper::Init();
    std::vector<bool> pauses;
    EventBus::Subscribe([&](const ApplicationPauseEvent& event) { pauses.push_back(event.Pause()); });
    Engine::SetPaused(true);
    Engine::SetPaused(false);
    EXPECT_THAT(pauses, ElementsAre(true, false));
    LogsOnly({"ApplicationEventHelper.ApplicationPaused("});
}

}
