/*
 * Lets a node run a whole graph of its own, either one written in its record or a template that
 * flows share. Visits of a node have the MacroGraph in common, while each has its own inner
 * context and results. Input handlers write into the inner context, CollectOutputs pulls what
 * inner links bring, and output getters hand that to the outer flow. Macros without entries do
 * this in one go; the others start an inner run in BeginExecute and finish in SelectExit. A
 * template graph of an earlier generation is built again by the next visit.
 */
#include "flow/engine/nodes/MacroNodes.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/engine/runs/FluxSwitches.h"

namespace merivo {

namespace {

struct KnownTemplates : std::unordered_map<std::string, Ref<FlowMacroTemplate>> {
    // Resolvers that were made let go before the map drops its templates. Load swaps with a plain
    // map, so the templates it replaces don't pass through here; graphs may still keep them.
    ~KnownTemplates() {
        for (auto& [id, known] : *this)
            if (known->resolver.Get()) known->resolver->LetGo();
    }
};
PerRun<KnownTemplates> templates;

}

void Templates::Load(const std::string& macrosJson) {
    auto records = JsonConverter::Deserialize<std::vector<Ref<FlowMacroTemplate>>>(macrosJson);
    if (!records) throw JsonException("The macro templates are missing.");
    // Gathered apart from the known templates, so that a throw on a later record leaves those as
    // they were.
    std::unordered_map<std::string, Ref<FlowMacroTemplate>> read;
    for (auto& record : *records) {
        if (!record) throw JsonException("The list of macro templates holds null in place of a template.");
        if (record->resourceId.empty()) throw ArgumentNullException("key", "A macro template has no resource_id.");
        if (!read.emplace(record->resourceId, record).second)
            throw ArgumentException("Two macro templates have the resource_id '" + record->resourceId + "'.");
    }
    // From here on read holds the old templates until the function ends, so they are still there
    // during Forget, and whoever looks one up after it finds the new ones.
    templates->swap(read);
    FlowDataResolver::Forget();
}

void Templates::TellUse(const std::string& resourceId) { Console::Log("Get template with resource id " + resourceId); }

static Ref<FlowMacroTemplate> FindTemplate(const std::string& resourceId) {
    auto found = templates->find(resourceId);
    if (found == templates->end()) throw KeyNotFoundException("There is no macro template '" + resourceId + "'.");
    return found->second;
}

Ref<FlowMacroTemplate> Templates::Get(const std::string& resourceId) {
    // Told before the lookup, so the log names the id even when no template has it.
    TellUse(resourceId);
    return FindTemplate(resourceId);
}

// The inside

MacroGraph::MacroGraph(IFlowContainer& container, Ref<FlowElement> kept)
    : kept(std::move(kept)), container(container), resolver(FlowDataResolver::Of(container)) {}

// Visits share the resolver but not the variables: each context begins with a new set made from
// those of the container. The run may be null, as InnerContext passes it; OpenInside sets it
// later.
Ref<FluxContext> MacroFluxNode::MakeInside(Ref<FluxRun> run) const {
    return New<FluxContext>(nullptr, New<FluxVariables>(graph->container.variables), graph->resolver, std::move(run));
}

const Ref<FluxContext>& MacroFluxNode::InnerContext() {
    if (!innerContext.Get()) innerContext = MakeInside(nullptr);
    return innerContext;
}

static std::string Brackets(std::string_view id) { return " [" + std::string(id) + "]"; }

Ref<MacroGraph> MacroFluxNode::MakeGraph(NodePorts& ports) {
    // The document is only read, but the container also keeps its index.
    auto& macro = const_cast<MacroFlowNode&>(ports.Record<MacroFlowNode>());
    // Nothing is handed over to be kept, as the graph lies in the node's own record. Inputs,
    // outputs and exits follow the order of the record, because handlers and SelectExit find
    // counterparts by index.
    auto graph = New<MacroGraph>(macro);
    for (auto& input : macro.inputs) graph->inputs.push_back(graph->resolver->PlaceOf(input->resourceId));
    for (auto& output : macro.outputs) graph->outputs.emplace_back(*output);
    // A view of the id, not a copy: the string in the record must neither change nor go while the
    // graph lives.
    for (auto& exit : macro.exits) graph->exits.push_back(exit->resourceId);
    return graph;
}

std::vector<FlowLink*> MacroFluxNode::LinksFrom(const FlowDataResolver& resolver, const FlowExecPort& entry) {
    return resolver.GetExitLinks(entry.resourceId);
}

void MacroFluxNode::TellInputs() { Console::Log("MacroFluxNode.ResolveInputs"); }
void MacroFluxNode::TellOutputs() { Console::Warning("MacroFluxNode.ResolveOutputs"); }
std::string MacroFluxNode::InputText(NodePorts& ports, size_t index) { return Brackets(ports.Inputs()[index]->Id()); }
std::string MacroFluxNode::OutputText(NodePorts& ports, size_t index) {
    auto& graph = static_cast<MacroGraph&>(*ports.shared);
    auto* link = graph.resolver->GetPortLinkTo(graph.outputs[index].Id());
    return "ForwardOutputToOuterContext" + Brackets(link ? link->fromId : "") + " ->" +
           Brackets(ports.Outputs()[index]->Id());
}

/// The template's port that one of the node stands for.
template <class Port>
static const Port& Target(const std::vector<Ref<Port>>& ports, const std::string& targetId, const std::string& id) {
    const Port* found = nullptr;
    for (auto& port : ports) {
        if (port->resourceId != targetId) continue;
        // The loop goes on after a match just to notice this; stopping at the first would silently
        // pick one of several.
        if (found) throw InvalidOperationException("Port '" + id + "' stands for several ports of its template.");
        found = port.Get();
    }
    if (!found) throw InvalidOperationException("Port '" + id + "' stands for no port of its template.");
    return *found;
}

/// The document only says which port it stands for.
static void Complete(FlowIoPortBase& port, const FlowIoPortBase& target) {
    // Written into the flow's own record, and before Create, which picks the port's type from it.
    // The resourceId is left alone, so the port keeps its own id.
    port.name = target.name;
    port.type = target.type;
    port.collectionType = target.collectionType;
}

static Ref<MacroGraph> MakeTemplateGraph(NodePorts& ports, const MacroTemplateFlowNode& node) {
    auto known = FindTemplate(node.templateId);
    // The second argument keeps the template alive even after Load has replaced it, since the
    // ports in outputs point to its records.
    auto graph = New<MacroGraph>(*known, known);
    // A run can have made them for a template that was replaced since.
    ports.Inputs().clear();
    ports.Outputs().clear();
    for (auto& input : node.inputs) {
        auto& target = Target(known->inputs, input->targetId, input->resourceId);
        Complete(*input, target);
        ports.Inputs().push_back(FluxInputPort<>::Create(*input));
        graph->inputs.push_back(graph->resolver->PlaceOf(target.resourceId));
    }
    for (auto& output : node.outputs) {
        auto& target = Target(known->outputs, output->targetId, output->resourceId);
        Complete(*output, target);
        ports.Outputs().push_back(FluxOutputPort<>::Create(*output));
        // An output of the macro is an input as seen from inside, where CollectOutputs pulls it.
        // So this port is made from the template's record, and the one above from the node's.
        graph->outputs.emplace_back(target);
    }
    for (auto& exit : node.exits) graph->exits.push_back(exit->targetId);
    if (ports.shared) return graph; // those who are inside know how they came in
    // Reached only while ports.shared is null. Exits keep the order of graph->exits, whose index
    // SelectExit passes on.
    for (auto& entry : node.entries) ports.Entries().emplace_back(*entry);
    for (auto& exit : node.exits) ports.Exits().emplace_back(*exit);
    return graph;
}

// A graph made at generation 3 is outdated once the resolvers are at 4. Where there is no graph
// yet, nothing is outdated.
bool MacroTemplateFluxNode::IsOutdated(const NodePorts& ports) {
    auto* graph = static_cast<const MacroGraph*>(ports.shared.Get());
    return graph && graph->generation != FlowDataResolver::Generation();
}

Ref<MacroGraph> MacroTemplateFluxNode::MakeGraph(NodePorts& ports) {
    auto& node = ports.Record<MacroTemplateFlowNode>();
    try {
        return MakeTemplateGraph(ports, node);
    } catch (...) {
        Templates::TellUse(node.templateId); // no run will get to tell it
        throw;
    }
}

std::vector<FlowLink*> MacroTemplateFluxNode::LinksFrom(const FlowDataResolver& resolver, const FlowExecPort& entry) {
    // An entry of the node has an id of its own, so the links are found by the template's entry it
    // stands for. The cast needs an entry of a template node, which SelectEntry ensures.
    return resolver.GetLinksFrom(static_cast<const TemplateExecPort&>(entry).targetId);
}

void MacroTemplateFluxNode::TellUse(const FluxContext& context, const NodePorts& ports) {
    // The key holds the id of the node, so two nodes with the same template get a line each.
    if (context.Run()->IsNews("template of " + ports.Id()))
        Templates::TellUse(ports.Record<MacroTemplateFlowNode>().templateId);
}
std::string MacroTemplateFluxNode::InputText(NodePorts& ports, size_t index) {
    return Brackets(ports.Inputs()[index]->Id()) + " ->" +
           Brackets(ports.Record<MacroTemplateFlowNode>().inputs[index]->targetId);
}
std::string MacroTemplateFluxNode::OutputText(NodePorts& ports, size_t index) {
    return "ForwardToOuterContext" + Brackets(ports.Record<MacroTemplateFlowNode>().outputs[index]->targetId) + " ->" +
           Brackets(ports.Outputs()[index]->Id());
}

template <class Base, class Macro>
MacroNodeOf<Base, Macro>::MacroNodeOf(NodePorts& ports) : Base(ports) {
    // Has to come before the test below, or the old graph would stay in use. Ports serve all
    // visits, so handlers are set only while unbound, capture nothing but the index and get the
    // node of the visit handed in.
    if (Macro::IsOutdated(ports)) ports.Unbind();
    if (!ports.AreBound()) ports.shared = Macro::MakeGraph(ports);
    // A reference of the visit's own: when a later visit replaces ports.shared, this one goes on
    // with the graph it began with.
    this->graph = static_cast<MacroGraph*>(ports.shared.Get());
    if (ports.AreBound()) return;
    for (size_t i = 0; i < ports.Inputs().size(); i++)
        ports.Inputs()[i]->SetHandler([i](MacroNodeOf& node, const Value& value) {
            if (FluxSwitches::Verbose())
                Console::Log("ForwardInputToInnerContext" + Macro::InputText(node.GetPorts(), i) + " ~ (" +
                             value.ToText() + ")");
            // OpenInside must have run by now, since it sees to it that there is an inner context.
            node.innerContext->PlaceFor(node.graph->inputs[i]) = value;
        });
    for (size_t i = 0; i < ports.Outputs().size(); i++)
        ports.Outputs()[i]->SetHandler([i](MacroNodeOf& node) { return node.results.at(i); });
}

template <class Base, class Macro>
void MacroNodeOf<Base, Macro>::OpenInside(FluxContext& context) {
    Macro::TellUse(context, this->GetPorts());
    this->outerContext = &context;
    // The context is already there when somebody asked InnerContext for it earlier. It keeps its
    // variables and just gets the run.
    if (this->innerContext.Get()) this->innerContext->SetRun(context.Run());
    else this->innerContext = this->MakeInside(context.Run());
}

template <class Base, class Macro>
void MacroNodeOf<Base, Macro>::CollectOutputs() {
    if (FluxSwitches::Verbose()) Macro::TellOutputs();
    // Filled anew so that results[i] belongs to outputs[i], the index that the getters use. When a
    // Pull throws, the node context is still open; IoMacroOf::Activate closes it then.
    results.clear();
    this->innerContext->OpenNodeContext(this);
    for (auto& output : this->graph->outputs) {
        results.push_back(this->innerContext->Pull(output));
        if (FluxSwitches::Verbose())
            Console::Log(Macro::OutputText(this->GetPorts(), results.size() - 1) + " ~ (" + results.back().ToText() +
                         ")");
    }
    this->innerContext->CloseNodeContext(this);
}

template <class Base, class Macro>
void MacroNodeOf<Base, Macro>::Free() {
    this->outerContext = nullptr;
    // Null when the inside was never opened. The inside may still keep this node as its owner
    // while the node keeps the inside, so that ring is cut here.
    if (this->innerContext.Get()) this->innerContext->LetGoOfOwner();
    Base::Free();
}

template <class Macro>
void IoMacroOf<Macro>::Activate(FluxContext& context) {
    // The order matters: input handlers write into the inner context, CollectOutputs computes from
    // what they wrote, and ResolveOutputs reads the results.
    this->OpenInside(context);
    if (FluxSwitches::Verbose()) Macro::TellInputs();
    this->ResolveInputs(context);
    try {
        this->CollectOutputs();
    } catch (...) {
        // No run ends in there. What has begun to compute would keep the context that keeps it.
        this->innerContext->CloseNodeContext(this);
        throw;
    }
    this->ResolveOutputs(context);
}

template <class Macro>
void ExecutionMacroOf<Macro>::SelectEntry(const FlowExecPort& port) {
    // Compares addresses, not ids: the port must be the very record that an entry of this node was
    // made from.
    if (std::ranges::none_of(this->Entries(), [&](auto& entry) { return &entry.Prototype() == &port; }))
        throw InvalidOperationException("Port not found on this node..?");
    ExecutionFluxNode::SelectEntry(port);
}

template <class Macro>
void ExecutionMacroOf<Macro>::Activate(FluxContext& context) {
    this->OpenInside(context);
    if (!this->SelectedEntry()) throw InvalidOperationException("MacroTemplateFluxNode must have selected entry");
    if (FluxSwitches::Verbose()) {
        Console::Log("Activating MacroTemplateFluxNode ~ " + this->GetPorts().Record().ToText() +
                     " ~ Selected Entry: " + this->SelectedEntry()->Prototype().ToText());
        Macro::TellInputs();
    }
    ExecutionFluxNode::Activate(context);
}

// Follows the single link from the selected entry to the first node inside. No link or several are
// errors, and so are targets that are broken, ownerless or an exit of the macro itself.
template <class Macro>
void ExecutionMacroOf<Macro>::BeginExecute() {
    const FlowExecPort& entry = this->SelectedEntry()->Prototype();
    FlowDataResolver& resolver = *this->graph->resolver;
    auto links = Macro::LinksFrom(resolver, entry);
    if (links.empty()) throw MacroTemplateException("Unable to resolve link for selected entry: " + entry.ToText());
    if (links.size() > 1) throw InvalidOperationException("More than one link leaves " + entry.ToText());
    FluxTarget target = resolver.TargetOf(links.front());
    if (target.kind == FluxTarget::Broken)
        throw MacroTemplateException("Unable to resolve first node from link " + links.front()->ToText());
    if (target.kind == FluxTarget::Ownerless) throw ArgumentNullException("firstExecNode");
    if (target.kind == FluxTarget::OwnExit) {
        if (std::is_same_v<Macro, MacroFluxNode>) throw InvalidOperationException("Port not found on this node..?");
        throw ArgumentOutOfRangeException("firstExecNode",
                                          "Node is not part of " + resolver.FlowData().Element().ToText());
    }
    // Comes before the run begins, so that the inside has its owner from the first step on.
    // SelectExit and Free take it away again.
    this->innerContext->SetOwner(this);
    this->innerContext->RunFrom(target, Bind<&ExecutionMacroOf::OnLeafReached>(this));
}

template <class Macro>
void ExecutionMacroOf<Macro>::SelectExit(const FlowExecPort& port) {
    Console::Warning(std::string(Macro::name) + ".SelectExit(" + port.ToText() + ")");
    auto& exits = this->graph->exits;
    // The list holds what each exit of the node stands for. With exits a and b, a port with the id
    // b is found at position 1, and the node leaves by its exit 1.
    auto found = std::ranges::find(exits, std::string_view(port.resourceId));
    if (found == exits.end() || !this->Context().Get())
        throw InvalidOperationException("Port not found on this node..?");
    // Two exits of a template node can name the same target, and then the position wouldn't tell
    // which of them is meant.
    if (std::ranges::count(exits, *found) > 1)
        throw InvalidOperationException("Several exits of " + this->ToText() + " stand for '" + port.resourceId + "'.");
    // Must come before the node is left, as the output getters read these results.
    this->CollectOutputs();
    Ref<FluxNodeBase> kept(this); // the inside won't
    this->innerContext->LetGoOfOwner();
    ExecutionFluxNode::SelectExit(static_cast<int>(found - exits.begin()));
    this->Leave();
}

template <class Macro>
void ExecutionMacroOf<Macro>::OnLeafReached() {
    throw MacroTemplateException("Execution reached a leaf node inside the template macro, this is not supported");
}

// The bodies of the members are in this source file, so other translation units link to these
// instances. Another Macro class needs lines of its own here.
template class IoMacroOf<MacroFluxNode>;
template class IoMacroOf<MacroTemplateFluxNode>;
template class ExecutionMacroOf<MacroFluxNode>;
template class ExecutionMacroOf<MacroTemplateFluxNode>;

void AddMacroNodes() {
    NodeFactory::GetFactory<MacroNodeFactory>().RegisterClass("Macro", [](const FlowNodeBase& record) {
        // Without entries no run can come in, so such a node only computes values. The casts rely
        // on each factory passing records of its own kind.
        return static_cast<const MacroFlowNode&>(record).entries.empty()
                   ? NodeFactory::ClassOf<IoMacroFluxNode>()
                   : NodeFactory::ClassOf<ExecutionMacroFluxNode>();
    });
    NodeFactory::GetFactory<TemplateMacroNodeFactory>().RegisterClass("MacroTemplate", [](const FlowNodeBase& record) {
        return static_cast<const MacroTemplateFlowNode&>(record).IsExecutionNode()
                   ? NodeFactory::ClassOf<ExecutionMacroTemplateFluxNode>()
                   : NodeFactory::ClassOf<IoMacroTemplateFluxNode>();
    });
}

}
