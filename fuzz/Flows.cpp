// Whatever a flow or a list of templates says, it can be started, and the app goes on.

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "flow/engine/FlowEngine.h"
#include "flow/engine/nodes/EventNodes.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "flow/engine/runs/Flux.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/events/EventBus.h"

using namespace merivo;

namespace {

/// Bytes that are no document draw one: nodes of all kinds, and links between whatever ports there are.
class Author {
public:
    // Keeps only a view, so the text must stay unchanged for as long as Draw is called.
    explicit Author(std::string_view ideas) : ideas(ideas) {}

    // Returns the members of an object without its braces, so that callers can put more beside
    // them. Every id within starts with the name, which keeps nested drawings apart; macros tells
    // how many levels of macros may still follow.
    std::string Draw(const std::string& name, int macros) {
        std::string nodes, links;
        // From 2 to 9 nodes.
        int count = static_cast<int>(Next() % 8) + 2, linkCount = 0;
        // Of a node, or of what surrounds them all.
        auto any = [&](const char* end) {
            // One more choice than there are nodes, with 0 for the surroundings: for the name F, 0
            // and the end "e" give "Fe", while 2 gives "F1-e".
            size_t i = Next() % (count + 1);
            return (i ? name + std::to_string(i - 1) + "-" : name) + end;
        };
        // Type 0 joins exits to entries and type 1 joins outputs to inputs, though the ends that
        // are drawn need not fit.
        auto link = [&](int type, const std::string& from, const std::string& to) {
            links += (linkCount++ ? "," : "") + (R"({"resource_id": ")" + name) + "l" + std::to_string(linkCount) +
                     R"(", "type": )" + std::to_string(type) + R"(, "from": ")" + from + R"(", "to": ")" + to + "\"}";
        };
        link(0, name + "e", any("e"));
        link(1, any("o"), name + "o");
        for (int i = 0; i < count; i++) {
            std::string id = name + std::to_string(i) + "-";
            nodes += (i ? "," : "") + DrawNode(id, macros);
            // Half of the choices are entries. The empty end gives the id of a node or of the
            // whole drawing instead of a port, and "nowhere" belongs to nothing.
            static const char* ends[] = {"e", "e", "e", "x", "", "nowhere"};
            // All three ends are tried for every node, whether its kind has such an exit or not;
            // each gets a link unless the byte is a multiple of 8.
            for (auto* exit : {"", "x", "y"})
                if (Next() % 8) link(0, id + exit, any(ends[Next() % std::size(ends)]));
            if (Next() % 2) link(1, any(Next() % 8 ? "o" : ""), id + "i");
        }
        return R"("resource_id": ")" + name + R"(", "nodes": [)" + nodes + R"(], "links": [)" + links +
               R"(], "variables": [{"__type": "FlowIntVariable", "resource_id": ")" + name +
               R"(v", "type": "Int", "default_value": 2}])";
    }

private:
    // Used-up bytes count as 0, so drawing always ends: the rest of the nodes become StartEvent
    // without entries, and no more links leave them.
    size_t Next() { return place < ideas.size() ? static_cast<unsigned char>(ideas[place++]) : 0; }

    struct Port {
        const char *end, *name, *type;
    };
    struct Kind {
        const char *record, *type;
        std::vector<Port> inputs, outputs, exits = {{"x", "Out", ""}};
    };

    std::string DrawNode(const std::string& id, int macros) {
        // Macro has to stay last, because the choice below leaves out the last kind when no more
        // macros may follow.
        static const std::vector<Kind> kinds{
            {"EventFlowNode", "StartEvent", {}, {}},
            {"EventFlowNode", "CustomEvent", {}, {{"o", "Score", "Int"}}},
            {"ExecutionFlowNode",
             "ForLoop",
             {{"i", "First Index", "Int"}, {"n", "Last Index", "Int"}},
             {{"o", "Index", "Int"}},
             {{"x", "Loop Body", ""}, {"y", "Completed", ""}}},
            {"ExecutionFlowNode", "Wait", {{"i", "Seconds", "Float"}}, {}},
            {"IoFlowNode",
             "IntegerPlusInteger",
             {{"i", "Left", "Int"}, {"e", "Right", "Int"}},
             {{"o", "Sum", "Int"}},
             {}},
            {"ExecutionFlowNode", "RaiseEvent", {{"n", "Name", "String"}, {"i", "Score", "Int"}}, {}},
            {"ExecutionFlowNode", "EndOfFlow", {}, {}},
            {"FlowVariableSetterNode", "", {}, {}},
            {"FlowVariableGetterNode", "", {}, {}},
            {"MacroTemplateFlowNode", "MacroTemplate", {{"i", "A", "Int"}}, {{"o", "B", "Int"}}},
            {"MacroFlowNode", "Macro", {{"i", "A", "Int"}}, {{"o", "B", "Int"}}}};
        // With macros at 0 the first ten of the eleven kinds remain. A flow begins with 2, so its
        // macros lie at most two deep.
        const Kind& kind = kinds[Next() % (kinds.size() - (macros == 0))];
        bool isTemplate = kind.type == std::string("MacroTemplate"), hasEntry = Next() % 4;
        // Writes ports as a JSON array. The target_id is T and the port's end, so "i" points to
        // "Ti", the input of the template T. A suffix adds the class and a default: a Float port
        // with "Input" becomes "FlowFloatInput" with the value 2.
        auto list = [&](const std::vector<Port>& ports, const std::string& suffix) {
            std::string all;
            for (auto& port : ports) {
                std::string type = port.type;
                // Now and then a port gets a type that its node does not expect. The test is for
                // 1, not 0, so used-up bytes leave the types as they are.
                if (type != "String" && Next() % 32 == 1) type = "Boolean";
                all += (all.empty() ? "" : ", ") + ("{\"resource_id\": \"" + id) + port.end + "\", \"target_id\": \"T" +
                       port.end + "\", \"name\": \"" + port.name + "\", \"type\": \"" + type + "\"" +
                       (suffix.empty() ? ""
                                       : ", \"__type\": \"Flow" + type + suffix + "\", \"default_value\": " +
                                             (type == "String"    ? "\"Hit\""
                                              : type == "Boolean" ? "true"
                                                                  : "2")) +
                       "}";
            }
            return "[" + all + "]";
        };
        std::string inner;
        // Draw begins with the resource_id, which the node writes itself further down. Exactly
        // that beginning is cut off, so its wording here and in Draw must change together.
        if (kind.type == std::string("Macro"))
            inner = Draw(id, macros - 1).substr(("\"resource_id\": \"" + id + "\", ").size()) + ", ";
        // The variable is named by the first letter of the id alone: the node "F0-1-" inside a
        // macro refers to "Fv" of the outermost flow, not to the macro's own "F0-v".
        return "{" + inner + R"("__type": ")" + kind.record + R"(", "type": ")" + kind.type + R"(", "resource_id": ")" +
               id + R"(", "template_id": "T", "variable_id": ")" + id.substr(0, 1) +
               R"(v", "properties": [{"__type": "FlowStringProperty", "name": "Event Name", "value": "Hit"}], "inputs": )" +
               list(kind.inputs, isTemplate ? "InputProxy" : "Input") +
               R"(, "input": {"type": "Int", "resource_id": ")" + id + R"(i"}, "outputs": )" + list(kind.outputs, "") +
               R"(, "entries": )" + (hasEntry ? list({{"e", "In", ""}}, "") : "[]") + R"(, "exits": )" +
               list(kind.exits, "") + "}";
    }

    std::string_view ideas;
    size_t place = 0;
};

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    AddFlowEngine();
    AddFlowNodes();
    std::string text(reinterpret_cast<const char*>(data), size);
    try {
        // An array is taken as templates and an object as a flow, just as they are; any other text
        // is used as ideas for a drawing.
        if (!text.starts_with('[') && !text.starts_with('{')) {
            Author author(text);
            // The template is loaded before the flow is drawn and started, since the nodes name T
            // as their template. Its ports Te, Tx and To are the ones that links to the
            // surroundings meet.
            Templates::Load(R"([{"entries": [{"resource_id": "Te"}], "exits": [{"resource_id": "Tx"}],
                "inputs": [{"resource_id": "Ti", "type": "Int"}], "outputs": [{"resource_id": "To", "type": "Int"}], )" +
                            author.Draw("T", 0) + "}]");
            // The author still looks into text here; Draw has finished before the new value
            // replaces it.
            text = "{" + author.Draw("F", 2) + "}";
        }
        if (text.starts_with('[')) Templates::Load(text);
        else if (auto flow = JsonConverter::Deserialize<Flow>(text)) New<Flux>(flow)->Activate();
    } catch (const std::exception&) {
    }
    for (int i = 0; i < 2; i++) {
        engine.Step();
        try {
            // Drawn nodes carry the event name "Hit", and CustomEvent has an output "Score", so
            // this can set them going. An exception ends only this round.
            EventBus::Publish(New<FlowEvent>("Hit")->WithParam("Score", 5));
        } catch (const std::exception&) {
        }
    }
    // Walks a copy, so the loop holds even if aborting changes the list of instances.
    for (auto& flux : std::vector(Flux::Instances())) flux->Abort();
    return 0;
}
