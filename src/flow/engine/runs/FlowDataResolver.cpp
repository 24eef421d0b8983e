/*
 * Indexes one flow or macro in the constructor and answers from that index what a run asks about
 * its graph. Elements lie in a map by id, each with its place in the table of values, and the
 * links in two lists sorted by target and by source id, so that a question about links is a binary
 * search. TargetOf and SourceOf turn a link into a description that FluxContext acts on. They rely
 * on PortsOf, which builds what runs a node when it is first needed and keeps it.
 */
#include "flow/engine/runs/FlowDataResolver.h"

#include "engine/log/Console.h"
#include "flow/engine/nodes/EventNodes.h"
#include "flow/engine/nodes/NodeFactory.h"

namespace merivo {

namespace {

using Key = std::string FlowLink::*;

// Matches searches by halving, so a list must be sorted by the same key that it is searched by.
// The sort is stable: links with the same id keep the order of the document.
void SortBy(Key key, std::vector<FlowLink*>& links) {
    std::ranges::stable_sort(links, {}, [key](FlowLink* link) -> const std::string& { return link->*key; });
}

std::span<FlowLink* const> Matches(Key key, const std::vector<FlowLink*>& links, std::string_view id) {
    auto found =
        std::ranges::equal_range(links, id, {}, [key](FlowLink* link) { return std::string_view(link->*key); });
    return {found.begin(), found.end()};
}

std::vector<FlowLink*> OfType(FlowLinkType type, std::span<FlowLink* const> links) {
    std::vector<FlowLink*> found;
    for (auto* link : links)
        if (link->type == type) found.push_back(link);
    return found;
}

FlowLink* Single(const std::vector<FlowLink*>& links, std::string_view id) {
    if (links.size() > 1) throw InvalidOperationException("More than one link belongs to '" + std::string(id) + "'.");
    return links.empty() ? nullptr : links.front();
}

/// Whether the outputs of a node are there since a run has passed it.
bool GivesWhenPassed(const FlowNodeBase* node) {
    // No run comes into a node without entries, so its outputs have to be computed when somebody
    // asks for them.
    if (auto* execution = dynamic_cast<const ExecutionFlowNode*>(node)) return !execution->entries.empty();
    if (auto* macro = dynamic_cast<const MacroTemplateFlowNode*>(node)) return !macro->entries.empty();
    return dynamic_cast<const EventFlowNode*>(node);
}

}

Ref<FlowDataResolver> FlowDataResolver::Of(IFlowContainer& container) {
    // A resolver from before the last Forget is replaced here. Runs that hold the old one keep it
    // and go on with what it has built.
    if (!container.resolver.Get() || container.resolver->ownGeneration != generation)
        container.resolver = New<FlowDataResolver>(container);
    return container.resolver;
}

FlowDataResolver::FlowDataResolver(IFlowContainer& container) : container(container) {
    const auto all = container.Element().GetNestedElements();
    elements.reserve(all.size());
    for (auto* element : all) {
        if (element->resourceId.empty())
            throw ArgumentNullException("key", "An element of flow '" + container.name + "' has no resource_id.");
        bool givesValue = dynamic_cast<FlowIoPortBase*>(element) || dynamic_cast<IVariableSetterNode*>(element);
        // The keys are views of the elements' own ids, so an id must not change and an element
        // must not go while this index is in use. Only what gives a value takes a place: a port
        // for values, a plain node and a variable setter in a row get 0, -1 and 1.
        if (!elements.emplace(element->resourceId, Entry{element, givesValue ? placeCount++ : -1}).second)
            throw ArgumentException("Two elements of flow '" + container.name + "' have the resource_id '" +
                                    element->resourceId + "'.");
    }
    for (auto& link : container.links) byTarget.push_back(link.Get());
    bySource = byTarget;
    SortBy(&FlowLink::toId, byTarget);
    SortBy(&FlowLink::fromId, bySource);
}

EventFlowNode* FlowDataResolver::TryGetEventNode(std::string_view eventName) const {
    for (auto& node : container.nodes)
        if (auto* event = As<EventFlowNode>(node.Get()); event && event->type == eventName) return event;
    return nullptr;
}

// Gives -1 for an unknown id as well; FluxContext keeps such values by name.
int FlowDataResolver::PlaceOf(std::string_view id) const {
    auto found = elements.find(id);
    return found != elements.end() ? found->second.place : -1;
}

// Links

std::vector<FlowLink*> FlowDataResolver::GetLinksTo(std::string_view id) const {
    auto links = Matches(&FlowLink::toId, byTarget, id);
    return {links.begin(), links.end()};
}
std::vector<FlowLink*> FlowDataResolver::GetLinksFrom(std::string_view id) const {
    auto links = Matches(&FlowLink::fromId, bySource, id);
    return {links.begin(), links.end()};
}
std::vector<FlowLink*> FlowDataResolver::GetLinksTo(const FlowInput& input) const {
    return OfType(FlowLinkType::Port, Matches(&FlowLink::toId, byTarget, input.resourceId));
}
std::vector<FlowLink*> FlowDataResolver::GetLinksFrom(const FlowOutput& output) const {
    return OfType(FlowLinkType::Port, Matches(&FlowLink::fromId, bySource, output.resourceId));
}
std::vector<FlowLink*> FlowDataResolver::GetExitLinks(std::string_view exitId) const {
    return OfType(FlowLinkType::Execution, Matches(&FlowLink::fromId, bySource, exitId));
}

// Counts links of every type: an id with one link for values and one for runs throws here, while
// GetPortLinkTo finds its one.
FlowLink* FlowDataResolver::GetLinkTo(std::string_view id) const { return Single(GetLinksTo(id), id); }
FlowLink* FlowDataResolver::GetLinkFrom(const FlowExecPort& exitPort) const {
    return Single(GetExitLinks(exitPort.resourceId), exitPort.resourceId);
}
FlowLink* FlowDataResolver::GetPortLinkTo(std::string_view id) const {
    auto links = OfType(FlowLinkType::Port, Matches(&FlowLink::toId, byTarget, id));
    // Written before Single throws, so that it is in the console whoever catches the exception. No
    // link at all is ordinary and gives null without a message.
    if (links.size() > 1)
        Console::Error("Failed to get portlink with id " + std::string(id) + " (none or several matches)");
    return Single(links, id);
}

// For those who run it

NodePorts& FlowDataResolver::PortsOf(const FlowNodeBase& record) {
    // The slot stays empty when the construction throws, and the next call tries again. The ports
    // lie behind a pointer, so references to them outlast the growth of the map, but not LetGo.
    auto& ports = nodes[&record];
    if (ports) return *ports;
    auto* event = dynamic_cast<const EventFlowNode*>(&record);
    // No run comes to these: they begin with the values of an event.
    if (event && EventListenerNode::ListensFor(*event)) ports = std::make_unique<NodePorts>(record, NodeClass());
    else ports = NodeFactory::Find(record).Construct(record)->TakePorts();
    for (auto& output : ports->Outputs()) output->place = PlaceOf(output->Id());
    return *ports;
}

FluxSource FlowDataResolver::SourceOf(const FluxInputPort<>& input) {
    FluxSource source;
    const FlowLink* link = GetPortLinkTo(input.Id());
    if (!link) {
        source.kind = FluxSource::Default;
        source.isPlain = true;
        return source;
    }
    source = SourceOf(link->fromId, input.Type());
    source.link = link;
    // The types must be the very same; nothing is converted. A source whose type is left open,
    // such as a variable, passes unchecked here.
    if (source.type && &source.type->type != &input.Type().type)
        throw InvalidCastException(input.ToText() + " can't take the " + source.type->Name() + " of '" + link->fromId +
                                   "'.");
    return source;
}

FluxSource FlowDataResolver::SourceOf(std::string_view sourceId, const FluxType& type) {
    FluxSource source;
    source.element = TryResolve(sourceId);
    if (!source.element) {
        source.kind = FluxSource::Missing;
        return source;
    }
    source.kind = FluxSource::Stored;
    source.place = PlaceOf(sourceId);
    // The outputs of the macro in which the link lies are no source in there.
    if (auto* output = dynamic_cast<const FlowOutput*>(source.element);
        output && output->Owner() && output->Owner() != &container.Element()) {
        source.isPlain = true;
        source.node = &PortsOf(*output->Owner());
        if (!GivesWhenPassed(output->Owner())) source.kind = FluxSource::Computed;
        source.type = FluxTypes::TryFind(output->type, output->IsCollection());
    } else if (auto* getter = dynamic_cast<const FlowVariableGetterNode*>(source.element)) {
        source.kind = FluxSource::Variable;
        auto& variables = container.variables;
        auto fits = [&](const Ref<FlowVariable>& variable) {
            auto* held = FluxTypes::TryFind(variable->type, variable->IsCollection());
            return variable->resourceId == getter->variableId && held && &held->type == &type.type;
        };
        // Both the id and the type must fit. With the variables a, b and c, a getter for b gets
        // place 1; when none fits, the place is 3, one past the last.
        source.place = static_cast<int>(std::ranges::find_if(variables, fits) - variables.begin());
    } else if (dynamic_cast<const GameVariableGetterNode*>(source.element)) {
        source.kind = FluxSource::GameVariable;
    } else {
        // Anything else is read from its stored place, and FluxContext warns at each such read. A
        // setter has the type of its input.
        source.isUnusual = true;
        const FlowElement* element = source.element;
        if (auto* setter = dynamic_cast<const IVariableSetterNode*>(element)) element = setter->input.Get();
        if (auto* port = dynamic_cast<const FlowIoPortBase*>(element))
            source.type = FluxTypes::TryFind(port->type, port->IsCollection());
    }
    return source;
}

static bool Holds(const auto& ports, const FlowExecPort& port) {
    return std::ranges::any_of(ports, [&](auto& each) { return each.Get() == &port; });
}

FluxTarget FlowDataResolver::TargetFrom(std::string_view exitId) {
    return TargetOf(Single(GetExitLinks(exitId), exitId));
}

FluxTarget FlowDataResolver::TargetOf(const FlowLink* link) {
    FluxTarget target;
    if (!link) {
        target.kind = FluxTarget::Nowhere;
        return target;
    }
    // Stays so unless a branch below finds something better. A broken link doesn't throw here: its
    // problem is told when a run gets there, so the rest of the flow can still run.
    target.kind = FluxTarget::Broken;
    FlowElement* element = TryResolve(link->toId);
    if (!element) {
        target.problem = "Failed to resolve exit destination or unknown destination type: " + link->toId;
    } else if (auto* node = dynamic_cast<FlowNodeBase*>(element); node && node == &container.Element()) {
        // A macro template is a node too, so the container is told apart before the nodes that lie
        // inside it.
        target.kind = FluxTarget::Itself;
        target.problem = node->ToText();
    } else if (node) {
        target.kind = dynamic_cast<ExecutionFlowNode*>(node) && node->type == "EndOfFlow" ? FluxTarget::EndOfFlow
                                                                                          : FluxTarget::Node;
        target.node = &PortsOf(*node);
        if (target.node->Class().onlyComputes) {
            target.kind = FluxTarget::Broken;
            target.problem = "A run can't go to " + target.node->ToText() + ": it only computes values.";
        }
    } else if (auto* port = dynamic_cast<FlowExecPort*>(element)) {
        target.port = port;
        auto* graph = dynamic_cast<FlowMacroTemplate*>(&container.Element());
        // In a template only its exits count as its own. Elsewhere the owner of the port decides.
        bool isOwn = graph ? Holds(graph->exits, *port) : port->Owner() == &container.Element();
        if (isOwn) {
            target.kind = FluxTarget::OwnExit;
        } else if (!port->Owner()) {
            target.kind = FluxTarget::Ownerless;
            target.problem = "Port has null owner: " + port->ToText();
        } else {
            target.kind = FluxTarget::Node;
            // A link to the port of a node leads to that node; the port goes along so that Visit
            // can select the entry.
            target.node = &PortsOf(*port->Owner());
        }
    } else {
        target.problem = "Unknown type of next element: " + element->GetType().Name();
    }
    return target;
}

}
