/*
 * Checks how records are read from XML and how their optional values are looked up, converted or
 * refused. Small helpers build the XML and turn an expected exception into its message, so that a
 * test can compare plain strings. The later tests cover the values such records hold: colours
 * written as hex text, references that take a single text, and the name a media element goes by.
 */
#include "engine/records/XmlConverter.h"
#include "model/Model.h"
#include "model/records/MediaElement.h"
#include "model/records/ResourceElement.h"
#include "model/records/ResourceReferences.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/config/App.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct RecordsTest : EngineTest {
    RecordsTest() { AddModel(); }
    static Ref<ResourceElement> Read(const std::string& entries) {
        return XmlConverter::Deserialize<ResourceElement>("<ResourceElement>" + entries + "</ResourceElement>");
    }
    // The kind becomes part of the element name, so "Bool" gives OptionalDataBool and an empty
    // kind gives a bare OptionalData element.
    static std::string Entry(const std::string& kind, const std::string& name, const std::string& value) {
        return "<OptionalData" + kind + "><Name>" + name + "</Name><Value>" + value + "</Value></OptionalData" + kind +
               ">";
    }
    template <class E>
    static std::string Failure(auto call) {
        // An exception of another type than E is not caught here and fails the test. A call that
        // throws nothing yields "none", which no expected message equals.
        try {
            call();
        } catch (const E& failure) {
            return failure.Message();
        }
        return "none";
    }
};

TEST_F(RecordsTest, AuthorsAddValuesOfEachKind) {
    ScoringDefinition::Initialize(R"([{"name": "Gain", "value": 10, "resource_id": "sd1"}])");
    auto record =
        Read("<OptionalData>" + Entry("String", "Tip", "Smile") + Entry("Bool", "IsProcessStep", "1") +
             Entry("Float", "Speed", "2.5") + Entry("Color", "Tint", "#80FF0000") + Entry("Unknown", "X", "1") +
             Entry("", "Y", "1") +
             Entry("LocalizedString", "Error",
                   "<Elements><Element><Language>english</Language><Value>No</Value></Element></Elements>") +
             Entry("ScoreDefinition", "Worth", "sd1") + Entry("ScoreDefinition", "Lost", "sd2") + "</OptionalData>");
    auto& data = record->OptionalDatas();
    // Nine entries go in and seven come out. The unknown kind is dropped with a log line, the bare
    // OptionalData entry without one.
    EXPECT_EQ(data.Entries().size(), 7u);
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("<OptionalDataUnknown>")));
    EXPECT_EQ(record->GetData<std::string>("Tip"), "Smile");
    // The name was written as IsProcessStep, so names are matched without regard to case.
    EXPECT_TRUE(data.GetBool("isprocessstep"));
    EXPECT_EQ(data.GetFloat("Speed"), 2.5f);
    // The eight digits are alpha, red, green and blue: 80 is alpha 128, FF is red 255, and the
    // rest is 0.
    EXPECT_EQ(Color32(record->GetData<Color>("Tint")), Color32(255, 0, 0, 128));
    EXPECT_EQ(record->GetData<ColorReference>("Tint").ResourceId(), "#80FF0000");
    EXPECT_EQ(data.GetLocalizedString("Error").Value(), "No");
    EXPECT_EQ(data.GetScoringDefinition("Worth")->Value(), 10);
    // "Lost" points to sd2, which was not given to Initialize. It still counts among the seven
    // entries, but this range skips it.
    EXPECT_EQ(std::ranges::distance(record->GetScoringDefinitions()), 1) << "one that leads nowhere is left out";
    EXPECT_EQ(data.Entries()[1]->ToText(), "IsProcessStep : True");

    // A value of another type counts as missing for GetDataOr, which returns its fallback, while
    // GetData throws for the same name and type.
    EXPECT_EQ(record->GetDataOr("IsProcessStep", 2.0f), 2.0f);
    EXPECT_EQ(Failure<InvalidCastException>([&] { record->GetData<float>("IsProcessStep"); }),
              "Cannot convert bool to float");
    EXPECT_EQ(Failure<KeyNotFoundException>([&] { record->GetData<float>("None"); }), "None");
    EXPECT_FALSE(data.GetBool("None", false));
    EXPECT_THAT(Failure<ArgumentNullException>([&] { data.GetBool("None"); }),
                testing::EndsWith("no fallback was supplied"));
    EXPECT_THAT(Failure<ArgumentNullException>([&] { data.GetString("None"); }),
                testing::EndsWith("no default-value was supplied"));
}

TEST_F(RecordsTest, ARecordWithoutOptionalValuesHasNone) {
    auto record = Read("<ResourceId>r</ResourceId>");
    EXPECT_EQ(record->resourceId, "r");
    EXPECT_FALSE(record->HasKey("Tip"));
    EXPECT_EQ(record->GetDataOr("Tip", std::string("none")), "none");
}

TEST_F(RecordsTest, TwoValuesOfOneNameCantBeToldApart) {
    auto record =
        Read("<OptionalData>" + Entry("Bool", "Score", "1") + Entry("Bool", "score", "0") + "</OptionalData>");
    // Reading accepts both entries although their names differ in case alone, and HasKey still
    // answers. The lookup of the value is what throws, since either entry would fit.
    EXPECT_TRUE(record->HasKey("SCORE"));
    EXPECT_THROW(record->TryGetData<bool>("Score"), InvalidOperationException);
}

TEST_F(RecordsTest, ColoursHaveTheirAlphaFirst) {
    // Colours given here with three numbers have full alpha, as "#FF00FF00" shows: alpha FF, red
    // 00, green FF, blue 00. The leading # may be left out, and empty or unreadable text gives
    // opaque black instead of an exception.
    for (auto& [text, color] : std::vector<std::pair<std::string, Color32>>{{"80FF0000", {255, 0, 0, 128}},
                                                                            {"#FF00FF00", {0, 255, 0}},
                                                                            {"FF00", {0, 0, 255}},
                                                                            {"", {0, 0, 0}},
                                                                            {"#", {0, 0, 0}},
                                                                            {"zz", {0, 0, 0}}})
        EXPECT_EQ(Color32(ColorReference().ResolveResource(text)), color) << text;
}

TEST_F(RecordsTest, AReferenceKeepsItsFirstText) {
    ColorReference reference;
    // Even an empty text uses up the one chance to set the reference. The second call throws and
    // the colour stays black.
    reference.SetResourceId("");
    EXPECT_THROW(reference.SetResourceId("#80FF0000"), InvalidOperationException);
    EXPECT_EQ(Color(reference), Color::Black());
}

TEST_F(RecordsTest, MediaAreCalledByTheirTextOrFile) {
    // The localized text comes before the image file, and the file before the type name, so the
    // steps add them in rising order of rank.
    MediaElement media;
    EXPECT_EQ(media.ToText(), "MediaElement");
    media.image = "shop.png";
    EXPECT_EQ(media.ToText(), "shop.png");
    media.text.elements = {{"english", "The shop"}};
    EXPECT_EQ(media.ToText(), "The shop");
}

}

}
