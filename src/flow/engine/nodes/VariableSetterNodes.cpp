/*
 * Runs the nodes that set variables, with one class for each type of value. The registered
 * function picks that class from the record's input; on activation the input's handler stores the
 * value in the node, SetVariable writes it to the flow or the game, and the run moves on.
 */
#include "flow/engine/nodes/VariableSetterNodes.h"

#include "flow/engine/nodes/NodeFactory.h"

namespace merivo {

template <class TNode, class T>
VariableSetterFluxNode<TNode, T>::VariableSetterFluxNode(NodePorts& ports) : VariableSetterFluxNode<>(ports) {
    // The handler is a pointer to member without an object, so the first node's binding does for
    // later ones: each passes itself to ResolveInputValue.
    if (!ports.AreBound()) ports.Inputs().front()->SetHandler(&VariableSetterFluxNode::AssignInputValue);
}

template <class TNode, class T>
void VariableSetterFluxNode<TNode, T>::Activate(FluxContext& context) {
    context.OpenNodeContext(this);
    // Fills `value` through AssignInputValue, so it must come before SetVariable.
    GetPorts().Inputs().front()->ResolveInputValue(context, this);
    SetVariable(context, GetPorts().template Record<TNode>().variableId, value);
    context.CloseNodeContext(this);
    const FluxTarget& target = GetPorts().Target(context.Resolver());
    if (target.kind == FluxTarget::Nowhere) return context.ExecutionCompleted(Id());
    // The value is stored only if a port link reads it, and before Continue, so that the nodes
    // that follow can find it.
    if (std::ranges::count(context.Resolver().GetLinksFrom(Id()), FlowLinkType::Port, &FlowLink::type) > 0)
        context.StoreOutputValue(Id(), value);
    context.Continue(target);
}

template <class T>
void FlowVariableSetterFluxNode<T>::SetVariable(FluxContext& context, const std::string& identifier, const T& value) {
    context.Variables()->SetVariable(identifier, value);
}

template <class T>
void GameVariableSetterFluxNode<T>::SetVariable(FluxContext&, const std::string& identifier, const T& value) {
    this->GetPorts().Inputs().front()->Type().writeGameVariable(identifier, ToFluxValue(value));
}

/// Finds the class for the type of the input. A text can be missing.
template <template <class> class Setter, class Record>
struct SetterConstructorProxy {
    template <class T>
    NodeClass Construct(const Record& prototype) const {
        // T is the type of one element: for int, a list input gives
        // Setter<Ref<ObservableList<int>>> and a single one Setter<Written<int>>.
        if (prototype.input->IsCollection()) return NodeFactory::ClassOf<Setter<Ref<ObservableList<T>>>>();
        return NodeFactory::ClassOf<Setter<Written<T>>>();
    }
};

template <template <class> class Setter, class Factory>
static void Add(std::string typeName) {
    NodeFactory::GetFactory<Factory>().RegisterClass(std::move(typeName), [](const FlowNodeBase& record) {
        using Record = typename Factory::Record;
        // The factory's Takes has checked the record's class with a dynamic_cast before this
        // function is reached.
        auto& setter = static_cast<const Record&>(record);
        if (!setter.input) return NodeClass(); // which can't be used: that is told with its id
        return FluxTypes::InvokeConstructor(SetterConstructorProxy<Setter, Record>(), setter.input->type, setter);
    });
}

void AddVariableSetterNodes() {
    // Setter factories look up no names but use the first entry of their map, so each should get
    // just one.
    Add<FlowVariableSetterFluxNode, FluxVariableSetterNodeFactory>("SetVariable");
    Add<GameVariableSetterFluxNode, GameVariableSetterNodeFactory>("SetGameVariable");
}

Ref<VariableSetterFluxNode<>> FlowVariableSetterFluxNode<>::Create(const FlowVariableSetterNode& prototype) {
    return As<VariableSetterFluxNode<>>(NodeFactory::Create(&prototype));
}
Ref<VariableSetterFluxNode<>> GameVariableSetterFluxNode<>::Create(const GameVariableSetterNode& prototype) {
    return As<VariableSetterFluxNode<>>(NodeFactory::Create(&prototype));
}

}
