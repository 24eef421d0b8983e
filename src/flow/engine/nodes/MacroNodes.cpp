#include "flow/engine/nodes/MacroNodes.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/engine/runs/FluxSwitches.h"

namespace merivo {

namespace {

struct KnownTemplates : std::unordered_map<std::string, Ref<FlowMacroTemplate>> {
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
    std::unordered_map<std::string, Ref<FlowMacroTemplate>> read;
    for (auto& record : *records) {
        if (!record) throw JsonException("The list of macro templates holds null in place of a template.");
        if (record->resourceId.empty()) throw ArgumentNullException("key", "A macro template has no resource_id.");
        if (!read.emplace(record->resourceId, record).second)
            throw ArgumentException("Two macro templates have the resource_id '" + record->resourceId + "'.");
    }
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
    TellUse(resourceId);
    return FindTemplate(resourceId);
}

// The inside

MacroGraph::MacroGraph(IFlowContainer& container, Ref<FlowElement> kept)
    : kept(std::move(kept)), container(container), resolver(FlowDataResolver::Of(container)) {}

void MacroGraph::AddOutput(const FlowIoPortBase& output) {
    FluxInputPort port;
    port.id = output.resourceId;
    port.name = output.name;
    port.type = &FluxTypes::Find(output.type, output.IsCollection(), output.resourceId);
    port.defaultValue = port.type->zero;
    outputs.push_back(std::move(port));
}

/// The template's port that one of the node stands for.
template <class Port>
static const Port& Target(const std::vector<Ref<Port>>& ports, const std::string& targetId, const std::string& id) {
    const Port* found = nullptr;
    for (auto& port : ports) {
        if (port->resourceId != targetId) continue;
        if (found) throw InvalidOperationException("Port '" + id + "' stands for several ports of its template.");
        found = port.Get();
    }
    if (!found) throw InvalidOperationException("Port '" + id + "' stands for no port of its template.");
    return *found;
}

static Ref<MacroGraph> MakeTemplateGraph(NodePorts& ports, const MacroTemplateFlowNode& node) {
    auto known = FindTemplate(node.templateId);
    auto graph = New<MacroGraph>(*known, known);
    for (auto& input : node.inputs) {
        auto& target = Target(known->inputs, input->targetId, input->resourceId);
        ports.AddInput(*input, target);
        graph->inputs.push_back(graph->resolver->PlaceOf(target.resourceId));
    }
    for (auto& output : node.outputs) {
        auto& target = Target(known->outputs, output->targetId, output->resourceId);
        ports.AddOutput(*output, target);
        graph->AddOutput(target);
    }
    for (auto& exit : node.exits) {
        ports.AddExit(exit->resourceId, exit->name);
        graph->exits.push_back(exit->targetId);
    }
    return graph;
}

static Ref<MacroGraph> MakeGraph(NodePorts& ports) {
    if (auto* macro = dynamic_cast<const MacroFlowNode*>(&ports.Record())) {
        // The document is only read, but the container also keeps its index.
        auto graph = New<MacroGraph>(const_cast<MacroFlowNode&>(*macro), nullptr);
        for (auto& input : macro->inputs) graph->inputs.push_back(graph->resolver->PlaceOf(input->resourceId));
        for (auto& output : macro->outputs) graph->AddOutput(*output);
        for (auto& exit : macro->exits) graph->exits.push_back(exit->resourceId);
        return graph;
    }
    auto& node = ports.Record<MacroTemplateFlowNode>();
    try {
        return MakeTemplateGraph(ports, node);
    } catch (...) {
        Templates::TellUse(node.templateId); // no run will get to tell it
        throw;
    }
}

template <class Base>
void MacroNodeOf<Base>::Ports(NodePorts& ports) {
    ports.shared = MakeGraph(ports);
    for (int i = 0; i < static_cast<int>(ports.Inputs().size()); i++)
        ports.Input(i, [i](MacroNodeOf& node, const Value& value) {
            if (FluxSwitches::Verbose()) node.TellInput(static_cast<size_t>(i), value);
            node.innerContext->PlaceFor(node.Graph().inputs[static_cast<size_t>(i)]) = value;
        });
    for (int i = 0; i < static_cast<int>(ports.Outputs().size()); i++)
        ports.Output(i, [i](MacroNodeOf& node) { return node.results.at(static_cast<size_t>(i)); });
}

template <class Base>
void MacroNodeOf<Base>::OpenInside(FluxContext& context) {
    MacroGraph& graph = Graph();
    if (graph.kept && context.Run()->IsNews("template of " + this->Id())) Templates::TellUse(graph.kept->resourceId);
    innerContext = New<FluxContext>(context.Run(), this, New<FluxVariables>(graph.container.variables), graph.resolver);
}

template <class Base>
void MacroNodeOf<Base>::CollectOutputs() {
    if (FluxSwitches::Verbose() && !Graph().kept) Console::Warning("MacroFluxNode.ResolveOutputs");
    innerContext->OpenNodeContext(this);
    for (auto& output : Graph().outputs) {
        results.push_back(innerContext->Pull(output));
        if (FluxSwitches::Verbose()) TellOutput(output);
    }
    innerContext->CloseNodeContext(this);
}

static std::string Brackets(std::string_view id) { return " [" + std::string(id) + "]"; }

template <class Base>
void MacroNodeOf<Base>::TellInput(size_t index, const Value& value) {
    std::string line = "ForwardInputToInnerContext" + Brackets(this->GetPorts().Inputs()[index].id);
    if (Graph().kept)
        line += " ->" + Brackets(this->GetPorts().template Record<MacroTemplateFlowNode>().inputs[index]->targetId);
    Console::Log(line + " ~ (" + value.ToText() + ")");
}

template <class Base>
void MacroNodeOf<Base>::TellOutput(const FluxInputPort& output) {
    auto* link = output.source.link;
    std::string line =
        Graph().kept ? "ForwardToOuterContext" + Brackets(output.id) + " ->" +
                           Brackets(this->GetPorts().Outputs()[results.size() - 1].id)
                     : "ForwardOutputToOuterContext" + Brackets(link ? link->fromId : "") + " ->" + Brackets(output.id);
    Console::Log(line + " ~ (" + results.back().ToText() + ")");
}

template <class Base>
void MacroNodeOf<Base>::TellInputs() {
    if (FluxSwitches::Verbose() && !Graph().kept) Console::Log("MacroFluxNode.ResolveInputs");
}

template <class Base>
void MacroNodeOf<Base>::Free() {
    innerContext = nullptr;
    Base::Free();
}

void IoMacroFluxNode::Activate(FluxContext& context) {
    // The node and what lies in it hold each other.
    struct Closing {
        Ref<FluxContext>& innerContext;
        ~Closing() { innerContext = nullptr; }
    } closing{innerContext};
    OpenInside(context);
    TellInputs();
    ResolveInputs(context);
    CollectOutputs();
    ResolveOutputs(context);
}

void ExecutionMacroFluxNode::Activate(FluxContext& context) {
    OpenInside(context);
    if (!SelectedEntry()) throw InvalidOperationException("MacroTemplateFluxNode must have selected entry");
    if (FluxSwitches::Verbose())
        Console::Log("Activating MacroTemplateFluxNode ~ " + GetPorts().Record().ToText() +
                     " ~ Selected Entry: " + SelectedEntry()->ToText());
    TellInputs();
    MacroNodeOf::Activate(context);
}

void ExecutionMacroFluxNode::BeginExecute() {
    const FlowExecPort& entry = *SelectedEntry();
    auto* proxy = dynamic_cast<const TemplateExecPort*>(&entry);
    FlowDataResolver& resolver = *Graph().resolver;
    auto links = proxy ? resolver.GetLinksFrom(proxy->targetId) : resolver.GetExitLinks(entry.resourceId);
    if (links.empty()) throw MacroTemplateException("Unable to resolve link for selected entry: " + entry.ToText());
    if (links.size() > 1) throw InvalidOperationException("More than one link leaves " + entry.ToText());
    FluxTarget target = resolver.TargetOf(links.front());
    if (target.kind == FluxTarget::Broken)
        throw MacroTemplateException("Unable to resolve first node from link " + links.front()->ToText());
    if (target.kind == FluxTarget::Ownerless) throw ArgumentNullException("firstExecNode");
    if (target.kind == FluxTarget::OwnExit) {
        if (!proxy) throw InvalidOperationException("Port not found on this node..?");
        throw ArgumentOutOfRangeException("firstExecNode",
                                          "Node is not part of " + resolver.FlowData().Element().ToText());
    }
    innerContext->RunFrom(target, Bind<&ExecutionMacroFluxNode::OnLeafReached>(this));
}

void ExecutionMacroFluxNode::LeaveThrough(const FlowExecPort& exit, FluxContext& from) {
    const char* kind = Graph().kept ? "MacroTemplateFluxNode" : "ExecutionMacroFluxNode";
    Console::Warning(std::string(kind) + ".SelectExit(" + exit.ToText() + ")");
    auto& exits = Graph().exits;
    auto found = std::ranges::find(exits, std::string_view(exit.resourceId));
    if (found == exits.end() || innerContext != &from)
        throw InvalidOperationException("Port not found on this node..?");
    if (std::ranges::count(exits, *found) > 1)
        throw InvalidOperationException("Several exits of " + ToText() + " stand for '" + exit.resourceId + "'.");
    CollectOutputs();
    innerContext = nullptr;
    SelectExit(static_cast<int>(found - exits.begin()));
    Leave();
}

void ExecutionMacroFluxNode::OnLeafReached() {
    throw MacroTemplateException("Execution reached a leaf node inside the template macro, this is not supported");
}

void AddMacroNodes() {
    auto choose = [](const FlowNodeBase& record) {
        auto* macro = dynamic_cast<const MacroFlowNode*>(&record);
        bool hasEntries =
            macro ? !macro->entries.empty() : static_cast<const MacroTemplateFlowNode&>(record).IsExecutionNode();
        return hasEntries ? NodeFactory::ClassOf<ExecutionMacroFluxNode>() : NodeFactory::ClassOf<IoMacroFluxNode>();
    };
    NodeFactory::RegisterConstructor(NodeFamily::Macro, "Macro", choose);
    NodeFactory::RegisterConstructor(NodeFamily::MacroTemplate, "MacroTemplate", choose);
}

}
