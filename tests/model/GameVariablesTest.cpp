/*
 * Checks how game variables are made from JSON definitions, found by token or ID, and how they
 * tell their listeners about changes. The helpers write a document with a single variable whose
 * token is "v" and whose ID is "id", and the tests load it and read, set or reset the variable.
 * The variables are shared by their names: loading a known one again throws, while injecting
 * replaces it.
 */
#include "model/variables/GameVariables.h"

#include "support/EngineTest.h"

namespace merivo {

namespace {

std::string Document(const std::string& definitions) { return R"({"variables": [)" + definitions + "]}"; }
// The value goes into the JSON as it is, so a string has to bring its own quotation marks:
// "\"12\"" is a text and "12" a number.
std::string One(const std::string& type, const std::string& value, const std::string& collection = "None") {
    return Document(R"({"Token": "v", "ResourceId": "id", "Type": ")" + type + R"(", "CollectionType": ")" +
                    collection + R"(", "DefaultValue": )" + value + "}");
}

struct GameVariablesTest : EngineTest {
    // Injects instead of loading, because one test calls it many times with the same token and ID.
    template <class T>
    static T Default(const std::string& type, const std::string& value) {
        GameVariables::InjectVariables(One(type, value));
        return GameVariables::Get<T>("id")->GetValue();
    }
};

TEST_F(GameVariablesTest, DefaultsBecomeValuesOfTheirType) {
    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4. A text must hold a whole
    // number, so "2.5" in quotation marks throws further down.
    EXPECT_EQ(Default<int>("Int", "2.5"), 2);
    EXPECT_EQ(Default<int>("Int", "3.5"), 4);
    EXPECT_EQ(Default<int>("Int", "\"12\""), 12);
    EXPECT_EQ(Default<float>("Float", "\"1.5\""), 1.5f);
    EXPECT_TRUE(Default<bool>("Boolean", "\"TRUE\""));
    EXPECT_EQ(Default<std::string>("String", "true"), "True");
    EXPECT_EQ(GameVariables::GetString("v")->ToText(), "'v' == 'True' [(String), id]");
    // Alpha comes first in the eight digits: 80 is 128, then FF, 00 and 00 for red, green and
    // blue. The short form with three digits isn't understood and gives the clear colour.
    EXPECT_EQ(Color32(Default<Color>("Color", "\"#80FF0000\"")), Color32(255, 0, 0, 128));
    EXPECT_EQ(Default<Color>("Color", "\"#F00\""), Color::Clear());
    EXPECT_EQ(Default<Easing>("Easing", "\"InOutBack\""), Easing::InOutBack);
    // An easing may be given by name or number. Null gives Linear silently, a number that is too
    // large gives it with a log entry.
    EXPECT_EQ(Default<Easing>("Easing", "null"), Easing::Linear);
    EXPECT_EQ(Default<Easing>("Easing", "\"1\""), Easing::InSine);
    EXPECT_EQ(Default<Easing>("Easing", "\"99999999999\""), Easing::Linear);
    EXPECT_FALSE(Default<Ref<SceneObject>>("SceneObject", "\"Door\""));
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Failed parsing default value '99999999999' as Easing.",
                                                "GameVariables: Don't know how to resolve 'Door' to a SceneObject"));

    EXPECT_THROW(Default<int>("Int", "\"2.5\""), FormatException);
    // Above 2147483647, the largest value of a 32-bit integer.
    EXPECT_THROW(Default<int>("Int", "3000000000"), OverflowException);
    // Names of types must match in case, and so must those of collections: "list" is refused
    // below, while another test loads "List".
    EXPECT_THROW(Default<bool>("boolean", "true"), NotSupportedException);
    EXPECT_THROW(GameVariables::InjectVariables(One("Int", "[1]", "list")), ArgumentOutOfRangeException);
}

TEST_F(GameVariablesTest, WhatWasDefinedOnceStaysAsItIs) {
    GameVariables::LoadVariables(One("Int", "1"));
    auto before = GameVariables::Get<int>("v");
    before->SetValue(5);
    // The failed load must leave the variable alone: the same object is still found and keeps the
    // 5 set above.
    EXPECT_THROW(GameVariables::LoadVariables(One("Int", "2")), ArgumentException);
    EXPECT_EQ(GameVariables::GetIntById("id"), before);
    EXPECT_EQ(before->GetValue(), 5);
    // In the first definition token and ID are the same, in the second they differ. Both serve as
    // keys for finding a variable.
    GameVariables::LoadVariables(Document(R"({"Token": "a", "ResourceId": "a", "Type": "Int"},
                                             {"Token": "w", "ResourceId": "x", "Type": "Int"})"));
    EXPECT_TRUE(GameVariables::Has("w")) << "a wrong one is left out, the others load all the same";
    EXPECT_THAT(TakeLog(), testing::ElementsAre(
                               testing::StartsWith("GameVariables: The definition 'a' == () {Int} [a] is wrong: ")));

    EXPECT_TRUE(GameVariables::Has("v") && GameVariables::Has("id"));
    EXPECT_FALSE(GameVariables::Has("other"));
    EXPECT_THROW(GameVariables::Get<int>("other"), KeyNotFoundException);
    // Caught by hand because the message is checked too; ADD_FAILURE reports the case that nothing
    // was thrown.
    try {
        GameVariables::Get<float>("v");
        ADD_FAILURE();
    } catch (const InvalidCastException& wrong) {
        EXPECT_EQ(wrong.Message(), "GameVariable 'v' (Int32) is not a 'Single'");
    }
}

TEST_F(GameVariablesTest, OnlyRealChangesAreTold) {
    GameVariables::LoadVariables(One("Float", "0"));
    auto variable = GameVariables::Get<float>("v");
    std::string told;
    variable->Changed().AddListener([&](const VariableChangedEvent<float>& change) {
        told += Value(change.oldValue).ToText() + ">" + Value(change.newValue).ToText() + " ";
    });
    // -0 equals 0, so nothing is told. NaN doesn't equal itself in plain comparison, yet setting
    // it twice must be told once only.
    variable->SetValue(-0.0f);
    variable->SetValue(NAN);
    variable->SetValue(NAN);
    variable->SetValue(2);
    GameVariables::ResetAll();
    // The second reset finds the default already there and stays silent.
    GameVariables::ResetAll();
    EXPECT_EQ(told, "0>nan nan>2 2>0 ");
}

TEST_F(GameVariablesTest, AListTellsEachEditAndGetsItsDefaultsBack) {
    GameVariables::LoadVariables(One("Int", "[1, \"2\"]", "List"));
    auto list = GameVariables::GetList<int>("v");
    std::vector<std::pair<std::vector<int>, std::vector<int>>> told;
    // The event carries only what changed: adding 3 gives an empty old list and {3}, removing the
    // first item gives {1} and an empty new one. Replacing the whole list gives the full contents
    // of both.
    list->Changed().AddListener([&](const VariableChangedEvent<Ref<ObservableList<int>>>& change) {
        told.emplace_back(change.oldValue->Items(), change.newValue->Items());
    });
    list->Values()->Add(3);
    list->Values()->RemoveAt(0);
    EXPECT_EQ(told, (decltype(told){{{}, {3}}, {{1}, {}}}));
    EXPECT_THAT(TakeLog(true),
                testing::ElementsAre("GameListVariable<int>:OnCollectionChanged -> Add", "Add @ 2", "3",
                                     "GameListVariable<int>:OnCollectionChanged -> Remove", "Remove @ 0", "1"));
    told.clear();
    list->SetValue(New<ObservableList<int>>(std::vector{7}));
    EXPECT_EQ(told, (decltype(told){{{2, 3}, {7}}})) << "a whole list";
    GameVariables::ResetAll();
    // The defaults are kept apart from the list, so neither the edits nor the replacement have
    // touched them.
    EXPECT_THAT(list->Values()->Items(), testing::ElementsAre(1, 2));
    EXPECT_EQ(GameVariables::Get<Ref<ObservableList<int>>>("v"), list);
}

}

}
