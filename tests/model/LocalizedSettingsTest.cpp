/*
 * Checks how a setting is chosen for a language and what happens when it can't be had. The helpers
 * build the downloaded XML, in which a setting holds one typed value for each language, and
 * Settings keeps the result for later calls. GetValue throws if there is no such setting, while
 * GetValueOr returns the fallback.
 */
#include "binding/ConversionHandlers.h"
#include "engine/promises/Promise.h"
#include "engine/records/XmlConverter.h"
#include "model/Model.h"
#include "model/records/OptionalData.h"
#include "services/config/App.h"
#include "services/config/Settings.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;
using testing::IsEmpty;

// The types of the optional values are added first, since the settings hold them as elements such
// as OptionalDataFloat.
struct LocalizedSettingsTest : EngineTest {
    LocalizedSettingsTest() { AddOptionalData(); }

    /// Each language with the element that holds the value.
    static std::string Setting(const std::string& name,
                               const std::vector<std::pair<std::string, std::string>>& values) {
        std::string xml = "<LocalizedSettings><Name>" + name + "</Name><Languages>";
        for (auto& [language, value] : values)
            xml += "<LocalizedSetting><Language>" + language + "</Language>" + value + "</LocalizedSetting>";
        return xml + "</Languages></LocalizedSettings>";
    }
    static std::string Number(const std::string& value) {
        return "<OptionalDataFloat><Name>n</Name><Value>" + value + "</Value></OptionalDataFloat>";
    }
    // Puts the settings into a category "App" and hands them over the way a download arrives.
    static void Load(const std::string& settings) {
        Settings::OnSettingsDownloaded(
            "<ArrayOfLocalizedSettingsCategory><LocalizedSettingsCategory><Name>App"
            "</Name><Settings>" +
            settings +
            "</Settings></LocalizedSettingsCategory>"
            "</ArrayOfLocalizedSettingsCategory>");
    }
};

TEST_F(LocalizedSettingsTest, TheLastValueForTheLanguageOrForAllCounts) {
    EXPECT_EQ(Settings::GetValueOr("QuickDecisionTime", 10.0f), 10);
    EXPECT_THROW(Settings::GetValue<float>("QuickDecisionTime"), KeyNotFoundException);
    // The last entry for the language or for "default" wins: "Time" gives 2.5 in English and 1 in
    // German, which has no entry, and "Rest" gives 5 because its default comes later. The empty
    // "time" at the end doesn't displace the first setting, though case is ignored in names.
    Load(Setting("Time", {{"default", Number("1")}, {"english", Number("2.5")}, {"norwegian", Number("3")}}) +
         Setting("Rest", {{"english", Number("4")}, {"Default", Number("5")}}) + Setting("time", {{"default", ""}}));
    EXPECT_EQ(Settings::GetValue<float>("time"), 2.5f);
    EXPECT_EQ(Settings::GetValue<float>("Time", "Norwegian"), 3);
    EXPECT_EQ(Settings::GetValue<float>("Time", "german"), 1);
    EXPECT_EQ(Settings::GetValue<float>("Rest"), 5);
    EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(LocalizedSettingsTest, BindingsShowGoodAndBadInTheColoursOfTheProduct) {
    AddModel();
    // Alpha comes first, so FF0000FF is opaque blue. No negative colour is set, and red is what
    // then appears for false.
    Load(Setting("positivecolor", {{"default", "<OptionalDataColor><Value>FF0000FF</Value></OptionalDataColor>"}}));
    ColorChangeEventHandler handler;
    std::vector<Color> shown;
    handler.onChanged.AddListener([&](Color color) { shown.push_back(color); });
    for (bool isGood : {true, false}) handler.HandleChange(isGood, nullptr, nullptr, false);
    EXPECT_THAT(shown, ElementsAre(Color::Blue(), Color::Red()));
}

TEST_F(LocalizedSettingsTest, AValueThatCannotBeHadIsReportedAndTheFallbackServes) {
    // Neither English nor a default is given, so a call without a language finds nothing to use.
    Load(Setting("Time", {{"norwegian", Number("3")}, {"german", Number("4")}, {"french", "<Odd/>"}}));
    EXPECT_EQ(Settings::GetValueOr("Time", 7.0f), 7);
    EXPECT_EQ(Settings::GetValueOr("Time", 7.0f, "french"), 7);
    // A 4 turned into a bool would be true as well; the last log entry shows that the fallback was
    // used.
    EXPECT_TRUE(Settings::GetValueOr("Time", true, "german"));
    EXPECT_THAT(TakeLog(),
                ElementsAre("Setting 'Time' is not localized to 'english' and no default defined, available "
                            "languages: [norwegian,german,french]",
                            "Failed to deserialize setting 'Time' (french)", "Cannot convert float to bool "));
    // A document that can't be parsed throws, and the settings loaded before it remain.
    EXPECT_THROW(Settings::OnSettingsDownloaded("<html>"), XmlException);
    EXPECT_EQ(Settings::GetValue<float>("Time", "german"), 4);
}

}
