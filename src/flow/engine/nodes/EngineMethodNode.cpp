#include "flow/engine/nodes/EngineMethodNode.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static PerRun<std::unordered_map<std::string, Ref<FlowObject>>> flowObjects;

void FlowObject::Describe(TypeBuilder<FlowObject>& type) {
    type.Field("uniqueID", &FlowObject::uniqueID)
        .Field("useObjectName", &FlowObject::useObjectName)
        .Field("dataName", &FlowObject::dataName);
}

Ref<FlowObject> FlowObject::TryGet(const std::string& identifier) {
    auto found = flowObjects->find(identifier);
    return found != flowObjects->end() ? found->second : nullptr;
}

void FlowObject::Created() {
    if (!uniqueID) throw ArgumentNullException("key", "'" + Host().Name() + "' has no uniqueID for flows.");
    if (!flowObjects->emplace(*uniqueID, this).second)
        throw ArgumentException("Another object is known to flows as '" + *uniqueID + "'.");
}

void FlowObject::Destroyed() {
    auto found = flowObjects->find(UniqueID());
    if (found != flowObjects->end() && found->second == this) flowObjects->erase(found);
}

/// "Target Name" is targetName; a single letter stays as it is.
static std::string ToCamelCase(std::string_view name) {
    if (name.size() < 2 || name.find_first_not_of(" \t\r\n") == name.npos) return std::string(name);
    std::string joined;
    for (char c : name)
        if (c != ' ') joined += c;
    if (name.front() != ' ') joined[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(joined[0])));
    return joined;
}

EngineMethodFluxNode::EngineMethodFluxNode(NodePorts& ports) : ExecutionFluxNode(ports) {
    if (ports.AreBound()) return;
    auto& inputs = Inputs();
    for (int i = 0; i < static_cast<int>(inputs.size()); i++)
        // Of two with the same name the second gets no handler, and is reported.
        if (std::ranges::find(inputs, inputs[static_cast<size_t>(i)]->Name(), &FluxPort::Name) == inputs.begin() + i)
            RegisterInputHandler(
                i, [](EngineMethodFluxNode& node, const Value& value) { node.arguments.push_back(value); });
    if (Outputs().size() == 1) RegisterOutputHandler(0, &EngineMethodFluxNode::methodCallResult);
}

void EngineMethodFluxNode::BeginExecute() {
    methodCallResult = Call();
    arguments.clear();
    EndExecute();
}

Value EngineMethodFluxNode::Call() {
    auto& record = GetPorts().Record<EngineMethodFlowNode>();
    auto& inputs = Inputs();
    auto object = FlowObject::TryGet(record.sceneObjectId);
    if (!object) {
        Console::Error("FlowObject '" + record.sceneObjectId + "' not found.");
        return {};
    }
    auto& components = object->Host().Components();
    auto component = std::ranges::find_if(
        components, [&](auto& each) { return each && each->GetType().Name() == record.component; });
    if (component == components.end()) {
        Console::Error("Missing '" + record.component + "' on '" + object->Host().ToText() + "'", object);
        return {};
    }

    // Inherited methods come first in the list.
    const Type& type = (*component)->GetType();
    auto own = std::span(type.Methods()).subspan(type.Base()->Methods().size());
    // A list counts as one of its values: only methods that take anything can get it.
    auto given = [&](size_t i) -> auto& { return *FluxTypes::TryFind(inputs[i]->Type().typeAliasName); };
    auto isSame = [&](const Type& parameter, size_t i) { return &parameter == &given(i).type; };
    auto takes = [&](const Type& parameter, size_t i) {
        // People travel as components; a method may ask for the class that they have.
        const bool isPerson = !inputs[i]->Type().isList && &given(i).type == &TypeOf<Ref<Component>>();
        return parameter.Accepts(given(i).type) || (isPerson && parameter.Accepts(arguments[i].GetType()));
    };
    auto find = [&](auto fits) {
        return std::ranges::find_if(own, [&](const Method& each) {
            if (!each.isForDocuments || each.name != record.methodName || each.parameters.size() != inputs.size())
                return false;
            for (size_t i = 0; i < inputs.size(); i++)
                if (!fits(each.parameters[i](), i)) return false;
            return true;
        });
    };
    auto method = find(isSame);
    if (method == own.end()) method = find(takes);
    if (method == own.end()) {
        std::string signature;
        for (size_t i = 0; i < inputs.size(); i++) signature += (i ? ", " : "") + given(i).Name();
        Console::Error("Method '" + record.methodName + "(" + signature + ")' not found on " + record.component);
        return {};
    }

    std::vector<Value> passed;
    for (auto parameter : method->parameterNames) {
        size_t i = inputs.size();
        while (i > 0 && ToCamelCase(inputs[i - 1]->Name()) != parameter) i--;
        if (i == 0)
            throw KeyNotFoundException("Method '" + record.methodName + "' needs an input for its parameter '" +
                                       std::string(parameter) + "'.");
        passed.push_back(arguments[i - 1]);
    }
    return method->call(**component, passed);
}

}
