/*
 * Describes how flow documents are read, and prepares what was read for use. The Describe methods
 * tie keys of the document to members and name the hooks to run afterwards. Those hooks refuse
 * nulls in lists, give ports their owning node and index a node's properties by name. Later code
 * can therefore walk the lists without testing for null, which ListElements does to flatten a
 * graph into one list. The ToText methods put elements into words.
 */
#include "engine/records/JsonConverter.h"
#include "flow/engine/documents/Flow.h"

namespace merivo {

namespace {

// Takes the lists in the order they are passed. Elements add themselves and whatever lies in them,
// so graphs within graphs end up in the same flat list.
void ListAll(std::vector<FlowElement*>& elements, const auto&... lists) {
    auto add = [&](auto& list) {
        for (auto& element : list) element->ListElements(elements);
    };
    (add(lists), ...);
}

/// A null in a list is nothing that could run.
void Check(const auto&... lists) {
    // Adds up the nulls of all lists given; the sum needs at least one list to compile.
    if ((std::ranges::count(lists, nullptr) + ...) > 0)
        throw JsonException("A list of a flow holds null in place of an element.");
}

// The name "in" with id "a1" and target "b2" gives "in [a1 => b2]".
std::string ProxyText(const std::string& name, const std::string& id, const std::string& target) {
    return name + " [" + id + " => " + target + "]";
}

}

// What is read, by class. "resource_id" is the one key that all have.

void FlowElement::Describe(TypeBuilder<FlowElement>& type) { type.Field("resource_id", &FlowElement::resourceId); }

void FlowPortBase::Describe(TypeBuilder<FlowPortBase>& type) {
    // The value under "__type" tells which class an object is read as; the key is the same for
    // ports, properties, nodes and variables.
    type.SubtypeKey("__type").Field("name", &FlowPortBase::name);
}

void TemplateExecPort::Describe(TypeBuilder<TemplateExecPort>& type) {
    type.Field("target_id", &TemplateExecPort::targetId);
}

void FlowIoPortBase::Describe(TypeBuilder<FlowIoPortBase>& type) {
    type.Field("type", &FlowIoPortBase::type).Field("collection_type", &FlowIoPortBase::collectionType);
}

void FlowOutputProxy::Describe(TypeBuilder<FlowOutputProxy>& type) {
    // Documents use another name for this class than the code does.
    type.SubtypeName("TemplateOutputPort").Field("target_id", &FlowOutputProxy::targetId);
}

void FlowInputProxy::Describe(TypeBuilder<FlowInputProxy>& type) { type.Field("target_id", &FlowInputProxy::targetId); }

void FlowProperty::Describe(TypeBuilder<FlowProperty>& type) {
    type.SubtypeKey("__type").Field("type", &FlowProperty::type).AsName().Field("name", &FlowProperty::name);
}

void FlowNodeBase::Describe(TypeBuilder<FlowNodeBase>& type) {
    // "__type" picks the class, while "type" is an ordinary field. The properties are read as a
    // list, from which OnDeserialized then builds the lookup by name.
    type.SubtypeKey("__type")
        .Field("type", &FlowNodeBase::type)
        .Field("properties", &FlowNodeBase::propertyList)
        .AfterReading(&FlowNodeBase::OnDeserialized);
}

void OutputFlowNode::Describe(TypeBuilder<OutputFlowNode>& type) {
    // This hook adopts only the outputs. Inputs, entries and exits are adopted by the hooks of the
    // classes that name them, and none of these hooks calls another.
    type.Field("outputs", &OutputFlowNode::outputs).NeverNull().AfterReading(&OutputFlowNode::OnDeserialized);
}

void IoFlowNode::Describe(TypeBuilder<IoFlowNode>& type) {
    type.Field("inputs", &IoFlowNode::inputs).NeverNull().AfterReading(&IoFlowNode::OnDeserialized);
}

void ExecutionFlowNode::Describe(TypeBuilder<ExecutionFlowNode>& type) {
    type.Field("entries", &ExecutionFlowNode::entries)
        .NeverNull()
        .Field("exits", &ExecutionFlowNode::exits)
        .NeverNull()
        .AfterReading(&ExecutionFlowNode::OnDeserialized);
}

void CustomFlowNode::Describe(TypeBuilder<CustomFlowNode>& type) {
    type.Field("name", &CustomFlowNode::name)
        .Field("description", &CustomFlowNode::description)
        .Field("custom_node_type", &CustomFlowNode::customNodeType);
}

void EngineMethodFlowNode::Describe(TypeBuilder<EngineMethodFlowNode>& type) {
    type.Field("scene_object_id", &EngineMethodFlowNode::sceneObjectId)
        .Field("component", &EngineMethodFlowNode::component)
        .Field("method_name", &EngineMethodFlowNode::methodName);
}

void FlowVariableNode::Describe(TypeBuilder<FlowVariableNode>& type) {
    type.Field("variable_id", &FlowVariableNode::variableId);
}

void IVariableSetterNode::Describe(TypeBuilder<IVariableSetterNode>& type) {
    type.Field("input", &IVariableSetterNode::input);
}

void FlowLink::Describe(TypeBuilder<FlowLink>& type) {
    // The kind of link is written as a word, not as the number of the enum.
    type.Field("type", &FlowLink::type).AsName().Field("from", &FlowLink::fromId).Field("to", &FlowLink::toId);
}

void FlowVariable::Describe(TypeBuilder<FlowVariable>& type) {
    type.SubtypeKey("__type")
        .Field("name", &FlowVariable::name)
        .Field("type", &FlowVariable::type)
        .Field("category", &FlowVariable::category)
        .Field("collection_type", &FlowVariable::collectionType);
}

// Flow, MacroFlowNode and FlowMacroTemplate share these keys through IFlowContainer. The builder
// is returned so that a class can add its own keys after them.
template <class Container>
static TypeBuilder<Container>& DescribeContainer(TypeBuilder<Container>& type) {
    return type.Field("name", &Container::name)
        .Field("description", &Container::description)
        .Field("nodes", &Container::nodes)
        .Field("links", &Container::links)
        .Field("variables", &Container::variables)
        .AfterReading(&Container::CheckLists);
}

void Flow::Describe(TypeBuilder<Flow>& type) { DescribeContainer(type); }

void MacroFlowNode::Describe(TypeBuilder<MacroFlowNode>& type) {
    DescribeContainer(type).Field("template_resource_id", &MacroFlowNode::templateResourceId);
}

void FlowMacroTemplate::Describe(TypeBuilder<FlowMacroTemplate>& type) {
    // Two hooks are named for a template: CheckLists for the graph and CheckPorts for the ports
    // that it shows to the outside.
    DescribeContainer(type)
        .Field("entries", &FlowMacroTemplate::entries)
        .Field("exits", &FlowMacroTemplate::exits)
        .Field("inputs", &FlowMacroTemplate::inputs)
        .Field("outputs", &FlowMacroTemplate::outputs)
        .AfterReading(&FlowMacroTemplate::CheckPorts);
}

void MacroTemplateFlowNode::Describe(TypeBuilder<MacroTemplateFlowNode>& type) {
    type.Field("template_scope", &MacroTemplateFlowNode::templateScope)
        .Field("template_id", &MacroTemplateFlowNode::templateId)
        .Field("entries", &MacroTemplateFlowNode::entries)
        .NeverNull()
        .Field("exits", &MacroTemplateFlowNode::exits)
        .NeverNull()
        .Field("inputs", &MacroTemplateFlowNode::inputs)
        .NeverNull()
        .Field("outputs", &MacroTemplateFlowNode::outputs)
        .NeverNull()
        .AfterReading(&MacroTemplateFlowNode::OnDeserialized);
}

void AddFlowDocuments() {
    Types::Add<EventFlowNode, IoFlowNode, ExecutionFlowNode, CustomFlowNode, EngineMethodFlowNode, FlowNodeGroup,
               FlowVariableGetterNode, FlowVariableSetterNode, GameVariableGetterNode, GameVariableSetterNode>();
    Types::Add<MacroFlowNode, MacroTemplateFlowNode, FlowVariable, FlowLink, FlowMacroTemplate>();
    Types::Add<FlowExecPort, TemplateExecPort, FlowOutput, FlowOutputProxy, FlowInput, FlowResourceInput,
               FlowInputProxy>();
    // The null pointer only carries the list of types and is never followed. Five value types in
    // four templates make twenty classes; another value type has to be added to this tuple to be
    // readable.
    [&]<class... T>(std::tuple<T...>*) {
        Types::Add<FlowInputOf<T>..., FlowInputProxyOf<T>..., FlowVariableOf<T>..., FlowPropertyOf<T>...>();
    }(static_cast<std::tuple<bool, uint8_t, int, float, std::string>*>(nullptr));
}

// After reading

void FlowPortBase::SetOwner(FlowPortBase& port, FlowNodeBase* owner, bool allowReassign) {
    // A port belongs to one node. One that already has an owner is refused unless the caller
    // allows the change, which catches a port that would be adopted twice.
    if (port.owner && !allowReassign) throw InvalidOperationException("FlowPortBase.Owner can only be set once.");
    port.owner = owner;
}

void FlowNodeBase::Adopt(const auto&... lists) {
    // Has to come before the owners are set, since that step dereferences every port.
    Check(lists...);
    auto own = [this](auto& ports) {
        for (auto& port : ports) FlowPortBase::SetOwner(*port, this);
    };
    (own(lists), ...);
}

void OutputFlowNode::OnDeserialized() { Adopt(outputs); }
void IoFlowNode::OnDeserialized() { Adopt(inputs); }
void ExecutionFlowNode::OnDeserialized() { Adopt(entries, exits); }
void MacroTemplateFlowNode::OnDeserialized() { Adopt(entries, exits, inputs, outputs); }

// Builds the lookup from the list that was read. A property without a name, or a second one with
// the same name, makes the document invalid, because a lookup by name couldn't reach it.
void FlowNodeBase::OnDeserialized() {
    Check(propertyList);
    // Starts afresh, so that a repeated call doesn't take its own earlier entries for duplicates.
    properties.clear();
    for (auto& property : propertyList) {
        const std::string& name = property->name;
        if (name.empty()) throw JsonException("A property of node '" + resourceId + "' has no name.");
        // emplace leaves an existing entry alone and returns false in second, which is how a
        // duplicate shows.
        if (!properties.emplace(name, property).second)
            throw JsonException("Node '" + resourceId + "' has two properties '" + name + "'.");
    }
}

void IFlowContainer::CheckLists() { Check(nodes, links, variables); }

// Ports of a template are only checked: a template is no node, so it can't be their owner.
void FlowMacroTemplate::CheckPorts() { Check(entries, exits, inputs, outputs); }

// What lies in what

void OutputFlowNode::ListElements(std::vector<FlowElement*>& elements) {
    // The node comes first, then its outputs. The next two classes extend this, so an execution
    // node lists itself, outputs, inputs, entries and exits, in that order.
    elements.push_back(this);
    ListAll(elements, outputs);
}

void IoFlowNode::ListElements(std::vector<FlowElement*>& elements) {
    OutputFlowNode::ListElements(elements);
    ListAll(elements, inputs);
}

void ExecutionFlowNode::ListElements(std::vector<FlowElement*>& elements) {
    IoFlowNode::ListElements(elements);
    ListAll(elements, entries, exits);
}

void Flow::ListElements(std::vector<FlowElement*>& elements) {
    elements.push_back(this);
    ListAll(elements, nodes, links, variables);
}

void MacroFlowNode::ListElements(std::vector<FlowElement*>& elements) {
    // Adds the node with its ports first and then the graph inside it. The inner nodes come last
    // and may be macros themselves, so the whole depth is listed.
    ExecutionFlowNode::ListElements(elements);
    ListAll(elements, links, variables, nodes);
}

void FlowMacroTemplate::ListElements(std::vector<FlowElement*>& elements) {
    // Contents come before the template itself, the reverse of a flow, so the first element listed
    // isn't the container.
    ListAll(elements, nodes, links, variables, entries, exits, inputs, outputs);
    elements.push_back(this);
}

void MacroTemplateFlowNode::ListElements(std::vector<FlowElement*>& elements) {
    // Ports come first here too, and the node last. What lies in the template it stands for isn't
    // listed, as the node holds only ids of that.
    ListAll(elements, entries, exits, inputs, outputs);
    elements.push_back(this);
}

// Texts for log lines

std::string FlowPortBase::ToText() const {
    // Leaves out the name and its space when there is none.
    return name.empty() ? FlowElement::ToText() : name + " " + FlowElement::ToText();
}
std::string TemplateExecPort::ToText() const { return ProxyText(name, resourceId, targetId); }
std::string FlowOutputProxy::ToText() const { return ProxyText(name, resourceId, targetId); }
std::string FlowInput::ToText() const { return type + " " + name + " (" + resourceId + ")"; }
std::string FlowInputProxy::ToText() const { return ProxyText(name, resourceId, targetId); }
// Gives both the type written in the document and the class that it was read as.
std::string FlowNodeBase::ToText() const { return type + " (" + GetType().Name() + ")"; }
// An event without a name still gets a text, which then begins with a space.
std::string EventFlowNode::ToText() const { return Name().value_or("") + " " + FlowNodeBase::ToText(); }
std::string CustomFlowNode::ToText() const { return customNodeType + " " + FlowNodeBase::ToText(); }
std::string FlowLink::ToText() const {
    return "FlowLink " + Value(type).ToText() + " (" + fromId + " => " + toId + ") " + FlowElement::ToText();
}
std::string FlowMacroTemplate::ToText() const { return "FlowMacroTemplate " + name + " [" + resourceId + "]"; }

}
