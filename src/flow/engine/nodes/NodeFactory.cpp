#include "flow/engine/nodes/NodeFactory.h"

#include <map>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

namespace {

template <class Record>
bool Is(const FlowNodeBase& record) {
    return dynamic_cast<const Record*>(&record);
}
const std::string& TypeText(const FlowNodeBase& record) { return record.type; }
const std::string& CustomTypeText(const FlowNodeBase& record) {
    return static_cast<const CustomFlowNode&>(record).customNodeType;
}

struct Family {
    const char *name, *recordClass, *nodeClass;
    bool (*fits)(const FlowNodeBase& record);
    const std::string& (*typeText)(const FlowNodeBase& record); ///< none when there is but one class
    std::map<std::string, NodeFactory::Choose, std::less<>> classes = {};

    const NodeFactory::Choose* Find(const FlowNodeBase& record) const {
        if (!fits(record)) return nullptr;
        auto found = typeText ? classes.find(typeText(record)) : classes.begin();
        return found != classes.end() ? &found->second : nullptr;
    }
};

struct Registry {
    std::array<Family, 10> families{{
        {"EventNodeFactory", "EventFlowNode", "EventFluxNode", Is<EventFlowNode>, TypeText},
        {"ExecutionFluxNodeFactory", "ExecutionFlowNode", "ExecutionFluxNode", Is<ExecutionFlowNode>, TypeText},
        {"IoFluxNodeFactory", "IoFlowNode", "IoFluxNode", Is<IoFlowNode>, TypeText},
        {"FluxVariableSetterNodeFactory", "", "", Is<FlowVariableSetterNode>, nullptr},
        {"MacroNodeFactory", "MacroFlowNode", "MacroFluxNode", Is<MacroFlowNode>, TypeText},
        {"TemplateMacroNodeFactory", "MacroTemplateFlowNode", "MacroTemplateFluxNode", Is<MacroTemplateFlowNode>,
         TypeText},
        {"CustomExecNodeFactory", "CustomFlowNode", "CustomExecutionFluxNode", Is<CustomFlowNode>, CustomTypeText},
        {"CustomIoNodeFactory", "CustomFlowNode", "CustomIoFluxNode", Is<CustomFlowNode>, CustomTypeText},
        {"EngineMethodNodeFactory", "EngineMethodFlowNode", "EngineMethodFluxNode", Is<EngineMethodFlowNode>, TypeText},
        {"GameVariableSetterNodeFactory", "", "", Is<GameVariableSetterNode>, nullptr},
    }};
    bool isListed = false;

    /// Once, for authors and those who help them.
    void List() {
        if (std::exchange(isListed, true)) return;
        for (auto& family : families) {
            if (!family.typeText) continue;
            Console::Log(std::string("DiscoverNodeFactoryMethods<") + family.recordClass + ", " + family.nodeClass +
                         ">()");
            std::string names;
            for (auto& [name, choose] : family.classes) {
                names += name;
                names.append(name.size() < 40 ? 40 - name.size() : 0, ' ') += "\n";
            }
            if (!names.empty()) Console::Log(std::string(family.name) + " Node-types:\n" + names);
        }
    }
};
PerRun<Registry> registry;

}

void NodeFactory::RegisterConstructor(NodeFamily family, std::string nodeTypeName, Choose constructorFunction) {
    if (nodeTypeName.find_first_not_of(" \t\r\n") == nodeTypeName.npos)
        throw ArgumentException("Must not be null, empty or whitespace.", "nodeTypeName");
    Family& known = registry->families[static_cast<size_t>(family)];
    if (known.classes.contains(nodeTypeName))
        Console::Warning(std::string(known.name) + ": overriding construction for type '" + nodeTypeName + "'");
    known.classes.insert_or_assign(std::move(nodeTypeName), std::move(constructorFunction));
    FlowDataResolver::Forget();
}

void NodeFactory::UnregisterConstructor(NodeFamily family, std::string_view nodeTypeName) {
    auto& classes = registry->families[static_cast<size_t>(family)].classes;
    if (auto known = classes.find(nodeTypeName); known != classes.end()) classes.erase(known);
    FlowDataResolver::Forget();
}

void NodeFactory::AddOperators(std::initializer_list<FluxOperator> operators) {
    for (auto& each : operators)
        RegisterConstructor(NodeFamily::Io, std::string(each.typeName),
                            [nodeClass = each.nodeClass](const FlowNodeBase&) { return nodeClass; });
}

NodeClass NodeFactory::Find(const FlowNodeBase& record) {
    registry->List();
    const Family* found = nullptr;
    for (auto& family : registry->families) {
        if (!family.Find(record)) continue;
        if (found)
            throw InvalidOperationException(record.ToText() + " is known to " + found->name + " and to " + family.name +
                                            ".");
        found = &family;
    }
    if (!found)
        throw ArgumentOutOfRangeException("prototype", "Failed to find factory which can construct " + record.ToText());
    NodeClass nodeClass = (*found->Find(record))(record);
    nodeClass.factory = found->name;
    return nodeClass;
}

const FlowInput& NodeFactory::FindInput(const FlowNodeBase& record, ElementType elements) {
    auto& inputs = static_cast<const IoFlowNode&>(record).inputs;
    const FlowInput* found = nullptr;
    for (auto& input : inputs) {
        bool fits = elements == ElementType::OfFirstInput ? &input == &inputs.front()
                    : elements == ElementType::OfOnlyList ? input->IsCollection()
                                                          : input->name == "Element";
        if (!fits) continue;
        if (found) throw InvalidOperationException("Node '" + record.resourceId + "' has more than one such input.");
        found = input.Get();
    }
    if (!found)
        throw ArgumentOutOfRangeException(
            "inputs", "Node '" + record.resourceId + "' lacks the input that tells the type of its values.");
    return *found;
}

}
