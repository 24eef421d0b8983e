/*
 * Loads scoring definitions from JSON text and checks how they are looked up, refused and named.
 * The lookups are static and read what was loaded last, so their results depend on the loads
 * before them in the test. Trouble shows in three ways: a rejected load, an exception, or a line
 * in the log that TakeLog and LogsOnly read.
 */
#include "model/scoring/ScoreColors.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/texts/Texts.h"
#include "support/EngineTest.h"
#include "ui/Ui.h"

namespace merivo {

namespace {

struct ScoringTest : EngineTest {
    // Turns a rejected load into its message. An exception thrown by Initialize itself passes
    // through, which is why the tests for those call Initialize directly.
    static std::string Failure(const std::string& text) {
        auto loaded = ScoringDefinition::Initialize(text);
        loaded.MarkHandled();
        return loaded.IsRejected() ? MessageOf(loaded.Error()) : "none";
    }
    static void LoadTexts(const std::string& token) {
        Texts::HandleTextsReady("<Texts><Text id=\"" + token + "\"><english>Shown</english></Text></Texts>");
    }
};

TEST_F(ScoringTest, DefinitionsAreFoundByIdAndResourceId) {
    EXPECT_FALSE(ScoringDefinition::TryGet("A.Gain"));
    EXPECT_THROW(ScoringDefinition::TryGetByResourceId("r1"), QuorlanException);
    // Three entries give two definitions: the second differs from the first only in case, so it is
    // a duplicate and the first one stays. Resource ids, in contrast, are compared with their
    // case, so "R1" finds nothing.
    EXPECT_EQ(Failure(R"([{"name": "A.Gain", "category": "Service", "value": 10, "resource_id": "r1"},
                          {"name": "a.gain", "category": "Other", "value": 5}, {"name": "Ærlig"}])"),
              "none");
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre(testing::StartsWith("Duplicate ScoringDefinitions : 1\n   Duplicate: ")));
    EXPECT_EQ(ScoringDefinition::Get("a.GAIN")->Category(), "Service");
    EXPECT_TRUE(ScoringDefinition::TryGet("ærlig"));
    EXPECT_EQ(ScoringDefinition::GetByResourceId("r1")->Value(), 10);
    EXPECT_FALSE(ScoringDefinition::TryGetByResourceId("R1"));
    EXPECT_THROW(ScoringDefinition::Get("B"), ArgumentOutOfRangeException);
    EXPECT_THROW(ScoringDefinition::TryGetByResourceId(""), ArgumentNullException);
    EXPECT_EQ(ScoringDefinition::GetAll().size(), 2u);
}

TEST_F(ScoringTest, ABadDocumentLeavesWhatIsThere) {
    EXPECT_EQ(Failure(R"([null, {"name": "A"}])"), "none");
    EXPECT_THAT(Failure(R"([{"name": "B"}, {"name": "C", "BaseValue": 1}])"), testing::HasSubstr("'BaseValue'"));
    EXPECT_THAT(Failure("[]"), testing::HasSubstr("no data in the file"));
    // Text that isn't a JSON list throws at once, while an empty list or an unknown field gives a
    // rejected load.
    for (auto* noList : {"", "null", "{}", "{"})
        EXPECT_THROW(ScoringDefinition::Initialize(noList), FormatException) << noList;
    EXPECT_THROW(ScoringDefinition::Initialize(R"([{"category": "Service"}])"), ArgumentNullException);
    LogsOnly({"A scoring definition without a name is left out"});
    EXPECT_TRUE(ScoringDefinition::TryGet("A"));
}

TEST_F(ScoringTest, AScoreIsCalledByTheNearestTextThereIs) {
    Failure(R"([{"name": "X.Y.Z", "category": "Service"},
                {"name": "Own", "display_names": [{"Elements": [{"Language": "english", "Value": "Well done"}]}]}])");
    auto score = ScoringDefinition::Get("X.Y.Z");
    LoadTexts("X");
    EXPECT_EQ(score->DisplayName(), "Shown");
    EXPECT_EQ(score->CreateEvent("")->Description(), "Shown");
    EXPECT_EQ(score->CreateEvent("Thanks")->Description(), "Thanks");
    EXPECT_EQ(ScoringDefinition::Get("Own")->DisplayName(), "Well done");
    // The new texts lack "X", so the cached token is dropped and the search goes on to the
    // category's text. With neither token there, the raw category is shown.
    LoadTexts("Service");
    EXPECT_EQ(score->DisplayName(), "Shown");
    EXPECT_THAT(TakeLog(), testing::Contains("Invalidating cached token for DisplayName: X"));
    LoadTexts("other");
    EXPECT_EQ(score->DisplayName(), "Service");
    LogsOnly({"Invalidating cached token for DisplayName: Service",
              "No suitable display name found, using raw category. Tried '"});
}

TEST_F(ScoringTest, ADefinitionMadeByCodeIsReported) {
    auto made = New<ScoringDefinition>("Help", "Service", "Dialog", -5);
    EXPECT_EQ(TakeLog().size(), 1u);
    EXPECT_EQ(made->CreateEvent(EventLocation::World({1, 2, 3}))->ToText(), "Score = [-5 @ 'Service'] (Help)");
    EXPECT_EQ(made->ToText(), "ScoringDefinition ~ 'Help' :> ('Service', -5)");
    AddUi();
    EXPECT_NE(Settings::Get<ScoreColors>().neutral, Color::Yellow()) << "the theme of the app has its own";
}

}

}
