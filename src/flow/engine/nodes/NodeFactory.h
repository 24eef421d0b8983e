#pragma once

#include "flow/engine/nodes/FluxNodes.h"
#include "flow/engine/nodes/FluxOperator.h"

namespace merivo {

/// Which input of a node tells the type of the values that it handles.
enum class ElementType { OfFirstInput, OfOnlyList, OfElementInput };

/// Knows which class runs which node of a document. Each room that has nodes names them once, before the first flow:
///
///     NodeFactory::Add<WaitNode>("Wait");
///     NodeFactory::AddForElements<AddToListNode>("AddToList", ElementType::OfFirstInput);
///     NodeFactory::AddOperators({{"FloatMinusFloat", [](float left, float right) { return left - right; }}});
class NodeFactory {
public:
    /// What documents write as the "type" of the node, or as its "custom_node_type" for nodes of the app. Of two
    /// classes for one name the later one wins.
    template <class Node>
    static void Add(std::string typeName) {
        RegisterConstructor(Node::Family, std::move(typeName), [](const FlowNodeBase&) { return ClassOf<Node>(); });
    }
    /// A class template, to be made for the type of the values that the node handles.
    template <template <class> class Node>
    static void AddForElements(std::string typeName, ElementType elements) {
        RegisterConstructor(Node<int>::Family, std::move(typeName), [elements](const FlowNodeBase& record) {
            const FlowInput& input = FindInput(record, elements);
            return FluxTypes::With(input.type, record.resourceId, []<class T>() { return ClassOf<Node<T>>(); });
        });
    }
    static void AddOperators(std::initializer_list<FluxOperator> operators);
    /// Chooses the class by what the document says of the node.
    using Choose = std::function<NodeClass(const FlowNodeBase&)>;
    static void RegisterConstructor(NodeFamily family, std::string nodeTypeName, Choose constructorFunction);
    static void UnregisterConstructor(NodeFamily family, std::string_view nodeTypeName);

    /// The class that runs this node. Throws when none is known, or several are.
    static NodeClass Find(const FlowNodeBase& record);

    template <class Node>
    static NodeClass ClassOf() {
        NodeClass found;
        found.type = &TypeOf<Node>();
        found.create = []() -> FluxNodeBase* { return new Node(); };
        if constexpr (requires(NodePorts& ports) { Node::Ports(ports); }) found.bind = &Node::Ports;
        return found;
    }

private:
    static const FlowInput& FindInput(const FlowNodeBase& record, ElementType elements);
};

}
