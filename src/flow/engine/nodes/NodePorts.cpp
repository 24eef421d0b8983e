#include "flow/engine/nodes/NodePorts.h"

#include "engine/log/Console.h"
#include "flow/engine/nodes/FluxNodes.h"
#include "flow/engine/runs/FlowDataResolver.h"

namespace merivo {

static std::string PortText(std::string_view name, const char* kind, const FluxType& type, std::string_view id) {
    return "'" + std::string(name) + "' " + kind + "<" + type.Name() + "> (" + std::string(id) + ")";
}
std::string FluxInputPort::ToText() const { return PortText(name, "FluxInputPort", *type, id); }
std::string FluxOutputPort::ToText() const { return PortText(name, "FluxOutputPort", *type, id); }

FluxPortNotFoundException::FluxPortNotFoundException(const std::string& node, std::string_view name,
                                                     const std::string& portType)
    : FluxException(portType + " '" + std::string(name) + "' not found on node " + node) {}
FluxPortNotFoundException::FluxPortNotFoundException(const std::string& node, int index, const std::string& portType)
    : FluxPortNotFoundException(node, "Port @ index " + std::to_string(index), portType) {}
FluxPortNotFoundTypeException::FluxPortNotFoundTypeException(const std::string& nodeClass, std::string_view nameOrId,
                                                             const std::string& requestedType,
                                                             const std::string& actualType)
    : FluxException("Port '" + std::string(nameOrId) + "' was found on node " + nodeClass + " but it's type " +
                    actualType + " not of the requested type '" + requestedType) {}
PortHandlerRegistrationFailedException::PortHandlerRegistrationFailedException(const std::string& nodeClass,
                                                                               const std::string& handler,
                                                                               std::string_view portName)
    : FluxException("Failed to register handler " + nodeClass + "." + handler + " because port '" +
                    std::string(portName) + "' could not be found.") {}
MissingPortHandlerException::MissingPortHandlerException(const std::string& node, const std::string& port)
    : FluxException(node + " has no handler defined for " + port) {}

NodePorts::NodePorts(FlowDataResolver& resolver, const FlowNodeBase& record, NodeClass nodeClass)
    : resolver(resolver), record(record), nodeClass(nodeClass) {
    if (record.resourceId.empty()) throw ArgumentNullException("id");
    if (auto* node = dynamic_cast<const OutputFlowNode*>(&record))
        for (auto& output : node->outputs) AddOutput(*output, *output);
    if (auto* node = dynamic_cast<const IoFlowNode*>(&record))
        for (auto& input : node->inputs) AddInput(*input, *input);
    if (auto* node = dynamic_cast<const ExecutionFlowNode*>(&record))
        for (auto& exit : node->exits) AddExit(exit->resourceId, exit->name);
    else if (dynamic_cast<const EventFlowNode*>(&record)) AddExit(record.resourceId, {});
    if (auto* node = dynamic_cast<const IVariableSetterNode*>(&record)) {
        if (!node->input) throw FluxException("Node '" + record.resourceId + "' sets a variable, but has no input.");
        AddInput(*node->input, *node->input);
        AddExit(record.resourceId, {});
    }
    if (nodeClass.bind) nodeClass.bind(*this);
    Validate();
}

void NodePorts::Validate() const {
    for (auto& output : outputs)
        if (!output.HasHandler()) throw MissingPortHandlerException(ToText(), output.ToText());
    for (auto& input : inputs)
        if (!input.HasHandler()) throw MissingPortHandlerException(ToText(), input.ToText());
}

void NodePorts::AddInput(const FlowInput& input, const FlowIoPortBase& typed) {
    if (input.resourceId.empty()) throw ArgumentNullException("id");
    FluxInputPort port;
    port.id = input.resourceId;
    port.name = typed.name;
    port.type = &FluxTypes::Find(typed.type, typed.IsCollection(), input.resourceId);
    port.defaultValue = DefaultValueResolver::Resolve(input, *port.type);
    inputs.push_back(std::move(port));
}

void NodePorts::AddOutput(const FlowOutput& output, const FlowIoPortBase& typed) {
    if (output.resourceId.empty()) throw ArgumentNullException("id");
    FluxOutputPort port;
    port.id = output.resourceId;
    port.name = typed.name;
    port.type = &FluxTypes::Find(typed.type, typed.IsCollection(), output.resourceId);
    port.place = resolver.PlaceOf(output.resourceId);
    outputs.push_back(std::move(port));
}

void NodePorts::TellCreation() const {
    if (!nodeClass.create) throw FluxException("A run can't go to " + ToText() + ": it only computes a value.");
    TellConstruction();
}

void NodePorts::TellConstruction() const {
    if (!*nodeClass.factory) return; // events are listened for without one
    Console::Log(std::string(nodeClass.factory) + ".Construct(" + record.type + ")");
}

void NodePorts::FindTarget(FluxExit& exit) { exit.target = resolver.TargetOf(resolver.GetLinkFrom(exit.id)); }

std::string NodePorts::ToText() const {
    return (nodeClass.type ? nodeClass.type->Name() : record.type) + " (" + Id() + ")";
}

// Finding ports

FluxInputPort& NodePorts::FindInput(std::string_view name, Fits fits, const std::string& typeName) {
    for (size_t i = 0; i < inputs.size(); i++)
        if (inputs[i].name == name && fits(*inputs[i].type)) {
            lastBound = static_cast<int>(i);
            return inputs[i];
        }
    throw FluxPortNotFoundException(ToText(), name, typeName);
}

FluxInputPort& NodePorts::FindInput(int index, Fits fits, const std::string& typeName) {
    if (index < 0 || index >= static_cast<int>(inputs.size())) throw ArgumentOutOfRangeException("index");
    FluxInputPort& port = inputs[static_cast<size_t>(index)];
    if (!fits(*port.type)) throw FluxPortNotFoundException(ToText(), index, typeName);
    lastBound = index;
    return port;
}

FluxOutputPort& NodePorts::FindOutput(std::string_view name, Fits fits, const std::string& typeName) {
    FluxOutputPort* found = nullptr;
    for (auto& port : outputs) {
        if (port.name != name) continue;
        if (found) throw InvalidOperationException(ToText() + " has more than one output '" + std::string(name) + "'.");
        found = &port;
    }
    if (!found) {
        const bool takesAny = typeName == FluxValue<Value>::Name();
        throw FluxPortNotFoundException(ToText(), name, takesAny ? "FluxOutputPort" : "IOutputPort<" + typeName + ">");
    }
    if (!fits(*found->type))
        throw ArgumentException(
            "Tried to assign incompatible handler " + typeName + " to output-port " + found->ToText(), "outputHandler");
    return *found;
}

FluxOutputPort& NodePorts::FindOutput(int index, Fits fits, const std::string& typeName) {
    int count = static_cast<int>(outputs.size());
    if (index < 0 || index >= count)
        throw ArgumentOutOfRangeException("outputIndex", "Valid range is 0 to " + std::to_string(count - 1));
    FluxOutputPort& port = outputs[static_cast<size_t>(index)];
    if (!fits(*port.type)) throw FluxPortNotFoundException(ToText(), index, "IOutputPort<" + typeName + ">");
    return port;
}

}
