#include "flow/engine/nodes/EventNodes.h"

#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"

namespace merivo {

void EventFluxNode::Activate(FluxContext& context) {
    ResolveOutputs(context);
    const FluxTarget& target = GetPorts().Target(context.Resolver());
    if (target.kind == FluxTarget::Nowhere) throw InvalidOperationException("No link leads on from " + ToText() + ".");
    context.Continue(target);
}

TickEventNode::TickEventNode(NodePorts& ports) : EventFluxNode(ports) {
    RegisterOutputHandler("Delta Seconds", &TickEventNode::GetDeltaTime);
}
float TickEventNode::GetDeltaTime() const { return Clock::DeltaTime(); }

// Events with names

FlowEvent::FlowEvent(std::string name, std::vector<FlowParam<>> params)
    : name(std::move(name)), params(std::move(params)) {
    if (this->name.empty()) throw ArgumentException("Event-name cannot be null or empty", "name");
}

void FlowEvent::Add(FlowParam<> param) {
    for (auto& known : params)
        if (known.Name() == param.Name())
            throw ArgumentException("Parameter '" + param.Name() + "' already set.", "name");
    params.push_back(std::move(param));
}

bool EventListenerNode::ListensFor(const EventFlowNode& record) {
    return record.type != "StartEvent" && record.type != "LoadEvent" && record.type != "TickEvent";
}

EventListenerNode::EventListenerNode(NodePorts& ports, const std::vector<FlowParam<>>& eventParameters)
    : EventFluxNode(ports) {
    for (auto& output : Outputs()) {
        RegisterOutputHandler(static_cast<int>(values.size()),
                              [i = values.size()](const EventListenerNode& node) { return node.values[i]; });
        values.push_back(Find(*output, eventParameters).GetValue());
    }
    for (auto& param : eventParameters)
        if (std::ranges::none_of(Outputs(), [&](auto& output) { return output->Name() == param.Name(); }))
            Console::Warning("Discarded event parameter: " + param.ToText());
}

const FlowParam<>& EventListenerNode::Find(const FluxOutputPort<>& output,
                                           const std::vector<FlowParam<>>& eventParameters) const {
    const FlowParam<>* found = nullptr;
    for (auto& param : eventParameters) {
        if (param.Name() != output.Name()) continue;
        if (found) throw InvalidOperationException("Several event-parameters for output: " + output.ToText());
        found = &param;
    }
    if (!found)
        throw InvalidOperationException("Missing event-parameter for output: " +
                                        (output.Name().empty() ? "" : output.Name() + " ") + "[" + output.Id() + "]");
    if (std::ranges::count(Outputs(), output.Name(), &FluxPort::Name) > 1)
        throw InvalidOperationException(ToText() + " has more than one output '" + output.Name() + "'.");
    if (&found->Type().type != &output.Type().type)
        throw ArgumentException(
            "Tried to assign incompatible handler Func<" + found->Type().Name() + "> to output-port " + output.ToText(),
            "outputHandler");
    return *found;
}

RaiseEventNode::RaiseEventNode(NodePorts& ports) : ExecutionFluxNode(ports) {
    if (ports.AreBound()) return;
    RegisterInputHandler("Name", &RaiseEventNode::SetEventName);
    auto& inputs = Inputs();
    for (size_t i = 0; i < inputs.size(); i++) {
        auto isSame = [&](auto& each) {
            return each->Name() == inputs[i]->Name() && &each->Type().type == &inputs[i]->Type().type;
        };
        // Of two with the same name and type the second can't be told from the first, and is reported.
        if (inputs[i]->HasHandler() || &*std::ranges::find_if(inputs, isSame) != &inputs[i]) continue;
        RegisterInputHandler(static_cast<int>(i), [i](RaiseEventNode& node, const Value& value) {
            auto& input = *node.Inputs()[i];
            node.eventParameters.emplace_back(input.Name(), input.Type(), value);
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
