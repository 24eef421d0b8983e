#include "flow/engine/nodes/EventNodes.h"

#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"

namespace merivo {

void EventFluxNode::Activate(FluxContext& context) {
    ResolveOutputs(context);
    const FluxTarget& target = GetPorts().TargetOf(GetPorts().Exits().front());
    if (target.kind == FluxTarget::Nowhere) throw InvalidOperationException("No link leads on from " + ToText() + ".");
    context.Continue(target);
}

void TickEventNode::Ports(NodePorts& ports) { ports.Output("Delta Seconds", &TickEventNode::GetDeltaTime); }
float TickEventNode::GetDeltaTime() const { return Clock::DeltaTime(); }

// Events with names

FlowEvent::FlowEvent(std::string name, std::vector<FlowParam> params)
    : name(std::move(name)), params(std::move(params)) {
    if (this->name.empty()) throw ArgumentException("Event-name cannot be null or empty", "name");
}

void FlowEvent::Add(FlowParam param) {
    for (auto& known : params)
        if (known.name == param.name) throw ArgumentException("Parameter '" + param.name + "' already set.", "name");
    params.push_back(std::move(param));
}

bool EventListenerNode::ListensFor(const EventFlowNode& record) {
    return record.type != "StartEvent" && record.type != "LoadEvent" && record.type != "TickEvent";
}

void EventListenerNode::Ports(NodePorts& ports) {
    for (int i = 0; i < static_cast<int>(ports.Outputs().size()); i++)
        ports.Output(i, [i](EventListenerNode& node) {
            // A link can lead here as well, without any event.
            if (node.values.empty()) throw InvalidOperationException("Only an event can begin at " + node.ToText());
            return node.values[static_cast<size_t>(i)];
        });
}

void EventListenerNode::Take(const std::vector<FlowParam>& params) {
    auto textOf = [](const FluxOutputPort& output) { // as in the document
        return (output.name.empty() ? "" : std::string(output.name) + " ") + "[" + std::string(output.id) + "]";
    };
    std::vector<bool> isTaken(params.size());
    for (auto& output : GetPorts().Outputs()) {
        const FlowParam* found = nullptr;
        for (size_t i = 0; i < params.size(); i++) {
            if (params[i].name != output.name) continue;
            if (found) throw InvalidOperationException("Several event-parameters for output: " + output.ToText());
            found = &params[i];
            isTaken[i] = true;
        }
        if (!found) throw InvalidOperationException("Missing event-parameter for output: " + textOf(output));
        if (std::ranges::count(GetPorts().Outputs(), output.name, &FluxOutputPort::name) > 1)
            throw InvalidOperationException(ToText() + " has more than one output '" + found->name + "'.");
        if (&found->type->type != &output.type->type)
            throw ArgumentException(
                "Tried to assign incompatible handler " + found->type->Name() + " to output-port " + output.ToText(),
                "outputHandler");
        values.push_back(found->value);
    }
    for (size_t i = 0; i < params.size(); i++)
        if (!isTaken[i])
            Console::Warning("Discarded event parameter: " + params[i].name + " (" + params[i].type->Name() + ")");
}

void RaiseEventNode::Ports(NodePorts& ports) {
    ports.Input("Name", &RaiseEventNode::eventName);
    auto& inputs = ports.Inputs();
    for (int i = 0; i < static_cast<int>(inputs.size()); i++) {
        const FluxInputPort& input = inputs[static_cast<size_t>(i)];
        auto isSame = [&](auto& each) { return each.name == input.name && &each.type->type == &input.type->type; };
        // Of two with the same name and type the second can't be told from the first, and is reported.
        if (input.handler || &*std::ranges::find_if(inputs, isSame) != &input) continue;
        ports.Input(i, [i](RaiseEventNode& node, const Value& value) {
            auto& input = node.GetPorts().Inputs()[static_cast<size_t>(i)];
            node.eventParameters.push_back({std::string(input.name), input.type, value});
        });
    }
}

void RaiseEventNode::BeginExecute() {
    EventBus::Publish(New<FlowEvent>(eventName, std::move(eventParameters)));
    EndExecute();
}

// The end

void EndOfFlowNode::BeginExecute() {
    EventBus::Publish(New<FlowFinishedEvent>());
    EndExecute();
}

}
