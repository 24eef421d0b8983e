/*
 * Builds the typed input and output ports of a node from the records of the document. Create lets
 * FluxTypes pick the C++ type, and each port then carries its FluxType, by which defaults are
 * resolved and values tested. A handler that is no member goes through SetFunction, which wraps it
 * so that it can be called like one. The exceptions at the end word what went wrong with ports and
 * handlers.
 */
#include "flow/engine/nodes/FluxPorts.h"

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

// Target calls this while the kind is still Unknown. The result stays in the mutable field, so
// later runs that leave here need no new lookup.
void FluxExecPort::FindTarget(FlowDataResolver& resolver) const { target = resolver.TargetFrom(Id()); }

/// Makes the port for the type of its values, or for lists of them.
template <template <class> class Port>
struct PortConstructorProxy {
    template <class T, class Prototype>
    std::unique_ptr<Port<void>> Construct(const Prototype& prototype) const {
        // T is the type of one element: an int record that is a collection gets a
        // Port<Ref<ObservableList<int>>>, a plain one a Port<int>.
        if (prototype.IsCollection()) return std::make_unique<Port<Ref<ObservableList<T>>>>(prototype);
        return std::make_unique<Port<T>>(prototype);
    }
};

// The type has to be found before its zero is read, which holds only as long as type is declared
// ahead of defaultValue in the class.
FluxInputPort<>::FluxInputPort(const FlowIoPortBase& prototype)
    : FluxPort(prototype),
      type(&FluxTypes::Find(prototype.type, prototype.IsCollection(), prototype.resourceId)),
      defaultValue(type->zero) {}

// The cast picks the constructor above; without it this one would delegate to itself.
FluxInputPort<>::FluxInputPort(const FlowInput& input) : FluxInputPort(static_cast<const FlowIoPortBase&>(input)) {
    defaultValue = DefaultValueResolver::Resolve(input, *type);
}

std::unique_ptr<FluxInputPort<>> FluxInputPort<>::Create(const FlowInput& input) {
    return FluxTypes::InvokeConstructor(PortConstructorProxy<FluxInputPort>(), input.type, input);
}

// The handler lies on the heap and inputHandler has just its address, which stays right when the
// port is moved or copied, as function goes along. The node is ignored, so it may be null here,
// unlike for members.
void FluxInputPort<>::SetFunction(Function handler) {
    function = std::make_shared<Function>(std::move(handler));
    inputHandler = [call = function.get()](FluxNodeBase*, const Value& value) { (*call)(value); };
}

void FluxInputPort<>::ThrowMissingHandler() const {
    throw InvalidOperationException(ToText() + " : Missing input-handler");
}

std::string FluxInputPort<>::ToText() const { return TextWith("FluxInputPort<" + type->Name() + ">"); }

FluxOutputPort<>::FluxOutputPort(const FlowOutput& prototype)
    : FluxPort(prototype), type(&FluxTypes::Find(prototype.type, prototype.IsCollection(), prototype.resourceId)) {}

std::unique_ptr<FluxOutputPort<>> FluxOutputPort<>::Create(const FlowOutput& output) {
    return FluxTypes::InvokeConstructor(PortConstructorProxy<FluxOutputPort>(), output.type, output);
}

void FluxOutputPort<>::SetFunction(Function getter) {
    function = std::make_shared<Function>(std::move(getter));
    outputHandler = [call = function.get()](FluxNodeBase*, Value& result) { (*call)(result); };
}

std::string FluxOutputPort<>::ToText() const { return TextWith("FluxOutputPort<" + type->Name() + ">"); }

// Asks the getter on each call and stores nothing. The value is tested whatever isChecked says: a
// string from the getter of an int port ends in InvalidCastException.
Value FluxOutputPort<>::GetValue(FluxNodeBase* node) const {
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
// The index takes the place of the name, so index 2 reads: 'Port @ index 2' not found on node.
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
