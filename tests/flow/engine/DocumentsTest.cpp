/*
 * Tests how flow graphs are read from JSON, how unreadable ones are reported, and how default
 * values and type names are resolved. A graph is given as the inner members of a flow, which Read
 * completes and turns into nodes, ports and links. For failures the whole message is compared,
 * since it has to lead to the faulty element. The last tests use FluxTypes, a registry of aliases
 * and converters that outlives a single test, so what is registered there is still found later.
 */
#include "flow/engine/FlowTest.h"

namespace merivo {

namespace {

struct DocumentsTest : FlowTest {
    // A graph that can be read gives "none", so a case that unexpectedly works shows up as a wrong
    // text.
    static std::string FailureOf(const std::string& graph) {
        try {
            Read(graph);
        } catch (const Exception& problem) {
            return problem.Message();
        }
        return "none";
    }
    // The argument is put into the node as raw JSON members and must bring no comma at either end.
    static std::string NodeWith(const std::string& more) {
        return R"("nodes": [{"__type": "ExecutionFlowNode", "resource_id": "N7", "type": "Wait", )" + more + "}]";
    }
};

TEST_F(DocumentsTest, AFlowIsReadAsItWasWritten) {
    // Keys are found whatever their case, as RESOURCE_ID and Type show, and the unknown editor_x
    // is passed over. An input without a __type is read as a plain one, whose default value is not
    // kept.
    auto flow = Read(R"("nodes": [{"__type": "EventFlowNode", "RESOURCE_ID": "N1", "Type": "Greeted", "editor_x": 12,
          "properties": [{"__type": "FlowStringProperty", "name": "Event Name", "value": "Greeting"},
                         {"__type": "FlowByteProperty", "name": "Level", "value": 3}]},
         {"__type": "ExecutionFlowNode", "resource_id": "N2", "type": "EndOfFlow",
          "inputs": [{"__type": "FlowIntInput", "resource_id": "I1", "name": "Count", "type": "Int", "default_value": 5},
                     {"resource_id": "I2", "name": "Plain", "type": "Int", "default_value": 5}],
          "entries": [{"__type": "FlowExecPort", "resource_id": "P1", "name": "In"}]}],
        "links": [{"resource_id": "L1", "type": "Execution", "from": "N1", "to": "P1"}])");
    std::string ids;
    for (auto* element : flow->GetNestedElements()) ids += element->resourceId + " ";
    // The flow comes first, and a node is followed by its own inputs and entries before the links
    // have their turn.
    EXPECT_EQ(ids, "flow N1 N2 I1 I2 P1 L1 ");

    auto event = As<EventFlowNode>(flow->nodes[0]);
    EXPECT_EQ(event->Name(), "Greeting");
    EXPECT_EQ(event->TryGetProperty<uint8_t>("Level"), 3);
    // The type has to match exactly: a byte is not widened to an int, and a mismatch gives nothing
    // instead of an exception.
    EXPECT_EQ(event->TryGetProperty<int>("Level"), std::nullopt);
    EXPECT_EQ(event->ToText(), "Greeting Greeted (EventFlowNode)");

    auto end = As<ExecutionFlowNode>(flow->nodes[1]);
    EXPECT_EQ(end->entries[0]->Owner(), end.Get());
    EXPECT_EQ(As<IDefaultValue>(end->inputs[0].Get())->GetDefaultValue(), Value(5));
    EXPECT_FALSE(As<IDefaultValue>(end->inputs[1].Get())) << "nothing says what its default is";
    EXPECT_EQ(flow->links[0]->ToText(), "FlowLink Execution (N1 => P1) [L1]");

    std::string written = JsonConverter::Serialize(*flow);
    EXPECT_THAT(written, testing::HasSubstr(R"("type":"Execution","from":"N1")"));
    // Writing, reading and writing again must give the same text, which catches whatever reading
    // loses of it.
    EXPECT_EQ(JsonConverter::Serialize(*JsonConverter::Deserialize<Flow>(written)), written);
}

TEST_F(DocumentsTest, WhatCannotBeReadIsNamed) {
    // Unknown subtypes are reported with the id of the element in brackets, wrong values with
    // their path, counted from zero. The name __type has to be in lower case, unlike other keys,
    // and a base class doesn't count as its own subtype.
    struct {
        std::string graph, problem;
    } cases[] = {
        {NodeWith(R"("inputs": [{"__type": "FlowTimeInput", "resource_id": "I3"}])"),
         "JsonSubtypeAttribute: Unable to resolve subtype 'FlowTimeInput' of FlowInput [I3]"},
        {NodeWith(R"("inputs": [{"__type": "FlowIntVariable", "resource_id": "I3"}])"),
         "JsonSubtypeAttribute: Unable to resolve subtype 'FlowIntVariable' of FlowInput [I3]"},
        {NodeWith(R"("inputs": [{"__type": 5, "resource_id": 3}])"),
         "JsonSubtypeAttribute: Unable to resolve subtype '5' of FlowInput [3]"},
        {NodeWith(R"("inputs": [{"__type": ["FlowInput"], "resource_id": "I3"}])"),
         "JsonSubtypeAttribute: Unable to resolve subtype '[...]' of FlowInput [I3]"},
        {NodeWith(R"("inputs": [{"__type": "FlowByteInput", "default_value": 256}])"),
         "nodes[0].inputs[0].default_value is no byte."},
        {NodeWith(R"("exits": null)"), "nodes[0].exits must not be null."},
        {NodeWith(R"("exits": [null])"), "A list of a flow holds null in place of an element."},
        {NodeWith(
             R"("properties": [{"__type": "FlowIntProperty", "name": "A"}, {"__type": "FlowIntProperty", "name": "A"}])"),
         "Node 'N7' has two properties 'A'."},
        {R"("nodes": [{"resource_id": "N7"}])", "nodes[0] doesn't say which FlowNodeBase it is."},
        {R"("nodes": [{"__Type": "EventFlowNode", "resource_id": "N7"}])",
         "nodes[0] doesn't say which FlowNodeBase it is."},
        {R"("nodes": [{"__type": "FlowNodeBase", "resource_id": "N7"}])",
         "JsonSubtypeAttribute: Unable to resolve subtype 'FlowNodeBase' of FlowNodeBase [N7]"},
    };
    for (auto& [graph, problem] : cases) EXPECT_EQ(FailureOf(graph), problem);
    // Takes away what the loop has logged, so that the messages of a single read can be counted.
    TakeLog();
    // Index 4 is the byte input with 256, one more than a byte can hold. A case inserted above it
    // would shift the index.
    FailureOf(cases[4].graph);
    EXPECT_EQ(TakeLog().size(), 2u) << "once for the input, and once for its node";
}

Value Resolve(const Value& written, const FluxType& type) {
    struct Written : IDefaultValue {
        Value value;
        Value GetDefaultValue() const override { return value; }
    } record;
    record.value = written;
    Value resolved;
    // The answer of TryResolve is dropped. The tests judge by what is left in the value, for
    // instance 0 when an Int is written where a Float is wanted.
    DefaultValueResolver::TryResolve(record, type, resolved);
    return resolved;
}

TEST_F(DocumentsTest, DefaultsBecomeWhatThePortTakes) {
    auto resolve = [](const Value& written, const char* alias, bool isList = false) {
        return Resolve(written, *FluxTypes::TryFind(alias, isList)).ToText();
    };
    // The pairs of digits are alpha, red, green and blue: 33 is 51 of 255, which is 0.2, and
    // likewise 66 gives 0.4 and 99 gives 0.6.
    EXPECT_EQ(resolve("FF336699", "Color"), Value(Color{0.2f, 0.4f, 0.6f, 1}).ToText());
    EXPECT_EQ(resolve("80FF0000", "Color"), Value(Color{1, 0, 0, 128 / 255.0f}).ToText());
    EXPECT_EQ(resolve("InBack", "Easing"), "InBack");
    EXPECT_EQ(resolve(3, "Int"), "3");
    EXPECT_EQ(resolve(3, "Float"), "0") << "numbers don't become other numbers";
    EXPECT_EQ(resolve(3, "Int", true), "");
    for (auto* colour : {"GG000000", "", "F"}) EXPECT_THROW(resolve(colour, "Color"), ArgumentOutOfRangeException);
    // Upper and lower case matter for names of values and for aliases alike: InBack and Int are
    // known, inback and int are not.
    EXPECT_THROW(resolve("inback", "Easing"), ArgumentException);
    EXPECT_THROW(FluxTypes::Find("int", false, "I1"), ArgumentOutOfRangeException);
    EXPECT_EQ(FluxTypes::TryGetTypeAlias(TypeOf<std::string>()), "String");
}

TEST_F(DocumentsTest, AnAliasAndAConverterAreRegisteredOnce) {
    try {
        FluxTypes::RegisterType<float>("Int");
        ADD_FAILURE();
    } catch (const InvalidOperationException& problem) {
        EXPECT_EQ(problem.Message(),
                  "Cannot register type float with alias 'Int', because alias is already in use by "
                  "FluxType ['Int' -> int]");
    }
    if (!FluxTypes::TryFind("Weight")) FluxTypes::RegisterType<float>("Weight"); // it stays for the next repetition
    // One type may have several aliases, while an alias belongs to one type. The value is already
    // a float and comes through unchanged.
    EXPECT_EQ(Resolve(2.5f, FluxTypes::Find("Weight", false, "I1")), Value(2.5f));

    auto toColour = FluxTypes::TryGetConverter<std::string, Color>();
    ASSERT_TRUE(toColour);
    // The pair FF is taken from the front and put at the end, so FF0000 is read as 0000FF, which
    // is blue.
    EXPECT_EQ(toColour("FF0000"), (Color{0, 0, 1, 1})) << "the first two digits go behind";
    // A missing converter is an empty function, so it has to be tested before it is called. There
    // is none from a type to itself either.
    EXPECT_FALSE((FluxTypes::TryGetConverter<int, float>()));
    EXPECT_FALSE((FluxTypes::TryGetConverter<Color, Color>()));
    EXPECT_THROW((FluxTypes::RegisterConverter<std::string, Color>([](const std::string&) { return Color(); })),
                 ArgumentException);
}

}

}
