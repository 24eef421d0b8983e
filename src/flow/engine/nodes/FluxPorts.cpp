#include "flow/engine/nodes/FluxPorts.h"

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

void FluxExecPort::FindTarget(FlowDataResolver& resolver) const { target = resolver.TargetFrom(Id()); }

FluxInputPort::FluxInputPort(const FlowIoPortBase& prototype)
    : FluxPort(prototype),
      type(&FluxTypes::Find(prototype.type, prototype.IsCollection(), prototype.resourceId)),
      defaultValue(type->zero) {}

FluxInputPort FluxInputPort::Create(const FlowInput& input) {
    FluxInputPort port(input);
    port.defaultValue = DefaultValueResolver::Resolve(input, *port.type);
    return port;
}

void FluxInputPort::ThrowMissingHandler() const {
    throw InvalidOperationException(ToText() + " : Missing input-handler");
}

std::string FluxInputPort::ToText() const { return TextWith("FluxInputPort<" + type->Name() + ">"); }

FluxOutputPort::FluxOutputPort(const FlowOutput& prototype)
    : FluxPort(prototype), type(&FluxTypes::Find(prototype.type, prototype.IsCollection(), prototype.resourceId)) {}

std::string FluxOutputPort::ToText() const { return TextWith("FluxOutputPort<" + type->Name() + ">"); }

Value FluxOutputPort::GetValue(FluxNodeBase& node) const {
    if (!HasHandler()) throw InvalidOperationException(ToText() + " : Missing output-handler");
    Value value;
    outputHandler(node, value);
    if (!type->Holds(value))
        throw InvalidCastException(ToText() + " can't give a value of type " +
                                   ReflectionUtility::GetReadableName(value.GetType()) + ".");
    return value;
}

// What can be wrong with them

FluxPortNotFoundException::FluxPortNotFoundException(const FluxElement& node, std::string_view name,
                                                     const std::string& portType)
    : FluxException(portType + " '" + std::string(name) + "' not found on node " + node.ToText()) {}
FluxPortNotFoundException::FluxPortNotFoundException(const FluxElement& node, int index, const std::string& portType)
    : FluxPortNotFoundException(node, "Port @ index " + std::to_string(index), portType) {}
FluxPortNotFoundTypeException::FluxPortNotFoundTypeException(const FluxNodeBase& node, std::string_view nameOrId,
                                                             const Type& requestedType, const Type& actualType)
    : FluxException("Port '" + std::string(nameOrId) + "' was found on node " + node.GetType().Name() +
                    " but it's type " + actualType.Name() + " not of the requested type '" + requestedType.Name()) {}
PortHandlerRegistrationFailedException::PortHandlerRegistrationFailedException(const FluxNodeBase& node,
                                                                               std::string_view portName,
                                                                               const std::string& handler)
    : FluxException("Failed to register handler " + node.GetType().Name() + "." + handler + " because port '" +
                    std::string(portName) + "' could not be found.") {}
MissingPortHandlerException::MissingPortHandlerException(const FluxElement& node, const FluxPort& port)
    : FluxException(node.ToText() + " has no handler defined for " + port.ToText()) {}

}
