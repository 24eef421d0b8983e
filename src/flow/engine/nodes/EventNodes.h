#pragma once

#include "flow/engine/nodes/FluxNodes.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

/// Where a run begins. Its one link for runs starts at the node itself.
class EventFluxNode : public OutputFluxNode {
    TYPE(EventFluxNode, OutputFluxNode)
public:
    using Factory = FluxNodeFactory<EventFlowNode, EventFluxNode>;
    using OutputFluxNode::OutputFluxNode;
    void Activate(FluxContext& context) override;
};

/// Runs in every frame.
class TickEventNode : public EventFluxNode {
    TYPE(TickEventNode, EventFluxNode)
public:
    explicit TickEventNode(NodePorts& ports);
    float GetDeltaTime() const;
};

/// A value with the name that an event gives it: `FlowParam("Score", 5)`. `FlowParam<>` can hold any type.
template <class T = void>
class FlowParam;

template <>
class FlowParam<void> {
public:
    FlowParam(std::string name, const FluxType& type, Value value)
        : name(std::move(name)), type(&type), value(std::move(value)) {}

    const std::string& Name() const { return name; }
    const FluxType& Type() const { return *type; }
    const Value& GetValue() const { return value; }
    template <class T>
    T GetValue() const {
        return FluxValue<T>::Read(value);
    }
    /// Calls `typeReceiver.template ReceiveType<T>()` with the type of the value.
    template <class TypeReceiver>
    void InvokeWithTypeParameter(TypeReceiver&& typeReceiver) const {
        type->InvokeWithTypeParameter(typeReceiver);
    }
    /// "Score (int)"
    std::string ToText() const { return name + " (" + type->Name() + ")"; }

private:
    std::string name;
    const FluxType* type;
    Value value;
};

/// Has nothing of its own: it can be kept as a `FlowParam<>`.
template <class T>
class FlowParam : public FlowParam<> {
public:
    FlowParam(std::string name, const T& value)
        : FlowParam<>(std::move(name), FluxTypes::Of<T>(), ToFluxValue(value)) {}
    T GetValue() const { return FlowParam<>::GetValue<T>(); }
};
FlowParam(std::string, const char*) -> FlowParam<std::string>;

/// Something that flows tell each other, and that other parts of the app can tell them.
class FlowEvent : public EventMessage {
    TYPE(FlowEvent, EventMessage)
public:
    explicit FlowEvent(std::string name, std::vector<FlowParam<>> params = {});
    template <class T, class... More>
    FlowEvent(std::string name, FlowParam<T> first, FlowParam<More>... more)
        : FlowEvent(std::move(name), std::vector<FlowParam<>>{std::move(first), std::move(more)...}) {}

    const std::string& Name() const { return name; }
    const std::vector<FlowParam<>>& Params() const { return params; }
    /// `New<FlowEvent>("Hit")->WithParam("Score", 5)`
    template <class T>
    Ref<FlowEvent> WithParam(std::string paramName, const T& value) {
        Add(FlowParam(std::move(paramName), value));
        return this;
    }
    /// A flow has heard it.
    bool IsUsed() const { return isUsed; }
    void SetIsUsed(bool value) { isUsed = value; }
    void Use() { SetIsUsed(true); }
    bool RequiresSubscribers() const override { return true; }

private:
    void Add(FlowParam<> param);
    std::string name;
    std::vector<FlowParam<>> params;
    bool isUsed = false;
};

/// Begins a run with the values that came with an event.
class EventListenerNode : public EventFluxNode {
    TYPE(EventListenerNode, EventFluxNode)
public:
    /// Throws when an output finds no value of its name and type.
    EventListenerNode(NodePorts& ports, const std::vector<FlowParam<>>& eventParameters);
    /// Whether the event comes from somewhere else than the flow's own start and frames.
    static bool ListensFor(const EventFlowNode& record);

private:
    const FlowParam<>& Find(const FluxOutputPort<>& output, const std::vector<FlowParam<>>& eventParameters) const;
    std::vector<Value> values;
};

/// Raises an event, with all that its inputs have got but the name.
class RaiseEventNode : public ExecutionFluxNode {
    TYPE(RaiseEventNode, ExecutionFluxNode)
public:
    explicit RaiseEventNode(NodePorts& ports);
    void SetEventName(const std::string& name) { eventName = name; }

private:
    void BeginExecute() override;
    std::string eventName;
    std::vector<FlowParam<>> eventParameters;
};

/// A flow has reached its end. Whoever started it answers by aborting it.
class FlowFinishedEvent : public EventMessage {
    TYPE(FlowFinishedEvent, EventMessage)
};

class EndOfFlowNode : public ExecutionFluxNode {
    TYPE(EndOfFlowNode, ExecutionFluxNode)
public:
    using ExecutionFluxNode::ExecutionFluxNode;

private:
    void BeginExecute() override;
};

}
