/*
 * Tests the flow node that calls a method of a component in the scene. The test classes register
 * their methods by name, a FlowObject gives its scene object the id by which the node finds it,
 * and the node chooses a method by its name and the types of its inputs. Call builds a small flow
 * around one such node and returns what was noted and logged as one string, so that results and
 * problems are compared in the same way.
 */
#include "flow/engine/FlowTest.h"
#include "flow/engine/nodes/EngineMethodNode.h"

namespace merivo {

using testing::HasSubstr;

namespace {

class Door : public Component {
    TYPE(Door, Component)
    static void Describe(TypeBuilder<Door>& type) {
        // The names in braces are those of the parameters, to which the node's inputs are matched.
        // Two methods share the name Open and are told apart by their inputs.
        type.Method("Open", &Door::Open, {"openSpeed", "X"})
            .Method("Open", &Door::OpenAtOnce)
            .Method("Count", &Door::Count, {"names"})
            .Method("Take", &Door::Take, {"names"})
            .Method("Follow", &Door::Follow, {"other"})
            .ListenerMethod("Burn", &Door::Burn);
    }

public:
    int Open(float speed, int x) { return static_cast<int>(speed * 10) + x; }
    int OpenAtOnce() { return -1; }
    int Count(const Ref<ObservableList<std::string>>& names) { return names->Count(); }
    int Take(const Value& names) { return names.IsNone() ? 7 : 0; }
    int Follow(const Ref<Door>& other) { return other ? 1 : 0; }
    // Registered for listeners alone, so the test fails if a flow ever gets here.
    void Burn() { ADD_FAILURE(); }
};

class Gate : public Door {
    TYPE(Gate, Door)
};

struct EngineMethodTest : FlowTest {
    // Has to happen before a scene is loaded, since scenes name these components by type.
    EngineMethodTest() { Types::Add<Door, Gate>(); }

    std::string Call(const std::string& id, const std::string& component, const std::string& method,
                     const std::string& inputs, const std::string& outputs = "Result:Int") {
        Node call{"call",
                  "EngineMethod",
                  inputs,
                  outputs,
                  "Out",
                  "In",
                  "EngineMethodFlowNode",
                  R"(, "scene_object_id": )" + Quoted(id) + R"(, "component": )" + Quoted(component) +
                      R"(, "method_name": )" + Quoted(method)};
        std::vector<std::string> links{"Tick > call.In", "call.Out > note.In"};
        // Without an output there is nothing to link, and the note writes 0, the default of its
        // Int input. This is the 0 in front of the messages expected below.
        if (!outputs.empty()) links.push_back("call.Result = note.Text");
        auto flux = Start({Event("Tick"), call, {"note", "Note", "Text:Int"}}, links);
        // Deals with the two messages of the start before the Step, so that the result holds just
        // those of the call.
        LogsOnly({"EventNode Load not found", "EventNode Start not found"});
        Step();
        // Ends the flow, so that it doesn't answer the ticks of the next Call as well.
        flux->Abort();
        std::string result = TakeNotes();
        for (auto& line : TakeLog()) result += (result.empty() ? "" : " ") + line;
        return result;
    }
};

TEST_F(EngineMethodTest, AFlowCallsWhatTheSceneOffersIt) {
    scene.Load(R"({"name": "Entrance", "components": [{"type": "FlowObject", "uniqueID": "Door1"}, "Door"]})");
    scene.Load(R"({"name": "Garden", "components": [{"type": "FlowObject", "uniqueID": "Gate1"}, "Gate"]})");
    // The input Open|Speed fits the parameter openSpeed, and 1.5 * 10 + 2 gives 17. The name Speed
    // alone is refused further down.
    EXPECT_EQ(Call("Door1", "Door", "Open", "Open|Speed:Float=1.5 X:Int=2"), "17");
    EXPECT_EQ(Call("Door1", "Door", "Open", ""), "-1");
    // A call that fails is logged and the flow goes on, so the note is still written.
    EXPECT_EQ(Call("Door2", "Door", "Open", "", ""), "0 FlowObject 'Door2' not found.");
    EXPECT_EQ(Call("Door1", "Window", "Open", "", ""), "0 Missing 'Window' on 'Entrance (SceneObject)'");
    EXPECT_EQ(Call("Door1", "Door", "open", "X:Int", ""), "0 Method 'open(int)' not found on Door");
    // A parameter of type Value takes a list input. Without a default it arrives as none, hence 7.
    // The typed list of Count is not matched.
    EXPECT_EQ(Call("Door1", "Door", "Take", "Names:String[]"), "7");
    EXPECT_EQ(Call("Door1", "Door", "Count", "Names:String[]", ""), "0 Method 'Count(String)' not found on Door");
    EXPECT_EQ(Call("Door1", "Door", "Burn", "", ""), "0 Method 'Burn()' not found on Door")
        << "it is for listeners alone";
    EXPECT_EQ(Call("Gate1", "Gate", "Open", "", ""), "0 Method 'Open()' not found on Gate") << "its base class has it";
    EXPECT_THAT(Call("Door1", "Door", "Open", "Speed:Float X:Int"), HasSubstr("'openSpeed'"));
    EXPECT_THAT(Call("Door1", "Door", "Open", "", "Result:Float"), HasSubstr("can't give a value of type int"));
}

TEST_F(EngineMethodTest, AMethodCanAskForAClassOfPeople) {
    auto door =
        scene.Load<Door>(R"({"name": "Entrance", "components": [{"type": "FlowObject", "uniqueID": "1"}, "Door"]})");
    Node call{"call",
              "EngineMethod",
              "Other:Character",
              "Result:Int",
              "Out",
              "In",
              "EngineMethodFlowNode",
              R"(, "scene_object_id": "1", "component": "Door", "method_name": "Follow")"};
    // The input and the variable are declared as Character while the method takes a Door, and the
    // two have to fit together.
    auto flux =
        Start({Event("Tick"), Getter("who", "Who"), call, {"note", "Note", "Text:Int"}},
              {"Tick > call.In", "call.Out > note.In", "who = call.Other", "call.Result = note.Text"}, "Who:Character");
    Step();
    // In the first step the variable is still empty, so Follow gets null and gives 0. Afterwards
    // it gets the door, though this was stored as a plain Component, and gives 1.
    flux->Variables()->SetVariable("Who", Ref<Component>(door));
    Step();
    EXPECT_EQ(TakeNotes(), "0 1");
    LogsOnly({"EventNode Load not found", "EventNode Start not found", "Variable 'Who' changed"});
}

TEST_F(EngineMethodTest, ObjectsWithoutAnIdOfTheirOwnAreRefused) {
    auto first = scene.Load<FlowObject>(R"({"name": "A", "components": [{"type": "FlowObject", "uniqueID": "1"}]})");
    auto second = scene.Load<FlowObject>(R"({"name": "B", "components": [{"type": "FlowObject", "uniqueID": "1"}]})");
    scene.Load(R"({"name": "C", "components": ["FlowObject"]})");
    // One message is for the second object with the id 1, the other for the object that has no id.
    EXPECT_EQ(TakeLog().size(), 2u);
    EXPECT_FALSE(FlowObject::TryGet(""));
    auto nameless = scene.Load<FlowObject>(R"({"name": "D", "components": [{"type": "FlowObject", "uniqueID": ""}]})");
    EXPECT_EQ(FlowObject::TryGet(""), nameless);
    DestroyNow(second);
    // Destroying the object that was refused must not remove the entry of the one that holds the
    // id.
    EXPECT_EQ(FlowObject::TryGet("1"), first);
    DestroyNow(first);
    EXPECT_FALSE(FlowObject::TryGet("1"));
}

}

}
