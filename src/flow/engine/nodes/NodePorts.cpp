/*
 * Builds the ports of one node from its record and holds them, with the chosen class, for the
 * objects that visits create. Ports start without handlers; the first object ties them, Check
 * validates the result, and from then on they count as bound.
 */
#include "flow/engine/nodes/NodePorts.h"

#include "engine/log/Console.h"
#include "flow/engine/nodes/NodeFactory.h"

namespace merivo {

NodePorts::NodePorts(const FlowNodeBase& record, const NodeClass& nodeClass, std::string_view factory)
    : record(record), nodeClass(nodeClass), factory(factory) {
    if (record.resourceId.empty()) throw ArgumentNullException("id");
    if (auto* node = dynamic_cast<const OutputFlowNode*>(&record))
        for (auto& output : node->outputs) outputs.push_back(FluxOutputPort<>::Create(*output));
    if (auto* node = dynamic_cast<const IoFlowNode*>(&record))
        for (auto& input : node->inputs) inputs.push_back(FluxInputPort<>::Create(*input));
    if (auto* node = dynamic_cast<const ExecutionFlowNode*>(&record)) {
        for (auto& entry : node->entries) entries.emplace_back(*entry);
        for (auto& exit : node->exits) exits.emplace_back(*exit);
    }
    // A setter has one input outside any list, which becomes the port that its node reads with
    // Inputs().front(). A setter without input has been given an empty NodeClass and ends here.
    if (auto* node = dynamic_cast<const IVariableSetterNode*>(&record)) {
        if (!node->input) throw FluxException("Node '" + record.resourceId + "' sets a variable, but has no input.");
        inputs.push_back(FluxInputPort<>::Create(*node->input));
    }
}

void NodePorts::Validate(const FluxElement& node) const {
    for (auto& output : outputs)
        if (!output->HasHandler()) throw MissingPortHandlerException(node, *output);
    for (auto& input : inputs)
        if (!input->HasHandler()) throw MissingPortHandlerException(node, *input);
}

// The flag is set last: if validation throws, the ports stay unbound. Once it is set, a differing
// handler in Bind makes every later object tie its own.
void NodePorts::Check(const FluxNodeBase& node) {
    FluxNodeBase::Validate(node);
    areBound = true;
}

void NodePorts::FindTarget(FlowDataResolver& resolver) { target = resolver.TargetFrom(Id()); }

void NodePorts::TellCreation() const {
    if (!nodeClass.create) NodeFactory::Find(record); // which throws: nobody makes such a node
    TellConstruction();
}

void NodePorts::TellConstruction() const {
    if (factory.empty()) return; // events are listened for without one
    Console::Log(std::string(factory) + ".Construct(" + record.type + ")");
}

std::string NodePorts::ToText() const {
    // Classes made by a constructor function have no type, so the record's type stands in, as in
    // "Wait (n1)".
    return (nodeClass.type ? ReflectionUtility::GetReadableName(*nodeClass.type) : record.type) + " (" + Id() + ")";
}

}
