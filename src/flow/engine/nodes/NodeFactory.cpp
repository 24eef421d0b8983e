/*
 * Keeps a set of factories, each with a map from type names to functions that choose the class for
 * a record. Making a node takes two steps: Find asks every factory whether it takes the record and
 * knows its type name, then Construct of the one that does chooses the class and wraps it,
 * together with the record's ports, into a node. A type must be registered before a record that
 * names it is looked up.
 */
#include "flow/engine/nodes/NodeFactory.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

void FluxFactory::RegisterClass(std::string nodeTypeName, ClassFunction classFunction,
                                NodeClass::Constructor constructorFunction) {
    // An empty name and one of blanks alone both give npos here, so one test covers the two.
    if (nodeTypeName.find_first_not_of(" \t\r\n") == nodeTypeName.npos)
        throw ArgumentException("Must not be null, empty or whitespace.", "nodeTypeName");
    // This has to come before the insertion, which moves the name away and replaces the older
    // entry.
    if (constructorFunctions.contains(nodeTypeName))
        Console::Warning(Name() + ": overriding construction for type '" + nodeTypeName + "'");
    constructorFunctions.insert_or_assign(std::move(nodeTypeName),
                                          Known{std::move(classFunction), constructorFunction});
    FlowDataResolver::Forget();
}

void FluxFactory::Unregister(NodeClass::Constructor constructorFunction) {
    // Classes registered without a constructor function hold a null one, so a null argument would
    // match and erase the first of those.
    if (!constructorFunction) throw ArgumentNullException("constructorFunction");
    // The map is sorted by type name and only the first match goes: a function registered for
    // "Wait" and "Delay" loses "Delay" and keeps "Wait".
    auto known = std::ranges::find_if(constructorFunctions,
                                      [&](auto& entry) { return entry.second.constructor == constructorFunction; });
    if (known != constructorFunctions.end()) constructorFunctions.erase(known);
    FlowDataResolver::Forget();
}

const FluxFactory::Known* FluxFactory::FindConstructor(const FlowNodeBase& record) const {
    if (!Takes(record)) return nullptr;
    auto* type = TypeStringSelector(record);
    // Without a type string one class serves all records, so the first entry is taken whatever its
    // name. In an empty map begin() equals end(), which gives null below.
    auto found = type ? constructorFunctions.find(*type) : constructorFunctions.begin();
    return found != constructorFunctions.end() ? &found->second : nullptr;
}

Ref<FluxNodeBase> FluxFactory::Construct(const FlowNodeBase& flowNode) const {
    // FindConstructor returns null for a wrong class of record as well as for an unknown name;
    // testing the class first gives each its own error.
    if (!Takes(flowNode))
        throw InvalidCastException(flowNode.ToText() + " is no " + std::string(TypeKey().first) + ".");
    auto* known = FindConstructor(flowNode);
    if (!known)
        throw ArgumentOutOfRangeException("nodeModel", "No constructor-function registered with name '" +
                                                           *TypeStringSelector(flowNode) + "' for " +
                                                           flowNode.ToText());
    // The class is chosen here once and NodePorts keeps a copy, so registering the type again
    // doesn't change nodes that exist already.
    auto node = FluxNodeBase::WithPorts(std::make_unique<NodePorts>(flowNode, known->choose(flowNode), name));
    OnConstructed(*node);
    return node;
}

void FluxFactory::LogNodeTypes() const {
    std::string names;
    for (auto& [typeName, constructor] : constructorFunctions) {
        names += typeName;
        // Pads to 40 columns: a name of 12 characters gets 28 blanks, one of 40 or more gets none.
        // The test keeps the unsigned subtraction from wrapping round.
        names.append(typeName.size() < 40 ? 40 - typeName.size() : 0, ' ') += "\n";
    }
    if (!names.empty()) Console::Log(Name() + " Node-types:\n" + names);
}

namespace {

struct Registry {
    Registry() {
        Register<EventNodeFactory>("EventNodeFactory");
        Register<ExecutionFluxNodeFactory>("ExecutionFluxNodeFactory");
        Register<IoFluxNodeFactory>("IoFluxNodeFactory");
        Register<FluxVariableSetterNodeFactory>("FluxVariableSetterNodeFactory");
        Register<MacroNodeFactory>("MacroNodeFactory");
        Register<TemplateMacroNodeFactory>("TemplateMacroNodeFactory");
        Register<CustomExecNodeFactory>("CustomExecNodeFactory");
        Register<CustomIoNodeFactory>("CustomIoNodeFactory");
        Register<EngineMethodNodeFactory>("EngineMethodNodeFactory");
        Register<GameVariableSetterNodeFactory>("GameVariableSetterNodeFactory");
    }
    template <class Factory>
    void Register(const char* name) {
        factories.push_back(std::make_unique<Factory>(name));
    }

    std::vector<std::unique_ptr<FluxFactory>> factories;
    bool isListed = false;

    void List() {
        // The old flag is false just once, so only the first lookup logs, and it shows the types
        // registered up to then.
        if (std::exchange(isListed, true)) return;
        for (auto& factory : factories) {
            auto [record, node] = factory->TypeKey();
            if (node.find("VariableSetter") != node.npos) continue; // they need no names
            Console::Log("DiscoverNodeFactoryMethods<" + std::string(record) + ", " + std::string(node) + ">()");
            factory->LogNodeTypes();
        }
    }
};
PerRun<Registry> registry;

}

FluxFactory& NodeFactory::GetFactory(std::string_view nodeClass) {
    // Compares the class of the nodes, not that of the records, because two factories share
    // CustomFlowNode as their record.
    return **std::ranges::find(registry->factories, nodeClass, [](auto& each) { return each->TypeKey().second; });
}

const FluxFactory& NodeFactory::Find(const FlowNodeBase& record) {
    registry->List();
    const FluxFactory* found = nullptr;
    for (auto& factory : registry->factories) {
        // The loop goes on after a hit, so that a type name known to both custom factories is
        // reported rather than settled by their order.
        if (!factory->CanConstruct(record)) continue;
        if (found)
            throw InvalidOperationException(record.ToText() + " is known to " + found->Name() + " and to " +
                                            factory->Name() + ".");
        found = factory.get();
    }
    if (!found)
        throw ArgumentOutOfRangeException("prototype", "Failed to find factory which can construct " + record.ToText());
    return *found;
}

Ref<FluxNodeBase> NodeFactory::Create(const FlowNodeBase* prototype) {
    if (!prototype) throw ArgumentNullException("prototype");
    auto& factory = Find(*prototype);
    if (FluxSwitches::Verbose()) Console::Log(factory.Name() + ".Construct(" + prototype->type + ")");
    return factory.Construct(*prototype);
}

const FlowInput& NodeFactory::FindInput(const FlowNodeBase& record, ElementType elements) {
    auto& inputs = static_cast<const IoFlowNode&>(record).inputs;
    const FlowInput* found = nullptr;
    for (auto& input : inputs) {
        // Comparing addresses matches the first input alone, while the other two rules can match
        // several. For a list "Items" followed by a number "Element", OfFirstInput and OfOnlyList
        // find "Items", and the last rule finds "Element".
        bool fits = elements == ElementType::OfFirstInput ? &input == &inputs.front()
                    : elements == ElementType::OfOnlyList ? input->IsCollection()
                                                          : input->name == "Element";
        if (!fits) continue;
        if (found) throw InvalidOperationException("Node '" + record.resourceId + "' has more than one such input.");
        found = input.Get();
    }
    if (!found) {
        const std::string problem =
            "Node '" + record.resourceId + "' lacks the input that tells the type of its values.";
        if (elements == ElementType::OfOnlyList) throw InvalidOperationException(problem);
        throw ArgumentOutOfRangeException("inputs", problem);
    }
    return *found;
}

}
