/*
 * Tests how a JSON document becomes scene objects, components and event listeners, and what is
 * logged when parts of it are wrong. Cook gathers many kinds of fields, a property and a method,
 * so that small documents can try them out and the tests can look at the result. A faulty entry is
 * logged with the document name "test" and its path, and the rest still loads, while text that
 * can't be parsed gives no object. Names inside a document are looked up from the object that uses
 * them outward.
 */
#include "engine/math/Curve.h"
#include "engine/physics/LayerMask.h"
#include "engine/scene/SceneReader.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiRect.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

// Cross is 4, so the values can be joined as bits: ["Glad", "Cross"] gives 1 | 4 = 5.
enum class Mood { Calm, Glad, Cross = 4 };

// A portion can also be written as a plain list that fills the fields in the order of Describe:
// ["Bread"] sets the name and leaves the count at 1.
struct Portion {
    std::string name;
    int count = 1;
    static void Describe(TypeBuilder<Portion>& type) {
        type.Field("name", &Portion::name).Field("count", &Portion::count);
    }
};

class Recipe : public Object {
    TYPE(Recipe, Object)
    static void Describe(TypeBuilder<Recipe>& type) { type.Field("title", &Recipe::title); }

public:
    std::string title;
};

class Cook : public Component {
    TYPE(Cook, Component)
    static void Describe(TypeBuilder<Cook>& type) {
        // The order of calls matters little to a document, because it names its fields. "Level"
        // exists just as a property and goes through its setter. "Serve" can be named by
        // listeners, and Needs brings in a UiRect when the object has none.
        type.Field("mood", &Cook::mood)
            .Field("speed", &Cook::speed)
            .Field("count", &Cook::count)
            .Field("apron", &Cook::apron)
            .Field("portions", &Cook::portions)
            .Field("stock", &Cook::stock)
            .Field("heat", &Cook::heat)
            .Field("sky", &Cook::sky)
            .Field("helper", &Cook::helper)
            .Field("table", &Cook::table)
            .Field("recipe", &Cook::recipe)
            .Field("served", &Cook::served)
            .Property("Level", &Cook::Level, &Cook::SetLevel)
            .Property("apron", &Cook::Apron, &Cook::SetApron)
            .Method("Serve", &Cook::Serve)
            .Needs<UiRect>();
    }

public:
    int Level() const { return level; }
    // Adding count makes the order visible: with a count of 3 and a Level of 4 the result is 7,
    // but 4 if the setter ran before the fields were read.
    void SetLevel(int value) { level = value + count; }
    Color Apron() const { return apron; }
    void SetApron(Color value) { apron = value; }
    void Serve(int plates) {
        platesServed += plates;
        // Lets a test run code in the middle of an invocation of the event. It is empty unless a
        // test sets it.
        if (whenServed) whenServed();
    }

    Mood mood = Mood::Calm;
    float speed = 0.5f;
    int count = 0, level = 0, platesServed = 0;
    Color apron;
    std::vector<Portion> portions;
    std::map<std::string, int> stock;
    Curve heat;
    std::optional<Gradient> sky;
    Ref<Cook> helper;
    Ref<SceneObject> table;
    Ref<Recipe> recipe;
    Event<int> served;
    std::function<void()> whenServed;
};

namespace dialogue {
// Shares its short name with the class in quiz, to test names that don't settle which class is
// meant.
struct Card : Component {
    TYPE(Card, Component)
};
}
namespace quiz {
struct Card : Component {
    TYPE(Card, Component)
};
}

struct SceneReaderTest : EngineTest {
    SceneReaderTest() { Types::Add<Cook, Recipe, UiRect>(); }
};

// One document with many notations: a comment, a single number as the scale of three axes, short
// and long colors, an inline recipe, and references by name and by path. Fields that are left out
// keep the value from the class.
TEST_F(SceneReaderTest, ADocumentBecomesObjectsWithAllKindsOfFields) {
    auto root = scene.Load(R"({
        // Authors may explain themselves.
        "name": "Kitchen", "tag": "Work", "layer": 5, "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": 2,
        "components": [{
            "type": "Cook", "enabled": false, "mood": ["Glad", "Cross"], "count": 3, "Level": 4, "apron": "#FF0000",
            "portions": [{"name": "Soup", "count": 2}, ["Bread"]], "stock": {"Salt": 7},
            "heat": [[0, 0], [1, 10]], "sky": {"colors": [["#FFF", 0]], "alphas": [[1, 0]]},
            "helper": "Corner/Boy", "table": "Table", "recipe": {"title": "Stew"}
        }],
        "children": [
            {"name": "Table", "active": false, "rect": {"anchorMin": [0, 0], "sizeDelta": [30, 40]}},
            {"name": "Corner", "children": [{"name": "Boy", "components": ["Cook"]}]}
        ]})");
    EXPECT_EQ(root->Name() + root->Tag() + std::to_string(root->Layer()), "KitchenWork5");
    EXPECT_EQ(root->LocalPosition(), Vector3(1, 2, 3));
    // A quarter turn about the y axis moves forward from z to x.
    EXPECT_NEAR(root->Forward().x, 1, 1e-4);
    EXPECT_EQ(root->LocalScale(), Vector3(2, 2, 2));

    auto cook = root->GetComponent<Cook>();
    EXPECT_TRUE(root->Rect()) << "comes with the cook, who needs it";
    EXPECT_FALSE(cook->IsEnabled());
    EXPECT_EQ(static_cast<int>(cook->mood), 5);
    EXPECT_EQ(cook->speed, 0.5f) << "as the class has it";
    EXPECT_EQ(cook->level, 7) << "setters run when all fields are there";
    EXPECT_EQ(cook->apron, Color::Red());
    ASSERT_EQ(cook->portions.size(), 2);
    EXPECT_EQ(cook->portions[0].count, 2);
    EXPECT_EQ(cook->portions[1].name, "Bread");
    EXPECT_EQ(cook->stock["Salt"], 7);
    EXPECT_EQ(cook->sky->colorKeys[0].color, Color::White());
    EXPECT_EQ(cook->helper->Name(), "Boy");
    EXPECT_EQ(cook->recipe->title, "Stew");
    ASSERT_TRUE(cook->table);
    // An inactive object can still be referred to by name.
    EXPECT_FALSE(cook->table->IsActive());
    EXPECT_EQ(cook->table->Rect()->SizeDelta(), Vector2(30, 40));

    // Between the keys the curve runs smoothly with flat ends: 10 * (3t² - 2t³) at t = 0.25 is 10
    // * (0.1875 - 0.03125) = 1.5625. A straight line would give 2.5.
    EXPECT_NEAR(cook->heat(0.25f), 1.5625, 1e-4);
    // Outside its keys the curve holds the value of the nearest one.
    EXPECT_EQ(cook->heat(-1), 0);
    EXPECT_EQ(cook->heat(9), 10);
}

// The search goes outward from the object that holds the reference. The chef in A finds the Boy
// beside him, although another one comes first in the document. B has no Boy, so its chef gets the
// one directly below Bar. A path may also begin with the name of the root, as "Bar/A" does.
TEST_F(SceneReaderTest, TheNearestObjectOfANameIsMeant) {
    auto root = scene.Load(R"({"name": "Bar", "children": [
        {"name": "Boy", "components": ["Cook"]},
        {"name": "A", "children": [{"name": "Chef", "components": [{"type": "Cook", "helper": "Boy"}]},
                                   {"name": "Boy", "components": ["Cook"]}]},
        {"name": "B", "children": [{"name": "Chef", "components": [{"type": "Cook", "helper": "Boy", "table": "Bar/A"}]}]}
        ]})");
    EXPECT_EQ(root->Find("A/Chef")->GetComponent<Cook>()->helper->Host().Parent()->Name(), "A");
    EXPECT_EQ(root->Find("B/Chef")->GetComponent<Cook>()->helper->Host().Parent()->Name(), "Bar");
    EXPECT_EQ(root->Find("B/Chef")->GetComponent<Cook>()->table->Name(), "A");
}

// Without a target the listener means its own object, and without an argument it passes on that of
// the event. So chef serves 2, boy serves 10, and the setter of boy gets 2, to which his count of
// 0 is added. SetActive belongs to the object and not to a component.
TEST_F(SceneReaderTest, ListenersCallMethodsAndSettersWithTheEventsArgumentOrTheirOwn) {
    auto root = scene.Load(R"({"name": "Bar", "components": [{"type": "Cook", "served": [
            {"method": "Serve"},
            {"target": "Boy", "method": "Serve", "argument": 10},
            {"target": "Boy#Cook", "method": "Level"},
            {"target": "Boy", "method": "SetActive", "argument": false}
        ]}], "children": [{"name": "Boy", "components": ["Cook"]}]})");
    auto chef = root->GetComponent<Cook>(), boy = root->Children()[0]->GetComponent<Cook>();
    chef->served.Invoke(2);
    EXPECT_EQ(chef->platesServed, 2);
    EXPECT_EQ(boy->platesServed, 10);
    EXPECT_EQ(boy->Level(), 2);
    EXPECT_FALSE(boy->Host().IsActive());
}

TEST_F(SceneReaderTest, AnAuthoredListenerChangesTheNextInvocationNotTheOneThatRuns) {
    auto chef = scene.Load<Cook>(R"({"name": "Bar", "components": [{"type": "Cook", "served": {"method": "Serve"}}]})");
    std::string told;
    const Action<int> first = [&](int) { told += "first "; }, second = [&](int) { told += "second "; };
    chef->served.AddListener(first);
    // Runs inside Serve, while the event is still going through its listeners.
    chef->whenServed = [&] {
        chef->served.RemoveListener(first);
        chef->served.Subscribe(second);
    };
    chef->served.Invoke(1);
    // The removed listener is still called in this round and the added one is not, so a running
    // invocation works on the list as it was when it began.
    EXPECT_EQ(told, "first ");
    chef->served.Invoke(1);
    // The text goes on from the first call: "first " is left from then, and just "second " is new.
    EXPECT_EQ(told, "first second ");
}

// The target names an object without a component, and both its image and its rectangle could be
// enabled or disabled. The listener must pick the image, since the rectangle is needed for the
// layout.
TEST_F(SceneReaderTest, AListenerSwitchesWhatIsSeenAndNotTheRectangle) {
    auto root = scene.Load(R"({"name": "A", "components": [{"type": "Toggle",
        "changed": {"target": "Icon", "method": "enabled"}}], "children": [{"name": "Icon", "components": ["Image"]}]})");
    root->GetComponent<Toggle>()->Changed().Invoke(false);
    auto icon = root->Find("Icon");
    EXPECT_FALSE(icon->GetComponent<Image>()->IsEnabled());
    EXPECT_TRUE(icon->Rect()->IsEnabled());
}

TEST_F(SceneReaderTest, EachFaultIsNamedWithItsPlaceAndTheRestLoads) {
    auto root = scene.Load(R"({"name": "Bar", "colour": 1, "components": [
        "Cok",
        {"type": "Cook", "sped": 1, "count": 2.5, "mood": "Sad", "helper": "Boy", "speed": 2,
         "portions": [{"name": "Soup"}, {"name": 7}],
         "served": [{"method": "Sreve"}, {"target": "Boi", "method": "Serve"}, {"method": "Serve", "argument": "x"},
                    {"method": "apron"}]},
        {"mood": "Glad"}, {"type": "Cook", "speed": 1e39, "apron": [0, 1e39, 0, 1]}
        ], "children": [{"name": "Boy", "layer": "high"}, 7]})");
    // The first Cook keeps its valid speed beside four bad fields. The second one has a number
    // beyond the range of float.
    EXPECT_EQ(root->GetComponent<Cook>()->speed, 2);
    // The portion with the bad name stays in the list, so the places of the others don't shift.
    EXPECT_EQ(root->GetComponent<Cook>()->portions.size(), 2);
    // The entry 7 still leaves a child, which the log calls Object for want of a name.
    EXPECT_EQ(root->Children().size(), 2);
    EXPECT_THAT(
        TakeLog(),
        testing::UnorderedElementsAre(
            "test: Bar has no \"colour\".", "test: Bar names \"Cok\", which is no known Component.",
            "test: Bar has a component without a type.", "test: Bar/Boy.layer is no layer that Config/Layers names.",
            "test: Bar/Object must be an object.", "test: Bar#Cook has no field \"sped\".",
            "test: Bar#Cook.count is no int.", "test: Bar#Cook.mood is no Mood: Calm, Glad, Cross.",
            "test: Bar#Cook.helper names \"Boy\", where there is no Cook.",
            "test: Bar#Cook.portions[1].name is no String.",
            "test: Bar#Cook.served[0] names \"Sreve\", which Bar (Cook) does not have.",
            "test: Bar#Cook.served[1].target names \"Boi\", which is not there.",
            "test: Bar#Cook.served[2].argument is no int.",
            "test: Bar#Cook.served[3] names \"apron\", which takes Color; the event gives int. An argument of its "
            "own can take the place.",
            "test: Bar#Cook.speed is no float.", "test: Bar#Cook.apron is no Color."));
}

// The ambiguous name is refused rather than settled by the order of registration, and the message
// lists both candidates. In full the name is written with a dot between namespace and class.
TEST_F(SceneReaderTest, AShortNameThatTwoClassesHaveMustBeWrittenInFull) {
    Types::Add<dialogue::Card>();
    Types::Add<quiz::Card>();
    auto root = scene.Load(R"({"name": "A", "components": ["Card", "quiz.Card"]})");
    EXPECT_TRUE(root->GetComponent<quiz::Card>());
    EXPECT_EQ(root->Components().size(), 1);
    EXPECT_THAT(TakeLog(), testing::ElementsAre("test: A names \"Card\", which can be dialogue.Card or quiz.Card."));
}

TEST_F(SceneReaderTest, AnObjectKnowsWhereItIsAndWhichDocumentItCameFrom) {
    auto cook = scene
                    .Load(R"({"name": "Bar", "children": [{"name": "Boy", "layer": "ClickableToWalkArea",
        "components": ["Cook"]}]})")
                    ->FindBelow<Cook>();
    EXPECT_EQ(cook->Whereabouts(), "Bar/Boy#Cook, test");
    // The copy has no parent, so its path is short, but it still knows the document it came from.
    EXPECT_EQ(Instantiate(Ref(&cook->Host()))->Whereabouts(), "Boy, test");
    EXPECT_TRUE(LayerMask::Named("ClickableToWalkArea").Has(cook->Host().Layer()));
}

TEST_F(SceneReaderTest, ABrokenDocumentSaysWhere) {
    EXPECT_FALSE(SceneReader::ReadTemplate("{\n  \"name\": \"A\",,\n}", "Menu"));
    EXPECT_FALSE(SceneReader::ReadTemplate("", "Empty"));
    // The brackets match, so this is valid JSON. It has to be refused for its depth, which is why
    // it gets another message than the two before.
    EXPECT_FALSE(SceneReader::ReadTemplate(std::string(100000, '[') + std::string(100000, ']'), "Deep"));
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::StartsWith("Menu is no JSON document: line 2, column 15: "),
                                                testing::StartsWith("Empty is no JSON document: line 1, column 1: "),
                                                "Deep can't be read: it is nested too deeply."));
}

}

}
