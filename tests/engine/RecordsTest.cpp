/*
 * Tests that turn described records into JSON and XML text and back. The types up front gather the
 * shapes the converters must cope with: nested lists, optional members, enums, maps and references
 * to an abstract class. Their Describe functions fix the names and the order in which members are
 * written, and several tests compare whole texts, so a changed Field call shows up as a failed
 * comparison. Concrete classes must be registered before a document can name them, which the
 * fixture does for the steps. Bad input is expected to end in an exception whose message tells the
 * place.
 */
#include <gmock/gmock.h>

#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "engine/records/Scalars.h"
#include "engine/records/XmlConverter.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;
using testing::ThrowsMessage;

namespace {

struct Text {
    std::string language, value;
    static void Describe(TypeBuilder<Text>& type) {
        type.Field("Language", &Text::language).Field("Value", &Text::value);
    }
};

// Key sets the name of the items inside the list, so in XML a text sits at <Elements><Element>,
// although its class is called Text.
struct LocalText {
    std::vector<Text> elements;
    static void Describe(TypeBuilder<LocalText>& type) {
        type.Field("Elements", &LocalText::elements).Key("Elements", "Element");
    }
};

// Abstract, so a document has to say which concrete step it means. In XML the name of the element
// does that: <VideoStep> makes a VideoStep.
class Step : public Shared {
    TYPE(Step, Shared)
public:
    virtual std::string What() const = 0;
};

class VideoStep : public Step {
    TYPE(VideoStep, Step)
    static void Describe(TypeBuilder<VideoStep>& type) { type.Field("VideoName", &VideoStep::video); }

public:
    std::string What() const override { return "video " + video; }

private:
    std::string video;
};

class FlowStep : public Step {
    TYPE(FlowStep, Step)
    static void Describe(TypeBuilder<FlowStep>& type) {
        // Named replaces the class name in documents. This step is found as <ScenarioStepFlow>,
        // not as <FlowStep>.
        type.Field("FlowId", &FlowStep::flow).Named("ScenarioStepFlow");
    }

public:
    std::string What() const override { return "flow " + flow; }

private:
    std::string flow;
};

enum class Difficulty { Easy, Hard };

class Lesson : public Shared {
    TYPE(Lesson, Shared)
    static void Describe(TypeBuilder<Lesson>& type) {
        // Calls such as Attribute or Unwrapped apply to the field named just before them, so they
        // must stay directly behind it. NamedByClass lets trigger be found by the name of a step
        // class, here a <VideoStep> right below the lesson. Unwrapped makes repeated <Link>
        // elements the items of links, without a list element around them.
        type.Field("Id", &Lesson::id)
            .Attribute()
            .Field("Token", &Lesson::token)
            .Field("Name", &Lesson::name)
            .Field("IsNew", &Lesson::isNew)
            .Field("Weight", &Lesson::weight)
            .Field("Difficulty", &Lesson::difficulty)
            .Field("Image", &Lesson::image)
            .Field("NextIds", &Lesson::nextIds)
            .Field("Steps", &Lesson::steps)
            .Field("Lessons", &Lesson::lessons)
            .Field("Trigger", &Lesson::trigger)
            .NamedByClass()
            .Field("Link", &Lesson::links)
            .Unwrapped()
            .AfterReading(&Lesson::Trim);
    }
    // Runs after reading. For " intro" the first other character is at 1, so one character goes. A
    // token of nothing but spaces gives npos, and erase then empties it.
    void Trim() { token.erase(0, token.find_first_not_of(' ')); }

public:
    int id = 0;
    std::string token;
    LocalText name;
    bool isNew = false;
    // Reading leaves a member alone when the document lacks it, so this default is what the tests
    // see without a <Weight>.
    float weight = 0.5f;
    Difficulty difficulty = Difficulty::Easy;
    // Tells a missing image from an empty one: <Image/> sets it to empty text, and an unset one is
    // not written.
    std::optional<std::string> image;
    std::vector<int> nextIds;
    std::vector<Ref<Step>> steps;
    std::vector<Ref<Lesson>> lessons;
    Ref<Step> trigger;
    std::vector<std::string> links;
};

enum class State { Created, Started };

struct Score {
    std::optional<std::string> category;
    std::map<std::string, int> parts;
    static void Describe(TypeBuilder<Score>& type) {
        // Required refers to "token", the name category has in documents. A score without it is
        // refused, while sub_values may be missing.
        type.Field("token", &Score::category).Required().Field("sub_values", &Score::parts);
    }
};

// Transparent removes the level of "values": the entries of the map stand directly in the object,
// as in {"attempt": 2}.
struct Tags {
    std::map<std::string, Value> values;
    static void Describe(TypeBuilder<Tags>& type) { type.Field("values", &Tags::values).Transparent(); }
};

struct Stub {
    int id = 0;
    static void Describe(TypeBuilder<Stub>& type) { type.Field("id", &Stub::id); }
};

// Extends brings in the fields of Stub, and since it is called first, "id" is written before
// "state". AsWord writes the state as the lower-case word "started" instead of a number. Reading
// takes the number 1 as well.
struct Playthrough : Stub {
    State state = State::Created;
    std::vector<Score> scores;
    std::optional<Tags> tags;
    std::chrono::system_clock::time_point created, stopped;
    float share = 0.1f;
    static void Describe(TypeBuilder<Playthrough>& type) {
        type.Extends<Stub>()
            .Field("state", &Playthrough::state)
            .AsWord()
            .Field("scores", &Playthrough::scores)
            .Field("tags", &Playthrough::tags)
            .Field("created_at", &Playthrough::created)
            .Field("stopped_at", &Playthrough::stopped)
            .Field("share", &Playthrough::share);
    }
};

class RecordsTest : public testing::Test {
protected:
    // googletest builds the fixture anew for each test, so the same classes are added repeatedly
    // in one run.
    RecordsTest() { Types::Add<VideoStep, FlowStep>(); }
};

TEST_F(RecordsTest, ValuesWriteListsOfAnyKind) {
    std::map<std::string, Value> values{{"names", std::vector<std::string>{"a", "b"}}, {"one", std::vector<int>{3}}};
    EXPECT_EQ(JsonConverter::Serialize(values), R"({"names":["a","b"],"one":[3]})");
}

// The members stand in another order than in Describe, between unknown elements, and text follows
// the root element. What is unknown is passed over as a whole, so the <Token> inside <Unknown>
// doesn't reach the lesson.
TEST_F(RecordsTest, XmlFillsARecordWhateverTheOrderOfItsElements) {
    auto lesson = XmlConverter::Deserialize<Lesson>(R"(?<?xml version="1.0"?><!-- made by hand -->
        <Lesson Id="7">
          <Unknown><Token>no</Token></Unknown>
          <Steps><ScenarioStepFlow><FlowId>f1</FlowId></ScenarioStepFlow><Odd/><VideoStep><VideoName>v1</VideoName></VideoStep></Steps>
          <Image/>
          <NextIds><int>3</int><int> -4 </int><int>5.0</int><string>5</string></NextIds>
          <Difficulty>Hard</Difficulty>
          <IsNew>1</IsNew>
          <VideoStep><VideoName>start</VideoName></VideoStep>
          <Link>a</Link><Link>b</Link>
          <Token> intro</Token><Token>second</Token>
          <Name><Elements><Element><Language>english</Language><Value>Salt &amp; <!-- -->pep<![CDATA[<per>]]></Value></Element></Elements></Name>
          <Lessons><Lesson Id="8"/></Lessons>
        </Lesson></Lessons> trailing)");
    EXPECT_EQ(lesson->id, 7);
    // Of two <Token> elements the first counts, and its leading space is gone because Trim ran.
    EXPECT_EQ(lesson->token, "intro");
    EXPECT_TRUE(lesson->isNew);
    EXPECT_EQ(lesson->weight, 0.5f);
    EXPECT_EQ(lesson->difficulty, Difficulty::Hard);
    EXPECT_EQ(lesson->image, "");
    // Four items give three numbers: the spaces around -4 do no harm, and of 5.0 and the <string>
    // with 5 just one arrives.
    EXPECT_THAT(lesson->nextIds, ElementsAre(3, -4, 5));
    // <Odd/> names no step and leaves no gap or null reference in the list.
    ASSERT_EQ(lesson->steps.size(), 2u);
    EXPECT_EQ(lesson->steps[0]->What(), "flow f1");
    EXPECT_EQ(lesson->steps[1]->What(), "video v1");
    EXPECT_EQ(lesson->trigger->What(), "video start");
    EXPECT_THAT(lesson->links, ElementsAre("a", "b"));
    // An entity, a comment in the middle and a CDATA section join into one text, and the tag
    // inside CDATA stays plain characters.
    EXPECT_EQ(lesson->name.elements.at(0).value, "Salt & pep<per>");
    EXPECT_EQ(lesson->lessons.at(0)->id, 8);
}

TEST_F(RecordsTest, AListTellsWhichOfItsItemsNobodyKnows) {
    std::vector<std::string> log;
    // The sink refers to the local log, so it is taken off again below, before that vector is
    // gone.
    Console::SetSink([&](const LogLine& line) { log.push_back(line.text); });
    auto lesson = XmlConverter::Deserialize<Lesson>(
        "<Lesson><Steps>\n<VideoStep/>\n<ScenarioStepFlaw/></Steps><NextIds><int>1</int></NextIds></Lesson>");
    Console::SetSink(nullptr);
    EXPECT_EQ(lesson->steps.size(), 1);
    EXPECT_THAT(log, ElementsAre("<Lesson>: the list <Steps> holds no known Step where it has <ScenarioStepFlaw> in "
                                 "line 3."));
}

// Text is compared with text, so this also pins the indentation, the order of members, the seven
// decimals of the seconds and the date without a Z. The tags hold a number, a list, a null and a
// nested object to show that free values survive too.
TEST_F(RecordsTest, JsonComesBackAsItWasWritten) {
    constexpr const char* text = R"({
  "id": 731,
  "state": "started",
  "scores": [
    {
      "token": "service",
      "sub_values": {
        "a": 1
      }
    }
  ],
  "tags": {
    "attempt": 2,
    "device": [
      "phone",
      null,
      {
        "width": 1.5
      }
    ]
  },
  "created_at": "2024-05-01T10:20:30.1234567Z",
  "stopped_at": "0001-01-01T00:00:00",
  "share": 0.1
})";
    auto run = JsonConverter::Deserialize<Playthrough>(text);
    EXPECT_EQ(run->id, 731);
    EXPECT_EQ(run->state, State::Started);
    EXPECT_EQ(run->tags->values["attempt"].Get<int64_t>(), 2);
    EXPECT_EQ(JsonConverter::Serialize(*run, JsonLayout::Indented), text);
}

// Each number is written as a double and as a float. The float nearest to 0.1 is not the double
// 0.1, so the writer must pick the shortest text that fits the type, or 0.100000001 would appear.
// 2e7 is still written out, while 1e20 gets an exponent.
TEST_F(RecordsTest, NumbersAreWrittenAsPeopleReadThem) {
    for (auto [number, text] : {std::pair{100000.0, "100000"},
                                {-2e7, "-20000000"},
                                {0.00025, "0.00025"},
                                {0.1, "0.1"},
                                {0, "0"},
                                {1e20, "1e+20"}}) {
        EXPECT_EQ(Value(number).ToText(), text);
        EXPECT_EQ(Value(static_cast<float>(number)).ToText(), text);
        EXPECT_EQ(WriteScalar(TypeOf<double>(), &number), text);
    }
}

// "ID" matches id when case is ignored, but "id" matches exactly and gives 2. "State" has no exact
// partner and still sets the state, from a number. The id inside "other" must not leak out.
TEST_F(RecordsTest, JsonKeysMatchExactlyThenIgnoringCase) {
    auto run = JsonConverter::Deserialize<Playthrough>(
        R"({"ID": 1, "id": 2, "State": 1, "other": {"id": [3]}, "tags": null, "stopped_at": "2024-05-01T10:00:00+02:00"})");
    EXPECT_EQ(run->id, 2);
    EXPECT_EQ(run->state, State::Started);
    EXPECT_FALSE(run->tags);
    EXPECT_EQ(run->share, 0.1f);
    // The offset is taken into account on reading and the time is written in UTC: 10:00 at +02:00
    // becomes 08:00Z.
    EXPECT_THAT(JsonConverter::Serialize(*run), HasSubstr(R"("stopped_at":"2024-05-01T08:00:00Z")"));

    // Populate changes the record in place: members the text doesn't mention, such as id, keep
    // their values.
    JsonConverter::Populate(R"({"share": 2})", *run);
    EXPECT_EQ(run->id, 2);
    EXPECT_EQ(run->share, 2);
}

class Node : public Shared {
    TYPE(Node, Shared)
    static void Describe(TypeBuilder<Node>& type) {
        // SubtypeKey names the JSON key that holds the class to make, since Node itself is
        // abstract.
        type.SubtypeKey("__type").Field("resource_id", &Node::id).Field("nodes", &Node::nodes);
    }

public:
    virtual int Value() const = 0;
    std::string id;
    std::vector<Ref<Node>> nodes;
};

class IntNode : public Node {
    TYPE(IntNode, Node)
    static void Describe(TypeBuilder<IntNode>& type) { type.Field("value", &IntNode::value); }

public:
    int Value() const override { return value; }

private:
    int value = 0;
};

TEST_F(RecordsTest, JsonObjectsNameTheirClass) {
    Types::Add<IntNode>();
    // The inner object has its "__type" as the last key, so the class must be found wherever the
    // key stands, before the other members can be set.
    auto root = JsonConverter::Deserialize<Node>(
        R"({"__type": "IntNode", "nodes": [{"value": 5, "nodes": [{"__type": "IntNode", "value": 6}], "__type": "IntNode"}]})");
    EXPECT_EQ(root->nodes.at(0)->Value(), 5);
    EXPECT_EQ(root->nodes.at(0)->nodes.at(0)->Value(), 6);

    // VideoStep is registered by the fixture but is no Node, so being known is not enough. The
    // message takes N7 from resource_id to help find the object.
    EXPECT_THAT(
        [] { JsonConverter::Deserialize<Node>(R"({"__type": "VideoStep", "resource_id": "N7"})"); },
        ThrowsMessage<JsonException>("JsonSubtypeAttribute: Unable to resolve subtype 'VideoStep' of Node [N7]"));
    EXPECT_THROW(JsonConverter::Deserialize<Node>(R"({"__type": " "})"), JsonException);
}

// Paths in the messages count list items from 0, so the second score is scores[1]. 3000000000 is
// above the largest int, 2147483647, and 333333333e31 is about 3.3e39, above the largest float of
// about 3.4e38. Numbers that don't fit are refused rather than cut down.
TEST_F(RecordsTest, BadJsonIsRefusedWithItsPlaceButNotItsText) {
    // A reader that calls itself for each bracket could run out of stack here, so the depth has to
    // be limited.
    std::string deep(100'000, '[');
    std::pair<std::string, const char*> cases[] = {
        {"{\"id\": 1,\n\"state\": secret", "Invalid JSON in line 2"},
        {"{\"id\": 1} x", "Invalid JSON in line 1"},
        {"{\"state\": \"\xff\"}", "Invalid JSON"},
        {deep, "nested too deeply"},
        {R"({"scores": [{"token": "a"}, {"sub_values": {"secret": "x"}, "token": "b"}]})",
         "scores[1].sub_values.secret is no int."},
        {R"({"scores": [{"sub_values": {}}]})", "scores[0] lacks \"token\"."},
        {R"({"scores": {}})", "scores must be a list."},
        {R"({"id": 3000000000})", "id is no int."},
        {R"({"share": 333333333e31})", "share is no float."},
        {R"({"state": "secret"})", "state is no State: "},
        {"[]", "must be an object."},
    };
    for (auto& [text, message] : cases)
        EXPECT_THAT([&] { JsonConverter::Deserialize<Playthrough>(text); },
                    ThrowsMessage<JsonException>(HasSubstr(message)));
    // Blank text and a bare null are no errors: they give an empty result, which callers must
    // check before use.
    EXPECT_FALSE(JsonConverter::Deserialize<Playthrough>(" \n"));
    EXPECT_FALSE(JsonConverter::Deserialize<Playthrough>("null"));
}

// The deep document is well formed, with 4,000 elements inside each other, and is refused for its
// depth alone. The deepest one is also never closed. <Step/> fails because it names the abstract
// class, which doesn't tell what to make.
TEST_F(RecordsTest, BadXmlIsRefusedWithItsLine) {
    std::string deep, deepest;
    for (int i = 0; i < 2'000; i++) deep += "<Lesson><Lessons>";
    for (int i = 0; i < 2'000; i++) deep += "</Lessons></Lesson>";
    for (int i = 0; i < 100'000; i++) deepest += "<Lesson>";
    std::pair<std::string, const char*> cases[] = {
        {"<Lesson>\n<Token>a</Lesson>", "line 2"},
        {"<Lesson><Token>a</Token>", "line 1"},
        {"<Wiki/>", "<Wiki> must be <Lesson>."},
        {"no document", "no XML"},
        {"<Lesson>\n\n<IsNew>yes</IsNew></Lesson>", "line 3: <IsNew> holds no bool."},
        {"<Lesson Id=\"x\"/>", "<Lesson> holds no int."},
        {"<Lesson><Steps><Step/></Steps></Lesson>", "<Step> doesn't say which Step it is."},
        {deep, "nested too deeply"},
        {deepest, "line 1"},
    };
    for (auto& [text, message] : cases)
        EXPECT_THAT([&] { XmlConverter::Deserialize<Lesson>(text); }, ThrowsMessage<XmlException>(HasSubstr(message)));
    // Empty text gives an empty result, unlike "no document" above, which has text but no XML and
    // throws.
    EXPECT_FALSE(XmlConverter::Deserialize<Lesson>(""));
}

TEST_F(RecordsTest, WrittenXmlNamesItsEncodingAndReadsBack) {
    Lesson lesson;
    lesson.id = 3;
    lesson.name.elements = {{"norwegian", "Møte <1>"}};
    lesson.links = {"a", "b"};
    std::string text = XmlConverter::Serialize(lesson);
    EXPECT_THAT(text, testing::StartsWith("<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Lesson Id=\"3\">"));
    EXPECT_THAT(text, testing::Not(HasSubstr("Image")));
    // Writing what was read must give the same text again. The name has a letter outside ASCII and
    // angle brackets, so encoding and escaping are covered as well.
    EXPECT_EQ(XmlConverter::Serialize(*XmlConverter::Deserialize<Lesson>(text)), text);

    std::vector<Text> list = {{"english", "a"}};
    // A list has no class name of its own for the root element, so it gets ArrayOf and the name of
    // its item class.
    EXPECT_THAT(XmlConverter::Serialize(list), HasSubstr("<ArrayOfText>"));
    EXPECT_EQ(XmlConverter::Deserialize<std::vector<Text>>(XmlConverter::Serialize(list))->at(0).value, "a");
}

}
}
